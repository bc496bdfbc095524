import { entryOf, fieldsOf, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import type { TaskRecord, TaskSubItem } from "./contract.ts";
import {
  bucketOf,
  firstText,
  identity,
  MAP_ACTIVE_STATUSES,
  MAP_STATUS_LABELS,
  MAP_UNFINISHED_STATUSES,
  milliseconds,
  ownSteps,
  SLOT_WAIT_TITLE,
  slotCapabilities,
  slotWait,
  splitStyleMark,
  stepsUpTo,
  styleConfigOf,
  type StepInfo,
} from "./task-record.ts";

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
export function mapPreviewAddresses(job: Fields): string[] {
  const result = fieldsOf(job["result"]);
  return [
    job["previewUrl"],
    result["conceptImageUrl"],
    fieldsOf(result["chunk"])["imageUrl"],
    result["imageUrl"],
    fieldsOf(result["asset"])["textureUrl"],
  ]
    .map(textOf)
    .filter((address) => address !== "");
}

/** A job of the map workshop. */
export function normalizeMapTask(input: unknown, options: MapTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, mapTitleMap, hasDiskPreview = false } = options;
  const stored = textOf(job["status"]) || "running";
  const halted = offline && (MAP_ACTIVE_STATUSES.has(stored) || stored === "queued");
  const status = halted ? "interrupted" : stored;
  const waits = !offline && status === "queued";
  const active = !offline && MAP_ACTIVE_STATUSES.has(status);
  const awaiting = status === "awaiting_confirm";
  const done = status === "done" || status === "completed";
  const failed = MAP_UNFINISHED_STATUSES.has(status);

  const wanted = textOf(job["kind"]);
  const kind = Object.hasOwn(MAP_STEP_SETS, wanted) ? wanted : "concept";
  const table = MAP_STEP_SETS[kind] ?? [];
  const found = table.findIndex(({ id }) => id === job["step"]);
  const current = done
    ? table.length - 1
    : awaiting
      ? 1
      : found >= 0
        ? found
        : Math.min(Math.max(Math.floor(numberOf(job["stepNumber"], 1)), 1), table.length) - 1;
  const title = table[current]?.title ?? "";

  const meta = fieldsOf(job["meta"]);
  const resultMap = fieldsOf(fieldsOf(job["result"])["map"]);
  const name = textOf(job["name"]);
  const mapId = textOf(job["mapId"]);
  const resultMapId = textOf(job["resultMapId"]) || textOf(resultMap["id"]);
  const parentId = mapId || resultMapId;
  const isSubtask = MAP_SUBTASK_KINDS.has(kind);
  const kindLabel = entryOf(MAP_KIND_LABELS, kind) ?? "地图任务";
  const { prompt, presetId } = splitStyleMark(firstText(fieldsOf(meta["params"])["prompt"], meta["prompt"]));

  return {
    name: name || textOf(job["title"]) || "地图制作任务",
    subtitle: textOf(job["subtitle"]),
    kind,
    kindLabel,
    isSubtask,
    subtaskKindLabel: isSubtask ? kindLabel : "",
    parentScope: parentId
      ? {
          id: parentId,
          name:
            mapTitleMap?.get(parentId) ||
            firstText(resultMap["name"], meta["mapName"], kind === "concept" && name) ||
            "地图工程",
          type: "map-project",
          typeLabel: "地图工程",
        }
      : null,
    subItems: buildMapExpandSubItems(job, { active, failed, done }),
    status,
    statusLabel: entryOf(MAP_STATUS_LABELS, status) ?? "制作中",
    active,
    canStop: active || waits,
    canContinue: failed,
    needsAction: awaiting,
    done,
    failed,
    stepNumber: current + 1,
    totalSteps: table.length,
    stepTitle: waits ? SLOT_WAIT_TITLE : awaiting ? "等待确认效果图" : textOf(job["stepTitle"]) || title,
    stage: textOf(job["stage"]) || title,
    error: textOf(job["error"]),
    hasPreview: hasDiskPreview || mapPreviewAddresses(job).length > 0,
    previewToken: firstText(job["updatedAt"], job["createdAt"], status),
    createdAt: milliseconds(job["createdAt"]),
    bucket: bucketOf({ active, queued: waits, done }),
    actionCapabilities: {
      ...slotCapabilities(active, waits),
      canContinue: failed,
      canEnqueue: failed || awaiting,
      canConfirmConcept: awaiting,
      canSkipSplitConfirm: awaiting,
      canRegenConcept:
        awaiting ||
        (failed && kind === "concept" && (job["step"] === "prepare" || job["step"] === "concept")),
    },
    // The picture to confirm is there, so its step is done as well.
    steps: stepsUpTo(ownSteps(table, listOf(job["steps"])), current, { done, failed }).map((step, index) =>
      awaiting && index === current ? { ...step, state: "done" } : step,
    ),
    mapId,
    resultMapId,
    prompt,
    styleConfig: styleConfigOf(meta, presetId),
    ...identity("map", job),
    ...slotWait(waits, numberOf(job["queuePosition"])),
  };
}

/** The chunks of an expansion in several directions, each with its own progress. */
function buildMapExpandSubItems(
  job: Fields,
  state: { readonly active: boolean; readonly failed: boolean; readonly done: boolean },
): TaskSubItem[] {
  if (job["kind"] !== "expand") return [];
  const meta = fieldsOf(job["meta"]);
  const chunks = expandTargets(meta);
  if (chunks.length < 2) return [];
  const finished = new Set(listOf(fieldsOf(job["result"])["chunks"]).map(chunkKey));
  const open = chunks.filter((chunk) => !state.done && !finished.has(chunk));
  const making = state.active ? (meta["activeTarget"] ? chunkKey(meta["activeTarget"]) : open[0]) : undefined;
  const queue = open.filter((chunk) => chunk !== making);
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

const chunkKey = (chunk: unknown): string => {
  const { col, row } = fieldsOf(chunk);
  return `${numberOf(col)},${numberOf(row)}`;
};

function expandTargets(meta: Fields): string[] {
  const targets = listOf(meta["targets"]);
  if (targets.length > 1) return targets.map(chunkKey);
  const directions = listOf(meta["directions"]);
  if (directions.length < 2) return [];
  return directions.flatMap((direction) => {
    const delta = entryOf(EXPAND_DIR_DELTAS, textOf(direction));
    if (!delta) return [];
    const [column, row] = delta;
    return [`${numberOf(meta["anchorCol"]) + column},${numberOf(meta["anchorRow"]) + row}`];
  });
}
