import { background } from "../../common/background.ts";
import type { UiCustomFont } from "../contract.ts";

// What the stage loads: each address is asked for once, and what has failed stays missing.

export interface LoadedImage {
  readonly img: HTMLImageElement;
  loaded: boolean;
  failed: boolean;
}

export interface LoadedFont {
  readonly family: string;
  loaded: boolean;
  /** Once it is known whether the font has come. */
  settled?: Promise<void>;
}

/** What the stage reads of an effect from the effects workshop. */
export interface EffectPacket {
  /** In seconds, like those of the layers. */
  readonly duration: number;
  /** The size that it was drawn for. */
  readonly canvas?: readonly [width: number, height: number];
  readonly layers: readonly EffectLayer[];
  /** How its user has tuned it in the effects workshop. */
  readonly parameters?: unknown;
}

export interface EffectLayer {
  readonly id?: string;
  readonly duration: number;
  readonly atlases: readonly { readonly path: string }[];
  readonly frames: readonly {
    /** Which atlas holds it. */
    readonly page: number;
    readonly rect: readonly [x: number, y: number, w: number, h: number];
    /** Where its middle stands from the effect's own. */
    readonly offset?: readonly [x: number, y: number];
  }[];
}

export interface AtlasEffect {
  loading: boolean;
  failed: boolean;
  packet: EffectPacket | null;
  /** The packet's text, which tells it from that of an edited effect. */
  text?: string;
  /** By their path in the packet. */
  readonly images: Map<string, ImageBitmap>;
}

export function imageFrom(cache: Map<string, LoadedImage>, url: string): HTMLImageElement | null {
  if (!url) return null;
  const known = cache.get(url);
  if (known) return known.loaded ? known.img : null;
  const record: LoadedImage = { img: new Image(), loaded: false, failed: false };
  cache.set(url, record);
  record.img.onload = () => (record.loaded = true);
  record.img.onerror = () => (record.failed = true);
  record.img.src = url;
  return null;
}

export function loadFonts(loaded: Map<string, LoadedFont>, fonts: readonly UiCustomFont[]): void {
  if (!Array.isArray(fonts) || typeof FontFace === "undefined") return;
  for (const { url, family } of fonts) {
    if (!url || !family || loaded.has(url)) continue;
    const record: LoadedFont = { family, loaded: false };
    loaded.set(url, record);
    record.settled = new FontFace(family, `url(${JSON.stringify(url)})`).load().then(
      (face) => {
        document.fonts.add(face);
        record.loaded = true;
      },
      () => {}, // its texts stay in the next family of their list
    );
  }
}

export function atlasFrom(cache: Map<string, AtlasEffect>, effectId: string): AtlasEffect | null {
  if (!effectId || effectId.startsWith("builtin-")) return null;
  const known = cache.get(effectId);
  if (known) return known.loading || known.failed || !known.packet ? null : known;
  const record = noAtlasYet();
  cache.set(effectId, record);
  background("load an effect of the interface", loadAtlas(record, effectId));
  return null;
}

const noAtlasYet = (): AtlasEffect => ({ loading: true, failed: false, packet: null, images: new Map() });

/** Loads the effects again that were edited since. Each is shown as it was until then. */
export async function renewAtlases(cache: Map<string, AtlasEffect>): Promise<void> {
  for (const [effectId, known] of Array.from(cache)) {
    if (known.loading) continue;
    const record = noAtlasYet();
    await loadAtlas(record, effectId, known.text);
    if (record.packet && !record.failed) cache.set(effectId, record);
  }
}

/** Leaves the record empty for an effect that still is as it is `known`. */
async function loadAtlas(record: AtlasEffect, effectId: string, known?: string): Promise<void> {
  try {
    const answer = await fetch(`/api/effect-manifest/${encodeURIComponent(effectId)}`);
    if (!answer.ok) throw new Error(`${effectId}: ${answer.status}`);
    record.text = await answer.text();
    if (record.text === known) return;
    const { packet, baseUrl } = JSON.parse(record.text) as { packet: EffectPacket; baseUrl?: string };
    record.packet = packet;
    const base = baseUrl || `/api/effect-assets/${encodeURIComponent(effectId)}/`;
    const paths = new Set(packet.layers.flatMap(({ atlases }) => atlases.map(({ path }) => path)));
    paths.delete("");
    await Promise.all(
      Array.from(paths, async (path) => {
        const picture = await fetch(base + path.split("/").map(encodeURIComponent).join("/"));
        if (picture.ok) record.images.set(path, await createImageBitmap(await picture.blob()));
      }),
    );
  } catch {
    record.failed = true;
  } finally {
    record.loading = false;
  }
}
