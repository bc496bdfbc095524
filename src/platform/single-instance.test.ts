import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { expect, test } from "vitest";
import { takePlace } from "./single-instance.ts";

test("of many starts at once one stays, hears of the others, and leaves its place free", async () => {
  const folder = `/data/${randomUUID()}`;
  const heard: unknown[] = [];
  const starts = await Promise.all(
    [1, 2, 3, 4].map((start) => takePlace(folder, { start }, (data) => heard.push(data))),
  );
  const [first, ...more] = starts.filter((place) => place !== undefined);
  expect([first !== undefined, more]).toEqual([true, []]);
  const late = starts.flatMap((place, index) => (place ? [] : [{ start: index + 1 }]));
  expect(heard).toEqual(expect.arrayContaining(late));
  expect(
    await takePlace(`${folder}/other`, 0, () => undefined).then((place) => place?.close()),
  ).toBeDefined();

  first?.close();
  const next = await takePlace(folder, {}, () => undefined);
  expect(next).toBeDefined();
  next?.close();
});

test("a client that was killed leaves nothing in the way", async () => {
  const folder = `/data/${randomUUID()}`;
  const place = await takePlace(folder, {}, () => undefined);
  const address = place?.address();
  place?.close();
  const script = `require("net").createServer().listen({ path: ${JSON.stringify(address)} }, () => console.log("up"))`;
  const killed = spawn(process.execPath, ["-e", script], { stdio: ["ignore", "pipe", "inherit"] });
  await once(killed.stdout, "data");
  killed.kill("SIGKILL");
  await once(killed, "exit");
  const next = await takePlace(folder, {}, () => undefined);
  expect(next).toBeDefined();
  next?.close();
});
