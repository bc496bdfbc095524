import { spawn } from "node:child_process";
import { once } from "node:events";
import { chmod } from "node:fs/promises";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { takePlace } from "./single-instance.ts";

const nobody = () => undefined;

test("of many starts at once one stays, hears of the others, and leaves its place free", async () => {
  // Longer than a socket's path may be.
  const folder = path.join(await temporaryFolder(), "a folder with a long name/".repeat(5));
  const heard: unknown[] = [];
  const starts = await Promise.all(
    [1, 2, 3, 4].map((start) => takePlace(folder, { start }, (data) => heard.push(data))),
  );
  const [first, ...more] = starts.filter((place) => place !== undefined);
  expect([first !== undefined, more]).toEqual([true, []]);
  const late = starts.flatMap((place, index) => (place ? [] : [{ start: index + 1 }]));
  expect(heard).toEqual(expect.arrayContaining(late));
  expect(await takePlace(`${folder}/other`, 0, nobody).then((place) => place?.close())).toBeDefined();

  first?.close();
  const next = await takePlace(folder, {}, nobody);
  expect(next).toBeDefined();
  next?.close();
});

test.runIf(process.platform === "win32")("a start that nobody hears ends with a sentence", async () => {
  const folder = await temporaryFolder();
  const first = await takePlace(folder, {}, () => {
    throw new Error("not now");
  });
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, "now").mockImplementation(() => now() * 100);
  await expect(takePlace(folder, {}, nobody)).rejects.toThrow("已经在运行，但没有响应");
  clock.mockRestore();
  first?.close();
});

const script = (line: string) =>
  spawn(process.execPath, ["-e", line], { stdio: ["ignore", "pipe", "inherit"] });

test.skipIf(process.platform === "win32")("a client that was killed leaves nothing in the way", async () => {
  const folder = await temporaryFolder();
  (await takePlace(folder, {}, nobody))?.close();
  const address = JSON.stringify(path.join(folder, "instance/door"));
  const killed = script(`require("net").createServer().listen(${address}, () => console.log("up"))`);
  await once(killed.stdout, "data");
  killed.kill("SIGKILL");
  await once(killed, "exit");
  const next = await takePlace(folder, {}, nobody);
  expect(next).toBeDefined();
  next?.close();
});

test.runIf(process.getuid?.() === 0)("another user of the machine reaches nothing of it", async () => {
  const folder = await temporaryFolder();
  await chmod(folder, 0o755);
  const heard: unknown[] = [];
  const first = await takePlace(folder, {}, (data) => heard.push(data));
  const address = JSON.stringify(path.join(folder, "instance/door"));
  const stranger = script(`process.setuid(65534);
    require("net").connect(${address}).on("error", ({ code }) => console.log(code)).on("connect", () => console.log("in"))`);
  expect(String(await once(stranger.stdout, "data"))).toBe("EACCES\n");
  stranger.kill();
  expect(heard).toEqual([]);
  first?.close();
});
