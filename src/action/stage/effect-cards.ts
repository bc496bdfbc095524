/*
 * Gives the effect cards their preview pictures through a loader handed to the base class. Samples
 * are drawn at once; for other effects the host is asked for a stored animation. Without one, a
 * realtime shader falls back on its poster, and an atlas effect is drawn from its packet.
 */
import { PreviewCards, UNAVAILABLE } from "../../common/page/preview-cards.ts";
import { CARD, effectGif, generateGif } from "../../common/stage/effect-gif.ts";
import type { Painting } from "../../common/stage/surface.ts";
import type { AtlasEffectPacket } from "../../sources/contract.ts";
import type { EffectSummary } from "../contract.ts";
import { isSample } from "../model/action-model.served.ts";
import { demoEffect } from "./action-stage.served.ts";
import { assetAddress } from "./atlas-reader.ts";
import * as runtime from "./effect-parameters.mjs";

function sampleGif({ id, duration }: EffectSummary, signal: AbortSignal): Promise<Blob> {
  const parameters = runtime.normalizeParameters();
  const paint = (art: Painting, seconds: number) => {
    art.save();
    // The sample is drawn around the origin, so the origin moves to the middle of the card.
    art.translate(CARD.width / 2, CARD.height / 2);
    demoEffect(art, id, seconds / duration, 0.66);
    art.restore();
  };
  const filter = runtime.effectFilter(parameters);
  return generateGif({ duration, speed: parameters.speed, filter, paint }, signal);
}

/** A stored animation or poster from the host; without one it is drawn here. */
async function loadPreview(effect: EffectSummary, signal: AbortSignal): Promise<Blob> {
  const { id, runtimeType } = effect;
  if (isSample(id)) return sampleGif(effect, signal);
  const ask = async (kind: string) => {
    const answer = await fetch(`/api/effects/${kind}/${id}`, { signal });
    return answer.status === 200 ? answer.blob() : undefined;
  };
  // A failed request counts as no animation and drawing goes on. This also swallows an abort, so
  // the signal is checked straight after.
  const gif = await ask("gif").catch(() => undefined);
  signal.throwIfAborted();
  if (gif?.type === "image/gif") return gif;
  if (runtimeType === "realtime-shader-v1") {
    // Nothing is caught here: without a poster a shader effect has no other preview.
    const poster = await ask("poster");
    if (!poster?.type.startsWith("image/")) throw new Error(UNAVAILABLE);
    return poster;
  }
  const answer = await fetch(`/api/assets/${id}`, { signal });
  if (!answer.ok) throw new Error("特效数据不可用");
  const packet = (await answer.json()) as AtlasEffectPacket; // checked by the host
  return effectGif(runtime, packet, (file) => assetAddress(id, file), signal);
}

export class EffectCards extends PreviewCards<EffectSummary> {
  constructor(root: HTMLElement) {
    super(root, loadPreview);
  }
}
