import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { live } from "lit-html/directives/live.js";
import { optionsOf } from "../../../common/page/form-fields.ts";
import type { LayerEffects, SampleLayer, SoundLayer, SynthLayer } from "../../contract.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";
import type { Studio } from "./studio.ts";
import { paramControls, type ParamControl } from "./synth-params.ts";

/** What the controls of the reverb say of themselves. */
export const NEEDS_ROOM = "「空间混响」为「干声无混响」时不起作用";

export interface SliderParts {
  readonly label: string;
  readonly hint?: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly unit?: string;
  /** What 0 means where it is no amount. */
  readonly zero?: string;
  readonly change: (value: number) => void;
}

/** A slider that shows its value as it moves. It keeps what the user sets: a value of 0 may stand for a default only
 * when the layer is opened. */
function sliderRow(row: SliderParts): TemplateResult {
  const { label, hint, value, min, max, step, unit = "", zero, change } = row;
  const told = (now: number) => (now === 0 && zero ? zero : `${now}${unit}`);
  const move = (event: Event) => {
    const input = event.target as HTMLInputElement;
    const output = input.previousElementSibling as HTMLOutputElement;
    output.value = told(Number(input.value));
    change(Number(input.value));
  };
  return html`<div class="slider-row" title=${hint ?? nothing}>
    <span class="label">${label}</span>
    <output .value=${live(told(value))}></output>
    <input
      class=${`slider ${min === -max ? "both" : ""}`}
      type="range"
      aria-label=${label}
      min=${min}
      max=${max}
      step=${step}
      .value=${live(String(value))}
      @input=${move}
    />
  </div>`;
}

export function inspectorView(state: PageState, { studio }: Units): TemplateResult {
  const { recipe, selectedLayerId, recipeLoads } = state;
  const layer = recipe?.layers.find(({ id }) => id === selectedLayerId);
  return html`<div class="panel">
    <header class="panel-head">
      <h3 class="cut">${layer ? `调音台 · ${layer.name}` : "图层参数调音台"}</h3>
    </header>
    <div id="layer-inspector" class="mixer">
      ${
        layer
          ? guard([layer.id, recipeLoads], () => controls(layer, studio))
          : html`<p class="note">点击左侧任意音轨图层以调整音量、音高、延迟与效果器参数。</p>`
      }
    </div>
  </div>`;
}

type Row = Omit<SliderParts, "value" | "change">;

function controls(layer: SoundLayer, studio: Studio): TemplateResult {
  const { id } = layer;
  const fx: Partial<LayerEffects> = layer.fx ?? {}; // recipes of older clients may lack it
  const change = (part: object, silent = false) =>
    studio.changeLayer(id, (now) => ({ ...now, ...part }) as SoundLayer, silent);
  const slider = (field: keyof SampleLayer | keyof SynthLayer, row: Row, value: number) =>
    sliderRow({ ...row, value, change: (next) => change({ [field]: next }) });
  const effect = (field: keyof LayerEffects, row: Row, value: number) =>
    sliderRow({
      ...row,
      value,
      change: (next) => studio.changeLayer(id, (now) => ({ ...now, fx: { ...now.fx, [field]: next } })),
    });
  return html`
    <section class="mixer-group">
      <h4>基础混音</h4>
      <label class="field"
        ><span class="label">图层名称</span
        ><input
          class="input"
          maxlength="60"
          .value=${live(layer.name)}
          @input=${(event: Event) => change({ name: (event.target as HTMLInputElement).value }, true)}
      /></label>
      ${slider("startMs", { label: "起始时间", min: 0, max: 2500, step: 10, unit: " ms" }, layer.startMs || 0)}
      ${slider("gainDb", { label: "增益音量", min: -24, max: 10, step: 0.5, unit: " dB" }, layer.gainDb || 0)}
      ${slider("pan", { label: "声像定位", min: -1, max: 1, step: 0.05 }, layer.pan || 0)}
      ${slider("fadeOutMs", { label: "淡入 / 淡出", min: 4, max: 800, step: 4, unit: " ms" }, layer.fadeOutMs || 24)}
    </section>
    ${
      layer.kind === "sample"
        ? html`<section class="mixer-group">
            <h4>真实模板调制</h4>
            ${slider("pitchSemitones", { label: "变调 Pitch", min: -18, max: 18, step: 1, unit: " 半音" }, layer.pitchSemitones || 0)}
            ${slider("speed", { label: "播放速度", min: 0.4, max: 2.5, step: 0.05, unit: "×" }, layer.speed || 1)}
            <label class="check"
              ><input
                type="checkbox"
                .checked=${live(layer.reverse === true)}
                @change=${(event: Event) => change({ reverse: (event.target as HTMLInputElement).checked })}
              />倒放模板（适合蓄力/吸气效果）</label
            >
          </section>`
        : html`<section class="mixer-group">
            <h4>物理合成器参数</h4>
            ${slider("durationMs", { label: "持续时长", min: 80, max: 3200, step: 20, unit: " ms" }, layer.durationMs || 500)}
            ${paramControls(layer.synthType).map((control) =>
              paramView(control, layer.params?.[control.field], (value) =>
                studio.changeLayer(id, (now) =>
                  now.kind === "synth" ? { ...now, params: { ...now.params, [control.field]: value } } : now,
                ),
              ),
            )}
          </section>`
    }
    <section class="mixer-group">
      <h4>效果器链（EQ / 饱和 / 空间发送）</h4>
      ${effect("highpassHz", { label: "高通切低频", min: 0, max: 2000, step: 20, unit: " Hz", zero: "关" }, fx.highpassHz || 0)}
      ${effect("lowpassHz", { label: "低通润暗度", min: 0, max: 18000, step: 200, unit: " Hz", zero: "关" }, fx.lowpassHz || 0)}
      ${effect("drive", { label: "模拟饱和度", min: 0, max: 1, step: 0.05 }, fx.drive || 0)}
      ${effect("reverbSend", { label: "混响发送量", hint: NEEDS_ROOM, min: 0, max: 1, step: 0.05 }, fx.reverbSend ?? 0.25)}
    </section>
  `;
}

function paramView(control: ParamControl, value: unknown, change: (value: unknown) => void): TemplateResult {
  if ("choices" in control)
    return html`<label class="field"
      ><span class="label">${control.label}</span
      ><select class="input" @change=${(event: Event) => change((event.target as HTMLSelectElement).value)}>
        ${optionsOf(control.choices, typeof value === "string" && value ? value : control.fallback)}
      </select></label
    >`;
  const { fallback, ...row } = control;
  return sliderRow({ ...row, value: Number(value) || fallback, change });
}
