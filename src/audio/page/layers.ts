/*
 * Draws the studio's layers as a timeline and the controls for one layer. The timeline estimates
 * where each layer ends, scales all bars to one common length and reports clicks through its
 * options. The inspector instead writes straight into the layer it is given and then calls changed
 * or renamed. Its sliders come from tables of rows, each naming a field, its range and the value
 * to show when the field is missing.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { styleMap } from "lit-html/directives/style-map.js";
import type { SampleEntry } from "../contract.ts";
import type { Synth } from "./library.ts";
import { type Choice, glyph, isChecked, select, valueOf } from "./parts.ts";

/**
 * Lifts readonly off every field, since the inspector assigns to the layer it is given.
 */
type Writable<T> = { -readonly [Field in keyof T]: T[Field] };

/** A layer as the studio edits it: any field may be missing until the host has cleaned the recipe. */
export interface Layer {
  id: string;
  name: string;
  /**
   * "sample" means a recorded sample; any other value is treated as a synthesised layer.
   */
  kind: string;
  startMs?: number;
  gainDb?: number;
  pan?: number;
  fadeOutMs?: number;
  reverse?: boolean;
  muted?: boolean;
  solo?: boolean;
  durationMs?: number;
  speed?: number;
  pitchSemitones?: number;
  sampleId?: string;
  sampleName?: string;
  synthType?: string;
  /**
   * Settings of the synthesiser, keyed by the field names in the SYNTHS rows.
   */
  params?: Record<string, unknown>;
  fx?: Record<string, number>;
}

export const MATERIALS: readonly Choice[] = [
  { id: "steel_blade", name: "钢刃冷铁" },
  { id: "heavy_armor", name: "重甲板金" },
  { id: "crystal", name: "水晶冰晶" },
  { id: "bronze_bell", name: "青铜古钟" },
  { id: "wood_block", name: "硬木器物" },
  { id: "stone_crack", name: "岩石碎裂" },
];

const ARCS: readonly Choice[] = [
  { id: "buildup", name: "起手蓄爆 (buildup)" },
  { id: "crack", name: "瞬间劈裂 (crack)" },
  { id: "tail", name: "残余火花 (tail)" },
];

/**
 * Estimates the end from the recipe alone, without rendering. A sample of 0.6 s at speed 2 that
 * starts at 100 ms lasts 300 ms and so ends at 400.
 */
export function estimateLayerEndMs(layer: Layer, samples: readonly SampleEntry[]): number {
  const start = layer.startMs ?? 0;
  if (layer.kind !== "sample") return start + (layer.durationMs ?? 500);
  const sample = samples.find(({ id }) => id === layer.sampleId);
  // A set durationMs wins and is not divided by the speed. Otherwise the sample's own length
  // counts, taken as half a second when the sample is not in the list.
  const length = layer.durationMs || ((sample?.durationSec || 0.5) * 1000) / (layer.speed || 1);
  // A sample layer is taken to last at least 80 ms.
  return start + Math.max(80, length);
}

/** Where a layer's bar stands in its lane, in percent. */
export function laneOf(start: number, end: number, total: number) {
  // Starting no later than 92 leaves room for the smallest bar of 8. From 950 to 1000 in a total
  // of 1000, the bar stands at 92 instead of 95 and is 8 long instead of 5.
  const at = Math.min(92, (start / total) * 100);
  // Raised to 8 first and then cut to the room left, so a bar does not run out of its lane.
  const length = Math.min(100 - at, Math.max(8, ((end - start) / total) * 100));
  // Custom properties for the style sheet, which styleMap sets on the bar.
  return { "--at": `${at.toFixed(1)}%`, "--len": `${length.toFixed(1)}%` };
}

export interface TimelineOptions {
  readonly layers: readonly Layer[];
  readonly selectedId: string | undefined;
  readonly samples: readonly SampleEntry[];
  readonly synths: readonly Synth[];
  /** The length of the last render, in seconds. */
  readonly renderedSec: number;
  readonly select: (layer: Layer) => void;
  readonly toggle: (layer: Layer, flag: "muted" | "solo") => void;
  readonly remove: (layer: Layer) => void;
}

