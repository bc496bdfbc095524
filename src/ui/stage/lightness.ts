const known = new Map<string, boolean>();

/** Whether the eye takes a "#rrggbb" or "rgb(…)" colour for a dark one. */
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
