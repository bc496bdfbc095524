/** Signs of the fixed texts, each with the symbol that the eye sees in its place: one of the page's symbols, or a
 * drawing of 24 × 24. */
const SIGNS: Readonly<Record<string, string>> = {
  "✦": "spark",
  "✨": "spark",
  "✓": "check",
  "✕": "close",
  "▶": "play",
  "⏸": "pause",
  "⚡": "bolt",
  "⚔": "swords",
  "🗡": "swords",
  "🛡": "shield",
  "📦": "archive",
  "📁": "folder",
  "🧩": "component",
  "🎬": "ws-action",
  "🎞": "ws-character-video",
  "🧍": "user",
  "👤": "user",
  "🔊": "volume",
  "🖼": "image",
  "⌨": "keys",
  "💥": "hit",
  "🔗": "link",
  "◈": "wave",
  "♫": "ws-audio",
  "🎵": "ws-audio",
  "◉": "layers",
  "⊞": "grid",
  "🎹": "sliders",
  "🏠": "home",
  "🗺": "ws-map",
  "🧹": "erase",
  "✂": "cut",
  "🎒": "pack",
  "💎": "gem",
  "📜": "scroll",
  "🖌": "edit",
  "⬌": "wide",
  "🩺": "heart",
  "📎": '<path d="m20 11-8.3 8.3a5 5 0 0 1-7-7l8.6-8.6a3.3 3.3 0 0 1 4.7 4.7l-8.5 8.5a1.7 1.7 0 0 1-2.4-2.4l7.8-7.8"/>',
  "🐎": '<path d="M8 20H4.5C3.6 11 6 4 12 4s8.4 7 7.5 16H16c1-8-.5-12-4-12s-5 4-4 12zM6 16.5h.01M18 16.5h.01"/>',
  "🌐": '<circle cx="12" cy="12" r="8.5"/><path d="M3.5 12h17M12 3.5c5.5 5 5.5 12 0 17M12 3.5c-5.5 5-5.5 12 0 17"/>',
  "🎲": '<rect x="4" y="4" width="16" height="16" rx="3"/><path d="M8.5 8.5h.01M15.5 8.5h.01M12 12h.01M8.5 15.5h.01M15.5 15.5h.01" stroke-width="2.6"/>',
  "🪙": '<circle cx="12" cy="12" r="8.5"/><rect x="9.5" y="9.5" width="5" height="5"/>',
  "🧪": '<path d="M9.5 3h5M10.5 3v6l-5 9a2 2 0 0 0 1.8 3h9.4a2 2 0 0 0 1.8-3l-5-9V3M8 15h8"/>',
  "🪵": '<path d="M9 3.5h6v5H9zM12 8.5V21M8 21h8M9 12v5h6v-5M4 11.5h16"/>',
  "◐": '<circle cx="12" cy="12" r="8.5"/><path d="M12 3.5a8.5 8.5 0 0 0 0 17z" fill="currentColor"/>',
  "🌦": '<path d="M7 16a4 4 0 0 1 0-8 5 5 0 0 1 9.6 1.3A3.4 3.4 0 0 1 17 16zM8 19.5l-.5 1.5M12 19.5l-.5 1.5M16 19.5l-.5 1.5"/>',
  "♣": '<path d="M12 3 6 11h3l-4 6h14l-4-6h3zM12 17v4"/>',
  "🌲": '<path d="M12 3 6 11h3l-4 6h14l-4-6h3zM12 17v4"/>',
  "⛰": '<path d="m2.5 19 6.5-11 4 6 2.5-3.5L21.5 19zM7.2 11l1.8 1.5 1.5-2"/>',
  "🏯": '<path d="M12 2.5V5M4 9.5c3-.5 6-2 8-4.5 2 2.5 5 4 8 4.5M6.5 9.5V13M17.5 9.5V13M3 17c3.5-.5 5-2 5.5-4h7c.5 2 2 3.5 5.5 4M6 17v4h12v-4M10.5 21v-3h3v3"/>',
  "🌊": '<path d="M3 8c3 0 3 2 6 2s3-2 6-2 3 2 6 2M3 13c3 0 3 2 6 2s3-2 6-2 3 2 6 2M3 18c3 0 3 2 6 2s3-2 6-2 3 2 6 2"/>',
  "🏮": '<path d="M12 2.5V6M8 6h8M8 17h8M8 6c-4.5 2.5-4.5 8.5 0 11M16 6c4.5 2.5 4.5 8.5 0 11M10 6c-2 3.5-2 7.5 0 11M14 6c2 3.5 2 7.5 0 11M12 17v4.5"/>',
  "🌉": '<path d="M2.5 16h19M6 20V6M18 20V6M2.5 11C4 10.5 5.5 9 6 6c1.5 8 10.5 8 12 0 .5 3 2 4.5 3.5 5M10 16v-4.5M14 16v-4.5"/>',
  "🏃": '<circle cx="14.5" cy="4.5" r="1.8"/><path d="m7 10 3.5-2.5 3 .5-2.5 5.5 3.5 2.5V21M11 13.5 9.5 17 5 18.5M13.5 8l2 3H19"/>',
};

const pattern = new RegExp(`(${Object.keys(SIGNS).join("|")})\uFE0F?`, "gu");

/** Markup with its signs drawn. They stay in the text, for whoever has it read out. */
export const drawSigns = (markup: string): string =>
  markup.replace(pattern, (sign: string) => {
    const found = SIGNS[sign] ?? "";
    const drawing = found.startsWith("<") ? found : `<use href="#i-${found}"></use>`;
    return `<span class="glyph">${sign}<svg class="icon" viewBox="0 0 24 24" aria-hidden="true">${drawing}</svg></span>`;
  });
