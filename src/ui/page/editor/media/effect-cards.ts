import { PreviewCards, UNAVAILABLE } from "../../../../common/page/preview-cards.ts";
import { effectGif } from "../../../../common/stage/effect-gif.ts";
import type { AtlasEffectPacket } from "../../../../sources/contract.ts";
import type { EffectSource } from "../../answers.ts";

export const isShaderEffectAsset = ({ runtimeType, kind }: EffectSource): boolean =>
  runtimeType === "realtime-shader-v1" || kind === "shader";

const HOST_PREVIEWS = "/api/effect-preview/";

/** The effects workshop's painter, which an account without that workshop lacks. */
const loadFxParamsMod = () => import("./effect-parameters.mjs").catch(() => undefined);

/** The best picture that there is of an effect, drawn here when nobody has one. */
async function resolveUiEffectPreviewBlob(effect: EffectSource, signal: AbortSignal): Promise<Blob> {
  const { id, previewUrl, posterUrl, imageUrl } = effect;
  const ask = async (address: string | undefined, isPicture?: (answer: Response) => boolean) => {
    const answer = address ? await fetch(address, { signal }).catch(() => undefined) : undefined;
    signal.throwIfAborted();
    return answer?.ok && (isPicture?.(answer) ?? true) ? answer.blob() : undefined;
  };
  const hasPicture = (answer: Response) =>
    answer.status === 200 && (answer.headers.get("Content-Type")?.startsWith("image/") ?? false);

  const isOwn = previewUrl !== undefined && !previewUrl.startsWith(HOST_PREVIEWS);
  const ready = await ask(previewUrl, isOwn ? undefined : hasPicture);
  if (ready) return ready;
  if (isShaderEffectAsset(effect)) {
    const poster = await ask(posterUrl || `/api/effect-poster/${encodeURIComponent(id)}`, hasPicture);
    if (poster) return poster;
    throw new Error(UNAVAILABLE);
  }
  return (await ask(imageUrl)) ?? generateUiEffectCardGif(effect, signal);
}

interface Manifest {
  readonly packet: AtlasEffectPacket;
  readonly baseUrl?: string;
}

async function generateUiEffectCardGif(
  { id, manifestUrl }: EffectSource,
  signal: AbortSignal,
): Promise<Blob> {
  const runtime = await loadFxParamsMod();
  if (!runtime || !manifestUrl) throw new Error(UNAVAILABLE);
  const answer = await fetch(manifestUrl, { signal });
  if (!answer.ok) throw new Error("特效数据不可用");
  const { packet, baseUrl = `/api/effect-assets/${encodeURIComponent(id)}/` } =
    (await answer.json()) as Manifest; // checked by the host
  const addressOf = (file: string) => baseUrl + file.split("/").map(encodeURIComponent).join("/");
  return effectGif(runtime, packet, addressOf, signal);
}

/** Moving pictures for the effects in the picker. */
export class UiEffectCards extends PreviewCards<EffectSource> {
  constructor(root: HTMLElement) {
    super(root, resolveUiEffectPreviewBlob);
  }
}
