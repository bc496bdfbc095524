import { Player } from "../../common/page/player.ts";
import { toast } from "../../common/page/toast.ts";
import { messageOf } from "./parts.ts";

/** Plays cards: one at a time, whatever they stand for. */
export class Audition {
  readonly #player = new Player();
  readonly #draw: () => void;
  /** Names what plays, for example "sound:sfx-1". */
  playingId: string | undefined;
  label = "";
  /** Silences the page's other players. */
  onStart: () => void = () => {};

  constructor(draw: () => void) {
    this.#draw = draw;
  }

  async toggleCardAudition(id: string, url: string, label: string, { loop = false } = {}): Promise<void> {
    const again = this.playingId === id;
    this.stopCardAudition();
    if (again) return;
    this.onStart();
    Object.assign(this, { playingId: id, label });
    this.#draw();
    const stop = () => {
      if (this.playingId === id) this.stopCardAudition();
    };
    try {
      await this.#player.play(url, {
        loop,
        onProgress: (position, length) => showProgress(id, length > 0 ? position / length : 0),
        onEnd(error) {
          stop();
          if (error) toast("音频播放失败，请重试");
        },
      });
    } catch (error) {
      stop();
      toast(`试听启动失败：${messageOf(error, "音频设备不可用")}`);
    }
  }

  stopCardAudition(): void {
    if (this.playingId === undefined) return;
    this.#player.stop();
    showProgress(this.playingId, 0);
    this.playingId = undefined;
    this.#draw();
  }
}

/** The one thing that changes with every frame: written straight into the card, which is looked up anew. */
function showProgress(id: string, ratio: number): void {
  const card = document.querySelector(`[data-audition-id="${CSS.escape(id)}"]`);
  const bar = card?.querySelector<HTMLElement>(".card-wave-progress");
  bar?.style.setProperty("--played", `${Math.min(100, Math.max(0, ratio * 100)).toFixed(1)}%`);
}
