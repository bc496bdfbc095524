import { isTyping } from "../../common/page/is-typing.ts";
import { STUDIO_DIALOG } from "./studio/studio.ts";
import type { Units } from "./units.ts";

/** N begins a new sound, the space bar plays in the studio, whatever button has the focus there. */
export function bindShortcuts({ create, studio }: Pick<Units, "create" | "studio">): void {
  document.addEventListener("keydown", (event) => {
    if (isTyping(event.target)) return;
    if (event.key.toLowerCase() === "n" && !document.querySelector("dialog[open]")) {
      event.preventDefault();
      create.openCreateDialog();
    } else if (event.code === "Space" && document.querySelector(`#${STUDIO_DIALOG}[open]`)) {
      event.preventDefault();
      studio.playStudioAudio();
    }
  });
}
