// Hiding, locking and deleting objects of the timeline, one by one or a whole row.
import type { ActionEvent } from "../../contract.ts";
import { eventLabels, refOfEvent, trackKey, type EventType, type TrackRef } from "../editor.ts";
import type { Units } from "../units.ts";

export class TrackCommands {
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
  }

  /** Shows one group of events alone, or all tracks again. */
  toggleTrackGroup(type: EventType): void {
    const { editor } = this.#units;
    const expand = editor.expandedTrackGroup !== type;
    editor.expandedTrackGroup = expand ? type : null;
    editor.render();
    editor.notice(
      expand
        ? `已展开「${eventLabels[type]}」轨道（仅显示此类；播放时仍完整展示全部画面与配音），再次点击可收起`
        : "已收起分类，恢复展示全部轨道",
    );
  }

  toggleTrackHidden(ref: TrackRef, label = ""): void {
    const { editor } = this.#units;
    const object = editor.trackObject(ref);
    if (!object) return;
    const hidden = !object.hidden;
    editor.update(() => {
      object.hidden = hidden;
      if (hidden && editor.poseDraft?.item === object) editor.poseDraft = null;
    });
    const own = "name" in object ? object.name : "";
    const name =
      label || own || (ref.type === "shadow" ? "脚下阴影" : ref.type === "dummy" ? "木人桩" : "轨道");
    editor.notice(`${hidden ? "已隐藏" : "已显示"}「${name}」`);
  }

  /** A row that is partly hidden becomes wholly hidden. */
  toggleTrackRowHidden(type: EventType, events: readonly ActionEvent[], label = ""): void {
    const { editor } = this.#units;
    if (events.length === 0) return;
    const hidden = !events.every((event) => event.hidden);
    editor.update(() => {
      for (const event of events) event.hidden = hidden;
      if (hidden && events.some((event) => event === editor.poseDraft?.item)) editor.poseDraft = null;
    });
    editor.notice(
      `${hidden ? "已隐藏" : "已显示"}全部「${label || eventLabels[type]}」（${events.length} 个）`,
    );
  }

  toggleTrackLock(ref: TrackRef): void {
    const { editor } = this.#units;
    const object = editor.trackObject(ref);
    if (!object) return;
    editor.update(() => {
      object.locked = !object.locked;
      if (object.locked) editor.clearTrackSelection(ref);
    });
  }

  toggleTrackRowLock(events: readonly ActionEvent[]): void {
    const { editor } = this.#units;
    if (events.length === 0) return;
    const locked = !events.every((event) => event.locked);
    editor.update(() => {
      for (const event of events) {
        event.locked = locked;
        if (locked) editor.clearTrackSelection(refOfEvent(event));
      }
    });
    editor.notice(`${locked ? "已锁定" : "已解锁"}整行（${events.length} 个片段）`);
  }

  deleteTrack(ref: TrackRef): void {
    const { editor } = this.#units;
    const object = editor.trackObject(ref);
    if (!object || ref.type === "dummy" || object.locked) return;
    editor.update(() => {
      const { project } = editor;
      editor.clearTrackSelection(ref);
      if (ref.type === "character") this.#units.casting.clearStage();
      else if (ref.type === "shadow" && editor.character) editor.character.shadow.enabled = false;
      else project.events = project.events.filter((event) => event !== object);
      project.trackOrder = project.trackOrder.filter((key) => key !== trackKey(ref));
    });
    editor.notice("已删除轨道，可撤销。");
  }

  /** Deletes what is not locked. */
  deleteTrackRow(events: readonly ActionEvent[]): void {
    const { editor } = this.#units;
    const free = new Set(events.filter((event) => !event.locked));
    if (free.size === 0) return;
    editor.update(() => {
      const { project } = editor;
      const refs = [...free].map(refOfEvent);
      refs.forEach((ref) => editor.clearTrackSelection(ref));
      const keys = new Set(refs.map(trackKey));
      project.events = project.events.filter((event) => !free.has(event));
      project.trackOrder = project.trackOrder.filter((key) => !keys.has(key));
    });
    editor.notice(`已删除整行 ${free.size} 个片段，可撤销。`);
  }
}
