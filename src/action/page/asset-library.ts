// Every asset that the editor can show or play: the built-in ones, the account's and the shared effects.
import type { ActionAssetCatalog, ActionAssetSummary } from "../contract.ts";
import { api } from "../../common/page/host.ts";
import { starterAssets } from "../model/action-model.served.ts";
import type { Editor } from "./editor.ts";
import type { Transport } from "./transport.ts";

const audioCategories: Readonly<Record<string, string>> = {
  slash: "斩击",
  impact: "命中",
  magic: "魔法",
  explosion: "爆裂",
  hurt: "受击 / 生物",
  mechanism: "机关",
  equipment: "装备道具",
  water: "水冰自然",
  footstep: "脚步衣袂",
  ui: "界面交互",
  other: "其他",
  custom: "自定义导入",
  // as older sounds name them
  blade: "斩击",
  whoosh: "斩击",
  metal: "命中",
  rpg: "装备道具",
  foley: "其他",
};

/** The order in which categories are offered. */
export const audioCategoryOrder = Object.keys(audioCategories).slice(0, 12);

async function read<T>(path: string, seconds: number, timeoutText: string): Promise<T> {
  const signal = AbortSignal.timeout(seconds * 1000);
  try {
    return await api<T>(path, { signal });
  } catch (error) {
    throw signal.aborted ? new Error(timeoutText) : error;
  }
}

export class AssetLibrary {
  /** The last catalogue that was read. */
  status: Partial<ActionAssetCatalog> = {};
  readonly #editor: Editor;
  readonly #transport: () => Transport;
  #shared: readonly ActionAssetSummary[] = [];
  #reading: Promise<ActionAssetCatalog> | undefined;
  #readingShared: Promise<void> | undefined;

  constructor(editor: Editor, transport: () => Transport) {
    this.#editor = editor;
    this.#transport = transport;
  }

  /** Reads the account's catalogue. Whoever asks while it is read shares the answer. */
  load(): Promise<ActionAssetCatalog> {
    const load = async () => {
      this.status = await read("/api/library", 30, "读取素材库超时，请稍后重试");
      this.#rebuild();
      return this.status as ActionAssetCatalog; // just read whole
    };
    this.#reading ??= load().finally(() => (this.#reading = undefined));
    return this.#reading;
  }

  loadShared(): Promise<void> {
    const load = async () => {
      const { assets } = await read<{ assets: ActionAssetSummary[] }>(
        "/api/effects/library",
        15,
        "共享特效库读取超时",
      );
      this.#shared = assets;
      this.#rebuild();
    };
    this.#readingShared ??= load().finally(() => (this.#readingShared = undefined));
    return this.#readingShared;
  }

  /** Waits for what is being read just now. */
  readonly settled = (): Promise<unknown> => Promise.allSettled([this.#reading, this.#readingShared]);

  #rebuild(): void {
    const transport = this.#transport();
    if (!transport.waitsForAssets) transport.discardCachedFrames();
    const all = [...starterAssets, ...(this.status.assets ?? []), ...this.#shared];
    this.#editor.assets = new Map(all.map((asset) => [asset.id, asset]));
    this.#editor.render();
  }

  audioCategoryLabel(id: string): string {
    const own = this.status.audioCategories?.find((category) => category.id === id);
    return own?.name || audioCategories[id] || (id && id !== "all" ? id : "音效素材");
  }
}
