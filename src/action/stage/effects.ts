// What the stage knows of effects: their packets, which atlas pages a moment needs, and whether it can be shown.
import type { EffectPacket, ShaderEffectPacket } from "../../sources/contract.ts";
import type {
  ActionAssetSummary,
  ActionPose,
  ActionProject,
  ActionRole,
  EffectEvent,
  HitEvent,
  TimelineItem,
} from "../contract.ts";
import { background } from "../../common/background.ts";
import { reasonText } from "../../common/failure-text.ts";
import {
  clamp,
  effectZoom,
  frameIndex,
  isSample,
  layerRate,
  sourceTime,
  spanRange,
} from "../model/action-model.served.ts";
import {
  normalizeParameters,
  normalizePartParameters,
  paintEffect,
  sampleCurve,
  type EffectParameters,
} from "./effect-parameters.mjs";
import { ShaderEffect } from "./shader-effect.ts";
import type { StageLayer, Textures, TextureOwner } from "./textures.ts";

export type VisualEvent = EffectEvent | HitEvent;
export type Assets = ReadonlyMap<string, ActionAssetSummary>;
/** Answers an item with its pose at the frame that is drawn. */
export type DisplayItem = <T extends ActionPose & TimelineItem>(item: T) => T;
export type Selection = { readonly type: string; readonly id: string } | null | undefined;

/**
 * Begins with its id, no images and a promise. `manifest` and `parameters` arrive together at the
 * end of loading; after a failure both stay unset and `failed` is true.
 */
export interface EffectRecord extends TextureOwner {
  /** Settles when the effect has loaded, with null after a failure. */
  ready: Promise<EffectRecord | null>;
  manifest?: EffectPacket;
  parameters?: EffectParameters;
  isShader?: boolean;
  shader?: ShaderEffect;
  failed?: boolean;
}

/** Whether, and why not yet, a frame can be shown. */
export interface FrameLoadStatus {
  /** The effects concerned. */
  names: string[];
  /** Asset ids of those that failed. */
  issues: string[];
  /** Atlas files counted, and how many of them have arrived. */
  total: number;
  ready: number;
  /** An effect itself is still loading. */
  metadata: boolean;
  failed: boolean;
  /**
   * Something has not arrived. This can hold together with `failed`, since a file without its
   * image is not counted as ready.
   */
  wait: boolean;
}

const isShaderPacket = (packet: EffectPacket): packet is ShaderEffectPacket =>
  packet.runtimeType === "realtime-shader-v1" || packet.format === "realtime-shader-v1";

/**
 * Shader effects, and records whose packet has not arrived, count as having no layers.
 */
const layersOf = (record: EffectRecord): readonly StageLayer[] =>
  record.isShader || !Array.isArray(record.manifest?.layers) ? [] : (record.manifest.layers as StageLayer[]);

/** How large each atlas file is needed at most, given how large its layers are ever drawn. */
function previewAtlasScales(packet: EffectPacket, parameters: EffectParameters): Map<string, number> {
  const scales = new Map<string, number>();
  const onStage = effectZoom(packet) * parameters.size * 4;
  for (const [index, layer] of ((packet.layers ?? []) as StageLayer[]).entries()) {
    const part = normalizePartParameters(parameters.parts[layer.id ?? String(index)]);
    // A mirrored layer has a negative scale but needs as many pixels, hence the absolute value. A
    // missing or empty curve counts as 1.
    const largest = layer.scale?.length ? Math.max(...layer.scale.map(([, value]) => Math.abs(value))) : 1;
    // Kept between half and full size; what cannot be computed gets full size. With `onStage` 0.8,
    // a part of size 1 and a largest scale of 0.5, the result 0.4 is raised to 0.5.
    const scale = Number.isFinite(largest) ? clamp(onStage * part.size * largest, 0.5, 1) : 1;
    // A file shared by several layers has to serve the one that needs it largest.
    for (const { path } of layer.atlases) scales.set(path, Math.max(scale, scales.get(path) ?? 0));
  }
  return scales;
}

