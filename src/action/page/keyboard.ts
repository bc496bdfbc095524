// What keys do in the editor.
import { watchFocusByMouse } from "../../common/page/focus-by-mouse.ts";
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

const isTypedInto = (target: Element) =>
  target.matches("textarea, [contenteditable]") ||
  (target instanceof HTMLInputElement && !textless.has(target.type));

export function listenToKeys(parts: KeyboardParts): void {
  const { editor, transport, casting, customActions, bindings, restoreHistory, leave } = parts;

  const isFocusByMouse = watchFocusByMouse();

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
      if (isTypedInto(target) || target.matches("select") || (letter === "c" && String(getSelection())))
        return false;
      if (!repeat) return letter === "c" ? casting.copyTimelineItem() : casting.pasteTimelineItem();
      return true;
    }
    if (key === "Enter" && target.matches("input[type=number]")) {
      commitTyping();
      return true;
    }
    const isField = target.matches("input, select");
    if (control || isTypedInto(target) || (isField && !isFocusByMouse())) return false;
    const binding = target.matches("select") ? undefined : bindings.find(bindingKey(key));
    if (binding) {
      if (!repeat) bindings.playBinding(binding);
      return true;
    }
    if (target.closest(isFocusByMouse() ? "[role=menu], [role=dialog]" : "button")) return false;
    if (key === " ") {
      if (!repeat) transport.play();
      return true;
    }
    if ((key !== "ArrowLeft" && key !== "ArrowRight") || target.matches("[type=range]")) return false;
    transport.seek(editor.frame + (key === "ArrowLeft" ? -1 : 1), true);
    return true;
  };
  document.addEventListener("keydown", (event) => {
    if (handle(event)) event.preventDefault();
  });
}
