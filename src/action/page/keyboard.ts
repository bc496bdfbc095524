// What keys do in the editor.
import { bindingKey } from "../model/action-model.served.ts";
import type { BindingsDrawer } from "./bindings-drawer.ts";
import type { Casting } from "./casting.ts";
import type { CustomActions } from "./custom-actions.ts";
import type { Editor } from "./editor.ts";
import { byId, commitTyping } from "./elements.ts";
import { closeCustomActionPopover, hideTrackMenu } from "./floating.ts";
import type { Transport } from "./timeline/transport.ts";

export interface KeyboardParts {
  readonly editor: Editor;
  readonly transport: Transport;
  readonly casting: Casting;
  readonly customActions: CustomActions;
  readonly bindings: BindingsDrawer;
  readonly restoreHistory: (redo: boolean) => void;
  /** Asks to leave the editor. */
  readonly leave: () => void;
}

const editorDialog = byId<HTMLDialogElement>("editor-dialog");
const coveringDialogs = [
  byId<HTMLDialogElement>("asset-picker"),
  byId<HTMLDialogElement>("editor-exit-dialog"),
];
const trackMenu = byId("track-menu");

const isCovered = () =>
  coveringDialogs.some((dialog) => dialog.open) ||
  document.querySelector(":is(.tovik-tut-backdrop, .tovik-tut-lightbox):is([open], .open)") !== null;

/** Inputs that hold no text of their own. */
const textless = new Set(["range", "checkbox", "radio", "button", "color"]);

const holdsText = (target: Element) =>
  target.matches("textarea, select, [contenteditable]") ||
  (target instanceof HTMLInputElement && !textless.has(target.type));

export function listenToKeys(parts: KeyboardParts): void {
  const { editor, transport, casting, customActions, bindings, restoreHistory, leave } = parts;

  /** Answers whether the key was used. */
  const handle = (event: KeyboardEvent): boolean => {
    const target = event.target instanceof Element ? event.target : document.body;
    const { key, repeat } = event;
    const control = event.ctrlKey || event.metaKey;
    const letter = key.toLowerCase();
    if (!editorDialog.open || isCovered()) return false;
    if (key === "Escape") {
      if (customActions.isOpen) closeCustomActionPopover(true);
      else if (!trackMenu.hidden) hideTrackMenu(true);
      else if (bindings.isOpen) bindings.setBindingDrawer(false);
      else leave(); // the dialog itself would let its second Escape close it unasked
      return true;
    }
    if (event.ctrlKey && letter === "s") {
      commitTyping();
      byId("save").click();
      return true;
    }
    if (event.altKey || event.isComposing) return false;
    if (control && (letter === "z" || letter === "y")) {
      if (target.matches("textarea, [contenteditable], [data-editing]")) return false;
      if (!repeat) restoreHistory(letter === "y" || event.shiftKey);
      return true;
    }
    if (control && (letter === "c" || letter === "v")) {
      if (holdsText(target) || (letter === "c" && String(getSelection()))) return false;
      if (!repeat) return letter === "c" ? casting.copyTimelineItem() : casting.pasteTimelineItem();
      return true;
    }
    if (control || target.matches("input, select, textarea, [contenteditable]")) return false;
    const binding = bindings.find(bindingKey(key));
    if (binding) {
      if (!repeat) bindings.playBinding(binding);
      return true;
    }
    if (target.closest("button")) return false;
    if (key === " ") {
      if (!repeat) transport.play();
      return true;
    }
    if (key !== "ArrowLeft" && key !== "ArrowRight") return false;
    transport.seek(editor.frame + (key === "ArrowLeft" ? -1 : 1), true);
    return true;
  };
  document.addEventListener("keydown", (event) => {
    if (handle(event)) event.preventDefault();
  });

  // Whoever works with the mouse keeps the keys for the stage: Space plays, and doesn't press again what was clicked
  // last. Caught on the way down, since a dialog that the click opens gives the focus back to where it was. Only what
  // lies on the timeline keeps the focus, for the arrow keys.
  const keepKeys = (event: MouseEvent) => {
    const pressed = event.detail > 0 && event.target instanceof Element ? event.target : undefined;
    const control = pressed?.closest<HTMLElement>(
      "button:not(#track-grid button), .icon-btn, [type=checkbox], #scrub",
    );
    if (control === document.activeElement) control?.blur();
  };
  editorDialog.addEventListener("click", keepKeys, { capture: true });
}
