import type {
  AudioJobStatus,
  ListedBgm,
  ListedSound,
  SampleEntry,
  SoundAnalysis,
  SoundLayer,
  SoundRecipe,
} from "../contract.ts";
import { CATEGORY_CATALOG, ROOM_CATALOG, SYNTH_CATALOG } from "../library/catalogue.ts";
import type { AudioJob, Bootstrap } from "../page/answers.ts";

const NOON = Date.UTC(2026, 4, 12, 4);

/** A strike that rings out: what most effects look like. */
const waveform = (seed: number, points = 144) =>
  Array.from({ length: points }, (_, index) => {
    const at = index / points;
    const attack = Math.min(1, at * (6 + (seed % 5) * 9));
    const grain = 0.72 + 0.28 * Math.sin(index * (0.9 + seed * 0.37)) * Math.cos(index * 0.31 * seed);
    return Number((attack * Math.exp(-at * (1.6 + (seed % 4))) * grain).toFixed(3));
  });

export const analysis = (seed: number, durationSec: number): SoundAnalysis => ({
  durationSec,
  peakDb: -1,
  rmsDb: -12.6 - seed / 10,
  bandEnergy: { lowPct: 42.1, midPct: 41.4, highPct: 16.5 },
  waveform: waveform(seed),
});

const fx = {
  highpassHz: 60,
  lowpassHz: 0,
  drive: 0.1,
  delayMs: 140,
  delayFeedback: 0.25,
  delayMix: 0,
  reverbSend: 0.24,
};
const placed = {
  gainDb: 0,
  pan: 0,
  fadeInMs: 4,
  fadeOutMs: 60,
  reverse: false,
  muted: false,
  solo: false,
  fx,
};

export const LAYERS: readonly SoundLayer[] = [
  {
    ...placed,
    id: "l-1",
    name: "钢刃出鞘",
    kind: "sample",
    startMs: 0,
    gainDb: 2,
    sampleId: "slash-steel",
    sampleName: "玄铁长刀",
    trimStartMs: 0,
    trimEndMs: 0,
    pitchSemitones: -3,
    speed: 1,
  },
  {
    ...placed,
    id: "l-2",
    name: "破风扫频",
    kind: "synth",
    startMs: 60,
    gainDb: -4.5,
    synthType: "whoosh",
    durationMs: 420,
    params: { peakHz: 3200, bladeEdge: 0 },
  },
  {
    ...placed,
    id: "l-3",
    name: "低频冲击",
    kind: "synth",
    startMs: 180,
    gainDb: 1,
    synthType: "sub_boom",
    durationMs: 640,
    params: { startHz: 185, punch: 0.85 },
  },
  {
    ...placed,
    id: "l-4",
    name: "金石余响",
    kind: "sample",
    startMs: 320,
    gainDb: -9,
    sampleId: "impact-bell",
    sampleName: "青铜编钟",
    trimStartMs: 0,
    trimEndMs: 0,
    pitchSemitones: 2,
    speed: 1,
  },
];

const recipe = (id: string, name: string, category: string, layers: number): SoundRecipe => ({
  id,
  name,
  category,
  tags: [],
  description: "",
  master: {
    roomType: "bamboo_courtyard",
    reverbWet: 0.24,
    reverbDecay: 0.9,
    compression: 0.36,
    warmth: 0.12,
    targetPeakDb: -1,
  },
  layers: LAYERS.slice(0, layers),
});

export function sound(id: string, name: string, more: Partial<ListedSound> = {}): ListedSound {
  const seed = (Number.parseInt(id.slice(-2), 36) || 0) % 17;
  const category = more.category ?? "slash";
  return {
    id,
    name,
    category,
    description:
      "低频破风叠加钢刃共振，尾音带短促金石余响，适合重武器三段连击的收招，也可以放在格挡反击的最后一帧。",
    tags: ["斩击", "连招"],
    builtin: id.startsWith("demo-sfx-"),
    updatedAt: NOON + seed * 60_000,
    wavFile: `${id}.wav`,
    analysis: analysis(seed, 0.6 + seed / 6),
    recipe: recipe(id, name, category, 2 + (seed % 3)),
    audioUrl: `/renders/sounds/${id}.wav?t=1`,
    ...more,
  };
}

export const piece = (id: string, name: string, more: Partial<ListedBgm> = {}): ListedBgm => ({
  id,
  name,
  category: "主城国风",
  tags: ["BGM", "无缝循环", "国风"],
  summary: "古筝与竹笛的对答，适合主城与日常",
  bpm: 96,
  key: "D小调",
  bars: 16,
  loop: true,
  masterStyle: "clear",
  builtin: id.startsWith("demo-bgm-"),
  favorite: false,
  updatedAt: NOON,
  trackCount: 5,
  source: "local",
  apimartTaskId: "",
  apimartStyle: "",
  apimartPrompt: "",
  refSummary: null,
  analysis: {
    ...analysis(name.length + id.length, 42.7),
    waveform: waveform(3, 96).map((v) => 0.4 + v / 2),
    engine: "soundfont",
  },
  spec: { id } as ListedBgm["spec"], // only its presence is read
  audioUrl: `/renders/bgm/${id}.wav?t=1`,
  downloadWavUrl: `/renders/bgm/${id}.wav?download=1`,
  ...more,
});

const sample = (
  id: string,
  name: string,
  category: string,
  scope: "cc0" | "custom" = "cc0",
): SampleEntry => ({
  id,
  name,
  originalName: id,
  packLabel: scope === "custom" ? "本地导入" : "内置素材",
  category,
  tags: [category, "foley"],
  license: scope === "custom" ? "User" : "CC0",
  path: `${category}/${id}.wav`,
  durationSec: 0.318,
  rmsDb: -15.8,
  peakDb: -1.5,
  brightnessHz: 4785,
  waveform: waveform(id.length, 40),
  scope,
});

