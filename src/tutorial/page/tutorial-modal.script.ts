// Gives a page its tutorial: TovikTutorial.open("audio"), or a click on what has the attribute data-tovik-tutorial.
import { TutorialDialog } from "./dialog.ts";

const tutorial = new TutorialDialog();

Object.assign(globalThis, {
  TovikTutorial: {
    open: (workshopId?: string, chapterId?: string) => tutorial.open(workshopId, chapterId),
    close: () => tutorial.close(),
    mountLobbySection: (container?: Element) => container?.replaceChildren(),
  },
});

document.addEventListener("click", (event) => {
  const opener = event.target instanceof Element && event.target.closest("[data-tovik-tutorial]");
  if (!opener) return;
  event.preventDefault();
  tutorial.open(opener.getAttribute("data-tovik-tutorial") || "effects").catch(() => {}); // nothing opens then
});
