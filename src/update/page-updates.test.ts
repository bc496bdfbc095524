import { mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { publishPages } from "../../services/release/page-bundle.ts";
import { SigningKey } from "../../services/release/signing-key.ts";
import { Maker } from "../../services/release/testing/maker.ts";
import { serveReleases } from "../../services/release/testing/serve-releases.ts";
import { names, safeName, verify, workshopPages } from "./page-bundle.ts";
import { ShellPageUpdate, WorkshopPageUpdate } from "./page-updates.ts";

/** A maker of pages, and a client that looks for them. */
async function openPages() {
  const maker = await Maker.open();
  const server = await serveReleases(maker.published.folder);
  const client = { key: maker.key.publicPem, version: "1.0.0", builtinRevision: 0 };
  return {
    maker,
    /** Publishes pages and answers their revision. */
    publish: async (set: string, files: Readonly<Record<string, string>>, minClientVersion = "1.0.0") => {
      const pages = path.join(maker.folder, `pages of ${set}`);
      await rm(pages, { recursive: true, force: true });
      for (const [name, content] of Object.entries(files)) {
        await mkdir(path.dirname(path.join(pages, name)), { recursive: true });
        await writeFile(path.join(pages, name), content);
      }
      const { key, published } = maker;
      return publishPages({ key, set, pages, channel: "release", minClientVersion, published });
    },
    root: path.join(maker.folder, "cache"),
    audio: (options: Partial<typeof client> = {}) =>
      new WorkshopPageUpdate({
        ...client,
        ...options,
        root: path.join(maker.folder, "cache"),
        system: "audio",
        baseURL: `${server.url}client-pages/v1/audio`,
      }),
    hall: () =>
      new ShellPageUpdate({
        ...client,
        root: path.join(maker.folder, "hall"),
        baseURL: `${server.url}client-pages/v1/release`,
      }),
  };
}

test("a workshop takes new pages at once, fetches only what has changed, and keeps what is in use", async () => {
  const { maker, publish, audio, root } = await openPages();
  const first = await publish("audio", { "page.html": "one", "assets/icon.svg": "icon" });
  const running = audio();
  expect(await running.cached()).toBeUndefined();
  const [shown, same] = await Promise.all([running.refresh(), running.refresh()]);
  expect(same).toBe(shown);
  expect(shown).toMatchObject({ revision: first, files: ["assets/icon.svg", "page.html"] });
  expect(await readFile(path.join(shown?.directory ?? "", "assets/icon.svg"), "utf8")).toBe("icon");

  const second = await publish("audio", { "page.html": "two", "assets/icon.svg": "icon" });
  await rm(path.join(maker.published.pages("audio"), `${second}/assets`), { recursive: true });
  await running.refresh();
  expect(path.basename(running.cachedDirectory() ?? "")).toBe(String(second));
  const third = await publish("audio", { "page.html": "three" });
  await running.refresh();
  expect((await readdir(root)).sort(), "an open page may still load more of them").toEqual(
    [first, second, third, "active.json"].map(String),
  );

  const next = audio();
  expect(await next.cached()).toMatchObject({ revision: third });
  await publish("audio", { "page.html": "four" });
  await next.refresh();
  expect((await readdir(root)).sort()).toEqual(["3", "4", "active.json"]);
});

test("the hall takes its five files, and a client with newer pages of its own none", async () => {
  const { publish, hall, audio } = await openPages();
  const files = Object.fromEntries(names.map((name) => [name, `new ${name}`]));
  await publish("hall", files);
  expect(await hall().refresh()).toMatchObject({ revision: 1 });
  await hall().giveUp(1);
  expect(await hall().refresh(), "one that didn't come up stays away").toBeUndefined();
  expect(await hall().cached()).toBeUndefined();
  await publish("audio", { "page.html": "one" });
  expect(await audio({ builtinRevision: 2 }).refresh()).toBeUndefined();
  expect(await audio({ builtinRevision: 1 }).refresh()).toMatchObject({ revision: 2 });
  expect(await audio({ builtinRevision: 2 }).cached()).toBeUndefined();
  await publish("hall", files);
  expect(await hall().refresh(), "and the mended one comes").toMatchObject({ revision: 3 });
});

test("pages that were tampered with or are for other clients leave the ones before in use", async () => {
  const { maker, publish, audio, root } = await openPages();
  await publish("audio", { "page.html": "one" });
  const pages = audio();
  await pages.refresh();
  const published = maker.published.pages("audio");
  for (const [content, message] of [
    ["tampered!", "工坊页面资源摘要不符"],
    ["far too long", "工坊页面更新超过登记大小"],
  ] as const) {
    const revision = await publish("audio", { "page.html": "published" });
    await writeFile(path.join(published, `${revision}/page.html`), content);
    await expect(pages.refresh()).rejects.toThrow(message);
  }
  await rm(path.join(published, "3"), { recursive: true });
  await expect(pages.refresh()).rejects.toThrow("工坊页面更新暂不可用：404");
  const other = await SigningKey.open(path.join(maker.folder, "other.pem"));
  await expect(audio({ key: other.publicPem }).refresh()).rejects.toThrow("工坊页面更新签名无效");
  await publish("audio", { "page.html": "later" }, "1.0.1");
  await expect(pages.refresh()).rejects.toThrow("工坊页面更新与当前客户端不兼容");
  expect(await pages.cached()).toMatchObject({ revision: 1 });
  expect((await readdir(root)).sort(), "nothing half done stays").toEqual(["1", "active.json"]);

  await writeFile(path.join(root, "1/page.html"), "two");
  expect(await pages.cached()).toBeUndefined();
  expect(() => new WorkshopPageUpdate({ ...insecure, system: "audio" })).toThrow("页面更新必须使用 HTTPS");
});

const insecure = { root: "/", key: "", version: "1.0.0", builtinRevision: 0, baseURL: "http://127.0.0.1/" };

test("a manifest lists safe names and sizes within bounds", async () => {
  expect(["a.html", "assets/A_1.png"].every(safeName)).toBe(true);
  expect(["../x.png", "/x.png", "assets/sub/x.png", "x.exe", "a..png"].some(safeName)).toBe(false);
  const key = await SigningKey.open(path.join((await Maker.open()).folder, "key.pem"));
  const file = { bytes: 1, sha256: "0".repeat(64) };
  const read = (files: object) => () =>
    verify(
      key.seal({
        schema: 1,
        runtime: "windows-ui-page-v1",
        profile: "release",
        revision: 1,
        minClientVersion: "1.0.0",
        files,
      }),
      workshopPages("ui"),
      { key: key.publicPem, version: "1.0.0", profile: "release" },
    );
  const many = (count: number, bytes = 1) =>
    Object.fromEntries(Array.from({ length: count }, (_, at) => [`${at}.js`, { ...file, bytes }]));
  expect(Object.keys(read(many(128))().files)).toHaveLength(128);
  expect(read(many(129))).toThrow("工坊页面资源数量无效");
  expect(read({ constructor: file })).toThrow("工坊页面资源索引无效：constructor");
  expect(read(many(1, 4 * 1024 * 1024 + 1))).toThrow("工坊页面资源索引无效：0.js");
  expect(read(many(5, 4 * 1024 * 1024))).toThrow("工坊页面资源过大");
  expect(read([])).toThrow("工坊页面更新与当前客户端不兼容");
});
