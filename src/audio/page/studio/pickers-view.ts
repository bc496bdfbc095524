import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { dialogView, errorLine } from "../../../common/page/dialog-view.ts";
import { optionsOf } from "../../../common/page/form-fields.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import { saveAs } from "../../../common/page/save-as.ts";
import { telling } from "../../../common/page/telling.ts";
import type { SampleEntry } from "../../contract.ts";
import type { Variation } from "../answers.ts";
import { categoryItems } from "../fields.ts";
import { categoryName, visibleSamples } from "../library/library-lists.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";
import { SAMPLE_PICKER, SYNTH_PICKER, VARIATIONS, VARIATIONS_ERROR } from "./layer-pickers.ts";

const MOST = 60;

export const pickersView = (state: PageState, units: Units): TemplateResult =>
  html`${samplePicker(state, units)} ${synthPicker(state, units)} ${variationsView(state, units)}`;

/** A button that plays something which no card stands for. */
function auditionButton(state: PageState, id: string, play: () => void): TemplateResult {
  const playing = state.cardPlayingId === id;
  return html`<button class="btn quiet small" aria-pressed=${playing} @click=${play}>
    ${playing ? glyph("Ⅱ", "pause") : glyph("▶", "play")} 试听
  </button>`;
}

function samplePicker(state: PageState, units: Units): TemplateResult {
  const { samples, categories, pickerSearch, pickerCategory } = state;
  const { pickers } = units;
  const found = visibleSamples(samples, pickerCategory, pickerSearch).slice(0, MOST);
  return dialogView({
    id: SAMPLE_PICKER,
    title: "添加真实模板图层",
    tools: html`
      <input
        id="picker-sample-search"
        class="input"
        type="search"
        autocomplete="off"
        aria-label="搜索真实模板"
        placeholder="搜索真实模板（挥砍、冲击、火焰、脚步、雷电、玉磬…）"
        .value=${live(pickerSearch)}
        @input=${(event: Event) => pickers.filter({ pickerSearch: (event.target as HTMLInputElement).value })}
      />
      <select
        id="picker-sample-cat"
        class="input"
        aria-label="分类"
        @change=${(event: Event) => pickers.filter({ pickerCategory: (event.target as HTMLSelectElement).value })}
      >
        ${optionsOf(categoryItems(categories, true), pickerCategory)}
      </select>
    `,
    body: html`<div id="picker-sample-list" class="list">
      ${
        found.length > 0
          ? repeat(
              found,
              ({ id }) => id,
              (sample) => sampleRow(sample, state, units),
            )
          : html`<p class="note">没有匹配的真实模板，试试别的关键词或分类。</p>`
      }
    </div>`,
  });
}

function sampleRow(sample: SampleEntry, state: PageState, { audition, pickers }: Units): TemplateResult {
  const { id, name, packLabel, category, durationSec } = sample;
  const auditionId = `picker:${id}`;
  const play = () => audition.toggleCardAudition(auditionId, `/samples/${encodeURIComponent(id)}`, name);
  return html`<div class="row pick-row">
    <div class="grow">
      <strong class="cut" title=${name}>${name}</strong>
      <span class="note cut">${packLabel || categoryName(state, category)} · ${durationSec.toFixed(2)}s</span>
    </div>
    ${auditionButton(state, auditionId, play)}
    <button class="btn small" @click=${() => pickers.addSample(sample)}>加入图层</button>
  </div>`;
}

const synthPicker = ({ synths }: PageState, { pickers }: Units): TemplateResult =>
  dialogView({
    id: SYNTH_PICKER,
    title: "添加现代物理建模图层",
    body: html`<div id="picker-synth-list" class="list">
      ${repeat(
        synths,
        ({ id }) => id,
        (synth) =>
          html`<div class="row pick-row" data-tone="sky">
            <div class="grow">
              <strong>${synth.name}</strong>
              <span class="note">${synth.description}</span>
            </div>
            <button class="btn small" @click=${() => pickers.addSynth(synth)}>加入图层</button>
          </div>`,
      )}
    </div>`,
  });

const variationsView = (state: PageState, units: Units): TemplateResult => {
  const { recipe, variations, errors } = state;
  return dialogView({
    id: VARIATIONS,
    title: "游戏防听觉疲劳智能变体",
    body: html`
      <p class="note">
        基于当前多图层配方自动微调音高、起始偏移、滤波明暗与共振，生成 4
        个自然不重复的真实变体，点击即可试听或下载。
      </p>
      <div id="variations-list" class="list" ?hidden=${Boolean(errors[VARIATIONS_ERROR])}>
        ${
          variations
            ? variations.map((variation) => variationRow(variation, state, units))
            : html`<p class="btn-row">
                <span class="spinner"></span>正在为「${recipe?.name}」批量渲染 4 组不重复自然变体…
              </p>`
        }
      </div>
      ${errorLine(VARIATIONS_ERROR, errors)}
    `,
  });
};

function variationRow(variation: Variation, state: PageState, { audition }: Units): TemplateResult {
  const { seed, label, audioUrl, downloadUrl, analysis } = variation;
  const name = state.recipe?.name ?? "";
  const id = `var:${seed}`;
  const file = `${name}-${label}.wav`;
  const save = (event: Event) => {
    event.preventDefault();
    telling(saveAs(downloadUrl, file), "导出失败：");
  };
  return html`<div class="row pick-row">
    <div class="grow">
      <strong>${label}</strong>
      <span class="note num">${analysis?.durationSec || "--"}s · 峰值 ${analysis?.peakDb || "--"} dB</span>
    </div>
    ${auditionButton(state, id, () => audition.toggleCardAudition(id, audioUrl, `${name} ${label}`))}
    <a class="btn small" href=${downloadUrl} download=${file} @click=${save}>${icon("download", "small")}下载 WAV</a>
  </div>`;
}
