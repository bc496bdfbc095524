import { html, nothing, type TemplateResult } from "lit-html";
import { background } from "../../../../common/background.ts";
import { listOf } from "../../../../common/fields.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { EffectSource, SoundSource } from "../../answers.ts";
import type { Page } from "../../page.ts";

/** The effects and sounds that the project uses. */
export function mediaPaneView({ store, media, editor }: Page): TemplateResult {
  const { currentProject: project } = store.state;
  const effects = listOf(project?.importedEffects) as EffectSource[]; // as the pickers put them there
  const sounds = listOf(project?.importedSounds) as SoundSource[];
  const play = ({ id, url = "" }: SoundSource) => {
    const sound = url.startsWith("/")
      ? ({ soundId: url, url, kind: "file" } as const)
      : ({ soundId: url || id, url: "", kind: "builtin" } as const);
    background("play a sound", editor.soundPlayer.playBinding({ ...sound, volume: 0.8 }));
  };
  return html`<header class="panel-head">
      <h2>特效</h2>
      <button id="media-import-fx-btn" class="btn small push" @click=${() => media.openEffectsDialog()}>
        ${glyph("＋", "plus")} 导入特效
      </button>
    </header>
    <div id="project-effects-list" class="list">
      ${effects.map(
        (effect) =>
          html`<p class="row">
            ${glyph("✨ ", "ws-effects")}<span class="cut grow" title=${effect.name}>${effect.name}</span
            ><button data-quick-attach-fx=${effect.id} class="btn small quiet" @click=${() => media.attachEffectFromPicker(effect)}>挂载</button>
          </p>`,
      )}
      ${
        effects.length === 0
          ? html`<p class="note">点上方「＋ 导入特效」可从特效工坊、共享库或本地导入特效。</p>`
          : nothing
      }
    </div>
    <header class="panel-head">
      <h2>音效</h2>
      <button id="media-import-sfx-btn" class="btn small push" @click=${() => media.openAudioDialog("widget-click")}>
        ${glyph("＋", "plus")} 加入音效
      </button>
    </header>
    <div id="project-sounds-list" class="list">
      ${sounds.map(
        (sound) =>
          html`<p class="row">
            ${glyph("🔊 ", "volume")}<span class="cut grow" title=${sound.name}>${sound.name}</span
            ><button data-quick-play-sfx=${sound.id} class="icon-btn small" title="试听" aria-label=${`试听 ${sound.name}`} @click=${() => play(sound)}>
              ${glyph("▶", "play")}
            </button>
          </p>`,
      )}
      ${
        sounds.length === 0
          ? html`<p class="note">点上方「＋ 加入音效」可从音频工坊、模板库或本地加入互动音效。</p>`
          : nothing
      }
    </div>`;
}
