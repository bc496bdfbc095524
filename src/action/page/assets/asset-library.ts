// Every asset that the editor can show or play: the built-in ones, the account's and the shared effects.
import { errorMessage } from "../../../common/error-message.ts";
import { pointerLetGo } from "../../../common/page/follow-pointer.ts";
import type { ActionAssetCatalog, ActionAssetSummary } from "../../contract.ts";
import { starterAssets } from "../../model/action-model.served.ts";
import { request } from "../request.ts";
import type { Units } from "../units.ts";

export const isShaderEffectAsset = (asset: ActionAssetSummary | undefined): boolean =>
  asset?.kind === "effect" && asset.runtimeType === "realtime-shader-v1";

async function read<T>(path: string, seconds: number, timeoutText: string): Promise<T> {
  const signal = AbortSignal.timeout(seconds * 1000);
  try {
    return await request<T>(path, undefined, signal);
  } catch (error) {
    throw signal.aborted ? new Error(timeoutText) : error;
  }
}

export class AssetLibrary {
  /** The last catalogue that was read. */
  libraryStatus: Partial<ActionAssetCatalog> = {};
  readonly #units: Units;
  #sharedAssets: readonly ActionAssetSummary[] = [];
  #libraryRequest: Promise<ActionAssetCatalog> | undefined;
  #sharedRequest: Promise<void> | undefined;

  constructor(units: Units) {
    this.#units = units;
  }

  /** Reads the account's catalogue. Whoever asks while it is read shares the answer. */
  loadLibrary(): Promise<ActionAssetCatalog> {
    const load = async () => {
      const status = await read<ActionAssetCatalog>("/api/library", 30, "读取素材库超时，请稍后重试");
      await pointerLetGo();
      this.libraryStatus = status;
      this.#rebuildAssets();
      return status;
    };
    this.#libraryRequest ??= load().finally(() => (this.#libraryRequest = undefined));
    return this.#libraryRequest;
  }

  loadSharedEffects(): Promise<void> {
    const load = async () => {
      const { assets } = await read<{ assets: ActionAssetSummary[] }>(
        "/api/effects/library",
        15,
        "共享特效库读取超时",
      );
      await pointerLetGo();
      this.#sharedAssets = assets;
      this.#rebuildAssets();
    };
    this.#sharedRequest ??= load().finally(() => (this.#sharedRequest = undefined));
    return this.#sharedRequest;
  }

  readonly refresh = async (): Promise<void> => {
    const { editor, session } = this.#units;
    try {
      const { skipped } = await this.loadLibrary();
      editor.notice(skipped ? `已刷新，${skipped} 项成品无法播放` : "素材库已刷新");
      session.tellMissing();
    } catch (error) {
      editor.notice(errorMessage(error), true);
    }
  };

  /** Waits for what is being read just now. */
  settled(): Promise<unknown> {
    return Promise.allSettled([this.#libraryRequest, this.#sharedRequest]);
  }

  #rebuildAssets(): void {
    const { editor, stage, transport } = this.#units;
    const all = [...starterAssets, ...(this.libraryStatus.assets ?? []), ...this.#sharedAssets];
    const assets = new Map(all.map((asset) => [asset.id, asset]));
    const known = editor.assets;
    const isChanged = (id: string) => JSON.stringify(assets.get(id)) !== JSON.stringify(known.get(id));
    // Frames that were drawn ahead stay while nothing has changed: the list is read whenever the page comes forward.
    if (!transport.waitsForAssets && [...assets.keys(), ...known.keys()].some(isChanged))
      transport.discardCachedFrames();
    stage.renew(isChanged);
    editor.assets = assets;
    editor.render();
  }
}
