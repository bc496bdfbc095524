/*
 * Gives a small canvas that shows either a layout's blueprint or a card with two lines of text.
 * The guard skips the template until the layout or the subtitle changes; then a new draw function
 * is made, and the ref calls it with the canvas.
 */
import { html } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { ref } from "lit-html/directives/ref.js";
import type { UiProject } from "../contract.ts";
import { renderLayoutBlueprintCanvas } from "./ui-style-preview.served.ts";

const WIDTH = 116;
const HEIGHT = 66;

export interface FreeThumb {
  readonly title?: string;
  readonly sub?: string;
  readonly accent?: string;
}

/** The little blueprint beside a chosen layout; without one, the card of a free composition. */
export const layoutThumb = (layout: UiProject | undefined, free: FreeThumb = {}): unknown =>
  guard([layout, free.sub], () => {
    // The guard compares by identity, so a layout changed in place keeps its old picture. The ref
    // also calls this with undefined when the canvas goes or the callback is replaced.
    const draw = (element?: Element) => {
      const canvas = element as HTMLCanvasElement | undefined;
      if (layout)
        renderLayoutBlueprintCanvas(canvas, layout, { showLabels: false, width: WIDTH, height: HEIGHT });
      else renderFreeBlueprintThumb(canvas, free);
    };
    // It is drawn before it stands on the page, whose language it can't know yet.
    return html`<canvas lang="zh-CN" width=${WIDTH} height=${HEIGHT} ${ref(draw)}></canvas>`;
  });

export function renderFreeBlueprintThumb(
  canvas: HTMLCanvasElement | null | undefined,
  { title = "✦ 自由构图", sub = "AI 自由排版", accent = "#76c8e8" }: FreeThumb = {},
): void {
  const context = canvas?.getContext("2d");
  if (!canvas || !context) return;
  // Read from the canvas, whose size must therefore be set beforehand.
  const { width, height } = canvas;
  context.clearRect(0, 0, width, height);
  context.fillStyle = "#0c1618";
  context.fillRect(0, 0, width, height);
  context.strokeStyle = "rgba(118, 200, 232, 0.36)";
  context.lineWidth = 1.2;
  context.setLineDash([4, 3]);
  context.strokeRect(5, 5, width - 10, height - 10);
  context.setLineDash([]);
  context.textAlign = "center";
  context.fillStyle = accent;
  context.font = 'bold 11px "Microsoft YaHei UI", sans-serif';
  // The offsets place baselines, not middles: at a height of 66 they lie at 30 and 46.
  context.fillText(title, width / 2, height / 2 - 3);
  context.fillStyle = "rgba(205, 231, 237, 0.72)";
  context.font = '10px "Microsoft YaHei UI", sans-serif';
  context.fillText(sub, width / 2, height / 2 + 13);
}