/**
 * All rows share one scale, so the ends of all layers must be known before the first row is drawn.
 */
export function renderLayersTimeline(options: TimelineOptions) {
  const { layers, samples } = options;
  if (layers.length === 0)
    return html`<p class="note">还没有图层，点击右上角添加真实模板层或物理合成层。</p>`;
  const ends = layers.map((layer) => estimateLayerEndMs(layer, samples));
  // The scale covers at least 800 ms and grows with the last render or the latest end: layers
  // ending at 400 ms with a render of 1.2 s give 1200.
  const total = Math.max(800, options.renderedSec * 1000, ...ends);
  return html`${repeat(
    layers,
    ({ id }) => id,
    (layer, index) => rowView(layer, ends[index] ?? 0, total, options),
  )}`;
}

/**
 * A click anywhere in the row selects the layer. The name button has no handler of its own and
 * relies on its click, also one from the keyboard, bubbling up to the row.
 */
function rowView(layer: Layer, end: number, total: number, options: TimelineOptions) {
  const isSample = layer.kind === "sample";
  const start = layer.startMs ?? 0;
  const at = `${Math.round(start)}ms`;
  // A type that is not in the list shows its bare id instead of a name.
  const synth = options.synths.find(({ id }) => id === layer.synthType);
  const detail = isSample
    ? `${layer.sampleName || layer.sampleId} · ${layer.pitchSemitones ?? 0}半音`
    : `${synth?.name || layer.synthType} · ${layer.durationMs || 500}ms`;
  const isSelected = layer.id === options.selectedId;
  // Builds the mute and solo buttons. Their click is stopped from bubbling, or it would select the
  // layer as well.
  const flag = (name: "muted" | "solo", sign: string, title: string) => html`
    <button
      type="button"
      class="icon-btn small"
      title=${title}
      aria-label=${`${title} ${layer.name}`}
      aria-pressed=${layer[name] === true}
      @click=${(event: Event) => {
        event.stopPropagation();
        options.toggle(layer, name);
      }}
    >
      ${sign}
    </button>
  `;
  return html`
    <div
      class=${`layer-row ${isSelected ? "selected" : ""} ${layer.muted ? "muted" : ""}`}
      data-tone=${isSample ? "rose" : "sky"}
      data-layer-id=${layer.id}
      @click=${() => options.select(layer)}
    >
      <button type="button" class="layer-name" aria-pressed=${isSelected}>
        <strong class="cut">${layer.name}</strong>
        <span class="note cut"
          ><span class="badge">${isSample ? "真实模板" : "物理合成"}</span> ${at} · ${layer.gainDb ?? 0}dB ·
          ${detail}</span
        >
      </button>
      <div class="layer-lane"><span style=${styleMap(laneOf(start, end, total))}>${at}</span></div>
      <div class="layer-tools">
        ${flag("muted", "M", "静音")} ${flag("solo", "S", "独奏")}
        <button
          type="button"
          class="icon-btn small"
          title="删除图层"
          aria-label=${`删除图层 ${layer.name}`}
          @click=${(event: Event) => {
            event.stopPropagation();
            options.remove(layer);
          }}
        >
          ${glyph("×", "close")}
        </button>
      </div>
    </div>
  `;
}

interface Slider {
  readonly label: string;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly unit?: string;
  /** Shown where the field is missing or 0. */
  readonly otherwise: number;
  /** Shown only where it is missing. */
  readonly keepsZero?: boolean;
  /**
   * Rounds both the value shown and the value written back.
   */
  readonly whole?: boolean;
}

/**
 * One labelled slider that reports its value as a number. live compares with the input's actual
 * position, so a value from outside takes hold even after the user has moved the thumb. A range
 * even about zero, such as -18 to 18, gets the class "both"; -24 to 10 does not.
 */
export const sliderRow = (
  label: string,
  value: number,
  { min, max, step, unit = "" }: Pick<Slider, "min" | "max" | "step" | "unit">,
  onMove: (value: number) => void,
  { id, text = `${value}${unit}` }: { readonly id?: string; readonly text?: string } = {},
) => html`
  <label class="slider-row">
    <span>${label}</span><output>${text}</output>
    <input
      id=${id ?? nothing}
      class=${`slider ${min === -max ? "both" : ""}`}
      type="range"
      min=${min}
      max=${max}
      step=${step}
      .value=${live(String(value))}
      @input=${(event: Event) => onMove(Number(valueOf(event)))}
    />
  </label>
`;

