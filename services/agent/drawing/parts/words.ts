// Texts that stay inside their area. Widths are estimates on the safe side: the font is the reader's own.
import { r } from "../scenery/easel.ts";

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** A text as drawn. Its box is as wide as its signs and, for each line, 1.2 ems high. */
export interface Word {
  /** "\n" parts the lines. */
  readonly text: string;
  readonly box: Box;
  readonly size: number;
  readonly color: string;
  readonly outline?: string;
  readonly bold?: boolean;
  readonly align?: "left" | "right";
  /** One sign below the other. */
  readonly vertical?: boolean;
  /** Lettering that is drawn in place of a font's plain signs. */
  readonly art?: string;
}

/** From one line to the next, and from one sign to the next in a column, in ems. */
export const LEADING = { lines: 1.2, signs: 1.1 };

/** Larger texts are pictures in the editor, whose letters end at 72 of the 720 pixels of its short side. */
export const LARGEST = 106;

/** Signs below this size are no text but noise. */
const LEAST = 7;

export const escapeXml = (text: string): string =>
  text.replace(/\p{Cc}|[\ufffe\uffff]/gu, " ").replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Widths of the signs in ems. */
const widthOf = (sign: string) => {
  if (/[\u2e80-\uffef\u2014\u2026]|\p{Extended_Pictographic}/u.test(sign)) return 1;
  if (/[\s.,:;|!'·/()[\]il]/.test(sign)) return 0.36;
  return /[A-Z%&@mw+]/.test(sign) ? 0.76 : 0.61;
};

export const ems = (text: string): number => Array.from(text).reduce((sum, sign) => sum + widthOf(sign), 0);

/** Shortened to a width in ems. */
function cut(text: string, most: number) {
  if (ems(text) <= most) return text;
  const signs = Array.from(text);
  while (signs.length > 1 && ems(signs.join("")) + 1 > most) signs.pop();
  return signs.length > 1 ? `${signs.join("").trimEnd()}…` : signs.join("");
}

const wordsOf = new Intl.Segmenter("zh", { granularity: "word" });

/** What stays together: words, numbers with their signs, and what no line begins with beside what it follows. */
function piecesOf(paragraph: string): string[] {
  const pieces: string[] = [];
  for (const run of paragraph.match(/[\w.,:%+/-]+|[^\w.,:%+/-]+/gu) ?? [])
    for (const { segment } of /^\w|^[.,:%+/-]/.test(run) ? [{ segment: run }] : wordsOf.segment(run)) {
      const last = pieces.length - 1;
      if (last >= 0 && /^[\s·，。！？、：；）」…]/.test(segment)) pieces[last] += segment;
      else pieces.push(segment);
    }
  return pieces;
}

function wrapped(paragraphs: readonly (readonly string[])[], most: number): string[] {
  const lines: string[] = [];
  for (const pieces of paragraphs) {
    let line = "";
    for (const piece of pieces) {
      if (line !== "" && ems((line + piece).trimEnd()) > most) {
        lines.push(line.replace(/[\s·]+$/, "")); // the line's end parts as well as a dot
        line = piece;
      } else line += piece;
    }
    lines.push(line.trim());
  }
  return lines.filter((line) => line !== "");
}

/** As many lines, of about the same length. */
function balanced(paragraphs: readonly (readonly string[])[], lines: readonly string[]): readonly string[] {
  const longest = Math.max(...lines.map(ems));
  for (let most = longest / 2; most < longest; most += 0.5) {
    const tried = wrapped(paragraphs, most);
    if (tried.length === lines.length && tried.every((line) => ems(line) <= most)) return tried;
  }
  return lines;
}

export interface Fitting {
  /** The largest size of the signs. */
  readonly size: number;
  readonly color: string;
  readonly least?: number;
  /** How many lines there may be. */
  readonly lines?: number;
  readonly align?: "left" | "center" | "right";
  readonly vertical?: boolean;
  readonly outline?: string | undefined;
  readonly bold?: boolean;
}

/** The text as large as the area lets it be: one word, several where it stands in columns, none without room. */
export function fit(text: string, area: Box, how: Fitting): Word[] {
  const { size, color, least = 11, lines = 1, align = "center", outline, bold = true } = how;
  const paragraphs = text.split("\n").filter((line) => line.trim() !== "");
  const said = paragraphs.join(paragraphs.length > lines ? " " : "\n").trim();
  if (said === "" || area.w <= 2 || area.h <= 2) return [];
  if (how.vertical) return fitColumns(said, area, { ...how, least });
  const lead = LEADING.lines;
  let at = Math.min(size, area.h / 1.1);
  const pieces = said.split("\n").map(piecesOf);
  let rows: readonly string[] = [said];
  for (; ; at = Math.max(least, at * 0.94)) {
    const most = area.w / at;
    const room = Math.max(1, Math.min(lines, Math.floor((area.h / at - 1.05) / lead + 1.001)));
    rows = lines === 1 ? [said] : wrapped(pieces, most);
    if (rows.length <= room && rows.every((row) => ems(row) <= most)) {
      if (align === "center") rows = balanced(pieces, rows);
      break;
    }
    if (at > least) continue;
    // Too long even at the smallest size that reads well.
    at = Math.min(at, area.w, area.h / 1.05);
    const kept = rows.slice(0, room);
    if (rows.length > room) kept[room - 1] += "……";
    rows = kept.map((row) => cut(row, area.w / at));
    break;
  }
  if (at < LEAST) return [];
  const [w, h] = [Math.max(...rows.map(ems)) * at, rows.length * at * lead];
  const x = area.x + (area.w - w) * { left: 0, center: 0.5, right: 1 }[align];
  return [
    {
      text: rows.join("\n"),
      box: { x, y: area.y + (area.h - h) / 2, w, h },
      size: at,
      color,
      bold,
      ...(outline && { outline }),
      ...(align !== "center" && { align }),
    },
  ];
}

/** Signs below each other, further columns to the left. */
function fitColumns(text: string, area: Box, how: Fitting & { readonly least: number }): Word[] {
  const { size, color, least, outline, bold = true } = how;
  const signs = Array.from(text.replace(/\s/g, ""));
  let at = Math.min(size, area.w);
  const perColumn = () => Math.max(1, Math.floor(area.h / (at * LEADING.signs) + 0.001));
  const fits = () => Math.ceil(signs.length / perColumn()) * at * 1.2 - at * 0.2 <= area.w;
  while (!fits() && at > least) at = Math.max(least, at * 0.94);
  at = Math.min(at, area.h);
  if (at < LEAST) return [];
  const rows = perColumn();
  const most = Math.min(Math.ceil(signs.length / rows), Math.floor((area.w / at + 0.2) / 1.2));
  const columns = Math.max(1, most);
  const kept = signs.slice(0, rows * columns);
  if (kept.length < signs.length && kept.length > 1) kept[kept.length - 1] = "…";
  const tall = Math.min(rows, Math.ceil(kept.length / columns));
  const right = area.x + (area.w + (columns * 1.2 - 0.2) * at) / 2 - at;
  const top = area.y + (area.h - tall * at * LEADING.signs) / 2;
  return Array.from({ length: Math.ceil(kept.length / tall) }, (_, column) => {
    const said = kept.slice(column * tall, (column + 1) * tall);
    const box = { x: right - column * at * 1.2, y: top, w: at, h: said.length * at * LEADING.signs };
    return { text: said.join(""), box, size: at, color, bold, vertical: true, ...(outline && { outline }) };
  });
}

export function drawWord(word: Word, family: string): string {
  if (word.art !== undefined) return word.art;
  const { text, box, size, color, outline, align, vertical, bold = true } = word;
  const x = box.x + box.w * (vertical ? 0.5 : { left: 0, center: 0.5, right: 1 }[align ?? "center"]);
  const anchor = vertical ? "middle" : { left: "start", center: "middle", right: "end" }[align ?? "center"];
  const [rows, lead] = vertical ? [Array.from(text), LEADING.signs] : [text.split("\n"), LEADING.lines];
  const edge = outline
    ? ` stroke="${outline}" stroke-width="${r(Math.max(1.6, size * 0.16))}" stroke-linejoin="round" paint-order="stroke"`
    : "";
  const lines = rows.map((row, i) => {
    const y = box.y + size * (i * lead + (lead - 1) / 2 + 0.87);
    return `<text x="${r(x)}" y="${r(y)}">${escapeXml(row)}</text>`;
  });
  return (
    `<g text-anchor="${anchor}" font-family="${family}" font-size="${r(size)}" font-weight="${bold ? 700 : 400}" ` +
    `fill="${color}"${edge}>${lines.join("")}</g>`
  );
}
