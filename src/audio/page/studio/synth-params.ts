import type { Named } from "../answers.ts";

/** What the inspector offers of a synthesis type. */
export type ParamControl = { readonly field: string; readonly label: string } & (
  | { readonly choices: readonly Named[]; readonly fallback: string }
  | {
      readonly min: number;
      readonly max: number;
      readonly step: number;
      readonly unit?: string;
      readonly fallback: number;
    }
);

const MATERIALS: readonly Named[] = [
  { id: "steel_blade", name: "钢刃冷铁" },
  { id: "heavy_armor", name: "重甲板金" },
  { id: "crystal", name: "水晶冰晶" },
  { id: "bronze_bell", name: "青铜古钟" },
  { id: "wood_block", name: "硬木器物" },
  { id: "stone_crack", name: "岩石碎裂" },
];

const ARCS: readonly Named[] = [
  { id: "buildup", name: "起手蓄爆 (buildup)" },
  { id: "crack", name: "瞬间劈裂 (crack)" },
  { id: "tail", name: "残余火花 (tail)" },
];

const PITCH: ParamControl = {
  field: "pitchHz",
  label: "音高频率",
  min: 110,
  max: 2200,
  step: 10,
  unit: " Hz",
  fallback: 528,
};

const CONTROLS: Readonly<Record<string, readonly ParamControl[]>> = {
  modal_impact: [
    { field: "material", label: "物理材质", choices: MATERIALS, fallback: "steel_blade" },
    { field: "pitchHz", label: "基频共振", min: 120, max: 2400, step: 20, unit: " Hz", fallback: 780 },
  ],
  whoosh: [
    { field: "peakHz", label: "峰值扫频", min: 600, max: 7200, step: 100, unit: " Hz", fallback: 3000 },
    { field: "bladeEdge", label: "锋利刃感", min: 0, max: 1, step: 0.05, fallback: 0.3 },
  ],
  sub_boom: [
    { field: "startHz", label: "起始低频", min: 70, max: 320, step: 5, unit: " Hz", fallback: 180 },
    { field: "punch", label: "冲击拳感", min: 0.1, max: 1.5, step: 0.05, fallback: 0.85 },
  ],
  thunder_blast: [
    { field: "punch", label: "爆炸冲击拳感", min: 0.2, max: 1.6, step: 0.05, fallback: 1.1 },
    { field: "crackle", label: "高频电火花密度", min: 0, max: 1.6, step: 0.05, fallback: 1.15 },
    { field: "intensity", label: "整体爆烈强度", min: 0.3, max: 1.8, step: 0.05, fallback: 1.2 },
  ],
  electric_arc: [
    { field: "mode", label: "电弧形态", choices: ARCS, fallback: "crack" },
    { field: "intensity", label: "电弧密度强度", min: 0.2, max: 1.8, step: 0.05, fallback: 1.1 },
  ],
  ui_glass: [PITCH],
  magic_shimmer: [PITCH],
  bow_string: [PITCH],
};

const OTHERS: readonly ParamControl[] = [
  { field: "intensity", label: "强度密度", min: 0.2, max: 2, step: 0.05, fallback: 1 },
];

export const paramControls = (synthType: string): readonly ParamControl[] => CONTROLS[synthType] ?? OTHERS;
