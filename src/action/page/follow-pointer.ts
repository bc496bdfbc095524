export interface Following {
  move(event: PointerEvent): void;
  /** Runs once; `cancelled` when the system took the pointer away. */
  end(cancelled: boolean): void;
}

/** Follows the main pointer from its press on an element until it is let go, wherever it goes. Answers whether the press
 * was one to follow. */
export function followPointer(press: PointerEvent, following: Following): boolean {
  const element = press.currentTarget;
  if (press.button !== 0 || !press.isPrimary || !(element instanceof HTMLElement)) return false;
  const { pointerId } = press;
  const listening = new AbortController();
  const { signal } = listening;
  const end = (cancelled: boolean) => {
    if (signal.aborted) return;
    listening.abort();
    if (element.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId);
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
  element.setPointerCapture(pointerId);
  return true;
}

/** A drag ends in a click on the same element, which nobody meant. */
export function suppressClick(element: HTMLElement): void {
  const stop = (event: Event) => event.stopImmediatePropagation();
  element.addEventListener("click", stop, { capture: true, once: true });
  setTimeout(() => element.removeEventListener("click", stop, { capture: true }));
}
