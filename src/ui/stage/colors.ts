import type { Painting } from "../../common/stage/surface.ts";

const written = new Map<string, string>([["", ""]]);

/** A colour from a document as a context writes it: "#rrggbb", or "rgba(…)" where it lets something through. Empty for
 * what is no colour: a context would ignore it and go on with the last one. */
export function colorFrom(text: string, context: Painting): string {
  let color = written.get(text);
  if (color === undefined) {
    const [after, alike] = ["#000000", "#ffffff"].map((before) => {
      context.fillStyle = before;
      context.fillStyle = text;
      return context.fillStyle;
    });
    written.set(text, (color = after === alike ? String(after) : ""));
  }
  return color;
}

const known = new Map<string, boolean>();

/** Whether the eye takes such a colour for a dark one. */
export function isDark(color: string): boolean {
  let answer = known.get(color);
  if (answer === undefined) known.set(color, (answer = lightness(color) < 0.45));
  return answer;
}

function lightness(color: string): number {
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})/i.exec(color);
  const parts = hex
    ? hex.slice(1).map((part) => parseInt(part, 16))
    : (/^rgba?\(([^)]+)\)/i.exec(color)?.[1]?.split(",").map(Number) ?? []);
  const [red = 255, green = 255, blue = 255] = parts;
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
}
