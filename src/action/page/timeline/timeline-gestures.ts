// Moving, trimming and keying by hand on the timeline. A gesture only moves what it touches; what comes of it is one edit
// at its end, and the redraw that follows puts everything in its place.
import { followPointer, suppressClick } from "../../../common/page/follow-pointer.ts";
import type { ActionEvent, ActionRole, PoseKeyframe } from "../../contract.ts";
import {
  clamp,
  clipRange,
  maxTimelineFrames,
  moveClipStart,
  moveKeyframe,
  shiftKeyframes,
  trimClip,
} from "../../model/action-model.served.ts";
import type { Editor, TrackObject } from "../editor.ts";
import { byId } from "../elements.ts";
import type { Units } from "../units.ts";
import { EdgeScroll, edgeStep } from "./edge-scroll.ts";
import type { TimelineClip } from "./timeline-rows.ts";
import { labelWidth, type Transport } from "./transport.ts";

/** A press that moves less, in pixels, is a click. */
const deadZone = 4;

export interface Bounds {
  readonly min: number;
  readonly max: number;
}

export type Edge = "start" | "end";

interface Range {
  readonly start: number;
  readonly length: number;
  readonly changes: Readonly<Record<string, number | null>>;
}

/** What a clip is moved by. */
type MovableClip = Pick<TimelineClip, "item" | "start" | "length" | "minimum">;

const startOf = (item: TrackObject, clip: MovableClip) =>
  "start" in item ? "start" : clip.minimum === undefined ? "frame" : "spanStart";

