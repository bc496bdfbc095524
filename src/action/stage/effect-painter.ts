/*
 * Draws the effects of one frame in their draw order. Each event is posed, given a point on the
 * stage or on the figure that carries it, and its frame is turned into a moment of the effect's
 * own clock. Samples, shaders and atlas effects are drawn differently, but all end in one step
 * that places them and passes them to the compositor. Packets and lengths come from the shared
 * `Effects`; an effect whose packet is not there yet is asked for and left out of this frame.
 */
import type { BloomSettings } from "../../common/stage/bloom.ts";
import { around, effectCorners, effectMatrix } from "../../common/stage/effect-corners.ts";
import type { Painting } from "../../common/stage/surface.ts";
import type { AtlasEffectPacket } from "../../sources/contract.ts";
import {
  attachedPoint,
  effectDrawOrder,
  effectZoom,
  isSample,
  sourceTime,
} from "../model/action-model.served.ts";
import type { BodyPose } from "../model/action-model.served.ts";
import type { Compositor, Look } from "./compositor.ts";
import * as runtime from "./effect-parameters.mjs";
import { type Effects, type VisualEvent } from "./effects.ts";
import { demoEffect } from "./figures.ts";
import type { Scene } from "./scene.ts";

interface Point {
  readonly x: number;
  readonly y: number;
}

/** Told of every event that has a place at the frame, with the body that it hangs on. */
export type OnPlaced = (event: VisualEvent, point: Point, basis: BodyPose | null) => void;

/** Draws the effects of a frame. */
export class EffectPainter {
  readonly #effects: Effects;
  readonly #compositor: Compositor;

  constructor(effects: Effects, compositor: Compositor) {
    this.#effects = effects;
    this.#compositor = compositor;
  }

