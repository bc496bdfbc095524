import { fieldsOf, textOf, type Fields } from "../../common/fields.ts";
import { STYLE_MARK } from "../../common/model/style-presets.ts";
import type { MapHost, TaskContext, TaskOperationResult, TaskStyleConfig, UiTaskHost } from "../contract.ts";
import { askWorkshop, ensureNodeService, jobRoute, type WorkshopRequest } from "./session.ts";
import type { Payload, StepCall, TaskCall } from "./workshop.ts";

/*
 * What the map and UI workshops have in common: they draw a design in a chosen style, which the user confirms or has
 * drawn again before it is taken apart.
 */

export const MAP_ACTIVE_STATUSES: ReadonlySet<string> = new Set(["starting", "running"]);
export const MAP_UNFINISHED_STATUSES: ReadonlySet<string> = new Set(["failed", "interrupted", "cancelled"]);
export const MAP_STATUS_LABELS: Readonly<Record<string, string>> = {
  starting: "正在准备",
  running: "制作中",
  queued: "排队中",
  awaiting_confirm: "待确认效果图",
  done: "已完成",
  completed: "已完成",
  failed: "生成未完成",
  interrupted: "制作已中断",
  cancelled: "已停止",
};

/** A prompt without the mark that a style preset left behind it, and that preset's id. */
export function splitStyleMark(prompt: string): { prompt: string; presetId: string } {
  const mark = STYLE_MARK.exec(prompt);
  return { prompt: (mark ? prompt.slice(0, mark.index) : prompt).trim(), presetId: mark?.[1] ?? "" };
}

export const styleConfigOf = (style: Fields, presetId = ""): TaskStyleConfig => ({
  artStyle: textOf(style.artStyle) || "guofeng",
  artStyleLabel: textOf(style.artStyleLabel),
  stylePresetId: textOf(style.stylePresetId) || presetId,
  renderStyle: style.renderStyle === "pixel" ? "pixel" : "smooth",
  coloringStyle: textOf(style.coloringStyle) || "cel",
  surfaceMaterial: textOf(style.surfaceMaterial) || "auto",
  pixelScale: Number(style.pixelScale) === 2 ? 2 : 3,
});

/** Without the split, a confirmation only files the design. */
export const splits = (payload: Payload): boolean => payload.skipSplit !== true;

/** Whether the workshop took the step but lets it wait for a slot. */
export const isQueued = (answer: Fields): boolean => fieldsOf(answer.job).status === "queued";

const STYLE_FIELDS = [
  "artStyle",
  "artStyleLabel",
  "stylePresetId",
  "stylePrompt",
  "renderStyle",
  "coloringStyle",
  "surfaceMaterial",
  "pixelScale",
];

/** What is not given stays as the job has it. */
export function redrawBody(payload: Payload): Fields {
  const style = STYLE_FIELDS.filter((name) => payload[name] !== undefined).map((name) => [
    name,
    payload[name],
  ]);
  const prompt = payload.prompt;
  return { ...(typeof prompt === "string" ? { prompt: prompt.trim() } : {}), ...Object.fromEntries(style) };
}

export const confirmed = (
  answer: { readonly skipSplit: boolean; readonly queued: boolean },
  texts: { readonly skipped: string; readonly waits: string; readonly started: string },
): TaskOperationResult => ({
  ok: true,
  confirmed: true,
  ...answer,
  message: answer.skipSplit ? texts.skipped : answer.queued ? texts.waits : texts.started,
});

export const redrawn = (queued: boolean, started: string): TaskOperationResult => ({
  ok: true,
  regenerated: true,
  queued,
  message: queued ? "当前并行已满（5/5），重绘任务已加入排队" : started,
});

/** Where the two workshops run, and in which words they refuse. */
interface DesignHost {
  readonly name: string;
  readonly host: (context: TaskContext) => MapHost | UiTaskHost | undefined;
  /** Where it puts the text of a refusal, best first. */
  readonly reasons?: readonly string[];
  readonly notDeleted: string;
}

/** What both do with their jobs in the same way. */
export function designJobs({ name, host, notDeleted, ...manner }: DesignHost) {
  const ask = async (task: TaskCall, route: string, request: WorkshopRequest): Promise<Fields> =>
    askWorkshop(await ensureNodeService(host(task), task, name), route, { ...manner, ...request });
  return {
    ask,
    /** Answers whether the step waits for a slot. */
    takeStep: async (task: StepCall, step: string, body: object, refused: string): Promise<boolean> => {
      const answer = await ask(task, jobRoute(task.id, step), { body, timeout: 15_000, refused });
      task.dequeue();
      return isQueued(answer);
    },
    stop: async (task: TaskCall): Promise<undefined> => {
      await host(task)?.cancelJob(task.id, task.owner);
    },
    remove: async (task: TaskCall, deleteFiles: boolean): Promise<object> => {
      await ask(task, `${jobRoute(task.id)}?deleteFiles=${deleteFiles ? 1 : 0}`, {
        method: "DELETE",
        body: { deleteFiles },
        timeout: 12_000,
        refused: notDeleted,
      });
      return {};
    },
  };
}
