/*
 * Follows a startup receipt from the environment variables to the file that answers the install.
 * take must remove both variables whether it accepts them or throws, and acknowledge must write
 * just into an existing install folder and not through a link. The table at the end spoils one
 * part of a valid receipt per case.
 */
import { mkdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { STARTUP_RECEIPT, STARTUP_TOKEN } from "../common/client-files.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { acknowledge, take } from "./startup-receipt.ts";

/**
 * 16 characters three times make the 48 small hex digits that a token must have.
 */
const token = "0123456789abcdef".repeat(3);
const running = { version: "1.0.1", revision: 2 };

test("a receipt is taken out of the environment and signed in its install's folder", async () => {
  const folder = path.join(await temporaryFolder(), "install-2-0123456789ab");
  const file = path.join(folder, "startup.json");
  const environment = { [STARTUP_RECEIPT]: file, [STARTUP_TOKEN]: token, HOME: "/" };
  const receipt = take(environment);
  // The list is filled from left to right, so the second take sees an environment that the first
  // has emptied and answers undefined.
  expect([receipt, environment, take(environment)]).toEqual([{ file, token }, { HOME: "/" }, undefined]);
  await expect(acknowledge({ file, token }, running)).rejects.toThrow("ENOENT");
  await mkdir(folder);
  await acknowledge({ file, token }, running);
  expect(await readFile(file, "utf8")).toBe(
    JSON.stringify({ phase: "ready", token, ...running, pid: process.pid }),
  );

  const other = path.join(folder, "other.json");
  await writeFile(other, "other");
  // The real receipt has to go first, as symlink fails where a file exists.
  await rm(file);
  await symlink(other, file);
  await expect(acknowledge({ file, token }, running)).rejects.toThrow("更新回执不能是链接");
  expect(await readFile(other, "utf8")).toBe("other");
});

test.for([
  ["no token", { [STARTUP_RECEIPT]: "/install-1-0123456789ab/startup.json" }],
  ["no file", { [STARTUP_TOKEN]: token }],
  ["another file", { [STARTUP_RECEIPT]: "/install-1-0123456789ab/plan.json", [STARTUP_TOKEN]: token }],
  ["another folder", { [STARTUP_RECEIPT]: "/install-1-0123456789AB/startup.json", [STARTUP_TOKEN]: token }],
  ["no whole path", { [STARTUP_RECEIPT]: "install-1-0123456789ab/startup.json", [STARTUP_TOKEN]: token }],
  [
    "a large letter",
    { [STARTUP_RECEIPT]: "/install-1-0123456789ab/startup.json", [STARTUP_TOKEN]: token.toUpperCase() },
  ],
] as const)("a receipt with %s is refused, and gone all the same", ([, given]) => {
  // take deletes from the object it is given, so it gets a copy and the table stays whole.
  const environment: Record<string, string | undefined> = { ...given };
  expect(() => take(environment)).toThrow("更新启动回执无效");
  // The variables go before the check, so even a refused receipt isn't inherited by a later
  // process.
  expect(environment).toEqual({});
});
