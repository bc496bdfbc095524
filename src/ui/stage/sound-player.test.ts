import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { wav } from "../../common/testing/wav.ts";
import type { UiSoundBinding } from "../contract.ts";
import { openStagePage } from "../testing/stage-page.ts";
import type { UiSoundPlayer as Player } from "./sound-player.ts";

declare const UiSoundPlayer: typeof Player;

let browser: Browser;
let page: Page & { errors: string[] };
const asked: string[] = [];
const sounds: Readonly<Record<string, Buffer>> = {
  "/half.wav": wav(0.5, 1),
  "/short.wav": wav(0.2),
  "/new.wav": wav(0.1),
  "/damaged.wav": Buffer.from("?"),
};

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  asked.length = 0;
  page = await openStagePage(browser, {
    answer: ({ path }) => {
      asked.push(path);
      const body = sounds[path];
      return body && { type: "audio/wav", body };
    },
  });
});
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

/** Renders what a page would play and measures it; the level is that after a tenth of a second. */
const heard = (binding: Partial<UiSoundBinding>) =>
  page.evaluate(async (played) => {
    const contexts: OfflineAudioContext[] = [];
    class Rendering extends OfflineAudioContext {
      constructor() {
        super(1, 48_000, 48_000);
        contexts.push(this);
      }
      override get state() {
        return "running" as const;
      }
    }
    Object.assign(globalThis, { AudioContext: Rendering });
    await new UiSoundPlayer().playBinding(played);
    const wave = (await contexts[0]?.startRendering())?.getChannelData(0) ?? new Float32Array();
    const loud = wave.findLastIndex((level) => Math.abs(level) > 0.0005);
    let crossings = 0;
    for (let at = 1; at <= loud; at++) if ((wave[at] ?? 0) < 0 !== (wave[at - 1] ?? 0) < 0) crossings++;
    return {
      level: wave[4800] ?? 0,
      peak: wave.reduce((peak, level) => Math.max(peak, Math.abs(level)), 0),
      seconds: loud / 48_000,
      hertz: crossings / 2 / (loud / 48_000),
    };
  }, binding);

test("files play as loud and as high as they are bound", async () => {
  for (const [binding, level, seconds] of [
    [{}, 0.72, 0.5],
    [{ volume: 1.5, pitch: 3 }, 1, 0.25],
    [{ volume: 0.25, pitch: 0.2 }, 0.25, 1],
  ] as const) {
    const sound = await heard({ url: "/half.wav", ...binding });
    expect(sound.level).toBeCloseTo(level, 1.5);
    expect(sound.seconds).toBeCloseTo(seconds, 1.5);
  }
});

test("built-in sounds are synthesised, and a click stands in for what can't be had", async () => {
  const hover = await heard({ soundId: "builtin-sfx-hover-soft", volume: 1 });
  expect(hover.peak).toBeCloseTo(0.55 * 0.35, 1.5);
  expect(hover.seconds).toBeCloseTo(0.07, 1.5);
  expect(hover.hertz).toBeGreaterThan(760);
  expect(hover.hertz).toBeLessThan(940);

  const click = await heard({ soundId: "builtin-sfx-click-jade", volume: 0.4 });
  expect(click.seconds).toBeGreaterThan(0.1);
  for (const binding of [
    { soundId: "constructor", volume: 0.4 },
    { volume: 0.4 },
    { url: "/missing.wav", soundId: "builtin-sfx-hover-soft", volume: 0.5 },
    { url: "/damaged.wav", volume: 0.5 },
  ])
    expect(await heard(binding)).toEqual(click);
  expect((await heard({ volume: 0 })).peak).toBeGreaterThan(0.01);
});

/** A player whose reports are kept, as are the lengths of the files that begin to play. */
const openPlayer = () =>
  page.evaluateHandle(() => {
    const player = new UiSoundPlayer();
    const reports: [string | null, number][] = [];
    player.onAuditionChange = (id, progress) => reports.push([id, progress]);
    const begun: (number | undefined)[] = [];
    const start = Reflect.get(AudioBufferSourceNode.prototype, "start") as () => void;
    AudioBufferSourceNode.prototype.start = function () {
      begun.push(this.buffer?.duration);
      start.call(this);
    };
    return { player, reports, begun };
  });

test("a built-in sound is tried out for its length, and a second press ends it", async () => {
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  const bench = await openPlayer();
  const reportsAfter = async (milliseconds: number) => {
    await page.clock.runFor(milliseconds);
    return bench.evaluate(({ reports }) => reports.splice(0));
  };
  const toggle = (id: string, duration?: number) =>
    bench.evaluate(
      ({ player }, sound) => player.toggleAudition(sound),
      duration === undefined ? { id } : { id, duration },
    );

  for (const [duration, length] of [
    [0.22, 220],
    [undefined, 320],
    [0.05, 120],
  ] as const) {
    await toggle("builtin-sfx-wood-tap", duration);
    const playing = await reportsAfter(length + 50);
    expect(playing[0]).toEqual(["builtin-sfx-wood-tap", 0]);
    expect(playing.at(-1)).toEqual(["builtin-sfx-wood-tap", 1]);
    expect(await reportsAfter(20)).toEqual([[null, 0]]);
  }
  await toggle("a");
  await toggle("b");
  await toggle("b");
  expect(await reportsAfter(1000)).toEqual([
    ["a", 0],
    [null, 0],
    ["b", 0],
    [null, 0],
  ]);
});

test("files are tried out one at a time and fetched once", async () => {
  const bench = await openPlayer();
  const reports = () => bench.evaluate((of) => of.reports);
  await bench.evaluate(({ player }) => {
    player.toggleAudition({ id: "late", url: "/half.wav" });
    player.toggleAudition({ id: "short", url: "/short.wav" });
  });
  await expect.poll(async () => (await reports()).at(-1)).toEqual([null, 0]);
  expect((await reports()).slice(0, 3)).toEqual([
    ["late", 0],
    [null, 0],
    ["short", 0],
  ]);
  expect(await bench.evaluate((of) => of.begun)).toEqual([0.2]);

  await bench.evaluate(async ({ player, reports }) => {
    reports.length = 0;
    await Promise.all(["/new.wav", "/new.wav", "/missing.wav"].map((url) => player.playUrl(url, 0.1, 1)));
    await player.playUrl("/missing.wav", 0.1, 1);
    player.toggleAudition({ id: "missing", url: "/missing.wav" });
  });
  await expect.poll(reports).toEqual([
    ["missing", 0],
    [null, 0],
  ]);
  const count = (file: string) => asked.filter((path) => path === file).length;
  expect([count("/half.wav"), count("/new.wav"), count("/missing.wav")]).toEqual([1, 1, 3]);
  await bench.evaluate(async ({ player }) => {
    player.forgetFiles();
    await player.playUrl("/new.wav", 0.1, 1);
  });
  expect(count("/new.wav")).toBe(2);
});
