import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { appFolder } from "../common/build.ts";
import { packStoreZip } from "../common/model/store-zip.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { PageFiles } from "./page-files.ts";
import { RuntimeArchives } from "./runtime-archives.ts";

test("serves newer copies before the shipped ones, and a runtime's files once its archive is there", async () => {
  const newer = await temporaryFolder();
  const runtimes = new RuntimeArchives([path.join(newer, "none"), newer]);
  const files = new PageFiles({
    folder: "audio/page",
    names: ["audio-editor.html", "audio-editor.css"],
    newer: async () => newer,
    runtimeFiles: { "/worker.js": ["effects", /^dist\/worker-\w+\.js$/] },
    readRuntime: (file) => runtimes.read(file),
  });
  const read = async (address: string) => {
    const reply = await files.answer(address);
    return reply && "body" in reply ? [reply.type, String(reply.body as Buffer)] : undefined;
  };
  const shipped = await readFile(path.join(appFolder, "audio/page/audio-editor.html"), "utf8");
  expect(await read("/")).toEqual(["text/html; charset=utf-8", shipped]);
  await writeFile(path.join(newer, "audio-editor.html"), "new");
  expect(await read("/audio-editor.html")).toEqual(["text/html; charset=utf-8", "new"]);
  expect((await read("/favicon.ico"))?.[0]).toBe("image/x-icon");
  for (const address of ["/audio-editor.mjs", "/../icon.ico", "/constructor", "/worker.js"])
    expect(await read(address), address).toBeUndefined();

  const worker = { name: "dist/worker-a1.js", data: Buffer.from("work()") };
  await writeFile(path.join(newer, "effects-runtime.zip"), packStoreZip([worker]));
  expect(await read("/worker.js")).toEqual(["text/javascript; charset=utf-8", "work()"]);
});
