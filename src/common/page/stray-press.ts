/** How long and how far apart the presses of a double click may be. */
const DOUBLE = { ms: 500, pixels: 4 };

const CONTROL = "button, a, input, select, textarea, label, summary, canvas";

const controlUnder = ({ target }: Event): EventTarget | null =>
  (target instanceof Element && target.closest(CONTROL)) || target;

const areDouble = (one: PointerEvent, other: PointerEvent): boolean =>
  one.button === other.button &&
  other.timeStamp - one.timeStamp <= DOUBLE.ms &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) <= DOUBLE.pixels;

/** For a page whose cards, rows and views come and go at a press: the second press of a double click counts where the
 * first one fell, and not on what has come into its place. */
export function ignoreStrayPresses(): void {
  let last: PointerEvent | undefined;
  let meant: EventTarget | null = null;
  let isStray = false;
  const press = (event: PointerEvent) => {
    const control = controlUnder(event);
    isStray = last !== undefined && areDouble(last, event) && control !== meant;
    if (!isStray) meant = control;
    last = event;
    ignore(event);
  };
  const ignore = (event: MouseEvent) => {
    if (!isStray) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener("pointerdown", press, { capture: true });
  for (const type of ["mousedown", "click", "dblclick"] as const)
    addEventListener(type, (event) => event.detail > 0 && ignore(event), { capture: true }); // 0: by the keyboard
}
