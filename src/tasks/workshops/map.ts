/*
 * Shows the map workshop's jobs as tasks and lets the user confirm, redraw, retry, stop or remove
 * them. Jobs come from the running host or, without one, from the job.json files in the account's
 * folder; normalizeMapTask turns either into a record, and storedTask first looks on the disk for
 * a picture when the job names none. A job's kind picks a table of steps, from which position,
 * titles and progress follow. Requests go through the helpers that designJobs builds once for this
 * workshop. Map names come from a cache that is shared by all calls and kept by folder.
 */
import { stat } from "node:fs/promises";
import path from "node:path";
import { entryOf, fieldsOf, firstText, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { withoutRetried } from "../../common/model/retried.ts";
import type { MapHost, TaskContext, TaskRecord, TaskSubItem } from "../contract.ts";
import {
  ownSteps,
  SLOT_WAIT_TITLE,
  slotCapabilities,
  slotJob,
  stepsUpTo,
  type StepInfo,
} from "../task-record.ts";
import {
  confirmed,
  designJobs,
  MAP_ACTIVE_STATUSES,
  MAP_STATUS_LABELS,
  MAP_UNFINISHED_STATUSES,
  redrawBody,
  redrawn,
  splits,
  splitStyleMark,
  styleConfigOf,
} from "./designs.ts";
import {
  FolderFacts,
  JOB_NAME,
  readJob,
  readNamedJobs,
  resolveUserStorageRoot,
  type JobsRead,
} from "./job-files.ts";
import { assetFile, picture } from "./media-files.ts";
import { jobRoute, listed, liveAddress } from "./session.ts";
import type { Workshop } from "./workshop.ts";

/**
 * Binds the shared helpers to this workshop, so every request made through ask, takeStep or remove
 * looks for a refusal's text under "detail" before "error".
 */
const { ask, takeStep, stop, remove } = designJobs({
  name: "地图工坊",
  host: ({ mapHost }) => mapHost,
  reasons: ["detail", "error"],
  notDeleted: "删除地图任务失败",
});

/** What the client knows of the map workshop's tasks. */
export const map: Workshop = {
  id: JOB_NAME,
  wrongId: "地图任务编号无效",
  notRunning: "地图工坊未运行",
  queuesSteps: true,
  host: ({ mapHost }) => mapHost,
  running: ({ mapHost }) => mapHost?.activeJobCount ?? 0,

  async tasks(context) {
    const { mapHost, owner } = context;
    const live = liveAddress(mapHost, owner);
    const [{ jobs, ...read }, mapTitleMap] = await Promise.all([
      live ? listed(live, "api/jobs") : readDiskMapJobs(mapHost, owner),
      readMapTitleIndex(mapHost, owner),
    ]);
    // A queued job goes on as well, though it is not active; without a live host nothing does.
    const goesOn = ({ status }: Fields) =>
      Boolean(live) && (MAP_ACTIVE_STATUSES.has(textOf(status)) || status === "queued");
    // A live job is taken as reported, while a stored one may need a look at the disk for its
    // picture. The lookups run side by side, and Promise.all keeps the jobs' order.
    const tasks = withoutRetried(jobs, goesOn).map(async (job) =>
      live ? normalizeMapTask(job, { mapTitleMap }) : storedTask(job, context, mapTitleMap),
    );
    return { tasks: await Promise.all(tasks), ...read };
  },

  route: jobRoute,
  stored: ({ mapHost, owner }) => readDiskMapJobs(mapHost, owner),
  async record(answer, context, offline) {
    const mapTitleMap = await readMapTitleIndex(context.mapHost, context.owner);
    // The service's answer may wrap the job in a "job" field or be the job itself. A stored job is
    // always passed bare.
    return offline
      ? storedTask(answer, context, mapTitleMap)
      : normalizeMapTask(answer.job ?? answer, { mapTitleMap });
  },

  async media({ mapHost, owner, id }) {
    const root = resolveUserStorageRoot(mapHost, owner);
    if (!root) return undefined;
    // The job in the host's memory goes before its file. When job.json can't be read, the job has
    // no id, and the search below ends without a picture.
    const job = fieldsOf(mapHost?.jobs?.get(id) ?? (await readJob(path.join(root, "jobs", id))));
    const file = await findMapJobPreviewOnDisk(root, job);
    return file ? picture(root, [file]) : undefined;
  },

  resume: (task) => ask(task, jobRoute(task.id, "retry"), { timeout: 10_000, refused: "重试地图任务失败" }),
  stop,
  remove,

  steps: {
    confirm_map: {
      queueLabel: "确认效果图并自动拆解",
      startsWork: splits,
      async run(task, payload) {
        const skipSplit = Boolean(payload.skipSplit);
        // Skipping the split starts no work that needs a slot, so a confirmation that only files
        // the design goes through even when there is no room.
        if (!skipSplit) task.assertRoom();
        // takeStep also takes the task out of the client's queue, but only once the workshop has
        // accepted; a refusal leaves it there.
        const queued = await takeStep(task, "confirm", { skipSplit }, "确认地图效果图失败");
        return confirmed(
          { skipSplit, queued },
          {
            skipped: "已跳过拆解并直接生成地图工程",
            waits: "已确认效果图，当前并行已满（5/5），已加入排队等待空位后自动拆解",
            started: "已确认效果图，正在后台自动拆解地形与摆件",
          },
        );
      },
    },
    regen_map: {
      queueLabel: "重新生成地图效果图",
      async run(task, payload) {
        task.assertRoom();
        const queued = await takeStep(task, "regen", redrawBody(payload), "重新生成地图效果图失败");
        return redrawn(queued, "已开始重新绘制地图效果图");
      },
    },
  },
};

const MAP_KIND_LABELS: Readonly<Record<string, string>> = {
  concept: "整图创建",
  auto_build: "效果图建图",
  expand: "无缝扩图",
  repaint: "局部重绘",
  asset: "生成摆件/地砖",
  analyze_split: "场景拆件",
};

/** Kinds that work on a part of a map that exists. */
const MAP_SUBTASK_KINDS = new Set(["expand", "repaint", "asset", "analyze_split"]);

/**
 * The order is the order of work: a step's index plus one is the number shown, and a job's "step"
 * is matched against these ids. normalizeMapTask puts a job that awaits confirmation at index 1,
 * so in "concept" the drawing of the picture has to stay second.
 */
export const MAP_STEP_SETS: Readonly<Record<string, readonly StepInfo[]>> = {
  concept: [
    {
      id: "prepare",
      title: "准备参数与参考图",
      description: "校验地图类型、风格、画面模式与参考图素材",
    },
    {
      id: "concept",
      title: "AI 生成成品效果图",
      description: "由本机 AI 生成高清成品效果图（像素风自动对齐网格）",
    },
    {
      id: "analyze",
      title: "识别地形与独立物件",
      description: "分析效果图地形分区、可行走区域与可移动摆件",
    },
    {
      id: "extract",
      title: "提取摆件与重建底图/瓦片",
      description: "透明抠图提取摆件，并生成干净底图或规则无缝瓦片",
    },
    {
      id: "assemble",
      title: "装配图层与工程入库",
      description: "组装分层地图、碰撞、玩法入口并保存到我的地图工程",
    },
  ],
  auto_build: [
    {
      id: "prepare",
      title: "载入效果图与尺寸规划",
      description: "读取已确认效果图并计算网格与分层参数",
    },
    {
      id: "analyze",
      title: "识别地形与独立物件",
      description: "识别主要地形分区、建筑与可移动摆件位置",
    },
    {
      id: "extract",
      title: "提取摆件与重建底图/瓦片",
      description: "抠图提取摆件并重建规则瓦片或无物件干净底图",
    },
    {
      id: "assemble",
      title: "装配图层与工程入库",
      description: "写入碰撞、玩法逻辑与分层数据并保存到工程",
    },
  ],
  expand: [
    {
      id: "prepare",
      title: "截取相邻边缘上下文",
      description: "提取相邻区块 256px 边缘切片与画风锚点",
    },
    {
      id: "generate",
      title: "AI 生成无缝延展区块",
      description: "向目标方向延续地貌、道路与透视生成新区块",
    },
    { id: "postprocess", title: "画质与像素网格对齐", description: "执行尺寸校准与像素调色板统一" },
    { id: "save", title: "写入区块并就绪", description: "保存扩展区块并拼接到地图画布" },
  ],
  repaint: [
    {
      id: "prepare",
      title: "截取选区与周边上下文",
      description: "截取框选区域及四周过渡边缘供 AI 参考",
    },
    { id: "generate", title: "AI 按原风格局部重绘", description: "按修改要求重画中心区域并保持边缘连续" },
    { id: "postprocess", title: "羽化融合贴回底图", description: "将重绘结果自然融合回原底图区块" },
    { id: "save", title: "保存重绘底图", description: "写入新底图并更新画布" },
  ],
  asset: [
    { id: "prepare", title: "提取当前地图风格锚点", description: "读取参考图与底图画风、光照和视角信息" },
    {
      id: "generate",
      title: "AI 绘制同风格部件",
      description: "按当前地图风格单独绘制透明底摆件或地砖",
    },
    {
      id: "postprocess",
      title: "自动抠图 / 无缝规整",
      description: "执行透明抠图或四方无缝平铺与像素对齐",
    },
    { id: "save", title: "部件入库就绪", description: "保存到地图专属素材库并加入画板" },
  ],
  analyze_split: [
    { id: "prepare", title: "读取当前底图与参考图", description: "准备底图画风锚点与拆件任务目录" },
    {
      id: "analyze",
      title: "AI 分析场景与拆分素材",
      description: "分析构图并生成同风格无缝地砖与独立摆件",
    },
    { id: "extract", title: "批量无缝规整与透明抠图", description: "处理全部拆出地砖和透明底摆件" },
    { id: "save", title: "拆件素材入库", description: "保存新地砖和摆件到当前地图专属库" },
  ],
};

/** Columns grow eastwards, rows southwards. */
const EXPAND_DIR_DELTAS: Readonly<Record<string, readonly [column: number, row: number]>> = {
  north: [0, -1],
  south: [0, 1],
  west: [-1, 0],
  east: [1, 0],
  northwest: [-1, -1],
  northeast: [1, -1],
  southwest: [-1, 1],
  southeast: [1, 1],
};

export interface MapTaskOptions {
  readonly offline?: boolean;
  /** Map names by map id. */
  readonly mapTitleMap?: ReadonlyMap<string, string> | undefined;
  /** A preview of the job lies in its folder. */
  readonly hasDiskPreview?: boolean;
}

/** The addresses under which a map job names its pictures, best first. */
function mapPreviewAddresses(job: Fields): string[] {
  const result = fieldsOf(job.result);
  return [
    job.previewUrl,
    result.conceptImageUrl,
    fieldsOf(result.chunk).imageUrl,
    result.imageUrl,
    fieldsOf(result.asset).textureUrl,
  ]
    .map(textOf)
    .filter((address) => address !== "");
}

/** A job of the map workshop. */
export function normalizeMapTask(input: unknown, options: MapTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, mapTitleMap, hasDiskPreview = false } = options;
  const stored = textOf(job.status) || "running";
  // Offline, work that was running or queued has stopped, so it reads as interrupted and can be
  // continued. A job that awaits confirmation keeps its status, since it waits for the user and
  // not for the host.
  const halted = offline && (MAP_ACTIVE_STATUSES.has(stored) || stored === "queued");
  const status = halted ? "interrupted" : stored;
  const waits = !offline && status === "queued";
  const active = !offline && MAP_ACTIVE_STATUSES.has(status);
  const awaiting = status === "awaiting_confirm";
  const done = status === "done" || status === "completed";
  const failed = MAP_UNFINISHED_STATUSES.has(status);

  const wanted = textOf(job.kind);
  // Only the table's own keys count: a job without a kind, or with an inherited name such as
  // "constructor", gets the steps of "concept".
  const kind = Object.hasOwn(MAP_STEP_SETS, wanted) ? wanted : "concept";
  const table = MAP_STEP_SETS[kind] ?? [];
  const found = table.findIndex(({ id }) => id === job.step);
  // The index, from 0, of the step the job is at. A finished job stands at the last step, and a
  // known step id beats the reported number. That number is held within the table: with four
  // steps, 9 gives index 3, while 0 gives index 0.
  const current = done
    ? table.length - 1
    : awaiting
      ? 1
      : found >= 0
        ? found
        : Math.min(Math.max(Math.floor(numberOf(job.stepNumber, 1)), 1), table.length) - 1;
  const title = table[current]?.title ?? "";

  const meta = fieldsOf(job.meta);
  const resultMap = fieldsOf(fieldsOf(job.result).map);
  const name = textOf(job.name);
  const mapId = textOf(job.mapId);
  const resultMapId = textOf(job.resultMapId) || textOf(resultMap.id);
  // The map a job was started on goes before the one it produced. A job with neither has no parent
  // scope.
  const parentId = mapId || resultMapId;
  const isSubtask = MAP_SUBTASK_KINDS.has(kind);
  const kindLabel = entryOf(MAP_KIND_LABELS, kind) ?? "地图任务";
  // The preset id from the prompt's mark serves styleConfigOf only as a fallback, when meta names
  // no preset itself.
  const { prompt, presetId } = splitStyleMark(firstText(fieldsOf(meta.params).prompt, meta.prompt));

  // A failed job can be redrawn only when it is a "concept" job that stopped at "prepare" or
  // "concept"; one that failed at "extract" can only be continued. slotJob is spread last, so its
  // fields win over any of the same name above.
  return {
    name: name || textOf(job.title) || "地图制作任务",
    subtitle: textOf(job.subtitle),
    kind,
    kindLabel,
    isSubtask,
    subtaskKindLabel: isSubtask ? kindLabel : "",
    parentScope: parentId
      ? {
          id: parentId,
          name:
            mapTitleMap?.get(parentId) ||
            firstText(resultMap.name, meta.mapName, kind === "concept" && name) ||
            "地图工程",
          type: "map-project",
          typeLabel: "地图工程",
        }
      : null,
    subItems: buildMapExpandSubItems(job, { active, failed, done }),
    statusLabel: entryOf(MAP_STATUS_LABELS, status) ?? "制作中",
    canContinue: failed,
    needsAction: awaiting,
    failed,
    stepNumber: current + 1,
    totalSteps: table.length,
    stepTitle: waits ? SLOT_WAIT_TITLE : awaiting ? "等待确认效果图" : textOf(job.stepTitle) || title,
    stage: textOf(job.stage) || title,
    hasPreview: hasDiskPreview || mapPreviewAddresses(job).length > 0,
    actionCapabilities: {
      ...slotCapabilities(active, waits),
      canContinue: failed,
      canEnqueue: failed || awaiting,
      canConfirmConcept: awaiting,
      canSkipSplitConfirm: awaiting,
      canRegenConcept:
        awaiting || (failed && kind === "concept" && (job.step === "prepare" || job.step === "concept")),
    },
    // The picture to confirm is there, so its step is done as well.
    steps: stepsUpTo(ownSteps(table, listOf(job.steps)), current, { done, failed }).map((step, index) =>
      awaiting && index === current ? { ...step, state: "done" } : step,
    ),
    mapId,
    resultMapId,
    prompt,
    styleConfig: styleConfigOf(meta, presetId),
    ...slotJob("map", job, { status, active, waits, done }),
  };
}

