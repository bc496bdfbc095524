// Moving, turning and sizing things directly on the stage.
import { followPointer, isMainPress } from "../../common/page/follow-pointer.ts";
import type { ActionPose } from "../contract.ts";
import { characterTransform, clamp, wrapRotation } from "../model/action-model.served.ts";
import { localDragDelta } from "../stage/action-stage.served.ts";
import { isPosed, type PosedObject } from "./editor.ts";
import { commitTyping } from "./elements.ts";
import type { Units } from "./units.ts";

type Mode = "move" | "rotate" | "scale" | "shadow" | "element";

interface TransformDrag {
  readonly mode: Mode;
  readonly target: PosedObject;
  readonly frame: number;
  readonly from: Point;
  /** The middle of the character's box. */
  readonly centre: Point;
  readonly basis: Parameters<typeof localDragDelta>[0];
  readonly start: ActionPose;
  preview: ActionPose;
  moved: boolean;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

/** Below this many stage units a press is a click. */
const deadZone = 3;

const placed = (value: number) => clamp(Math.round(value), -960, 1440);

/** A pointer's place in stage units. */
const scenePoint = (event: PointerEvent, bounds: DOMRect): Point => ({
  x: ((event.clientX - bounds.left) * 960) / bounds.width,
  y: ((event.clientY - bounds.top) * 540) / bounds.height,
});

/** What the pointer's way from where it began makes of the pose. */
function posed({ mode, start, from, centre, basis }: TransformDrag, to: Point): Partial<ActionPose> {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  if (mode === "rotate") {
    const seen = (point: Point) => Math.atan2(point.y - centre.y, point.x - centre.x);
    const turned = start.rotation + ((seen(to) - seen(from)) * 180) / Math.PI;
    return { rotation: wrapRotation(Math.round(turned * 10) / 10) };
  }
  if (mode === "scale") {
    const [vx, vy] = [from.x - start.x, from.y - start.y]; // from the feet to the corner
    const factor = 1 + (dx * vx + dy * vy) / Math.max(1, vx * vx + vy * vy);
    return { scale: clamp(Math.round(start.scale * factor * 100) / 100, 0.1, 4) };
  }
  const [x, y] = mode === "element" ? localDragDelta(basis, dx, dy) : [dx, dy];
  return { x: placed(start.x + x), y: placed(start.y + y) };
}

export class StageDrag {
  readonly #units: Units;
  #transformDrag: TransformDrag | undefined;

  constructor(units: Units) {
    this.#units = units;
  }

  get running(): boolean {
    return this.#transformDrag !== undefined;
  }

  #targetOf(mode: Mode): PosedObject | undefined {
    const { editor } = this.#units;
    const { character } = editor;
    if (mode === "element") {
      const selected = editor.selectedObject();
      return selected && isPosed(selected) ? selected : undefined;
    }
    return mode === "shadow" ? (character?.shadow.enabled ? character.shadow : undefined) : character;
  }

  begin(press: PointerEvent, mode: Mode): void {
    if (!isMainPress(press) || this.running) return;
    const { editor, stage, transport, posing } = this.#units;
    commitTyping();
    const target = this.#targetOf(mode);
    const centre = stage.pose;
    if (!target || target.locked || target.hidden || (mode === "element" ? !stage.objectPose : !centre))
      return;
    transport.pause();
    const { character } = editor;
    if (character && target === character && editor.selection?.type !== "character")
      posing.select({ type: "character", id: character.id });
    const bounds = stage.stage.getBoundingClientRect();
    const start = characterTransform(posing.displayPose(target));
    const drag: TransformDrag = {
      mode,
      target,
      frame: editor.frame,
      from: scenePoint(press, bounds),
      centre: centre ?? { x: 0, y: 0 },
      basis: stage.objectPose?.basis ?? null,
      start,
      preview: start,
      moved: false,
    };
    this.#transformDrag = drag;
    (press.currentTarget as HTMLElement).focus({ preventScroll: true });
    press.preventDefault();
    followPointer(press, {
      move: (event) => this.#moveTransform(drag, scenePoint(event, bounds)),
      end: (cancelled) => this.#endTransform(drag, cancelled),
    });
  }

  #moveTransform(drag: TransformDrag, to: Point): void {
    const { store, editor, transport, posing } = this.#units;
    if (editor.frame !== drag.frame) return;
    if (!drag.moved && Math.hypot(to.x - drag.from.x, to.y - drag.from.y) < deadZone) return;
    drag.moved = true;
    drag.preview = { ...drag.start, ...posed(drag, to) };
    posing.transformDrag = drag;
    store.touch();
    transport.draw();
  }

  #endTransform(drag: TransformDrag, cancelled: boolean): void {
    const { store, editor, transport, posing } = this.#units;
    this.#transformDrag = undefined;
    posing.transformDrag = undefined;
    if (!drag.moved) return;
    const fields = Object.keys(drag.start) as (keyof ActionPose)[];
    const changed = fields.some((field) => drag.preview[field] !== drag.start[field]);
    if (!cancelled && changed && this.#targetOf(drag.mode) === drag.target && editor.frame === drag.frame)
      posing.editPose(drag.preview, drag.target);
    else {
      store.touch();
      transport.draw();
    }
  }
}
