import type { Skill } from "../skill.ts";
import { PNG } from "pngjs";

const fileName = /(?<![\w./\\:-])((?:[\w-]+\/)*[\w-]+\.(?:txt|md|json|csv|html|svg|gd|png))\b/g;

/** Writes the files that a wish names: with the text that stands in quotes or in a code block after the name, else with something that fits its ending. */
export const files: Skill = {
  fits: () => true,
  async work(job) {
    const named = new Map([...job.prompt.matchAll(fileName)].map((found) => [found[1] ?? "", found.index]));
    if (named.size === 0) return `我读完了你的要求，其中没有需要写入的文件：${firstLine(job.prompt)}`;
    const places = [...named];
    for (const [order, [name, start]] of places.entries()) {
      const wish = job.prompt.slice(start + name.length, places[order + 1]?.[1]);
      if (name.endsWith(".png")) await job.paint(name, picture(job.prompt));
      else await job.write(name, givenText(wish) ?? placeholder(name, job.prompt));
    }
    return `已完成：${[...named.keys()].join("、")}。`;
  },
};

function givenText(wish: string): string | undefined {
  const block = /```\w*\n([\s\S]*?)\n?```/.exec(wish);
  const quoted = /“([^”]*)”|"([^"]*)"|「([^」]*)」/.exec(wish);
  return block?.[1] ?? quoted?.slice(1).find((text) => text !== undefined);
}

const placeholder = (name: string, prompt: string) =>
  name.endsWith(".json")
    ? JSON.stringify({ name, wish: firstLine(prompt) }, null, 2)
    : `${name}\n\n${firstLine(prompt)}\n`;

const firstLine = (text: string) => (text.trim().split("\n")[0] ?? "").slice(0, 200);

/** A calm picture whose colours follow the wish, so that different wishes look different. */
function picture(wish: string): Uint8Array {
  const side = 512;
  const png = new PNG({ width: side, height: side });
  let seed = 7;
  for (const character of wish) seed = (seed * 31 + (character.codePointAt(0) ?? 0)) >>> 0;
  const near = [(seed & 127) + 64, ((seed >>> 7) & 127) + 64, ((seed >>> 14) & 127) + 64];
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const glow = Math.max(0, 1 - Math.hypot(x - side / 2, y - side * 0.4) / (side * 0.6));
      for (const [channel, value] of near.entries())
        png.data[(y * side + x) * 4 + channel] = value * (0.35 + 0.65 * glow) + 60 * glow ** 3;
      png.data[(y * side + x) * 4 + 3] = 255;
    }
  return PNG.sync.write(png);
}