/** The chunks of an expansion in several directions, each with its own progress. */
function buildMapExpandSubItems(
  job: Fields,
  state: { readonly active: boolean; readonly failed: boolean; readonly done: boolean },
): TaskSubItem[] {
  if (job.kind !== "expand") return [];
  const meta = fieldsOf(job.meta);
  const chunks = expandTargets(meta);
  // A single chunk needs no list of its own, as the task's progress already tells all about it.
  if (chunks.length < 2) return [];
  const finished = new Set(listOf(fieldsOf(job.result).chunks).map(chunkKey));
  // When the whole job is done, no chunk stays open, even if the result doesn't list each of them.
  const open = chunks.filter((chunk) => !state.done && !finished.has(chunk));
  // The target that the job names goes first; without one, the first open chunk is taken to be in
  // the making. Nothing is being made while the job is not active.
  const making = state.active ? (meta.activeTarget ? chunkKey(meta.activeTarget) : open[0]) : undefined;
  const queue = open.filter((chunk) => chunk !== making);
  // For an active job with chunks "1,0", "2,0" and "3,0", of which the first is finished and no
  // target is named, this gives done, running and queued as #1. Being finished is checked first,
  // so a named target that is already in the result shows as done.
  return chunks.map((id) => {
    const item = { id, name: `区块 (${id.replace(",", ", ")})` };
    if (!open.includes(id)) return { ...item, status: "done", statusLabel: "已完成" };
    if (id === making) return { ...item, status: "running", statusLabel: "生成中" };
    const queuePosition = queue.indexOf(id) + 1;
    if (state.active)
      return { ...item, status: "queued", statusLabel: `排队 #${queuePosition}`, queuePosition };
    if (state.failed) return { ...item, status: "failed", statusLabel: "待续跑" };
    return { ...item, status: "pending", statusLabel: "待生成" };
  });
}

