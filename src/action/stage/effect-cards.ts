import { PreviewCards, UNAVAILABLE } from "../../common/page/preview-cards.ts";
import type { EffectSummary } from "../contract.ts";
import { isSample } from "../model/action-model.served.ts";
import { generateGif } from "./effect-gif.ts";

/** A stored animation or poster from the host; without one it is drawn here. */
async function loadPreview(effect: EffectSummary, signal: AbortSignal): Promise<Blob> {
  if (isSample(effect.id)) return generateGif(effect, signal);
  const ask = async (kind: string) => {
    const answer = await fetch(`/api/effects/${kind}/${effect.id}`, { signal });
    return answer.status === 200 ? answer.blob() : undefined;
  };
  const gif = await ask("gif").catch(() => undefined);
  signal.throwIfAborted();
  if (gif?.type === "image/gif") return gif;
  if (effect.runtimeType !== "realtime-shader-v1") return generateGif(effect, signal);
  const poster = await ask("poster");
  if (!poster?.type.startsWith("image/")) throw new Error(UNAVAILABLE);
  return poster;
}

export class EffectCards extends PreviewCards<EffectSummary> {
  constructor(root: HTMLElement) {
    super(root, loadPreview);
  }
}
