/** For a press that changes what lies under the pointer: when it is the first of a double click, the second is not meant
 * for what has come into view there. */
export function ignoreSecondPress(first: MouseEvent): void {
  if (first.detail === 0) return; // by the keyboard
  const life = new AbortController();
  const ignore = (event: MouseEvent) => {
    const moved = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY);
    if (event.timeStamp - first.timeStamp > 500 || moved > 4) return life.abort();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of ["pointerdown", "mousedown", "click"] as const)
    addEventListener(type, ignore, { capture: true, signal: life.signal });
}
