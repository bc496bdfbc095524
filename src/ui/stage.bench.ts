import path from "node:path";
import type { default as KonvaLibrary } from "konva";
import type { Bench } from "../common/testing/bench.ts";
import { openBrowser } from "../common/testing/pages.ts";
import type { UiProject } from "./contract.ts";
import type { UiStage } from "./stage/stage.ts";
import { busyPage, manyButtons } from "./testing/stage-documents.ts";
import { openStagePage } from "./testing/stage-page.ts";

const library = path.resolve(import.meta.dirname, "../../node_modules/konva/konva.min.js");

interface Subject {
  readonly name: string;
  readonly context: CanvasRenderingContext2D;
  /** Draws a frame, panned by so many pixels. */
  readonly draw: (panX: number) => void;
}

declare const stage: UiStage;
declare const Konva: typeof KonvaLibrary;
declare const subjects: Subject[];

/** Leaves the drawing of frames to the measurement. */
function takeStage(): void {
  stage.destroy();
  const draw = (panX: number) => {
    stage.panX = panX;
    stage.render();
  };
  Object.assign(globalThis, { subjects: [{ name: "stage", context: stage.ctx, draw }] });
}

/** The stage's buttons once more, as a scene of the other library with all its time savers on. */
function addPeer(): void {
  const holder = document.createElement("div");
  document.body.append(holder);
  const { clientWidth: width, clientHeight: height } = stage.canvas;
  const layer = new Konva.Layer({ listening: false });
  new Konva.Stage({ container: holder, width, height, listening: false }).add(layer);
  const cheap = { perfectDrawEnabled: false, shadowForStrokeEnabled: false, listening: false };
  for (const { x, y, w, h, text, fontSize } of stage.getActivePage()?.widgets ?? []) {
    const body = new Konva.Rect({ ...cheap, x, y, width: w, height: h, cornerRadius: 10 });
    body.setAttrs({
      stroke: "#c6a56b",
      strokeWidth: 2,
      fillLinearGradientEndPoint: { x: 0, y: h },
      fillLinearGradientColorStops: [0, "rgba(38, 52, 46, 0.94)", 1, "rgba(26, 36, 32, 0.92)"],
    });
    const sheen = new Konva.Rect({ ...cheap, x: x + 2, y: y + 2, width: w - 4, height: 0.38 * h });
    sheen.setAttrs({ cornerRadius: 8, fill: "rgba(255,255,255,0.06)" });
    const label = new Konva.Text({ ...cheap, x, y, width: w, height: h, text, fontSize, fontStyle: "700" });
    label.setAttrs({
      fontFamily: '"KaiTi", serif',
      align: "center",
      verticalAlign: "middle",
      wrap: "none",
      fill: "#f5efe0",
      stroke: "#382510",
      strokeWidth: 3,
      fillAfterStrokeEnabled: true,
      shadowColor: "rgba(0, 0, 0, 0.65)",
      shadowBlur: 4,
      shadowOffsetY: 2,
    });
    layer.add(body, sheen, label);
  }
  const context = layer.getNativeCanvasElement().getContext("2d");
  if (context) subjects.push({ name: "konva", context, draw: (panX) => layer.x(panX).draw() });
}

/** Answers the median time of a frame's script, and the time until its pixels are there. */
async function pan(): Promise<Record<string, number>> {
  const times = new Map<string, number[]>();
  const note = (name: string, since: number) =>
    times.set(name, [...(times.get(name) ?? []), performance.now() - since]);
  for (let step = 0; step < 60; step++)
    for (const subject of subjects) {
      await new Promise(requestAnimationFrame);
      const started = performance.now();
      subject.draw(step);
      note(`${subject.name}: script`, started);
      subject.context.getImageData(0, 0, 1, 1);
      note(`${subject.name}: until drawn`, started);
    }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  return Object.fromEntries(Array.from(times, ([name, values]) => [name, Number(middle(values).toFixed(1))]));
}

interface StageBench extends Pick<Bench, "goals"> {
  /** Draws the same scene with the other library too. */
  readonly withPeer?: boolean;
}

const bench = (
  name: string,
  project: () => UiProject,
  { goals = {}, withPeer = false }: StageBench = {},
): Bench => ({
  name,
  unit: "ms",
  goals,
  async run() {
    const browser = await openBrowser();
    try {
      const page = await openStagePage(browser, { width: 1380, height: 820, project: project() });
      await page.evaluate(takeStage);
      if (withPeer) {
        await page.addScriptTag({ path: library });
        await page.evaluate(addPeer);
      }
      return await page.evaluate(pan);
    } finally {
      await browser.close();
    }
  },
});

const besidePeer: StageBench = {
  withPeer: true,
  goals: { "stage: script": [1, "konva: script"], "stage: until drawn": [1, "konva: until drawn"] },
};

export const benches: readonly Bench[] = [
  bench("panning over 1,000 widgets", () => manyButtons(1000), besidePeer),
  bench("panning over 4,000 widgets", () => manyButtons(4000), besidePeer),
  bench("60 widgets with 3 effects and 2 groups turned in the plane", () => busyPage({ rotZ: 12 }), {
    goals: { "stage: script": 8 },
  }),
  bench("the same with the groups turned in space", () => busyPage({ rotY: 30 })),
];
