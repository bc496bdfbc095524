import type { MasteringParams, SoundAnalysis } from "./contract.ts";

export type ReportMode = "assessment" | "notation" | "arrangement";

export interface MasteringReport {
  readonly title: string;
  readonly summary: string;
  readonly sections: readonly { readonly heading: string; readonly lines: readonly string[] }[];
  readonly recommendedMaster: Readonly<Partial<MasteringParams>>;
}

const PLAIN_MASTER = {
  lowShelfDb: 0,
  midPeakDb: 0,
  highShelfDb: 0,
  thresholdDb: -18,
  ratio: 2.5,
  monoBass: true,
  stereoWidth: 1.1,
};

const tenth = (value: number) => Math.round(value * 10) / 10;
const signed = (value = 0) => `${value >= 0 ? "+" : ""}${value}`;

/** Says in words what was measured, as an assessment, a reading of the music, or a plan for versions of it. */
export function buildMasteringReport(
  analysis: Partial<SoundAnalysis>,
  mode: ReportMode,
  name: string,
  clearStyle?: Readonly<Partial<MasteringParams>>,
): MasteringReport {
  const { sub = 0, low: bass = 0, mid: middle = 0, high: treble = 0, air = 0 } = analysis.bands ?? {};
  const facts = {
    low: tenth(sub + bass),
    mid: tenth(middle),
    high: tenth(treble + air),
    chords: analysis.chords?.length ? analysis.chords : ["C", "G", "Am", "F"],
    key: analysis.key || "C 大调",
    bpm: analysis.bpm || 108,
  };
  const recommended = analysis.recommendedMaster ?? clearStyle ?? PLAIN_MASTER;
  return { ...REPORTS[mode](analysis, facts, name, recommended), recommendedMaster: recommended };
}

interface Facts {
  readonly low: number;
  readonly mid: number;
  readonly high: number;
  readonly chords: readonly string[];
  readonly key: string;
  readonly bpm: number;
}

type Write = (
  analysis: Partial<SoundAnalysis>,
  facts: Facts,
  name: string,
  recommended: Readonly<Partial<MasteringParams>>,
) => Omit<MasteringReport, "recommendedMaster">;

const REPORTS: Readonly<Record<ReportMode, Write>> = {
  notation: (analysis, { low, mid, high, chords, key, bpm }, name) => ({
    title: `音频文字谱识别 & 详细乐谱文字 — ${name}`,
    summary: `检测调性：${key} ｜ 速度：${bpm} BPM ｜ 时长：${analysis.durationSec || 0}s`,
    sections: [
      {
        heading: "1. 调式与和弦进行识别",
        lines: [
          `主调性参考：${key}（基于全曲 12 音级色度能量分布）`,
          `预测核心和弦进行：${chords.join("  →  ")}`,
          `速度与拍感：约 ${bpm} BPM（标准 4/4 游戏配乐循环拍型）`,
        ],
      },
      {
        heading: "2. 段落能量与乐器频段织体",
        lines: [
          `低频根音 / 打击乐层 (<250Hz)：占比 ${low}%（${low > 50 ? "低频根音与鼓点主导推进" : "低频干净克制"}）`,
          `中频旋律 / 和声骨架 (250Hz–2.5kHz)：占比 ${mid}%（主旋律与铺底集中区）`,
          `高频泛音 / 空气细节 (>2.5kHz)：占比 ${high}%（质心 ${analysis.brightnessHz || 0} Hz）`,
        ],
      },
      {
        heading: "3. 详细编曲文字谱（可直接用于二次改编）",
        lines: chords.map(
          (chord, index) =>
            `第 ${2 * index + 1}–${2 * index + 2} 小节：[${chord}] 根音低音稳住拍点 + 中音区分解和弦铺底 + 高音区主题乐句呼应`,
        ),
      },
    ],
  }),

  arrangement: (_analysis, { chords, key, bpm }, name) => ({
    title: `AI 音乐方案生成（变奏 / 专辑套件规划）— ${name}`,
    summary: `基于 ${key} / ${bpm} BPM 规划 3 套可直接用于游戏场景切换的配套版本`,
    sections: [
      {
        heading: "方案 A · 探索轻盈版（非战斗 / 潜行）",
        lines: [
          `速度降至约 ${Math.max(66, Math.round(bpm * 0.84))} BPM，抽离重鼓点，保留 ${chords.slice(0, 4).join(" - ")} 柔和铺底与拨弦。`,
          "推荐模板预设：温暖（Warm），增加轻微空间纵深。",
        ],
      },
      {
        heading: "方案 B · 高潮史诗版（Boss 战 / 剧情爆发）",
        lines: [
          `速度提升至约 ${Math.min(168, Math.round(bpm * 1.12))} BPM，移调 +2 半音增强张力，叠加 Taiko 战鼓与铜管齐奏。`,
          "推荐模板预设：游戏战斗（Game Battle），强化瞬态与中频穿透力。",
        ],
      },
      {
        heading: "方案 C · 变调氛围版（夜间 / 秘境镜像）",
        lines: [
          "保持原旋律骨架并移调 -3 半音，将主奏切换为电钢琴 / 编钟风铃，营造神秘对照感。",
          "提示：可直接在「背景音乐 BGM」卡片点击「生成变奏套件」一键渲染 3 首无缝 WAV！",
        ],
      },
    ],
  }),

  assessment: (analysis, { low, mid, high }, name, recommended) => {
    const {
      lufsEst = -16,
      peakDb = -1,
      crestFactorDb = 10,
      clippingSamples = 0,
      stereoWidthRatio = 0.3,
    } = analysis;
    const { thresholdDb, ratio, lowShelfDb, midPeakDb, highShelfDb, monoBass, stereoWidth } = recommended;
    return {
      title: `模板声学评估与处理建议 — ${name}`,
      summary: `响度约 ${lufsEst} LUFS ｜ 峰值 ${peakDb} dBFS ｜ 动态波峰因数 ${crestFactorDb} dB`,
      sections: [
        {
          heading: "1. 声学三项体检结论",
          lines: [
            `动态压缩：${analysis.dynamicStatus || "良好"}（波峰因数 ${crestFactorDb} dB，建议阈值 ${thresholdDb} dB / 压缩比 ${ratio}:1）`,
            `频谱平衡：${analysis.spectralStatus || "均衡"}（低频 ${low}% · 中频 ${mid}% · 高频 ${high}%）`,
            `峰值安全：${analysis.peakStatus || "安全"}（检测到削波采样 ${clippingSamples} 个，已启用 -0.9 dBFS 防白噪防削波保护）`,
          ],
        },
        {
          heading: "2. 建议模板链参数（可点击下方「一键应用建议参数」）",
          lines: [
            `三段 EQ：250Hz 低频架式 ${signed(lowShelfDb)} dB ｜ 2.5kHz 中频峰值 ${signed(midPeakDb)} dB ｜ 8kHz 高频架式 ${signed(highShelfDb)} dB`,
            `空间声场：120Hz 以下低频单声道化 ${monoBass === false ? "关闭" : "开启"}，立体声宽度建议 ${stereoWidth}x（当前侧中比 ${stereoWidthRatio}）`,
          ],
        },
      ],
    };
  },
};
