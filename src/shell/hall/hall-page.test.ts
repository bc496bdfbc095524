import { afterEach, expect, test, vi } from "vitest";
import { MemoryDesktop } from "../../platform/memory.ts";
import { HallPage } from "./hall-page.ts";

afterEach(() => void vi.useRealTimers());

/** A hall with a newer page than the client came with. */
async function openHall(load?: () => never) {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockReturnValue();
  const desktop = new MemoryDesktop();
  const addView = desktop.addView.bind(desktop);
  desktop.addView = async (options) => {
    const view = await addView(options);
    const isNewer = "folders" in options.source && options.source.folders["/"] === "/newer";
    if (load && isNewer) view.page.load = load;
    return view;
  };
  const giveUp = vi.fn(async () => {});
  const hall = new HallPage();
  await hall.open({
    desktop,
    file: "/shipped/hall.html",
    newer: { file: "/newer/hall.html", giveUp },
    answer: (request) => request,
    arrange: (view) => view.setVisible(true),
  });
  return {
    desktop,
    giveUp,
    /** The folders of the open pages. */
    shown: () => desktop.views.map(({ options: { source } }) => "folders" in source && source.folders["/"]),
  };
}

test("a newer hall stays once it has asked for its state, and makes way for the shipped one otherwise", async () => {
  const good = await openHall();
  expect(await good.desktop.view("hall").request("state")).toBe("state");
  await vi.advanceTimersByTimeAsync(60_000);
  expect([good.shown(), good.giveUp.mock.calls.length]).toEqual([["/newer"], 0]);

  const empty = await openHall();
  await vi.advanceTimersByTimeAsync(9000);
  expect(empty.shown()).toEqual(["/newer"]);
  await vi.advanceTimersByTimeAsync(1000);
  expect([empty.shown(), empty.giveUp.mock.calls.length]).toEqual([["/shipped"], 1]);
  expect(empty.desktop.view("hall").visible).toBe(true);

  const unreadable = await openHall(() => {
    throw new Error("gone");
  });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([unreadable.shown(), unreadable.giveUp.mock.calls.length]).toEqual([["/shipped"], 0]);
});
