import { html, nothing, type TemplateResult } from "lit-html";
import { optionsOf } from "../../common/page/form-fields.ts";
import { glyph, icon } from "../../common/page/icon.ts";
import { scenes } from "../model/action-model.served.ts";
import { sameTrack } from "./editor.ts";
import type { PageState, StageLoad } from "./state.ts";
import type { Units } from "./units.ts";

const playButton = {
  paused: { label: "播放", sign: glyph("▶", "play", "") },
  playing: { label: "暂停", sign: glyph("Ⅱ", "pause", "") },
  buffering: { label: "暂停缓冲", sign: glyph("…", "clock", "") },
};
const cacheLabels = { idle: "缓存播放", baking: "取消合成", playing: "暂停缓存播放" };

export function previewView(state: PageState, units: Units): TemplateResult {
  const { editor, casting, picker } = units;
  const chooseScene = ({ target }: Event) => {
    const chosen = scenes.find(({ id }) => id === (target as HTMLSelectElement).value);
    if (chosen) editor.update(() => (editor.project.scene = chosen.id));
  };
  return html`<section class="panel preview" aria-label="场景预览">
    <header class="panel-head">
      <h2>场景预览</h2>
      <label class="push note"
        >背景
        <select class="input" id="scene" @change=${chooseScene}>
          ${optionsOf(scenes, editor.project.scene)}
        </select></label
      >
    </header>
    <div class="stage-well well">
      <div class="stage" id="stage" data-selection=${editor.selection?.type ?? "none"}>
        ${worldView(units)}
        <button
          class="btn primary"
          id="import-on-stage"
          ?hidden=${editor.character !== undefined}
          @click=${() => picker.openPicker("character", casting.useCharacter)}
        >
          ${icon("plus", "small")}导入角色 / 模板
        </button>
        ${stageLoadView(state.stageLoad, units)}
      </div>
    </div>
    ${transportView(state, units)}
  </section>`;
}

/** Its elements belong to the stage, which shows, hides and places them. */
function worldView({ editor, posing, stageDrag }: Units): TemplateResult {
  const { character, selection } = editor;
  const select = () => {
    const ref = character && ({ type: "character", id: character.id } as const);
    if (ref && !sameTrack(selection, ref)) posing.select(ref);
  };
  const drag = (mode: Parameters<typeof stageDrag.begin>[1]) => (press: PointerEvent) =>
    stageDrag.begin(press, mode);
  return html`<div class="stage-world" id="stage-world">
    <img id="backdrop" alt="" draggable="false" />
    <canvas id="ground" width="960" height="540"></canvas>
    <div id="actors"></div>
    <canvas id="overlay" width="960" height="540"></canvas>
    <div class="stage-layer">
      <div class="stage-box gizmo" id="character-gizmo" hidden>
        <button
          class="gizmo-body"
          id="stage-character"
          aria-label="选择或拖动舞台角色"
          aria-pressed=${selection?.type === "character"}
          @click=${select}
          @pointerdown=${drag("move")}
        ></button>
        <button
          class="gizmo-rotate"
          id="rotate-character"
          title="拖动旋转角色"
          aria-label="拖动旋转角色"
          @pointerdown=${drag("rotate")}
        ></button>
        <button
          class="gizmo-scale"
          id="scale-character"
          title="拖动缩放角色"
          aria-label="拖动缩放角色"
          @pointerdown=${drag("scale")}
        ></button>
      </div>
      <button
        class="stage-box handle"
        id="stage-shadow"
        title="拖动脚下阴影"
        aria-label="拖动脚下阴影"
        hidden
        @pointerdown=${drag("shadow")}
      ></button>
      <button
        class="stage-box handle"
        id="stage-object"
        aria-label="拖动所选元素"
        hidden
        @pointerdown=${drag("element")}
      ></button>
    </div>
  </div>`;
}

function stageLoadView(load: StageLoad | undefined, { transport }: Units): TemplateResult {
  const [done, total] = load?.progress ?? [0, 0];
  return html`<div class="stage-load" id="stage-load" role="status" data-error=${load?.failed === true} ?hidden=${!load}>
    <strong id="stage-load-title">${load?.title}</strong>
    <span class="note" id="stage-load-detail">${load?.detail}</span>
    <progress
      class="bar"
      id="stage-load-progress"
      aria-label="预览准备进度"
      max=${total || nothing}
      value=${total ? done : nothing}
      ?hidden=${!load?.progress}
    ></progress>
    <button class="btn small" id="stage-load-retry" ?hidden=${!load?.failed} @click=${transport.retry}>
      重试加载
    </button>
  </div>`;
}

/** The slider and the time beside it are written by the frame clock. */
function transportView({ playback, cache, muted }: PageState, units: Units): TemplateResult {
  const { editor, transport, audioEngine, store } = units;
  const step = (id: string, title: string, sign: TemplateResult, to: () => number) =>
    html`<button class="icon-btn filled" id=${id} title=${title} @click=${() => transport.seek(to(), true)}>
      ${sign}
    </button>`;
  const mute = () => {
    const silent = !store.state.muted;
    store.set({ muted: silent });
    if (silent) audioEngine.stopAll();
    editor.notice(silent ? "已静音时间轴配音" : "已开启时间轴配音");
  };
  return html`<div class="transport">
    <span class="btn-group">
      ${step("first", "回到起始帧", glyph("↤", "first", ""), () => 0)}
      ${step("previous", "上一帧", glyph("‹", "prev", ""), () => editor.frame - 1)}
      <button
        class="icon-btn filled play"
        id="play"
        title="播放或暂停（空格）"
        aria-label=${playButton[playback].label}
        @click=${transport.play}
      >
        ${playButton[playback].sign}
      </button>
      ${step("next", "下一帧", glyph("›", "next", ""), () => editor.frame + 1)}
    </span>
    <input
      class="slider"
      type="range"
      id="scrub"
      min="0"
      max="89"
      value="0"
      aria-label="当前帧"
      @input=${({ target }: Event) => transport.seek((target as HTMLInputElement).valueAsNumber, true)}
    />
    <output class="num" id="timecode"></output>
    <label class="check"><input type="checkbox" id="loop" checked />循环</label>
    <button
      class="icon-btn"
      id="audio-mute"
      title="静音或开启时间轴配音"
      aria-label="时间轴配音开关"
      aria-pressed=${muted}
      @click=${mute}
    >
      ${muted ? glyph("🔇", "mute", "") : glyph("🔊", "volume", "")}
    </button>
    <button
      class="btn quiet"
      id="cached-play"
      title="预先合成多层特效，再连续播放"
      aria-pressed=${cache === "playing"}
      @click=${transport.playCached}
    >
      ${icon("bolt")}<span>${cacheLabels[cache]}</span>
    </button>
  </div>`;
}
