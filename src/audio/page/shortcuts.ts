import { watchFocusByMouse } from "../../common/page/focus-by-mouse.ts";
import { isTyping } from "../../common/page/is-typing.ts";
import { STUDIO_DIALOG } from "./studio/studio.ts";
import type { Units } from "./units.ts";

/** Controls that the space bar presses */
const PRESSED = "button, [type=checkbox]";

/** N begins a new sound, the space bar plays in the studio, whatever was clicked there last. */
export function bindShortcuts({ create, studio }: Pick<Units, "create" | "studio">): void {
  const isFocusByMouse = watchFocusByMouse();
  const isForStudio = (target: EventTarget | null) => {
    const [front, ...others] = document.querySelectorAll("dialog[open]");
    if (front?.id !== STUDIO_DIALOG || others.length > 0) return false;
    return isFocusByMouse() || !(target instanceof Element && target.matches(PRESSED));
  };
  document.addEventListener("keydown", (event) => {
    if (isTyping(event.target)) return;
    if (event.key.toLowerCase() === "n" && !document.querySelector("dialog[open]")) {
      event.preventDefault();
      create.openCreateDialog();
    } else if (event.code === "Space" && isForStudio(event.target)) {
      event.preventDefault();
      studio.playStudioAudio();
    }
  });
}
