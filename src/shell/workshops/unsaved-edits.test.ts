import { runInNewContext } from "node:vm";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openWorkshops } from "../testing/workshops.ts";

const [CANCEL, DISCARD, SAVE] = [0, 1, 2];

let client: Awaited<ReturnType<typeof openWorkshops>>;
beforeEach(async () => void (client = await openWorkshops()));
afterEach(() => client.close());

/** Opens a workshop whose page has something to save. */
async function edit(system: string) {
  await client.workshops.enter({ system });
  const edits = {
    unsaved: true,
    saves: 0,
    save: async () => {
      edits.saves++;
    },
  };
  const view = client.desktop.view(system);
  view.page.run = (source) => (runInNewContext(source, { workshopEdits: edits }) as () => unknown)();
  return { edits, view };
}

test("a page with unsaved edits is reloaded, closed or moved only as the user says", async () => {
  const { desktop, workshops, storage, folder } = client;
  const { edits, view } = await edit("ui");
  const goes = {
    reload: () => workshops.reload("ui"),
    close: () => workshops.close("ui"),
    directory: () => storage.chooseDirectory("set", "ui", `${folder}/new`),
  };
  for (const go of Object.values(goes)) {
    desktop.answers.message.push(CANCEL);
    await go();
  }
  expect([view.reloads, view.alive, edits.saves, desktop.messages.length]).toEqual([0, true, 0, 3]);
  desktop.answers.message.push(DISCARD, SAVE);
  await goes.reload();
  expect([view.reloads, edits.saves]).toEqual([1, 0]);
  await goes.close();
  expect([view.alive, edits.saves]).toEqual([false, 1]);
});

test("all open pages are asked at once, and a failed save keeps them open and says why", async () => {
  const { desktop } = client;
  const ui = await edit("ui");
  const map = await edit("map");
  await client.workshops.lobby();
  ui.edits.save = () => Promise.reject(new Error("磁盘空间不足，请清理后重试"));
  desktop.answers.message.push(SAVE);
  expect(await client.edits.mayGo()).toBe(false);
  const [question, failure] = desktop.messages;
  expect(question?.message ?? "").toMatch(/^UI工坊、地图工坊里有未保存的修改/);
  expect(failure?.detail).toBe("磁盘空间不足，请清理后重试");
  ui.edits.unsaved = map.edits.unsaved = false;
  expect(await client.edits.mayGo()).toBe(true);
  expect(desktop.messages.length).toBe(2);
});

test("where nobody can be asked, every page saves what it can", async () => {
  const [ui, map] = [await edit("ui"), await edit("map")];
  const told = vi.spyOn(console, "error").mockReturnValue();
  map.edits.save = () => Promise.reject(new Error("磁盘空间不足，请清理后重试"));
  await client.edits.saveAll();
  expect([ui.edits.saves, told.mock.calls.length, client.desktop.messages]).toEqual([1, 1, []]);
  told.mockRestore();
});

test("a page that is too busy to tell of its edits doesn't go unasked", async () => {
  await client.workshops.enter({ system: "ui" });
  client.desktop.view("ui").page.run = () => new Promise(() => {});
  expect(await client.edits.mayGo("ui")).toBe(false);
  expect(client.desktop.messages.length).toBe(1);
});
