// Every asset that the editor can show or play: the built-in ones, the account's and the shared effects.
import { pointerLetGo } from "../../../common/page/follow-pointer.ts";
import type { ActionAssetCatalog, ActionAssetSummary } from "../../contract.ts";
import { starterAssets } from "../../model/action-model.served.ts";
import type { Stage } from "../../stage/action-stage.served.ts";
import type { Editor } from "../editor.ts";
import { request } from "../request.ts";
import type { Transport } from "../timeline/transport.ts";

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
  readonly #editor: Editor;
  readonly #stage: Stage;
  readonly #transport: () => Transport;
  #sharedAssets: readonly ActionAssetSummary[] = [];
  #libraryRequest: Promise<ActionAssetCatalog> | undefined;
  #sharedRequest: Promise<void> | undefined;

  constructor(editor: Editor, stage: Stage, transport: () => Transport) {
    this.#editor = editor;
    this.#stage = stage;
    this.#transport = transport;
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

  /** Waits for what is being read just now. */
  readonly settled = (): Promise<unknown> => Promise.allSettled([this.#libraryRequest, this.#sharedRequest]);

  #rebuildAssets(): void {
    const transport = this.#transport();
    const all = [...starterAssets, ...(this.libraryStatus.assets ?? []), ...this.#sharedAssets];
    const assets = new Map(all.map((asset) => [asset.id, asset]));
    const known = this.#editor.assets;
    const isChanged = (id: string) => JSON.stringify(assets.get(id)) !== JSON.stringify(known.get(id));
    // Frames that were drawn ahead stay while nothing has changed: the list is read whenever the page comes forward.
    if (!transport.waitsForAssets && [...assets.keys(), ...known.keys()].some(isChanged))
      transport.discardCachedFrames();
    this.#stage.renew(isChanged);
    this.#editor.assets = assets;
    this.#editor.render();
  }
}
