import { listOf, numberOf, textOf } from "../../common/fields.ts";
import type {
  AudioJobRecord,
  AudioJobStatus,
  AudioJobStep,
  AudioJobStepId,
  AudioJobView,
  BgmSpec,
  JobSource,
  SoundAnalysis,
  SoundRecipe,
} from "../contract.ts";

type StepRow = Pick<AudioJobStep, "id" | "title" | "description">;

const steps = (rows: Readonly<Record<AudioJobStepId, readonly [title: string, description: string]>>) =>
  Object.entries(rows).map(([id, [title, description]]): StepRow => ({
    id: id as AudioJobStepId,
    title,
    description,
  }));

/** The same five ids everywhere, so that whoever reads only a job's `step` can place any of them. */
const AUDIO_JOB_STEPS = steps({
  prepare: ["需求分析与素材检索", "读取 380+ 真实 CC0 模板与物理建模合成器目录"],
  design: ["AI 分层配方编排", "由本机 AI 设计起手、主体、冲击与尾音多图层配方"],
  parse: ["配方解析与声学校验", "校验模板引用、混音增益、防削波限制与分类标签"],
  render: ["48kHz 立体声混音渲染", "执行真实拟音叠层、物理建模 DSP 与空间混响渲染"],
  save: ["成品入库与试听就绪", "保存成品音频并生成波形分析，随时可试听与精修"],
});

const BGM_JOB_STEPS = steps({
  prepare: ["画面与编曲需求解析", "整理 12 组原声/国风/交响乐器目录与参考图片上下文"],
  design: ["AI 多轨作曲与配器", "由本机 AI 编排旋律、和弦进行、低音与节奏织体"],
  parse: ["乐谱校验与循环对齐", "校验调式、节拍、音域及无缝循环小节结构"],
  render: ["48kHz 立体声管弦渲染", "合成多轨原声/交响乐器并应用模板级动态均衡"],
  save: ["BGM 入库与无缝试听", "保存无缝循环背景音乐并生成声学与和弦分析"],
});

const APIMART_MUSIC_JOB_STEPS = steps({
  prepare: ["整理参考上下文与需求", "结合参考地图/角色/UI/参考图解析高品质音乐描述"],
  design: ["提交云端", "提交至云端 Suno 音乐引擎"],
  parse: ["云端高品质作曲中", "实时等待云端 Suno 完成高保真音轨合成"],
  render: ["下载到本地与声学分析", "从云端下载全部候选音轨并转码为 48kHz 立体声 WAV"],
  save: ["入库背景音乐 BGM", "主音轨入库背景音乐库，其余候选可试听导入"],
});

const APIMART_SFX_JOB_STEPS = steps({
  prepare: ["整理参考上下文与需求", "结合参考地图/角色/UI/参考图规划高品质音效描述"],
  design: ["提交云端", "提交至云端 Suno 高品质音效引擎"],
  parse: ["云端高品质生成中", "实时等待云端完成高保真音效合成"],
  render: ["下载到本地与 WAV 校验", "从云端下载音频并转码为 48kHz 立体声 WAV"],
  save: ["入库音效成品库", "已下载入库并支持动作/UI工坊直接导入与多轨精修"],
});

const STOPPED: ReadonlySet<string> = new Set(["failed", "cancelled", "interrupted"]);

export function buildAudioSteps(step: string, status: string, kind = "sfx", provider = "") {
  const isMusic = kind === "bgm";
  const cloud = isMusic ? APIMART_MUSIC_JOB_STEPS : APIMART_SFX_JOB_STEPS;
  const rows = provider === "apimart" ? cloud : isMusic ? BGM_JOB_STEPS : AUDIO_JOB_STEPS;
  const done = status === "completed";
  const found = rows.findIndex(({ id }) => id === step);
  const index = done ? rows.length - 1 : Math.max(0, found);
  const here = STOPPED.has(status) ? "stopped" : "current";
  return {
    step: rows[index]?.id ?? "prepare",
    stepNumber: index + 1,
    totalSteps: rows.length,
    stepTitle: rows[index]?.title ?? "",
    steps: rows.map((row, at): AudioJobStep => ({
      ...row,
      state: done || at < index ? "done" : at === index ? here : "pending",
    })),
  };
}

const NAMES = {
  local: { sfx: "AI 音效任务", bgm: "AI 配乐任务" },
  apimart: { sfx: "Suno V6 音效任务", bgm: "Suno 音乐任务" },
} as const;

const orNull = <T>(value: unknown): T | null =>
  typeof value === "object" && value !== null ? (value as T) : null;

/** A complete view, however damaged the record. */
export function publicAiJob(job: JobSource): AudioJobView {
  const kind = job.kind === "bgm" ? "bgm" : "sfx";
  const provider = job.provider === "apimart" ? "apimart" : "local";
  const status = textOf(job.status) as AudioJobStatus;
  const progress = buildAudioSteps(textOf(job.step), status, kind, provider);
  const createdAt = numberOf(job.createdAt);
  return {
    id: textOf(job.id),
    kind,
    provider,
    name: textOf(job.name) || NAMES[provider][kind],
    mode: textOf(job.mode) || "create",
    prompt: textOf(job.prompt),
    category: textOf(job.category),
    tags: listOf(job.tags) as readonly string[],
    hasImage: job.hasImage === true,
    autoSave: job.autoSave === true,
    retryOf: textOf(job.retryOf) || null,
    status,
    queuePosition: numberOf(job.queuePosition),
    stage: textOf(job.stage) || progress.stepTitle,
    ...progress,
    notes: textOf(job.notes),
    error: textOf(job.error),
    resultSoundId: textOf(job.resultSoundId),
    resultBgmId: textOf(job.resultBgmId),
    apimartTaskId: textOf(job.apimartTaskId),
    serverTaskId: textOf(job.serverTaskId),
    apimartStatus: textOf(job.apimartStatus),
    apimartSpec: job.apimartSpec ?? null,
    refSummary: job.refSummary ?? null,
    candidateTracks: listOf(job.candidateTracks),
    recipe: orNull<SoundRecipe>(job.recipe),
    bgmSpec: orNull<BgmSpec>(job.bgmSpec),
    analysis: orNull<SoundAnalysis>(job.analysis),
    audioUrl: textOf(job.audioUrl),
    createdAt,
    updatedAt: numberOf(job.updatedAt) || createdAt,
  };
}

/** What `job.json` holds. */
export const storedAiJob = (job: JobSource): AudioJobRecord => ({
  ...publicAiJob(job),
  requestedName: textOf(job.requestedName),
  imagePath: textOf(job.imagePath),
  bpmHint: numberOf(job.bpmHint),
  barsHint: numberOf(job.barsHint) || 8,
  currentRecipe: orNull<SoundRecipe>(job.currentRecipe),
});
