import { expect, test } from "vitest";
import { aroundLoop, foldLoop } from "./loop.ts";

test("a loop has no end: what sounds after it is heard at its start, and players know where to go on", () => {
  const starts = aroundLoop([{ id: "a" }, { id: "b" }], 2).map(({ id, startMs }) => `${id}${startMs}`);
  expect(starts.slice(0, 3)).toEqual(["a0", "a250", "a500"]);
  expect(starts).toHaveLength(16);

  const frames = 72_000; // a second and a half
  const file = Buffer.alloc(44 + frames * 4);
  file.write("RIFF");
  file.writeUInt32LE(frames * 4, 40);
  for (let at = 0; at < frames * 2; at++) file.writeInt16LE(at < 96_000 ? 1000 : 2000, 44 + at * 2);
  const loop = foldLoop(file, 1);
  expect([loop.readUInt32LE(4), loop.readUInt32LE(40)]).toEqual([loop.length - 8, 48_000 * 4]);
  const [start, later] = [loop.readInt16LE(44), loop.readInt16LE(44 + 40_000 * 4)];
  expect(start).toBe(2000); // no louder than the file was
  expect(later).toBe(667);
  const sampler = loop.subarray(44 + 48_000 * 4);
  expect([sampler.toString("latin1", 0, 4), sampler.readUInt32LE(52), sampler.readUInt32LE(56)]).toEqual([
    "smpl",
    0,
    47_999,
  ]);
});
