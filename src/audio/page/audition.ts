import { Player } from "../../common/page/player.ts";
import { toast } from "../../common/page/toast.ts";
import { failureText } from "../../common/failure-text.ts";
import type { PageStore } from "./store.ts";

/** The page's three players. Only one of them is heard, but for the studio and the mastering console, which leave
 * each other alone. */
export class Players {
  readonly card: Player;
  readonly studio: Player;
  readonly mastering: Player;

  constructor(store: PageStore) {
    this.card = new Player((playing) => {
      if (!playing) store.set({ cardPlayingId: undefined });
    });
    this.studio = new Player((studioPlaying) => store.set({ studioPlaying }));
    this.mastering = new Player((playing) => store.setMastering({ playing }));
  }
}

/** Plays a card of any gallery, picker or task: one at a time. */
export class Audition {
  readonly #store: PageStore;
  readonly #players: Players;

  constructor(store: PageStore, players: Players) {
    this.#store = store;
    this.#players = players;
  }

  toggleCardAudition(id: string, url: string, label: string, { loop = false } = {}): void {
    const { card, studio, mastering } = this.#players;
    const same = this.#store.state.cardPlayingId === id;
    card.stop();
    if (same) return;
    studio.stop();
    mastering.stop();
    this.#store.set({ cardPlayingId: id, cardLabel: label });
    const broken = () => toast("音频播放失败，请重试", { tone: "bad" });
    card.play(url, { loop, broken }).catch((error: unknown) => {
      toast(`试听启动失败：${failureText(error, "音频设备不可用")}`, { tone: "bad" });
    });
  }
}

/** Moves the progress over the playing card; the gallery is not drawn for it. */
export function updateCardPlayingVisual(id: string, player: Player): void {
  const card = document.querySelector<HTMLElement>(`[data-audition-id="${CSS.escape(id)}"]`);
  const played = player.duration ? Math.min(100, (player.position / player.duration) * 100) : 0;
  card?.style.setProperty("--played", `${played.toFixed(1)}%`);
}
