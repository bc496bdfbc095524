// What the prompts of the workshop's AI jobs have in common.
import { type Fields, firstText } from "../../common/fields.ts";
import { numberOr } from "../model/values.ts";
import type { Canvas } from "./splitting/layer-place.ts";

/** The pieces of a prompt as its lines, without those that are not needed. */
export const linesOf = (...pieces: readonly (string | false | undefined)[]): string =>
  pieces.filter(Boolean).join("\n");

/** The agent's own Python has no picture library. */
export const pythonLine = (python: string): string =>
  `本机已备好带 NumPy、SciPy 与 Pillow 的 Python：\`${python}\`。`;

/** Ends a prompt for one picture: agents like to go on drawing. */
export const onceOnly = (file: string, tool = "内置生图工具（image_gen / generate_image）"): string =>
  `【执行纪律】只调用一次${tool}，只产出 \`${file}\` 这一张图，完成后立即结束回复；禁止编写 Python 或 Shell 绘图脚本，禁止打开浏览器，禁止反复检查与试画。`;

/** Goes with a user's wish for one page: the others are to look like the main page. */
export const OWN_STYLE = "用户对本页面的具体要求中另有画风时，以用户的要求为准。";

export const styleOf = (
  { artStyleLabel, artStyle }: { readonly artStyleLabel?: unknown; readonly artStyle?: unknown },
  otherwise = "国风手绘",
): string => firstText(artStyleLabel, artStyle) || otherwise;

/** Where the parts of a layout lie, in shares of its canvas. */
export const zonesOf = (widgets: readonly Fields[], { width, height }: Canvas, most: number): string =>
  widgets
    .slice(0, most)
    .map((widget) => {
      const { name, text, type, x, y, w, h } = widget;
      const share = (value: unknown, otherwise: number, side: number) =>
        (numberOr(value, otherwise) / side).toFixed(2);
      const place = `[${share(x, 0, width)}, ${share(y, 0, height)}, 宽 ${share(w, 100, width)}, 高 ${share(h, 50, height)}]`;
      return `${firstText(name, text, type)}（位置 ${place}）`;
    })
    .join("；");