/**
 * field is the key in whichever object the inspector passes along with the rows: the layer, its
 * params or its fx.
 */
type Row = Slider & { readonly field: string };
/**
 * more is spread last and adds the unit and the flags.
 */
const row = (
  field: string,
  label: string,
  min: number,
  max: number,
  step: number,
  otherwise: number,
  more: Partial<Slider> = {},
): Row => ({ field, label, min, max, step, otherwise, ...more });

const WHOLE_HZ = { unit: " Hz", whole: true };
const BASE = [
  row("startMs", "起始时间", 0, 2500, 10, 0, { unit: " ms", whole: true }),
  row("gainDb", "增益音量", -24, 10, 0.5, 0, { unit: " dB" }),
  row("pan", "声像定位", -1, 1, 0.05, 0),
  row("fadeOutMs", "淡入 / 淡出", 4, 800, 4, 24, { unit: " ms", whole: true }),
];
const SAMPLE = [
  row("pitchSemitones", "变调 Pitch", -18, 18, 1, 0, { unit: " 半音" }),
  row("speed", "播放速度", 0.4, 2.5, 0.05, 1, { unit: "×" }),
];
/**
 * Kept apart from BASE because only synthesised layers show it.
 */
const LENGTH = row("durationMs", "持续时长", 80, 3200, 20, 500, { unit: " ms", whole: true });
/**
 * These fields live in the layer's fx. reverbSend keeps its zero: a missing value shows 0.25, but
 * a send turned down to 0 stays 0.
 */
const FX = [
  row("highpassHz", "高通切低频", 0, 2000, 20, 0, WHOLE_HZ),
  row("lowpassHz", "低通润暗度", 0, 18000, 200, 0, WHOLE_HZ),
  row("drive", "模拟饱和度", 0, 1, 0.05, 0),
  row("reverbSend", "混响发送量", 0, 1, 0.05, 0.25, { keepsZero: true }),
];

const PITCH = [row("pitchHz", "音高频率", 110, 2200, 10, 528, { unit: " Hz" })];
/**
 * Keyed by synthType; the field names are those read and written in the layer's params.
 */
const SYNTHS: Readonly<Record<string, readonly Row[]>> = {
  modal_impact: [row("pitchHz", "基频共振", 120, 2400, 20, 780, { unit: " Hz" })],
  whoosh: [
    row("peakHz", "峰值扫频", 600, 7200, 100, 3000, { unit: " Hz" }),
    row("bladeEdge", "锋利刃感", 0, 1, 0.05, 0.3),
  ],
  sub_boom: [
    row("startHz", "起始低频", 70, 320, 5, 180, { unit: " Hz" }),
    row("punch", "冲击拳感", 0.1, 1.5, 0.05, 0.85),
  ],
  thunder_blast: [
    row("punch", "爆炸冲击拳感", 0.2, 1.6, 0.05, 1.1),
    row("crackle", "高频电火花密度", 0, 1.6, 0.05, 1.15),
    row("intensity", "整体爆烈强度", 0.3, 1.8, 0.05, 1.2),
  ],
  electric_arc: [row("intensity", "电弧密度强度", 0.2, 1.8, 0.05, 1.1)],
  ui_glass: PITCH,
  magic_shimmer: PITCH,
  bow_string: PITCH,
};
/**
 * For a type without rows of its own, a missing one included.
 */
const ANY_SYNTH = [row("intensity", "强度密度", 0.2, 2, 0.05, 1)];

/** A field's value as its slider shows it. */
export function shownValue(value: unknown, { otherwise, keepsZero, whole }: Slider): number {
  // null turns into 0 and undefined into NaN, hence the separate tests for both below.
  const number = Number(value);
  // A speed of 0 is not kept and shows 1, while a reverbSend of 0 is kept through keepsZero.
  const isKept = value !== undefined && value !== null && (number !== 0 || keepsZero);
  // Text that is no number gives NaN, which passes the test above and is caught here, so the
  // slider falls back to otherwise.
  const shown = isKept && Number.isFinite(number) ? number : otherwise;
  return whole ? Math.round(shown) : shown;
}