/**
 * Targets, finished chunks and the active target are compared by this text, so all must pass
 * through here or, as in expandTargets, be built in the same form.
 */
const chunkKey = (chunk: unknown): string => {
  const { col, row } = fieldsOf(chunk);
  return `${numberOf(col)},${numberOf(row)}`;
};

function expandTargets(meta: Fields): string[] {
  const targets = listOf(meta.targets);
  // Several explicit targets win over directions. With fewer, the chunks are worked out from the
  // anchor: column 2, row 3 with "north" and "east" gives "2,2" and "3,3". An unknown direction is
  // dropped.
  if (targets.length > 1) return targets.map(chunkKey);
  const directions = listOf(meta.directions);
  if (directions.length < 2) return [];
  return directions.flatMap((direction) => {
    const delta = entryOf(EXPAND_DIR_DELTAS, textOf(direction));
    if (!delta) return [];
    const [column, row] = delta;
    return [`${numberOf(meta.anchorCol) + column},${numberOf(meta.anchorRow) + row}`];
  });
}

async function readDiskMapJobs(host: MapHost | undefined, owner: string | undefined): Promise<JobsRead> {
  const root = resolveUserStorageRoot(host, owner);
  return readNamedJobs(root && path.join(root, "jobs"), JOB_NAME);
}

