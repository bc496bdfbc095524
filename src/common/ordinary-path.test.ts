import { mkdir, mkdtemp, realpath, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { isInside, ordinary, readOrdinary } from "./ordinary-path.ts";

let folder = "";
beforeAll(async () => {
  folder = await realpath(await mkdtemp(path.join(tmpdir(), "ordinary-")));
  await mkdir(path.join(folder, "real"));
  await writeFile(path.join(folder, "real/file"), "12345");
  await symlink(path.join(folder, "real"), path.join(folder, "link"), "junction");
  await symlink(path.join(folder, "real/file"), path.join(folder, "file-link"));
  await symlink(path.join(folder, "none"), path.join(folder, "dead-link"));
});
afterAll(() => rm(folder, { recursive: true }));

test("only what is reached without a link is ordinary", async () => {
  expect(await ordinary(path.join(folder, "real/file"), "linked")).toBe(path.join(folder, "real/file"));
  for (const name of ["link/file", "file-link", "dead-link"])
    await expect(ordinary(path.join(folder, name), "linked"), name).rejects.toThrow("linked");
  await expect(ordinary(path.join(folder, "none"), "linked")).rejects.toMatchObject({ code: "ENOENT" });
});

test("reads plain files up to their limit", async () => {
  const rule = { atMost: 5, linked: "linked", invalid: "invalid" };
  expect(String(await readOrdinary(path.join(folder, "real/file"), rule))).toBe("12345");
  await expect(readOrdinary(path.join(folder, "real/file"), { ...rule, atMost: 4 })).rejects.toThrow(
    "invalid",
  );
  await expect(readOrdinary(path.join(folder, "real"), rule)).rejects.toThrow("invalid");
  await expect(readOrdinary(path.join(folder, "link/file"), rule)).rejects.toThrow("linked");
});

test("a folder does not hold itself, its sisters or its parents", () => {
  expect(isInside("/a/b", "/a/b/c/d")).toBe(true);
  expect(isInside("/a/b", "/a/b/..c")).toBe(true);
  for (const file of ["/a/b", "/a/bc", "/a", "/x", "/a/b/../c"])
    expect(isInside("/a/b", file), file).toBe(false);
});
