import { html, type TemplateResult } from "lit-html";
import { icon } from "../../../../src/common/page/icon.ts";
import { EffectPlayer } from "./preview.ts";

/** An effect at its largest, with play, pause and time under it. `redraw` follows what the user does with them. */
export function playerStage(player: EffectPlayer, redraw: () => void): TemplateResult {
  const { canvas, playing } = player;
  const toggle = () => {
    if (playing) player.stop();
    else player.play();
    redraw();
  };
  const seek = (event: Event) => {
    player.seek((event.target as HTMLInputElement).valueAsNumber);
    redraw();
  };
  return html`<div class="player-stage">
    ${canvas}
    <div class="transport">
      <button
        class="icon-btn filled"
        aria-label=${playing ? "暂停" : "播放"}
        title=${playing ? "暂停" : "播放"}
        @click=${toggle}
      >
        ${icon(playing ? "pause" : "play")}
      </button>
      <input class="slider" type="range" min="0" max="1" step="0.005" aria-label="时间" @input=${seek} />
      <span class="num note">${player.duration.toFixed(2)} s</span>
    </div>
  </div>`;
}

/** Makes the player of a dialog that shows its stage; the time follows what plays. */
export function openPlayer(dialog: HTMLDialogElement): EffectPlayer {
  const canvas = document.createElement("canvas");
  canvas.width = 1120;
  canvas.height = 840;
  const player = new EffectPlayer(canvas);
  player.onProgress = (share) => {
    const time = dialog.querySelector<HTMLInputElement>(".transport input");
    if (time) time.value = String(share);
  };
  dialog.addEventListener("close", () => player.stop());
  return player;
}