/** A task from its file, with a look for its picture where the job names none. */
async function storedTask(
  job: Fields,
  { mapHost, owner }: TaskContext,
  mapTitleMap: ReadonlyMap<string, string>,
): Promise<TaskRecord> {
  const root = resolveUserStorageRoot(mapHost, owner);
  // An address in the job is enough to announce a preview, without a check that its file exists.
  // The disk is searched only when there is none, which spares a listing many file lookups.
  const hasDiskPreview =
    mapPreviewAddresses(job).length === 0 && (await findMapJobPreviewOnDisk(root, job)) !== undefined;
  return normalizeMapTask(job, { offline: true, mapTitleMap, hasDiskPreview });
}

/**
 * One cache for all accounts: facts are kept by folder path, and each account's folders have their
 * own. Documents without an id or a name are kept here and passed over by readMapTitleIndex.
 */
const mapNames = new FolderFacts((document) => {
  const { id, name } = fieldsOf(document);
  return { id: textOf(id), name: textOf(name) };
});

/** Map names by map id. A project's name wins over a template's. */
async function readMapTitleIndex(
  host: MapHost | undefined,
  owner: string | undefined,
): Promise<ReadonlyMap<string, string>> {
  const root = resolveUserStorageRoot(host, owner);
  const titles = new Map<string, string>();
  if (!root) return titles;
  // The order decides: projects are read first, and a later document doesn't replace a name
  // already set for the same id.
  for (const folder of ["projects", "templates"])
    for (const { id, name } of await mapNames.read(path.join(root, folder)))
      if (id && name && !titles.has(id)) titles.set(id, name);
  return titles;
}