  /** Answers whether one of them was an effect that had to be loaded. */
  drawEffects(target: Painting, scene: Scene, onPlaced?: OnPlaced): boolean {
    const { project, frame, role } = scene;
    let drewLoaded = false;
    for (const original of effectDrawOrder(project)) {
      if (original.hidden) continue;
      const event = scene.displayItem(original);
      const onDummy = event.type === "hit" || event.anchor === "dummy";
      const onRole = !onDummy && event.anchor === "actor";
      const carrier = onDummy ? scene.dummy : onRole && event.actor === role?.id ? role : undefined;
      // An event tied to a figure is skipped when that figure is absent or is another one. An
      // event tied to none goes on with its own coordinates.
      if (!carrier && (onDummy || onRole)) continue;
      const basis = (onDummy ? scene.dummyBody : onRole ? scene.roleBody : undefined) ?? null;
      const point = basis
        ? attachedPoint(basis, event.x, event.y)
        : { x: event.x + (carrier?.x ?? 0), y: event.y + (carrier?.y ?? 0) };
      // Comes before the checks below, so an event is reported even when its asset is unknown or
      // nothing of it gets drawn.
      onPlaced?.(event, point, basis);
      if (!scene.assets.has(event.asset) || (onRole && role && frame < role.start)) continue;
      if (this.#drawEffect(target, event, point, scene)) drewLoaded = true;
    }
    return drewLoaded;
  }

  #drawEffect(
    target: Painting,
    event: VisualEvent,
    point: Point,
    { project, frame, assets, coarse }: Scene,
  ): boolean {
    const { asset } = event;
    if (event.opacity <= 0) return false;
    const duration = this.#effects.durationOf(event, assets);
    // Counted from the event's own first frame. Null means that it shows nothing now.
    const seconds = sourceTime(event, duration, project.fps, frame - event.frame);
    if (seconds === null) return false;
    if (isSample(asset)) {
      this.#paint(target, event, point, (context) => demoEffect(context, asset, seconds / duration), {
        corners: cornersOf(sampleSize, sampleSize),
      });
      return false;
    }
    const record = this.#effects.records.get(asset);
    const packet = record?.manifest;
    if (!packet) {
      this.#effects.warm(asset, seconds);
      return false;
    }
    const { shader } = record;
    if (record.isShader && !shader) return false;

    const parameters = record.parameters ?? runtime.normalizeParameters();
    const { hue, saturation, brightness } = parameters;
    // Neutral colours must give exactly "none": the compositor draws straight onto the target only
    // then, and otherwise takes a detour over a layer.
    const filter =
      hue === 0 && saturation === 1 && brightness === 1 ? "none" : runtime.effectFilter(parameters);
    // `durationOf` has divided by the speed, so this multiplies it back. A packet of 2 seconds at
    // speed 2 lasts 1 second on stage, and 0.5 seconds there is 1 second in the packet.
    const time = seconds * parameters.speed;
    const zoom = effectZoom(packet);
    if (shader) {
      // Events with the same asset share this shader and its canvas, so the picture has to be
      // painted before the next one is rendered.
      const turn = shader.render(time, event.shaderAngle);
      const [width, height] = packet.canvas ?? [640, 640];
      const scale = zoom * parameters.size;
      const place = new DOMMatrix()
        .rotateSelf(parameters.rotation + turn)
        .scaleSelf(scale, scale * runtime.tiltScale(parameters.tilt));
      const draw = (context: Painting) => {
        apply(context, place);
        context.drawImage(shader.canvas, -width / 2, -height / 2, width, height);
      };
      // The corners take the same path as the picture, or the area would cut off a turned or
      // enlarged effect.
      const corners = cornersOf(width, height).map((corner) => place.transformPoint(corner));
      this.#paint(target, event, point, draw, { filter, corners });
      return true;
    }
    const atlas = packet as AtlasEffectPacket; // no shader: the record says so
    const { paintPartBloom } = this.#compositor;
    const draw = (context: Painting) =>
      runtime.paintEffect(context, atlas, time, parameters, 0, 0, { x: 0, y: 0, zoom }, { paintPartBloom });
    // A part that glows by itself reaches beyond its corners.
    const glowing = Object.values(parameters.parts).some(
      (part) => (part as { bloom?: BloomSettings }).bloom?.enabled,
    );
    // Without corners the compositor takes the whole stage as the area.
    const corners = glowing
      ? undefined
      : effectCorners(runtime, atlas.layers, time, parameters, effectMatrix(runtime, parameters, zoom));
    const { bloom, pixelSize } = parameters;
    this.#paint(target, event, point, draw, { filter, bloom, pixelSize, corners, coarse });
    return true;
  }

  /** `corners` bound what is drawn, in the effect's own frame. */
  #paint(
    target: Painting,
    event: VisualEvent,
    point: Point,
    draw: (context: Painting) => void,
    { corners, ...look }: Omit<Look, "area"> & { readonly corners?: readonly DOMPointInit[] | undefined },
  ): void {
    // Points are scaled and flipped first, then turned, then moved to their place. A flip is a
    // negative scale.
    const place = new DOMMatrix()
      .translateSelf(point.x, point.y)
      .rotateSelf(event.rotation)
      .scaleSelf(event.flipX ? -event.scale : event.scale, event.flipY ? -event.scale : event.scale);
    // Corners that enclose nothing become an empty rectangle. Undefined would mean the whole stage
    // instead.
    const area = corners && (around(corners.map((corner) => place.transformPoint(corner))) ?? new DOMRect());
    const inPlace = (context: Painting) => {
      apply(context, place);
      draw(context);
    };
    this.#compositor.paintElement(target, event, inPlace, { ...look, area });
  }
}

/** Holds either of the sample effects at any moment. */
const sampleSize = 260;

/**
 * Multiplies onto the current transform instead of replacing it, because the compositor has
 * already shifted its layer by the corner of the area.
 */
const apply = (context: Painting, { a, b, c, d, e, f }: DOMMatrix) => context.transform(a, b, c, d, e, f);

/**
 * Corners around the origin: 640 by 640 gives x and y of -320 and 320 in all four pairings.
 */
const cornersOf = (width: number, height: number): DOMPointInit[] =>
  [-1, 1].flatMap((right) => [-1, 1].map((down) => ({ x: (right * width) / 2, y: (down * height) / 2 })));