/**
 * Keyed by file, with the places that use it, so that a file shared by layers is one entry.
 */
type PageList = Map<string, [layer: StageLayer, page: number][]>;

/** The atlas pages that an effect shows between two moments of its own clock. */
function pagesInRange(record: EffectRecord, first: number, last: number, visibleOnly = false): PageList {
  const files: PageList = new Map();
  for (const layer of layersOf(record)) {
    const start = layer.start ?? 0;
    // A layer is there from its start up to, but not including, its end.
    if (last < start || first >= start + layer.duration) continue;
    const progress = (first - start) / layer.duration;
    // Looks at the opacity at `first` alone, so `visibleOnly` suits a range that is a single
    // moment.
    if (visibleOnly && layer.alpha?.length && sampleCurve(layer.alpha, progress, layer.easing) <= 0) continue;
    const rate = layerRate(layer);
    const from = Math.floor(Math.max(0, first - start) * rate);
    // The tiny subtraction keeps the very end on the last frame: 1 second at 10 frames a second
    // would otherwise give index 10. For a layer that starts at 0.5, the range 0.75 to 1 gives
    // indices 2 to 5.
    const to = Math.floor(Math.min(layer.duration - 0.0000001, last - start) * rate);
    const pages = new Set<number>();
    // However long the range is, no more indices are looked at than the layer has frames.
    for (let index = from; index <= to && index < from + layer.frames.length; index++) {
      const entry = layer.frames[frameIndex(layer, index)];
      if (entry) pages.add(entry.page);
    }
    for (const page of pages) {
      const file = layer.atlases[page]?.path;
      if (file !== undefined) files.set(file, [...(files.get(file) ?? []), [layer, page]]);
    }
  }
  return files;
}

/**
 * What the effects need from their surroundings: a way to fetch, a way to tell the user, and a new
 * drawing once an effect has loaded or failed.
 */
interface EffectsHost {
  request(path: string): Promise<unknown>;
  notice(text: string, isError?: boolean): void;
  redraw(): void;
}

export class Effects {
  readonly records = new Map<string, EffectRecord>();
  readonly #textures: Textures;
  readonly #host: EffectsHost;

  constructor(textures: Textures, host: EffectsHost) {
    this.#textures = textures;
    this.#host = host;
  }

  /**
   * The record enters the map before its loading starts, so callers that come meanwhile share one
   * request. A failed record stays there and keeps answering null until it is removed.
   */
  getEffect(id: string): Promise<EffectRecord | null> {
    const known = this.records.get(id);
    if (known) return known.ready;
    const record: EffectRecord = { id, images: new Map(), ready: Promise.resolve(null) };
    this.records.set(id, record);
    record.ready = this.#load(record);
    return record.ready;
  }

  /**
   * A failed load does not reject: it marks the record, tells the user and answers null, so
   * callers test for null instead of catching.
   */
  async #load(record: EffectRecord): Promise<EffectRecord | null> {
    try {
      const packet = (await this.#host.request(`/api/assets/${record.id}`)) as EffectPacket; // checked by the host
      const parameters = normalizeParameters(packet.parameters);
      if (isShaderPacket(packet)) {
        record.isShader = true;
        // The manifest is still unset during this wait, so the painter leaves the effect out until
        // its shader is open.
        record.shader = await ShaderEffect.open(record.id, packet);
      } else if (paintEffect.actionAtlasRatios) record.previewScales = previewAtlasScales(packet, parameters);
      record.manifest = packet; // last, so that what fails above is never drawn
      record.parameters = parameters;
      return record;
    } catch (error) {
      record.failed = true;
      this.#host.notice(`特效载入失败：${reasonText(error)}`, true);
      return null;
    } finally {
      // The frame on show may have been drawn without this effect, so it is drawn again after
      // either outcome.
      this.#host.redraw();
    }
  }

  /** Forgets the effects that are no longer what was loaded. */
  renew(isChanged: (asset: string) => boolean): void {
    // Deleting from a map while going through its keys is allowed. The next `getEffect` for such
    // an id loads it afresh.
    for (const id of this.records.keys()) if (isChanged(id)) this.records.delete(id);
  }

