import { expect, test } from "vitest";
import { MemoryDesktop } from "../platform/memory.ts";
import { TaskTray } from "./task-tray.ts";
import { emptySnapshot } from "./task-snapshots.ts";

test("the tray lies above a workshop that opened while its page loaded", async () => {
  const desktop = new MemoryDesktop();
  const tray = new TaskTray({
    desktop,
    app: "",
    answer: () => undefined,
    latest: () => ({ ...emptySnapshot(5), autoShutdown: { phase: "off" } as never }),
    wanted: () => true,
  });
  const coming = tray.ensureTaskTray();
  await desktop.addView({ name: "ui", source: { folders: {} } });
  await coming;
  expect(desktop.views.map(({ name }) => name)).toEqual(["ui", "task-tray"]);
});
