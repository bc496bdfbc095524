import { entryOf, fieldsOf, listOf, numberOf, textOf } from "../common/fields.ts";
import type { TaskRecord } from "./contract.ts";
import {
  bucketOf,
  AUDIO_ACTIVE_STATUSES,
  AUDIO_STATUS_LABELS,
  AUDIO_UNFINISHED_STATUSES,
  firstText,
  identity,
  milliseconds,
  ownSteps,
  SLOT_WAIT_TITLE,
  slotCapabilities,
  slotWait,
  stepsUpTo,
} from "./task-record.ts";

export const AUDIO_STEPS = [
  { id: "prepare", title: "需求分析与素材检索", description: "读取真实 CC0 模板与物理建模合成器目录" },
  { id: "design", title: "AI 分层配方编排", description: "由本机 AI 设计多图层音频配方" },
  { id: "parse", title: "配方解析与声学校验", description: "校验模板引用、混音增益与分类标签" },
  { id: "render", title: "48kHz 立体声混音渲染", description: "执行拟音叠层、物理建模与空间混响渲染" },
  { id: "save", title: "成品入库与试听就绪", description: "保存音频成品并生成波形分析" },
] as const;

/** A job of the audio workshop: music, or one sound effect. */
export function normalizeAudioTask(input: unknown, options: { readonly offline?: boolean } = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false } = options;
  const stored = textOf(job["status"]);
  const halted = offline && (AUDIO_ACTIVE_STATUSES.has(stored) || stored === "queued");
  const status = halted ? "interrupted" : stored || "running";
  const waits = !offline && status === "queued";
  const active = !offline && AUDIO_ACTIVE_STATUSES.has(status);
  const done = status === "completed";
  const failed = AUDIO_UNFINISHED_STATUSES.has(status);
  const resultSoundId = textOf(job["resultSoundId"]);
  const resultBgmId = textOf(job["resultBgmId"]);
  const canContinue = failed && !resultSoundId && !resultBgmId;
  const music = job["kind"] === "bgm";

  const found = AUDIO_STEPS.findIndex(({ id }) => id === job["step"]);
  const current = done ? AUDIO_STEPS.length - 1 : Math.max(found, 0);
  const title = AUDIO_STEPS[current]?.title ?? "";

  return {
    name: textOf(job["name"]) || (music ? "AI 配乐任务" : "AI 音效任务"),
    kind: music ? "bgm" : "sfx",
    kindLabel: music ? "场景配乐" : "游戏音效",
    isSubtask: false,
    subtaskKindLabel: "",
    parentScope: null,
    subItems: [],
    status,
    statusLabel: entryOf(AUDIO_STATUS_LABELS, status) ?? "制作中",
    active,
    canStop: active || waits,
    canContinue,
    needsAction: false,
    done,
    failed,
    stepNumber: current + 1,
    totalSteps: AUDIO_STEPS.length,
    stepTitle: waits ? SLOT_WAIT_TITLE : title,
    stage: textOf(job["stage"]) || title,
    error: textOf(job["error"]),
    hasPreview: Boolean(job["hasImage"]) || Boolean(job["imagePath"]),
    previewToken: firstText(job["updatedAt"], job["createdAt"], status),
    createdAt: milliseconds(job["createdAt"]),
    bucket: bucketOf({ active, queued: waits, done }),
    actionCapabilities: {
      ...slotCapabilities(active, waits),
      canContinue,
      canEnqueue: canContinue,
    },
    steps: stepsUpTo(ownSteps(AUDIO_STEPS, listOf(job["steps"])), current, { done, failed }),
    resultSoundId,
    resultBgmId,
    hasAudioPreview: done && Boolean(resultSoundId || resultBgmId || job["audioUrl"]),
    ...identity("audio", job),
    ...slotWait(waits, numberOf(job["queuePosition"])),
  };
}
