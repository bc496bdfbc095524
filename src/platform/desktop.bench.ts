import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { medians, type Bench } from "../common/testing/bench.ts";
import { MemoryApp } from "./memory.ts";
import { PAINTED } from "./painted.ts";
import { Desktop } from "./platform.ts";
import { openEmptyPage } from "./testing/empty-page.ts";
import { openSampleHost } from "./testing/sample-host.ts";

const SIZE = { width: 1100, height: 700 };
const LOOK = { title: "Tovik工坊", background: "#101720", offScreen: true };

async function inFolder<Result>(work: (folder: string) => Promise<Result>): Promise<Result> {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-bench-"));
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 9 }); // the browser's last words
  }
}

function openDesktop(folder: string): Promise<Desktop> {
  const memory = new MemoryApp(folder);
  memory.paths = { ...memory.paths, app: appFolder };
  const shape = { ...SIZE, minimum: SIZE, resizable: true };
  return Desktop.open(memory, { ...LOOK, shape, profile: path.join(folder, "client"), downloads: folder });
}

/** The time to the sign-in page on screen, and to the browser's own empty page. */
async function measureStart(folder: string): Promise<Record<string, number>> {
  const client = async () => {
    const desktop = await openDesktop(folder);
    const view = await desktop.addView({
      name: "login",
      source: { folders: { "/": path.join(appFolder, "shell/page") } },
      bridge: { name: "tovik", refusal: "", answer: () => ({ phase: "ready", message: "", notice: "" }) },
    });
    view.setBounds({ top: 0, right: 0, bottom: 0, left: 0 });
    view.setVisible(true);
    await view.load("login.html");
    await view.run(PAINTED);
    return desktop;
  };
  return medians(9, {
    "client, sign-in page painted": client,
    "same browser, empty page painted": () =>
      openEmptyPage({ ...LOOK, ...SIZE, profile: path.join(folder, "empty") }),
  });
}

/** What the token costs a page that asks its host for little things. */
async function measureRequests(folder: string): Promise<Record<string, number>> {
  const [desktop, host] = await Promise.all([openDesktop(folder), openSampleHost()]);
  try {
    const header = { name: "X-Tovik-Client-Token", value: "token" };
    const guarded = await desktop.addView({ name: "guarded", source: { origin: host.origin, header } });
    const plain = await desktop.addHiddenPage({ name: "plain", source: { origin: host.origin } });
    guarded.setVisible(true);
    await Promise.all([guarded.load("/"), plain.load("/")]);
    const hundred = "async () => { for (let n = 0; n < 100; n++) await (await fetch('/data')).json(); }";
    return await medians(15, {
      "with the token": () => guarded.run(hundred),
      "plain page": () => plain.run(hundred),
    });
  } finally {
    await Promise.all([desktop.close(), host.close()]);
  }
}

export const benches: readonly Bench[] = [
  {
    name: "desktop: from start to a painted page",
    unit: "ms",
    goals: { "client, sign-in page painted": [1.5, "same browser, empty page painted"] },
    run: () => inFolder(measureStart),
  },
  {
    name: "desktop: a hundred small requests",
    unit: "ms",
    goals: { "with the token": [1.2, "plain page"] },
    run: () => inFolder(measureRequests),
  },
];