/** A job's picture on the disk, under the addresses it names or else in its folder. */
async function findMapJobPreviewOnDisk(root: string | undefined, job: Fields): Promise<string | undefined> {
  const id = textOf(job.id);
  if (!root || !id) return undefined;
  for (const address of mapPreviewAddresses(job)) {
    const file = assetFile(root, "map-assets", address);
    if (file && (await fileSize(file)) !== undefined) return file;
  }
  for (const name of MAP_PREVIEWS) {
    const file = path.join(root, "jobs", id, name);
    // A size of 0 is falsy, so an empty picture is passed over just like a missing one.
    if (await fileSize(file)) return file;
  }
  return undefined;
}

/**
 * Every failure of stat gives undefined instead of an error, so one unreadable file doesn't end
 * the search.
 */
const fileSize = (file: string): Promise<number | undefined> =>
  stat(file).then(
    (found) => found.size,
    () => undefined,
  );

/**
 * The first of these that exists and isn't empty is shown, so the order is the preference:
 * "concept_pixel.png" goes before "concept.png".
 */
const MAP_PREVIEWS = [
  "concept_pixel.png",
  "concept_fit.png",
  "concept_approved.png",
  "concept.png",
  "concept.webp",
  "concept.jpg",
  "clean_pixel.png",
  "clean_base.png",
  "merged.png",
  "expand.png",
  "asset.png",
  "output.png",
];
