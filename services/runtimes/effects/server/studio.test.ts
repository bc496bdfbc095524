import { mkdir, readdir, rename } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { accountKey } from "../../../../src/common/sha256.ts";
import { temporaryFolder } from "../../../../src/common/testing/temporary-folder.ts";
import { newEffect } from "../model/studio-record.ts";
import { Studio } from "./studio.ts";

test("a workshop that closes leaves alone what another computer has written, and a folder that has gone", async () => {
  const folder = await temporaryFolder();
  const [there, away] = [path.join(folder, "there"), path.join(folder, "away")];
  const output = path.join(there, accountKey("ann"));
  await mkdir(output, { recursive: true });
  const open = () => Studio.open(path.join(output, "data/studio.json"), { categories: [], output });
  const studio = await open();
  await studio.save();
  const idle = await open();
  const facts = { id: "a", name: "火", category: "fire", description: "", duration: 1, loop: false };
  studio.record.effects.push(newEffect(facts));
  await studio.save();
  await idle.save();
  expect((await open()).record.effects).toHaveLength(1);

  await rename(there, away);
  await idle.save();
  idle.record.effects.push(newEffect(facts));
  await expect(idle.save()).rejects.toThrow("不在了");
  expect(await readdir(folder)).toEqual(["away"]);
});
