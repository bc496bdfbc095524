import type { UiProject } from "../../contract.ts";
import { styleThemeFor } from "../../model/ui-model.served.ts";

const WIDTH = 360;
const HEIGHT = 202;
const MARGIN = 12;
const MOST_WIDGETS = 16;

/** The blocks of a project's first page in the colours of its style, for a project without a picture. */
export function renderCardThumbnail(canvas: HTMLCanvasElement, project: UiProject): void {
  const context = canvas.getContext("2d");
  if (!context) return;
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const { bgGrad, panelBorder, accent, panelBg2 } = styleThemeFor(project.artStyle);
  const ground = context.createLinearGradient(0, 0, WIDTH, HEIGHT);
  ground.addColorStop(0, bgGrad[0]);
  ground.addColorStop(1, bgGrad[1]);
  context.fillStyle = ground;
  context.fillRect(0, 0, WIDTH, HEIGHT);

  const { canvasWidth: width, canvasHeight: height } = project;
  const scale = Math.min((WIDTH - 2 * MARGIN) / width, (HEIGHT - 2 * MARGIN) / height);
  context.translate((WIDTH - width * scale) / 2, (HEIGHT - height * scale) / 2);
  context.scale(scale, scale);
  context.strokeStyle = panelBorder;
  context.fillStyle = "rgba(0, 0, 0, 0.22)";
  context.fillRect(0, 0, width, height);
  context.lineWidth = 2 / scale;
  context.strokeRect(0, 0, width, height);
  context.lineWidth = 1.5 / scale;
  for (const { variant, x, y, w, h } of project.pages[0]?.widgets.slice(0, MOST_WIDGETS) ?? []) {
    context.fillStyle = variant === "primary" ? accent : panelBg2;
    context.fillRect(x, y, w, h);
    context.strokeRect(x, y, w, h);
  }
}
