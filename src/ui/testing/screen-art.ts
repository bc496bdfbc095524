/** A picture of a game's screen for each hue. */
export const screenOf = (
  hue: string,
): string => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1280 720">
  <rect width="1280" height="720" fill="hsl(${hue} 35% 34%)"/>
  <circle cx="880" cy="190" r="90" fill="hsl(${hue} 60% 86%)"/>
  <path d="M0 520 260 300 480 470 760 250 1030 480 1280 340V720H0Z" fill="hsl(${hue} 38% 24%)"/>
  <path d="M0 620 340 510 700 600 1280 490V720H0Z" fill="hsl(${hue} 42% 15%)"/>
  <g fill="rgb(8 12 18 / .7)"><rect x="40" y="36" width="330" height="76" rx="12"/><rect x="1050" y="36" width="190" height="150" rx="12"/><rect x="410" y="590" width="460" height="96" rx="14"/></g>
  <rect x="128" y="58" width="210" height="14" rx="7" fill="hsl(${hue} 70% 66%)"/>
  <rect x="1010" y="600" width="230" height="80" rx="12" fill="#e8bd6c"/>
</svg>`;

/** Such a picture as a file that somebody chooses. */
export const pictureFile = (name: string, hue = 160) => ({
  name,
  mimeType: "image/svg+xml",
  buffer: Buffer.from(screenOf(String(hue)).replace("<svg", '<svg width="1280" height="720"')),
});
