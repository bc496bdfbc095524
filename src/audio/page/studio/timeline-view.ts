import { html, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { firstPress } from "../../../common/page/first-press.ts";
import { glyph } from "../../../common/page/icon.ts";
import type { SoundLayer } from "../../contract.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";
import { lanesOf, type Lane } from "./layers.ts";

export function timelineView(state: PageState, { studio, pickers }: Units): TemplateResult {
  const { recipe, analysis, samples } = state;
  const lanes = recipe ? lanesOf(recipe, analysis, samples) : [];
  return html`<div class="panel">
    <header class="panel-head">
      <h3>多层音轨编排</h3>
      <span class="note">${lanes.length} 个图层</span>
      <span class="push btn-row">
        <button id="add-sample-layer-btn" class="btn small" @click=${() => pickers.openSamplePicker()}>
          ${glyph("＋", "plus")} 真实模板层
        </button>
        <button id="add-synth-layer-btn" class="btn small" @click=${() => pickers.openSynthPicker()}>
          ${glyph("＋", "plus")} 物理合成层
        </button>
      </span>
    </header>
    <div id="layers-timeline" class="layers">
      ${
        lanes.length > 0
          ? repeat(
              lanes,
              ({ layer }) => layer.id,
              (lane) => layerRow(lane, state, studio),
            )
          : html`<p class="note">还没有图层，点击右上角添加真实模板层或物理合成层。</p>`
      }
    </div>
  </div>`;
}

const detailOf = (layer: SoundLayer, { synths }: PageState) =>
  layer.kind === "sample"
    ? `${layer.sampleName || layer.sampleId} · ${layer.pitchSemitones || 0}半音`
    : `${synths.find(({ id }) => id === layer.synthType)?.name ?? layer.synthType} · ${layer.durationMs || 500}ms`;

function layerRow({ layer, at, length }: Lane, state: PageState, on: Units["studio"]): TemplateResult {
  const { id, name, kind, muted, solo } = layer;
  const start = `${Math.round(layer.startMs || 0)}ms`;
  const selected = state.selectedLayerId === id;
  const label = kind === "sample" ? "真实模板" : "物理合成";
  const line = `${start} · ${layer.gainDb || 0}dB · ${detailOf(layer, state)}`;
  const press = (change: (event: MouseEvent) => void) => (event: MouseEvent) => {
    event.stopPropagation(); // the row would be selected
    change(event);
  };
  const flip = (mark: "muted" | "solo") =>
    press(() => on.changeLayer(id, (each) => ({ ...each, [mark]: !each[mark] })));
  return html`<div
    class=${`layer-row ${selected ? "selected" : ""} ${muted ? "muted" : ""}`}
    data-layer-id=${id}
    data-tone=${kind === "sample" ? "rose" : "sky"}
    @click=${() => on.selectLayer(id)}
  >
    <button class="layer-name" aria-pressed=${selected}>
      <span class="cut" title=${name}><span class="badge" data-tone=${kind === "sample" ? "rose" : "sky"}>${label}</span> <strong>${name}</strong></span>
      <span class="note cut" title=${line}>${line}</span>
    </button>
    <div class="layer-lane">
      <span style=${styleMap({ "--at": `${at}%`, "--len": `${length}%` })}>${start}</span>
    </div>
    <div class="layer-tools">
      <button class="icon-btn small" aria-pressed=${muted === true} title="静音" @click=${flip("muted")}>M</button>
      <button class="icon-btn small" aria-pressed=${solo === true} title="独奏" @click=${flip("solo")}>S</button>
      <button class="icon-btn small" title="删除图层" @click=${press(firstPress(() => on.removeLayer(id)))}>
        ${glyph("×", "close")}
      </button>
    </div>
  </div>`;
}