export interface InspectorOptions {
  /** The layer has changed: its sound is rendered anew. */
  readonly changed: () => void;
  /** Only its name has: nothing to render. */
  readonly renamed: () => void;
}

/**
 * Changes the layer in place, so the caller must hand over the object it edits and not a copy it
 * throws away.
 */
export function renderInspector(layer: Writable<Layer>, { changed, renamed }: InspectorOptions) {
  // Drawing alone adds an empty fx where there is none, so that the sliders have an object to
  // write to; changed is not called for that.
  const fx = (layer.fx ??= {});
  // Binds a list of rows to the object that holds their fields. A fallback is only shown: it is
  // written once the user moves that slider.
  const rows = (fields: Record<string, unknown>, list: readonly Row[]): readonly TemplateResult[] =>
    list.map((slider) =>
      sliderRow(slider.label, shownValue(fields[slider.field], slider), slider, (value) => {
        // Written before changed is called, so whoever renders the layer then finds the new value.
        fields[slider.field] = slider.whole ? Math.round(value) : value;
        changed();
      }),
    );
  // The same object under a looser type, to reach its fields by name; writes through it land in
  // the layer.
  const own = layer as unknown as Record<string, unknown>;
  return html`
    <h4 class="eyebrow">基础混音</h4>
    <label class="field">
      <span>图层名称</span>
      <input
        class="input"
        maxlength="60"
        .value=${live(layer.name)}
        @input=${(event: Event) => {
          layer.name = valueOf(event);
          renamed();
        }}
      />
    </label>
    ${rows(own, BASE)} ${layer.kind === "sample" ? sampleView(layer, rows(own, SAMPLE), changed) : nothing}
    ${layer.kind === "sample" ? nothing : synthView(layer, rows, changed)}
    <h4 class="eyebrow">效果器链（EQ / 饱和 / 空间发送）</h4>
    ${rows(fx, FX)}
  `;
}

/**
 * Takes its sliders ready made, as they all belong to the layer itself; synthView gets the rows
 * function because its sliders write to two objects.
 */
const sampleView = (layer: Layer, sliders: readonly TemplateResult[], changed: () => void) => html`
  <h4 class="eyebrow">真实模板调制</h4>
  ${sliders}
  <label class="check">
    <input
      type="checkbox"
      .checked=${live(layer.reverse === true)}
      @change=${(event: Event) => {
        layer.reverse = isChecked(event);
        changed();
      }}
    />
    倒放模板（适合蓄力/吸气效果）
  </label>
`;

function synthView(
  layer: Layer,
  rows: (fields: Record<string, unknown>, list: readonly Row[]) => readonly TemplateResult[],
  changed: () => void,
) {
  // Filled in like fx, since both the sliders and the choices write into it.
  const params = (layer.params ??= {});
  // A missing type becomes an empty string, which has no entry in SYNTHS and so leads to the
  // general intensity slider.
  const type = layer.synthType ?? "";
  // A list of choices for one field of params. A missing or empty value shows otherwise as chosen,
  // but nothing is stored until the user picks.
  const choice = (field: string, label: string, choices: readonly Choice[], otherwise: string) => html`
    <div class="field">
      <span>${label}</span>
      ${select("", label, choices, (params[field] as string) || otherwise, (id) => {
        params[field] = id;
        changed();
      })}
    </div>
  `;
  return html`
    <h4 class="eyebrow">物理合成器参数</h4>
    ${rows(layer as unknown as Record<string, unknown>, [LENGTH])}
    ${type === "modal_impact" ? choice("material", "物理材质", MATERIALS, "steel_blade") : nothing}
    ${type === "electric_arc" ? choice("mode", "电弧形态", ARCS, "crack") : nothing}
    ${rows(params, Object.hasOwn(SYNTHS, type) ? (SYNTHS[type] ?? []) : ANY_SYNTH)}
  `;
}
