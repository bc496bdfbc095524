import path from "node:path";
import { expect, test } from "vitest";
import { prependPath } from "./search-path.ts";

test("a folder comes to the front of the search path once", () => {
  const join = (...folders: string[]) => folders.join(path.delimiter);
  expect(prependPath({ Path: join("/b", "", "/a") }, ["/c", "/a"])).toEqual({ Path: join("/c", "/b", "/a") });
});
