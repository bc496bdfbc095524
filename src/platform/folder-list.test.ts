import { expect, test } from "vitest";
import { listFolder } from "./folder-list.ts";

test.runIf(process.platform === "win32")("above the topmost folder of a drive stand all drives", async () => {
  const { parent, folders } = await listFolder("C:\\", []);
  expect([parent, folders]).toEqual(["", expect.arrayContaining(["Program Files"])]);
  expect((await listFolder("", [])).folders).toContain("C:\\");
});