  retryEffects(ids: readonly string[]): void {
    for (const id of ids) {
      const record = this.records.get(id);
      // An effect that failed as a whole is forgotten, and the next `getEffect` asks for it again.
      // Otherwise the packet stays and just its textures are retried.
      if (record?.failed) this.records.delete(id);
      else if (record) this.#textures.retry(record);
    }
  }

  /** An event's source length in seconds, as well as it is known by now. */
  durationOf(event: VisualEvent, assets: Assets): number {
    const record = this.records.get(event.asset);
    // A packet of 3 seconds at speed 1.5 lasts 2 seconds on stage.
    if (record?.manifest && record.parameters) return record.manifest.duration / record.parameters.speed;
    const asset = assets.get(event.asset);
    // Zero counts as unknown here and passes on to the next source, down to 0 when none has a
    // length.
    return (asset && "duration" in asset && asset.duration) || event.sourceDuration || 0;
  }

  async #request(record: EffectRecord, pages: PageList, priority = false): Promise<void> {
    const wanted = [...pages.values()].flat();
    await Promise.all(
      wanted.map(([layer, page]) => this.#textures.queueTexture(record, layer, page, priority)),
    );
  }

  /** Draws an effect's loading forward that was met before its packet: it will need what follows this moment. */
  warm(id: string, seconds: number): void {
    const load = async () => {
      const record = await this.getEffect(id);
      if (!record?.parameters) return;
      // The speed is known once the packet has arrived, so the moment is converted here and not by
      // the caller.
      const first = seconds * record.parameters.speed;
      await this.#request(record, pagesInRange(record, first, first + 0.55));
    };
    background("load an effect", load());
  }

