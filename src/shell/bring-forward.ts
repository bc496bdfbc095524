import type { MainWindow } from "../platform/contract.ts";

/** Puts the window before the user, from wherever it was. */
export function bringForward(window: MainWindow): void {
  if (window.state === "minimized") window.restore();
  window.show();
  window.focus();
}
