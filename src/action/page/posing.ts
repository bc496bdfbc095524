// Selecting objects, and how a changed pose becomes a keyframe, the object's own pose, or a draft.
import type { ActionPose, TimelineItem } from "../contract.ts";
import { characterTransform, objectPoseAt, transformAt } from "../model/action-model.served.ts";
import { sameTrack, type PosedObject, type TrackRef } from "./editor.ts";
import type { Units } from "./units.ts";

export class Posing {
  /** A drag on the stage, as long as it runs. */
  transformDrag:
    | { readonly target: PosedObject; readonly frame: number; readonly preview: ActionPose }
    | undefined;
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
  }

  /** Selects an object, or with none the project itself. A locked one can't be selected. */
  select(ref: TrackRef | null): void {
    const { editor } = this.#units;
    if (editor.trackObject(ref)?.locked) return;
    editor.selection = ref;
    editor.keySelection = ref;
    if (!sameTrack(editor.clipSelection, ref)) editor.clipSelection = null;
    editor.render();
  }

  /** An object as it is shown at a frame: a drag or a draft of it comes first. */
  readonly displayPose = <T extends ActionPose & TimelineItem>(
    item: T,
    at: number = this.#units.editor.frame,
  ): T => {
    const { editor } = this.#units;
    const { character, poseDraft, project, frame } = editor;
    const is = (other: unknown) => other === item;
    const drag = this.transformDrag;
    if (drag && is(drag.target) && drag.frame === frame) return { ...item, ...drag.preview };
    if (poseDraft && poseDraft.frame === frame && is(poseDraft.item)) return { ...item, ...poseDraft.pose };
    if (is(character))
      return { ...item, ...transformAt(project.keyframes, at * project.keyframeSpeed, item) };
    return objectPoseAt(item, at);
  };

  /** What the keyframe buttons act on. */
  keyTarget(): { readonly ref: TrackRef; readonly object: PosedObject } | undefined {
    const { editor } = this.#units;
    const ref = editor.keySelection ?? editor.selection;
    const object = editor.posedObject(ref);
    return ref && object ? { ref, object } : undefined;
  }

  editPose(values: Partial<ActionPose>, object?: PosedObject): void {
    const { store, editor, transport } = this.#units;
    const item = object ?? editor.posedObject(editor.selection);
    if (!item || item.locked) return;
    const pose = { ...characterTransform(this.displayPose(item)), ...values };
    editor.recordHistory();
    const key = editor.keyframeAt(item, editor.frame);
    if (key || editor.keysFor(item).length === 0) {
      Object.assign(key ?? item, pose);
      editor.markDirty();
    } else {
      editor.poseDraft = { item, frame: editor.frame, pose };
      editor.notice(`第 ${editor.frame} 帧已调整，点「＋ 关键帧」记录。`);
    }
    store.touch();
    transport.draw();
  }

  readonly recordKeyframe = (): void => {
    const { editor } = this.#units;
    const target = this.keyTarget();
    if (!target || target.object.locked) return;
    const { ref, object } = target;
    const pose = characterTransform(this.displayPose(object));
    editor.update(() => {
      editor.writeKeyframe(object, editor.frame, pose);
      editor.poseDraft = null;
      editor.selection = ref;
    });
    editor.notice(`已记录第 ${editor.frame} 帧的关键帧。`);
  };

  readonly removeKeyframe = (): void => {
    const { editor } = this.#units;
    const object = this.keyTarget()?.object;
    const key = object && editor.keyframeAt(object, editor.frame);
    if (!object || !key || object.locked) return;
    editor.update(() => {
      const rest = editor.keysFor(object).filter((other) => other !== key);
      editor.storeKeys(object, rest);
      if (rest.length === 0) Object.assign(object, characterTransform(key)); // it stays where it is seen
    });
    editor.notice(`已删除第 ${editor.frame} 帧的关键帧。`);
  };
}
