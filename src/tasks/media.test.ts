import { mkdir, symlink } from "node:fs/promises";
import path from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { TaskSystem } from "./contract.ts";
import { getTaskMedia } from "./media.ts";
import { StandInHost } from "./testing/stand-in-host.ts";

const OWNER = "player";
const CHARACTER = "0123456789abcdef01234567";
const SOUND = "00000000-0000-4000-8000-000000000001";

let host: StandInHost;
beforeEach(async () => void (host = await StandInHost.open()));
afterEach(() => host.close());

/** The bytes that a task's media holds, as text. */
async function read(system: TaskSystem, id: string, subKey?: string): Promise<string | undefined> {
  const context = { owner: OWNER, host, effectsHost: host, audioHost: host, mapHost: host, uiHost: host };
  const media = await getTaskMedia(context, system, id, subKey);
  return media
    ? `${media.mime} ${Buffer.from(media.dataUrl.split(",")[1] ?? "", "base64").toString()}`
    : undefined;
}

test("a UI task's design and those of its sub-pages, from inside the account's folder alone", async () => {
  const theirs = await host.write("somebody else", "assets/p1/a.png", "theirs");
  const own = await host.write(OWNER, "jobs/ui-job-1/page.png", "page");
  await host.write(OWNER, "assets/p1/画 1.webp", "main");
  await host.write(OWNER, "jobs/ui-job-1/job.json", {
    previewUrl: "/api/ui-assets/p1/%E0%A4%A.png",
    meta: { conceptDiskPath: theirs, subpagePlan: [{ id: 7, conceptDiskPath: own }, { id: "b" }] },
    result: {
      conceptImageUrl: "/api/ui-assets/p1/../../x.png",
      iconUrl: "/api/ui-assets/p1/%E7%94%BB%201.webp?v=3",
    },
  });
  expect(await read("ui", "ui-job-1")).toBe("image/webp main");
  expect(await read("ui", "ui-job-1", "subpage:7")).toBe("image/png page");
  expect(await read("ui", "ui-job-1", "subpage:b")).toBeUndefined();
  expect(await read("ui", "../job-1")).toBeUndefined();
});

test("a map task's picture, under its address or in its folder", async () => {
  await host.write(OWNER, "jobs/map-job-1/job.json", {
    id: "map-job-1",
    previewUrl: "/api/map-assets/m1/%zz",
  });
  await host.write(OWNER, "jobs/map-job-1/concept.png", "");
  await host.write(OWNER, "jobs/map-job-1/merged.png", "merged");
  expect(await read("map", "map-job-1")).toBe("image/png merged");
  await host.write(OWNER, "assets/m1/a.png", "asset");
  host.jobs.set("map-job-1", {
    id: "map-job-1",
    result: { chunk: { imageUrl: "/api/map-assets/m1/a.png" } },
  });
  expect(await read("map", "map-job-1")).toBe("image/png asset");
});

test("a character's latest thumbnail, else its reference", async () => {
  await host.write(OWNER, `jobs/${CHARACTER}/reference.png`, "reference");
  expect(await read("skeleton", CHARACTER)).toBe("image/png reference");
  await host.write(OWNER, `jobs/${CHARACTER}/runtime-cache/thumbnails/1.png`, "thumbnail");
  expect(await read("skeleton", CHARACTER)).toBe("image/png thumbnail");
});

test("an effect's result before what its job left, never through a link", async () => {
  await host.write(OWNER, "data/studio.json", { jobs: [{ id: "abcdef01", resultId: "r1" }] });
  const secret = await host.write("somebody else", "secret.webp", "secret");
  const folder = path.join(host.userRoot(OWNER), "data/jobs/abcdef01");
  await mkdir(folder, { recursive: true });
  await symlink(secret, path.join(folder, "preview.webp"));
  await host.write(OWNER, "data/jobs/abcdef01/preview.gif", "job");
  expect(await read("effects", "abcdef01")).toBe("image/gif job");
  const result = path.relative(
    host.userRoot(OWNER),
    path.join(host.outputPath(OWNER).directory, "r1/atlas.png"),
  );
  await host.write(OWNER, result, "result");
  expect(await read("effects", "abcdef01")).toBe("image/png result");
});

test("a sound task's reference picture and its finished sound", async () => {
  await host.write(OWNER, `ai-jobs/${SOUND}/reference.jpg`, "picture");
  await host.write(OWNER, `ai-jobs/${SOUND}/job.json`, { resultBgmId: "song-1" });
  await host.write(OWNER, "bgm/song-1.ogg", "song");
  expect(await read("audio", SOUND)).toBe("image/jpeg picture");
  expect(await read("audio", SOUND, "audio")).toBe("audio/ogg song");
  await host.write(OWNER, `ai-jobs/${SOUND}/job.json`, { resultSoundId: "../bgm/song-1" });
  expect(await read("audio", SOUND, "audio")).toBeUndefined();
  await host.write(OWNER, `ai-jobs/${SOUND}/job.json`, { resultSoundId: "long" });
  await host.write(OWNER, "sounds/long.wav", new Uint8Array(31 * 1024 * 1024));
  expect(await read("audio", SOUND, "audio")).toBeUndefined();
});