  /** Loads what the coming second of playback shows: first what each effect begins with, then the rest. */
  async prepareFrames(project: ActionProject, frame: number, assets: Assets, ahead = 1.1): Promise<void> {
    const { fps } = project;
    // At 30 frames a second the default reaches 33 frames ahead, but not past the last frame of
    // the project.
    const stop = Math.min(project.frames - 1, frame + Math.ceil(fps * ahead));
    const events = project.events
      .filter((event) => event.type !== "audio")
      .filter((event) => !event.hidden && event.asset && !isSample(event.asset) && assets.has(event.asset))
      .filter((event) => {
        // An estimate from the event itself, since its packet may not have loaded. 2 seconds at
        // speed 2 and 30 frames a second make 30 frames; a missing or zero length counts as 1
        // second.
        const length = Math.ceil(((event.sourceDuration || 1) * fps) / (event.speed || 1));
        return event.frame <= stop && event.frame + length >= frame;
      })
      .sort((a, b) => a.frame - b.frame);
    // The results keep the order of `events`, which the lookup by index below relies on. Lengths
    // are asked for after this wait, when the packets can tell them.
    const records = await Promise.all(events.map((event) => this.getEffect(event.asset)));
    const ranges = events.flatMap((event, index) => {
      const record = records[index];
      if (!record?.parameters) return [];
      const duration = this.durationOf(event, assets);
      // An event already running is taken from the present moment, a later one from its own first
      // frame.
      const first = sourceTime(event, duration, fps, Math.max(0, frame - event.frame));
      const last = sourceTime(event, duration, fps, stop - event.frame, true);
      if (first === null || last === null) return [];
      const { speed } = record.parameters;
      return [{ record, first: first * speed, last: last * speed }];
    });
    // Both lists are started without waiting in between, so the opening pages are queued first.
    // The second range includes them again.
    await Promise.all([
      ...ranges.map(({ record, first }) => this.#request(record, pagesInRange(record, first, first))),
      ...ranges.map(({ record, first, last }) => this.#request(record, pagesInRange(record, first, last))),
    ]);
  }

  /** Whether everything is there to show a frame, or the selected effect in it; null when nothing needs telling.
   * What is missing is asked for. */
  frameLoading(
    project: ActionProject,
    frame: number,
    assets: Assets,
    selection: Selection,
    displayItem: DisplayItem,
  ): FrameLoadStatus | null {
    const names = new Set<string>();
    const issues = new Set<string>();
    const status = { total: 0, ready: 0, metadata: false, failed: false };
    const fail = (id: string) => {
      status.failed = true;
      issues.add(id);
    };
    // Matters with a selection: a selected effect that has loaded but shows nothing at this moment
    // still gets a status.
    let renderable = false;
    // Two events with the same asset may need the same file, which should count once in the total.
    const counted = new Set<string>();

    for (const event of shownEvents(project, frame, selection, displayItem)) {
      const asset = assets.get(event.asset);
      if (!asset || isSample(event.asset)) continue;
      const elapsed = frame - event.frame;
      const duration = this.durationOf(event, assets);
      const seconds = sourceTime(event, duration, project.fps, elapsed);
      if (seconds === null) continue;
      names.add(event.name || asset.name || "特效");

      // Comes before the lookup, because it puts a missing record into the map at once.
      background("load an effect", this.getEffect(event.asset));
      const record = this.records.get(event.asset);
      // Has to be tested first: a failed record has no parameters either and would pass for one
      // that is still loading.
      if (record?.failed) fail(event.asset);
      else if (!record?.parameters || (record.isShader && !record.shader)) status.metadata = true;
      else if (record.isShader) renderable = true;
      else {
        const { speed } = record.parameters;
        const now = seconds * speed;
        const visible = pagesInRange(record, now, now, true);
        if (visible.size > 0) renderable = true;
        let pages = visible;
        if (selection) {
          // With a selection the pages of the next 0.45 seconds are included, which is 14 frames
          // at 30 a second. Without one, what is visible now is enough.
          const soon = elapsed + Math.ceil(0.45 * project.fps);
          pages = pagesInRange(
            record,
            now,
            (sourceTime(event, duration, project.fps, soon, true) ?? seconds) * speed,
          );
        }
        for (const [file, places] of pages) {
          // Asked for even if the file has been counted, since another event may use it in other
          // places. With a selection, pages visible now go ahead of those needed soon.
          const wanted = this.#request(record, new Map([[file, places]]), !selection || visible.has(file));
          background("load atlas pages", wanted);
          const key = `${event.asset} ${file}`;
          if (counted.has(key)) continue;
          counted.add(key);
          status.total++;
          const texture = record.images.get(file);
          if (texture?.image) status.ready++;
          if (texture?.failed) fail(event.asset);
        }
      }
    }
    if (names.size === 0) return null;
    const wait = status.metadata || status.ready < status.total;
    // Silent when nothing failed or is awaited and, with a selection, there is something to see.
    if (!status.failed && !wait && (!selection || renderable)) return null;
    return { names: [...names], issues: [...issues], ...status, wait };
  }
}

/** The events that may draw something at a frame, posed; with a selection only the selected one. */
function shownEvents(
  project: ActionProject,
  frame: number,
  selection: Selection,
  displayItem: DisplayItem,
): VisualEvent[] {
  const role: ActionRole | undefined = project.characters[0];
  const span = project.dummy && spanRange(project.dummy, 0, project.frames);
  // The end is exclusive: a dummy from 10 to 20 is there at frame 19 but not at 20.
  const dummyIsThere = Boolean(span) && frame >= span.start && frame < span.end;
  return project.events
    .filter((event) => event.type !== "audio")
    .filter((event) => !selection || (event.type === selection.type && event.id === selection.id))
    .filter((event) => {
      // These tests read the event as stored. Opacity is tested after posing, because the pose at
      // this frame decides it.
      if (event.hidden || !event.asset) return false;
      if (event.type === "hit" || event.anchor === "dummy") return dummyIsThere;
      // A free event needs no figure. One on the actor needs the first character to be that actor
      // and to have started.
      return event.anchor !== "actor" || (role?.id === event.actor && frame >= role.start);
    })
    .map((event) => displayItem(event))
    .filter((event) => event.opacity > 0);
}