const STEPS = [
  "需求分析与素材检索",
  "AI 分层配方编排",
  "配方解析与声学校验",
  "48kHz 立体声混音渲染",
  "成品入库与试听就绪",
];
const STEP_IDS = ["prepare", "design", "parse", "render", "save"] as const;

export function job(number: number, status: AudioJobStatus, more: Partial<AudioJob> = {}): AudioJob {
  const stepNumber = more.stepNumber ?? (status === "completed" ? 5 : 2);
  const here =
    status === "failed" || status === "cancelled" || status === "interrupted" ? "stopped" : "current";
  return {
    id: `00000000-0000-4000-8000-${String(number).padStart(12, "0")}`,
    kind: "sfx",
    provider: "local",
    name: "寒潭剑气长鸣",
    mode: "create",
    prompt: "寒潭之上一道剑气长鸣",
    category: "slash",
    tags: [],
    hasImage: false,
    autoSave: true,
    retryOf: null,
    status,
    queuePosition: 0,
    stage: "正在由 ChatGPT（gpt-5.2-codex）设计分层配方…",
    step: STEP_IDS[stepNumber - 1] ?? "prepare",
    stepNumber,
    totalSteps: 5,
    stepTitle: STEPS[stepNumber - 1] ?? "",
    steps: STEPS.map((title, index) => ({
      id: STEP_IDS[index] ?? "prepare",
      title,
      description: "",
      state:
        status === "completed" || index + 1 < stepNumber
          ? "done"
          : index + 1 === stepNumber
            ? here
            : "pending",
    })),
    notes: "",
    error: "",
    resultSoundId: "",
    resultBgmId: "",
    apimartTaskId: "",
    serverTaskId: "",
    apimartStatus: "",
    apimartSpec: null,
    refSummary: null,
    candidateTracks: [],
    recipe: null,
    bgmSpec: null,
    analysis: null,
    audioUrl: "",
    createdAt: NOON + number,
    updatedAt: NOON + number,
    ...more,
  };
}

const CATEGORIES = CATEGORY_CATALOG.map((category) => ({ ...category, custom: false }));

const preset = (id: string, label: string, lowShelfDb: number) => ({
  id,
  label,
  desc: `${label}风格`,
  lowShelfDb,
  midPeakDb: 0,
  highShelfDb: 1.5,
  thresholdDb: -18,
  ratio: 2,
  attackMs: 25,
  releaseMs: 150,
  monoBass: true,
  stereoWidth: 1.1,
});

/** The library of a new account, with a little of its own. */
export const LIBRARY: Bootstrap = {
  sounds: [
    sound("demo-sfx-slash", "流光剑斩", { favorite: true }),
    sound("demo-sfx-thunder", "九天惊雷", { category: "explosion", tags: ["雷电"] }),
    sound("demo-sfx-ui", "玉磬确认", { category: "ui", tags: ["交互"], description: "两声清脆的玉磬" }),
    sound("demo-sfx-frost", "寒霜凝裂", { category: "magic", tags: ["冰霜"] }),
    sound("demo-sfx-step", "石板轻步", { category: "footstep", tags: ["脚步"] }),
    sound("demo-sfx-hit", "重击命中", { category: "impact", tags: ["命中", "连招"] }),
    sound("demo-sfx-charge", "灵力蓄势", { category: "magic", tags: ["法术"] }),
    sound("sfx-0000000a", "玄铁重剑劈斩", { tags: ["重击", "近战", "金属", "终结技", "国风"] }),
    sound("sfx-0000000b", "山门石阶上一只铜铃被夜风轻轻推动后缓缓停下的余音与回响以及远处松涛", {
      category: "other",
      description: "",
    }),
    sound("sfx-0000000c", "旧稿剑鸣", { archived: true }),
    sound("sfx-0000000d", "废弃试音", { deleted: true }),
  ],
  bgm: [
    piece("demo-bgm-city", "云水主城"),
    piece("demo-bgm-boss", "玄甲破阵", { category: "史诗战斗", bpm: 138, tags: ["BGM", "战斗"] }),
    piece("bgm-0000000a", "雪夜归人 · 模板版", { category: "模板成品", spec: null, favorite: true }),
  ],
  samples: [
    sample("custom-0000000001", "庭院风铃", "custom", "custom"),
    sample("slash-steel", "玄铁长刀", "slash"),
    sample("impact-bell", "青铜编钟", "impact"),
    ...Array.from({ length: 157 }, (_, index) =>
      sample(`impact-${index}`, `木石碰撞 ${index + 1}`, "impact"),
    ),
  ],
  jobs: [],
  categories: [...CATEGORIES, { id: "cat-0000000a", name: "Boss大招", custom: true }],
  customCategories: [{ id: "cat-0000000a", name: "Boss大招" }],
  tags: ["斩击", "命中", "雷电", "冰霜", "魔法", "机关", "受击", "脚步", "连招", "交互"],
  synths: SYNTH_CATALOG,
  rooms: ROOM_CATALOG,
  masterPresets: { clear: preset("clear", "清晰", -1), warm: preset("warm", "温暖", 1.5) },
  aiStatus: {
    provider: "codex",
    providerName: "ChatGPT",
    connected: true,
    model: "gpt-5.2-codex",
    effort: "medium",
    error: "",
  },
  hqStatus: { available: true, enabled: true, configured: true, unavailable_reason: "" },
};
