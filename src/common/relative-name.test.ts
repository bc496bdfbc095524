import { expect, test } from "vitest";
import { isRelativeName, type NameRule } from "./relative-name.ts";

const asset: NameRule = { longest: 280, plain: true, exactEnds: true, devices: "plain" };

for (const [name, rule, expected] of [
  ["runtime/a b/图.png", asset, true],
  [".ready", {}, true],
  ["", {}, false],
  [undefined, {}, false],
  ["/x", {}, false],
  ["a//b", {}, false],
  ["a/../b", {}, false],
  ["./a", {}, false],
  ["c:x", {}, false],
  ["a\\b", {}, false],
  ["a\u0000b", {}, false],
  ["a%2e", {}, true],
  ["a%2e", asset, false],
  ["folder./x", {}, true],
  ["folder./x", asset, false],
  ["x/name ", asset, false],
  ["x/Nul.txt", {}, true],
  ["x/Nul.txt", asset, false],
  ["console/x", asset, true],
  ["com¹", asset, true],
  ["com¹", { devices: "all" }, false],
  ["a".repeat(280), asset, true],
  ["a".repeat(281), asset, false],
] as const)
  test(`${JSON.stringify(name)?.slice(0, 30)} ${rule === asset ? "as an asset" : ""} is ${expected}`, () =>
    expect(isRelativeName(name, rule)).toBe(expected));
