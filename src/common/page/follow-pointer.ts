import { deferred } from "../deferred.ts";
import { Lifetime } from "../lifetime.ts";

export interface Following {
  move(event: PointerEvent): void;
  /** Runs once; `cancelled` when the user pressed Escape or the system took the pointer away. */
  end(cancelled: boolean): void;
}

/** Only the main button of the main pointer drags. */
export const isMainPress = (press: PointerEvent): boolean => press.button === 0 && press.isPrimary;

let letGo = Promise.resolve();

/** Waits until nothing is dragged: what is drawn anew under the pointer would jump back. */
export const pointerLetGo = (): Promise<void> => letGo;

/** Follows the main pointer from its press on an element until it is let go, wherever it goes. Until then keys do nothing
 * but end it. Answers whether the press was one to follow. */
export function followPointer(press: PointerEvent, following: Following): boolean {
  const element = press.currentTarget;
  if (!isMainPress(press) || !(element instanceof HTMLElement)) return false;
  const { pointerId } = press;
  const life = new Lifetime();
  const { signal } = life;
  const ended = deferred();
  letGo = ended.promise;
  const end = (cancelled: boolean) => {
    if (signal.aborted) return;
    life[Symbol.dispose]();
    ended.resolve();
    following.end(cancelled);
  };
  const on = (
    name: "pointermove" | "pointerup" | "pointercancel" | "lostpointercapture",
    run: (event: PointerEvent) => void,
  ) => element.addEventListener(name, (event) => event.pointerId === pointerId && run(event), { signal });
  on("pointermove", (event) => following.move(event));
  on("pointerup", () => end(false));
  on("pointercancel", () => end(true));
  on("lostpointercapture", () => end(true));
  const pressKey = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.key !== "Escape") return;
    end(true);
    // The button is still down, and its release would be a click on whatever lies there by then.
    const root = document.documentElement;
    addEventListener("pointerup", () => suppressClick(root), { capture: true, once: true });
  };
  addEventListener("keydown", pressKey, { capture: true, signal });
  element.setPointerCapture(pointerId);
  life.defer(() => {
    if (element.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId);
  });
  return true;
}

/** A drag ends in a click on the same element, which nobody meant. */
export function suppressClick(element: HTMLElement): void {
  const stop = (event: Event) => event.stopImmediatePropagation();
  element.addEventListener("click", stop, { capture: true, once: true });
  setTimeout(() => element.removeEventListener("click", stop, { capture: true }));
}
