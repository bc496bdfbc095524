import { entryOf, fieldsOf, textOf, type Fields } from "../common/fields.ts";
import type { TaskContext, TaskOperationResult } from "./contract.ts";
import { readDiskSkeletonJobs } from "./job-files.ts";
import { dequeueTaskEntry, type Payload } from "./queue.ts";
import { assertCapacity } from "./slots.ts";
import { continueTask, type TaskRequest } from "./task-control.ts";
import { hostSupportsNativeSlotQueue, jobRoute, MAP_REASONS } from "./workshops.ts";
import {
  askWorkshop,
  ensureEffectsSession,
  ensureNodeService,
  postSkeletonApi,
  WorkshopRefusal,
  type Address,
} from "./workshop-session.ts";

type StepCall = TaskRequest & { readonly owner: string };
type Step = (task: StepCall, payload: Payload) => Promise<TaskOperationResult>;

/** Takes the next step of a task that waits for the user, or goes on with it, without its workshop's page. */
export async function executeDirectAction(
  task: StepCall,
  action: string,
  payload: Payload,
): Promise<TaskOperationResult> {
  const step = entryOf(STEPS, action);
  if (!step) throw new Error(`不支持的任务操作：${action}`);
  return step(task, payload);
}

const STEPS: Readonly<Record<string, Step>> = {
  continue: continueTask,

  async confirm_map(task, payload) {
    const skipSplit = Boolean(payload["skipSplit"]);
    if (!skipSplit) assertRoom(task, "map");
    const queued = await askMap(task, "confirm", { skipSplit }, "确认地图效果图失败");
    return confirmed(
      { skipSplit, queued },
      {
        skipped: "已跳过拆解并直接生成地图工程",
        waits: "已确认效果图，当前并行已满（5/5），已加入排队等待空位后自动拆解",
        started: "已确认效果图，正在后台自动拆解地形与摆件",
      },
    );
  },

  async regen_map(task, payload) {
    assertRoom(task, "map");
    const queued = await askMap(task, "regen", redrawBody(payload), "重新生成地图效果图失败");
    return redrawn(queued, "已开始重新绘制地图效果图");
  },

  async confirm_ui(task, payload) {
    const skipSplit = Boolean(payload["skipSplit"]);
    if (!skipSplit) assertRoom(task, "ui");
    const body = { skipSplit, decomposeOptions: payload["decomposeOptions"] ?? null };
    const queued = await askUi(task, "confirm", body, "确认 UI 设计图失败");
    return confirmed(
      { skipSplit, queued },
      {
        skipped: "已直接创建 UI 工程",
        waits: "已确认主界面设计图，当前并行已满（5/5），已加入排队等待空位后自动拆件",
        started: "已确认主界面设计图，正在后台拆件并继续后续流程",
      },
    );
  },

  async regen_ui(task, payload) {
    assertRoom(task, "ui");
    const queued = await askUi(task, "regen", redrawBody(payload), "重绘 UI 主界面失败");
    return redrawn(queued, "正在后台重新生成主界面设计图");
  },

  async confirm_ui_subpages(task, payload) {
    const skipSplit = Boolean(payload["skipSplit"]);
    if (!skipSplit) assertRoom(task, "ui");
    const selected = payload["selectedSubpageIds"];
    const body = {
      skipSplit,
      selectedSubpageIds: Array.isArray(selected) ? selected : null,
      decomposeOptions: payload["decomposeOptions"] ?? null,
    };
    const queued = await askUi(task, "confirm-subpages", body, "确认子界面设计图失败");
    return confirmed(
      { skipSplit, queued },
      {
        skipped: "已装配子界面并写入 UI 工程",
        waits: "已确认子界面列表，当前并行已满（5/5），已加入排队等待空位后自动拆件",
        started: "已确认子界面列表，正在后台逐页拆件与级联绑定",
      },
    );
  },

  async regen_ui_subpage(task, payload) {
    const address = await uiAddress(task);
    // A job that is at it takes the page into its own queue of drawings.
    const status = textOf(fieldsOf(task.uiHost?.jobs.get(task.id))["status"]);
    const running = status === "starting" || status === "running" || status === "queued";
    if (!running) assertRoom(task, "ui");
    const answer = await askWorkshop(address, jobRoute(task.id, "regen-subpage"), {
      body: { subpageId: payload["subpageId"] },
      timeout: 15_000,
      refused: "重绘子界面失败",
    });
    const queued = isQueued(answer);
    return {
      ok: true,
      regenerated: true,
      queued,
      message: running
        ? "已加入该工程子界面重绘队列"
        : queued
          ? "当前并行已满（5/5），子界面重绘已加入排队"
          : "正在后台重绘所选子界面",
    };
  },

  async unqueue_ui_subpage(task, payload) {
    await askWorkshop(await uiAddress(task), jobRoute(task.id, "unqueue-subpage"), {
      body: { subpageId: payload["subpageId"] },
      timeout: 10_000,
      refused: "取消子界面排队失败",
    });
    return { ok: true, message: "已取消该子界面的重绘排队" };
  },

  async skeleton_local_preview({ host, owner, id }, { weaponMode }) {
    try {
      await postSkeletonApi(host, owner, jobRoute(id, "local-preview"), weaponMode ? { weaponMode } : {});
    } catch (error) {
      if (
        error instanceof WorkshopRefusal &&
        (error.code === "WEAPON_CHOICE_REQUIRED" || error.status === 409)
      )
        return { ok: false, weaponChoiceRequired: true, message: error.message };
      throw error;
    }
    return { ok: true, message: "角色试作已装配就绪，请核对预览并确认外观" };
  },

  async skeleton_recover(task, payload) {
    assertCapacity(task);
    const body = { keepEffects: Boolean(payload["keepEffects"]) };
    await postSkeletonApi(task.host, task.owner, jobRoute(task.id, "recover"), body);
    dequeue(task);
    return { ok: true, message: "已启动角色智能补齐恢复" };
  },

  async skeleton_confirm({ host, owner, id }) {
    const { jobs } = await readDiskSkeletonJobs(host, owner);
    const files = jobs.find((job) => job["id"] === id)?.["files"];
    if (!files) throw new Error("未找到待确认的角色输出文件清单");
    await postSkeletonApi(host, owner, jobRoute(id, "confirm"), { files });
    return { ok: true, confirmed: true, message: "已完成角色外观确认并封存入库" };
  },

  effects_repair: (task) => restartEffect(task, "repair", "已启动特效智能修复续跑"),
  effects_retry: (task) => restartEffect(task, "retry", "已重新启动特效制作"),
};

