const PLAIN = new Set(["F1", "F3", "F5", "F6", "F7", "F12"]);
const WITH_CONTROL = /^[tnwrhjupsdofg=+\-0-9]$/i;
const WITH_CONTROL_AND_SHIFT = /^[ijcntrmb+=_-]$/i;

/** The window shows a client, not a browser: what would open a tab, print, zoom or look inside does nothing. Pages
 * still hear every key. */
export function keepBrowserOut(): void {
  const isBrowsers = (event: KeyboardEvent): boolean => {
    const control = event.ctrlKey || event.metaKey;
    if (event.altKey) return ["ArrowLeft", "ArrowRight", "Home"].includes(event.key);
    if (control) return (event.shiftKey ? WITH_CONTROL_AND_SHIFT : WITH_CONTROL).test(event.key);
    return PLAIN.has(event.key);
  };
  addEventListener("keydown", (event) => isBrowsers(event) && event.preventDefault(), true);

  // The mouse's own buttons for back and forward
  addEventListener("mouseup", (event) => event.button > 2 && event.preventDefault(), true);

  // Copy and paste stay within reach where there is text; "Reload" and "Inspect" elsewhere are of no use.
  addEventListener("contextmenu", (event) => {
    const target = event.composedPath()[0];
    const text =
      target instanceof HTMLElement &&
      (target.isContentEditable || target.matches("input, textarea") || !getSelection()?.isCollapsed);
    if (!text) event.preventDefault();
  });

  // The wheel is for the page, also over a number that was typed just now: the browser would count it up or down.
  addEventListener(
    "wheel",
    ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === "number") target.blur();
    },
    { capture: true, passive: true },
  );

  // A file that no place of the page takes would be opened in a window of its own.
  const refuseFiles = (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  addEventListener("dragover", refuseFiles);
  addEventListener("drop", refuseFiles);

  // Zooming with the wheel is held back only while the key is down: a wheel listener that may cancel slows scrolling.
  let stop: AbortController | undefined;
  const end = () => {
    stop?.abort();
    stop = undefined;
  };
  addEventListener("keydown", (event) => {
    if (event.key !== "Control" || stop) return;
    stop = new AbortController();
    const cancel = (wheel: WheelEvent) => wheel.ctrlKey && wheel.preventDefault();
    addEventListener("wheel", cancel, { passive: false, signal: stop.signal });
  });
  addEventListener("keyup", (event) => event.key === "Control" && end());
  addEventListener("blur", end);
}
