/*
 * Draws the side panel in which a preset is picked, parameters are tuned and the result is
 * rendered, saved or exported. The sliders are data: a table row names a parameter, its range and
 * a formatter, and one closure turns rows into markup. Values come from the page state, and user
 * input leaves through calls on the mastering unit, so readouts and pressed states change only
 * with the next render.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { glyph } from "../../../common/page/icon.ts";
import type { MasteringParams } from "../../contract.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";

/**
 * Leaves out monoBass because it is a boolean with its own checkbox. The remaining parameters have
 * to be numbers, since a slider formats the value and writes it back with Number().
 */
type SliderName = Exclude<keyof MasteringParams, "monoBass">;

interface SliderRow {
  readonly id: string;
  readonly param: SliderName;
  readonly label: string;
  /**
   * The step decides how many decimals the row's text needs; a coarser text would show the same
   * reading for neighbouring positions.
   */
  readonly range: readonly [min: number, max: number, step: number];
  readonly text: (value: number) => string;
}

/**
 * Adds the plus sign by hand because toFixed only writes a minus: 3 gives "+3.0 dB", 0 gives "0.0
 * dB", -2.5 gives "-2.5 dB".
 */
const decibels = (value: number) => `${value > 0 ? "+" : ""}${value.toFixed(1)} dB`;
/**
 * Builds a formatter for a unit, which brings its own leading space if it wants one: " dB" turns
 * -18 into "-18 dB", "ms" turns 12 into "12ms".
 */
const whole = (unit: string) => (value: number) => `${Math.round(value)}${unit}`;

const EQUALIZER: readonly SliderRow[] = [
  {
    id: "mst-low-shelf",
    param: "lowShelfDb",
    label: "低频架式 (250Hz)",
    range: [-10, 10, 0.5],
    text: decibels,
  },
  {
    id: "mst-mid-peak",
    param: "midPeakDb",
    label: "中频峰值 (2.5kHz)",
    range: [-10, 10, 0.5],
    text: decibels,
  },
  {
    id: "mst-high-shelf",
    param: "highShelfDb",
    label: "高频架式 (8kHz)",
    range: [-10, 10, 0.5],
    text: decibels,
  },
];
const DYNAMICS: readonly SliderRow[] = [
  { id: "mst-threshold", param: "thresholdDb", label: "阈值", range: [-34, -4, 1], text: whole(" dB") },
  {
    id: "mst-ratio",
    param: "ratio",
    label: "压缩比",
    range: [1, 8, 0.1],
    text: (value) => `${value.toFixed(1)}:1`,
  },
  { id: "mst-attack", param: "attackMs", label: "起音 (Attack)", range: [4, 100, 1], text: whole("ms") },
  { id: "mst-release", param: "releaseMs", label: "释放 (Release)", range: [40, 400, 5], text: whole("ms") },
];
const SPACE: readonly SliderRow[] = [
  {
    id: "mst-stereo-width",
    param: "stereoWidth",
    label: "立体声宽度",
    range: [0.5, 1.6, 0.05],
    // Two decimals match the 0.05 step; with one, 1.05 and 1.10 would both read 1.1.
    text: (value) => `${value.toFixed(2)}x`,
  },
];

const PLAIN_PRESETS: readonly { readonly id: string; readonly label: string; readonly desc?: string }[] = [
  { id: "clear", label: "清晰" },
  { id: "pop", label: "流行" },
  { id: "warm", label: "温暖" },
  { id: "classical", label: "古典" },
  { id: "electronic", label: "电子" },
  { id: "game_battle", label: "游戏战斗" },
];

/** The presets, every parameter, and what can be done with the result. */
export function chainView(state: PageState, { mastering }: Units): TemplateResult {
  // Two different busy values meet here: waiting is looked up by button id and blocks save or
  // export separately, while mst.busy is a flag that blocks rendering.
  const { masterPresets, busy: waiting, mst } = state;
  const { activePreset, params, source, busy, masteredUrl, status } = mst;
  const offered = Object.values(masterPresets);
  const presets = offered.length > 0 ? offered : PLAIN_PRESETS;
  // The order of the attributes matters: the browser fits a range value to the current min, max
  // and step, so setting -3.5 before them would clamp it to 0. live compares with the input's real
  // value, which dragging changes without lit knowing. The "both" class marks ranges that cross
  // zero, such as -10 to 10, but not -34 to -4.
  const slider = ({ id, param, label, range, text }: SliderRow) => html`<div class="slider-row">
    <label for=${id}>${label}</label><output>${text(params[param])}</output>
    <input
      id=${id}
      class=${`slider ${range[0] < 0 && range[1] > 0 ? "both" : ""}`}
      type="range"
      min=${range[0]}
      max=${range[1]}
      step=${range[2]}
      .value=${live(String(params[param]))}
      @input=${(event: Event) => mastering.setParam({ [param]: Number((event.target as HTMLInputElement).value) })}
    />
  </div>`;
  return html`<aside class="mst-chain" aria-label="模板处理链">
    <header class="btn-row">
      <h3 class="grow">模板处理链</h3>
      <span id="mst-chain-status" class="note" role="status">${status}</span>
    </header>
    <div id="mst-presets" class="chips">
      ${presets.map(
        (preset) => html`<button
          class=${`chip ${activePreset === preset.id ? "active" : ""}`}
          aria-pressed=${activePreset === preset.id}
          title=${preset.desc || preset.label}
          @click=${() => mastering.choosePreset(preset)}
        >
          ${preset.label}
        </button>`,
      )}
    </div>
    <div class="mst-sliders">
    <section class="mixer-group">
      <h4>频谱均衡器</h4>
      ${EQUALIZER.map(slider)}
    </section>
    <section class="mixer-group">
      <h4>动态压缩</h4>
      ${DYNAMICS.map(slider)}
    </section>
    <section class="mixer-group">
      <h4>空间感</h4>
      <label class="check"
        ><input
          id="mst-mono-bass"
          type="checkbox"
          .checked=${live(params.monoBass)}
          @change=${(event: Event) => mastering.setParam({ monoBass: (event.target as HTMLInputElement).checked })}
        />低频单声道化 (120Hz)</label
      >
      ${SPACE.map(slider)}
    </section>
    </div>
    <div class="mst-actions">
      <button
        id="mst-render-btn"
        class="btn primary wide"
        ?disabled=${!source || busy}
        aria-busy=${busy}
        @click=${() => mastering.runMasteringProcess()}
      >
        ${glyph("⚡", "bolt", "")} 应用模板处理并试听
      </button>
      <button
        id="mst-save-lib-btn"
        class="btn"
        ?disabled=${!masteredUrl || waiting.has("mst-save-lib-btn")}
        @click=${() => mastering.saveToLibrary()}
      >
        保存到 BGM 库
      </button>
      <button
        id="mst-export-btn"
        class="btn"
        ?disabled=${!masteredUrl || waiting.has("mst-export-btn")}
        @click=${() => mastering.exportMastered()}
      >
        导出模板 WAV
      </button>
      <button id="mst-reset-btn" class="btn quiet" @click=${() => mastering.resetChain()}>重置为默认</button>
    </div>
  </aside>`;
}