/** Refuses at the limit, unless the workshop lets the job wait for a slot itself. */
function assertRoom(context: TaskContext, system: string): void {
  if (!hostSupportsNativeSlotQueue(context, system)) assertCapacity(context);
}

const dequeue = ({ owner, system, id }: StepCall) => dequeueTaskEntry(owner, system, id);

/** Whether the workshop took the step but lets it wait for a slot. */
const isQueued = (answer: Fields): boolean => fieldsOf(answer["job"])["status"] === "queued";

async function askMap(task: StepCall, step: string, body: object, refused: string): Promise<boolean> {
  const address = await ensureNodeService(task.mapHost, task.owner, "地图工坊");
  const wish = { body, timeout: 15_000, refused, reasons: MAP_REASONS };
  const answer = await askWorkshop(address, jobRoute(task.id, step), wish);
  dequeue(task);
  return isQueued(answer);
}

const uiAddress = ({ uiHost, owner }: StepCall): Promise<Address> =>
  ensureNodeService(uiHost, owner, "UI工坊");

async function askUi(task: StepCall, step: string, body: object, refused: string): Promise<boolean> {
  const answer = await askWorkshop(await uiAddress(task), jobRoute(task.id, step), {
    body,
    timeout: 15_000,
    refused,
  });
  dequeue(task);
  return isQueued(answer);
}

async function restartEffect(task: StepCall, route: string, message: string): Promise<TaskOperationResult> {
  assertCapacity(task);
  const { address, headers } = await ensureEffectsSession(task.effectsHost, task.owner);
  await askWorkshop(address, jobRoute(task.id, route), {
    headers,
    timeout: 12_000,
    refused: "特效任务操作失败",
  });
  dequeue(task);
  return { ok: true, continued: true, message };
}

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
function redrawBody(payload: Payload): Fields {
  const style = STYLE_FIELDS.filter((name) => payload[name] !== undefined).map((name) => [
    name,
    payload[name],
  ]);
  const prompt = payload["prompt"];
  return { ...(typeof prompt === "string" ? { prompt: prompt.trim() } : {}), ...Object.fromEntries(style) };
}

const confirmed = (
  answer: { readonly skipSplit: boolean; readonly queued: boolean },
  texts: { readonly skipped: string; readonly waits: string; readonly started: string },
): TaskOperationResult => ({
  ok: true,
  confirmed: true,
  ...answer,
  message: answer.skipSplit ? texts.skipped : answer.queued ? texts.waits : texts.started,
});

const redrawn = (queued: boolean, started: string): TaskOperationResult => ({
  ok: true,
  regenerated: true,
  queued,
  message: queued ? "当前并行已满（5/5），重绘任务已加入排队" : started,
});
