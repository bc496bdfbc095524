import { html, render } from "lit-html";
import { background } from "../../common/background.ts";
import type { QueueOpenSpec } from "../contract.ts";
import { PowerOff } from "./power-off.ts";
import { QueueStore } from "./queue-store.ts";
import { deletionView, lightboxView, renderQueueModal } from "./queue-view.ts";
import type { TaskHall } from "./task-hall.ts";

/** The hall's task queue with all that belongs to it, and the power-off after the last task. */
export function taskQueue(hall: TaskHall): void {
  const place = document.createElement("div");
  document.body.append(place);
  const dialog = (id: string) => document.getElementById(id) as HTMLDialogElement;
  const dialogs = () => ({
    queue: dialog("client-queue-dialog"),
    deletion: dialog("client-task-delete-dialog"),
    lightbox: dialog("client-queue-lightbox"),
  });
  const store = new QueueStore(hall, dialogs, draw, ({ autoShutdown }) =>
    power.syncAutoShutdownUI(autoShutdown),
  );
  const power = new PowerOff(hall, store, () => dialog("client-auto-shutdown-dialog"), draw);

  function draw(): void {
    const list = place.querySelector(".task-queue");
    const field = document.activeElement;
    const preserveTyping = Boolean(
      list?.contains(field) && field?.matches("textarea, select:open, input:not([type=checkbox])"),
    );
    render(
      html`${renderQueueModal({ store, power, hall }, preserveTyping)} ${deletionView(store)}
      ${lightboxView(store)} ${power.dialogView()}`,
      place,
    );
    if (!preserveTyping) store.mediaCache.trim();
  }

  draw();
  // What came while the user typed shows as soon as the field is left.
  place.addEventListener("focusout", () => requestAnimationFrame(draw));
  hall.on("tasks", (snapshot) => store.applyQueueSnapshot(snapshot));
  hall.watch(() => power.syncAutoShutdownUI()); // who is signed in decides as well
  const open = (spec: QueueOpenSpec): void => {
    store.openQueueDialog(spec).catch(() => {}); // the notice has told
  };
  hall.on("openQueue", open);
  hall.on("openTask", ({ system, id }) => open({ focusKey: `${system}:${id}` }));
  background(
    "Tasks",
    hall.request("tasks").then((snapshot) => store.applyQueueSnapshot(snapshot)),
  );
}