export class TimelineGestures {
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
  }

  get #editor(): Editor {
    return this.#units.editor;
  }
  get #transport(): Transport {
    return this.#units.transport;
  }
  get #scroller(): HTMLElement {
    return byId("timeline-scroll");
  }

  // ---- the playhead ----

  /** Lets the playhead follow the pointer over a row. On the ruler the timeline scrolls along. */
  scrub(press: PointerEvent, body: HTMLElement, scrolls: boolean): void {
    const seek = (event: PointerEvent) => {
      const { zoom, project } = this.#editor;
      const at = Math.floor((event.clientX - body.getBoundingClientRect().left) / zoom);
      this.#transport.seek(clamp(at, 0, project.frames - 1));
    };
    const followed = followPointer(press, {
      move: (event) => {
        if (scrolls)
          this.#scroller.scrollLeft += edgeStep(this.#scroller, labelWidth(), event.clientX, 16, 28);
        seek(event);
      },
      end: () => document.body.classList.remove("is-scrubbing"),
    });
    if (!followed) return;
    document.body.classList.add("is-scrubbing");
    seek(press);
  }

  // ---- clips ----

  #allowedStart({ item, start, length, minimum }: MovableClip, requested: number): number {
    const range = minimum === undefined ? {} : { minimum: minimum, maximum: maxTimelineFrames - length };
    return moveClipStart(start, requested, this.#editor.keysFor(item), this.#editor.keyRate(item), range);
  }

  /** Moves a clip with its keyframes, as far as they allow, and answers where it starts now. */
  moveTimelineItem(clip: MovableClip, requested: number): number {
    const { item, start, length } = clip;
    const reached = this.#allowedStart(clip, requested);
    if (reached === start) return start;
    const keys = this.#editor.keysFor(item);
    const field = startOf(item, clip);
    Object.assign(item, { [field]: reached }, field === "spanStart" && { spanEnd: reached + length });
    if (keys.length > 0)
      this.#editor.storeKeys(item, shiftKeyframes(keys, reached - start, this.#editor.keyRate(item)));
    return reached;
  }

  dragClip(press: PointerEvent, clip: TimelineClip): void {
    const editor = this.#editor;
    const button = press.currentTarget as HTMLElement;
    const { start } = clip;
    const { frame } = editor;
    // What belongs to the clip moves with it.
    const id = CSS.escape(clip.ref.id);
    const parts = [
      ...(button.parentElement?.querySelectorAll<HTMLElement>(`[data-clip-id="${id}"]`) ?? []),
    ].map((part) => ({ part, at: Number(part.style.getPropertyValue("--at")) }));
    let moved = false;
    let target = start;
    const followed = followPointer(press, {
      move: (event) => {
        const distance = event.clientX - press.clientX;
        if (!moved && Math.abs(distance) < deadZone) return;
        const to = this.#allowedStart(clip, start + Math.round(distance / editor.zoom));
        if (moved && to === target) return;
        moved = true;
        target = to;
        for (const { part, at } of parts) part.style.setProperty("--at", String(at + to - start));
        this.#transport.setFrame(to);
      },
      end: (cancelled) => {
        if (!moved) return;
        suppressClick(button);
        if (cancelled) {
          editor.frame = frame;
          return editor.render();
        }
        if (target === start) return editor.render();
        editor.frame = frame; // undo goes back to where the playhead was
        editor.update(() => {
          editor.frame = this.moveTimelineItem(clip, target);
          editor.selection = clip.ref;
          editor.keySelection = clip.ref;
          editor.clipSelection = clip.minimum !== undefined || clip.duration > 0 ? clip.ref : null;
        });
      },
    });
    if (followed) this.#transport.pause();
  }

  // ---- edges ----

  /** What a clip becomes when one of its edges is asked to a frame. */
  #trimmed(clip: TimelineClip, edge: Edge, to: number): Range {
    const { frames, fps } = this.#editor.project;
    const { start, length, duration, minimum } = clip;
    const drawnEnd = Math.min(frames, start + length);
    if (minimum !== undefined) {
      const from = edge === "start" ? clamp(to, minimum, drawnEnd - 1) : start;
      const end = edge === "end" ? clamp(to, start + 1, maxTimelineFrames) : drawnEnd;
      return {
        start: from,
        length: end - from,
        changes: edge === "start" ? { spanStart: from } : { spanEnd: end },
      };
    }
    const item = clip.item as ActionRole | ActionEvent; // what has a source can be trimmed
    const trimmed = trimClip(item, start, duration, fps, maxTimelineFrames, edge, to);
    const { trimIn, trimOut } = trimmed;
    return {
      start: trimmed.start,
      length: clipRange(trimmed, duration, fps).length,
      changes: { [startOf(item, clip)]: trimmed.start, trimIn, trimOut },
    };
  }

  #commitTrim(clip: TimelineClip, edge: Edge, to: number): void {
    const editor = this.#editor;
    const { start, length, changes } = this.#trimmed(clip, edge, to);
    editor.update(() => Object.assign(clip.item, changes));
    editor.notice(`片段范围 · 第 ${start}–${Math.min(maxTimelineFrames, start + length) - 1} 帧`);
    this.#scroller
      .querySelector<HTMLElement>(
        `.trim-edge[data-edge="${edge}"][data-clip-id="${CSS.escape(clip.ref.id)}"]`,
      )
      ?.focus({ preventScroll: true });
  }

  /** Drags one edge of the selected clip. */
  dragTimelineEdge(press: PointerEvent, clip: TimelineClip, edge: Edge): void {
    const editor = this.#editor;
    const handle = press.currentTarget as HTMLElement;
    const button = handle.parentElement?.querySelector<HTMLElement>(
      `.clip:not(.keyframe)[data-clip-id="${CSS.escape(clip.ref.id)}"]`,
    );
    const initial = edge === "start" ? clip.start : Math.min(editor.project.frames, clip.start + clip.length);
    const scrolledFrom = this.#scroller.scrollLeft;
    let x = press.clientX;
    let offset = 0;
    const preview = () => {
      const next = Math.round((x - press.clientX + this.#scroller.scrollLeft - scrolledFrom) / editor.zoom);
      if (next === offset) return;
      offset = next;
      const { start, length } = this.#trimmed(clip, edge, initial + offset);
      const end = Math.min(maxTimelineFrames, start + length);
      this.#scroller.style.setProperty("--frames", String(Math.max(editor.project.frames, end)));
      button?.style.setProperty("--at", String(start));
      button?.style.setProperty("--len", String(end - start));
      handle.style.setProperty("--at", String(edge === "start" ? start : end));
    };
    const edges = new EdgeScroll(this.#scroller, labelWidth, preview);
    const followed = followPointer(press, {
      move: (event) => {
        x = event.clientX;
        preview();
        edges.follow(event);
      },
      end: (cancelled) => {
        edges.stop();
        if (cancelled || offset === 0) editor.render();
        else this.#commitTrim(clip, edge, initial + offset);
      },
    });
    if (followed) this.#transport.pause();
  }

  nudgeEdge(event: KeyboardEvent, clip: TimelineClip, edge: Edge): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    const at =
      edge === "start" ? clip.start : Math.min(this.#editor.project.frames, clip.start + clip.length);
    this.#commitTrim(clip, edge, at + step);
  }

  // ---- keyframes ----

  /** Between which frames the keys of a clip's object may lie. */
  keyframeBounds(clip: TimelineClip | undefined): Bounds {
    const { frames, fps } = this.#editor.project;
    const last = Math.max(0, frames - 1);
    if (!clip) return { min: 0, max: last };
    const { item, start, length, duration, ref } = clip;
    const span =
      ref.type === "hit" && duration > 0 ? clipRange(item as ActionEvent, duration, fps).length : length;
    const min = clamp(start, 0, last);
    return { min, max: clamp(start + Math.max(1, span) - 1, min, last) };
  }

  #commitKeys(clip: TimelineClip, keys: readonly PoseKeyframe[], frame: number): void {
    const editor = this.#editor;
    editor.update(() => {
      editor.storeKeys(clip.item, keys);
      editor.frame = frame;
      editor.selection = clip.ref;
      editor.keySelection = clip.ref;
      editor.poseDraft = null;
    });
    editor.notice(`关键帧已移至第 ${frame} 帧`);
    this.#scroller
      .querySelector<HTMLElement>(
        `.keyframe[data-clip-id="${CSS.escape(clip.ref.id)}"][data-frame="${frame}"]`,
      )
      ?.focus({ preventScroll: true });
  }

  nudgeKeyframe(event: KeyboardEvent, clip: TimelineClip, key: PoseKeyframe): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    const editor = this.#editor;
    const keys = editor.keysFor(clip.item);
    const index = keys.indexOf(key);
    if (index < 0) return;
    const bounds = this.keyframeBounds(clip);
    const to = clamp(editor.keyframePosition(key, clip.item) + step, bounds.min, bounds.max);
    const move = moveKeyframe(keys, index, to, bounds, editor.keyRate(clip.item));
    if (move.conflict) editor.notice(`第 ${to} 帧已有关键帧`);
    else if (move.moved) this.#commitKeys(clip, move.keys, move.frame);
  }

  dragKeyframe(press: PointerEvent, clip: TimelineClip, key: PoseKeyframe): void {
    const editor = this.#editor;
    const marker = press.currentTarget as HTMLElement;
    const { item } = clip;
    const keys = editor.keysFor(item);
    const index = keys.indexOf(key);
    if (index < 0) return;
    const bounds = this.keyframeBounds(clip);
    const origin = editor.keyframePosition(key, item);
    const { frame } = editor;
    const scrolledFrom = this.#scroller.scrollLeft;
    let x = press.clientX;
    let moved = false;
    let target = origin;
    let move = moveKeyframe(keys, index, target, bounds, editor.keyRate(item));
    const preview = () => {
      const distance = x - press.clientX + this.#scroller.scrollLeft - scrolledFrom;
      if (!moved && Math.abs(distance) < deadZone) return;
      moved = true;
      marker.classList.add("is-dragging");
      document.body.classList.add("is-scrubbing");
      const to = clamp(origin + Math.round(distance / editor.zoom), bounds.min, bounds.max);
      if (to === target) return;
      target = to;
      move = moveKeyframe(keys, index, to, bounds, editor.keyRate(item));
      marker.style.setProperty("--at", String(to));
      marker.classList.toggle("is-conflict", move.conflict);
      editor.storeKeys(item, move.keys); // so that stage and inspector show the pose there
      this.#units.store.touch();
      this.#transport.setFrame(to);
    };
    const edges = new EdgeScroll(this.#scroller, () => 0, preview);
    const followed = followPointer(press, {
      move: (event) => {
        x = event.clientX;
        preview();
        if (moved) edges.follow(event);
      },
      end: (cancelled) => {
        edges.stop();
        marker.classList.remove("is-dragging", "is-conflict");
        document.body.classList.remove("is-scrubbing");
        if (!moved) return;
        suppressClick(marker);
        editor.storeKeys(item, keys);
        editor.frame = frame;
        if (!cancelled && move.moved) return this.#commitKeys(clip, move.keys, move.frame);
        if (!cancelled && !move.conflict) editor.frame = origin;
        editor.render();
        if (!cancelled && move.conflict) editor.notice(`第 ${target} 帧已有关键帧`);
      },
    });
    if (followed) this.#transport.pause();
  }
}
