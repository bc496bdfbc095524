import { writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { python } from "../../common/testing/python.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import type { UiAccount } from "./contract.ts";
import { extractAiQuotaError } from "./quota.ts";
import { Tools } from "./tools.ts";

/** Answers its arguments, two calls of a list at a time. */
const TOOL = `
import json, os, sys
def call(words):
    if words[0] == "refuse": raise ValueError("不行")
    if words[0] == "die": os.abort()
    return {"said": words}
def answer(words):
    try: return {"answer": call(words)}
    except ValueError as error: return {"error": str(error)}
words = sys.argv[1:]
try:
    if words[0] == "batch":
        if "no package" in open(words[1]).read(): raise ValueError("缺少组件")
        print(json.dumps({"results": [answer(each) for each in json.load(open(words[1]))[:2]]}))
    else: print(json.dumps(call(words)))
except ValueError as error: sys.exit(json.dumps({"error": str(error)}))
`;

test("a tool that fails spoils only its own picture, and after a stop nothing passes for finished", async () => {
  const script = path.join(await temporaryFolder(), "tool.py");
  await writeFile(script, TOOL);
  const tools = new Tools({ python: () => python, stage: async () => script });
  const life = new AbortController();
  const account = { owner: "one", signal: life.signal } as UiAccount; // all that tools read of it
  expect(await tools.runPythonTool(account, ["fit", "图 1.png"])).toEqual({ said: ["fit", "图 1.png"] });
  await expect(tools.runPythonTool(account, ["refuse"])).rejects.toThrow("不行");
  expect(await tools.tryPythonTool(account, ["refuse"])).toBeUndefined();

  const said = (word: string) => ({ answer: { said: [word] } });
  expect(await tools.runPythonTools(account, [["a"], ["refuse"], ["b"], ["c"], ["d"]])).toEqual([
    said("a"),
    { error: "不行" },
    ...["b", "c", "d"].map(said),
  ]);
  expect(await tools.runPythonTools(account, [["a"], ["b"], ["die"], ["c"]])).toEqual([
    said("a"),
    said("b"),
    { error: expect.any(String) },
    said("c"),
  ]);
  // What the tool lacks, it lacks for every call.
  const refused = { error: "缺少组件" };
  expect(await tools.runPythonTools(account, [["a"], ["no package"], ["b"]])).toEqual([
    refused,
    refused,
    refused,
  ]);

  life.abort();
  await expect(tools.tryPythonTool(account, ["cutout"])).rejects.toThrow("UI 工坊已关闭");
});

test("a model without quota is told from other failures", () => {
  for (const [text, hint] of [
    ["Error 429 RESOURCE_EXHAUSTED ... reset after 2h13m.", "（预计 2h13m 后重置）"],
    ["HTTP429", ""],
    ["Rate-limit, 约 5 分钟", "（预计 5 分钟 后重置）"],
    [`HTTP 429, reset after${" ".repeat(150_000)}?`, ""], // told at once
    ["quota", undefined],
  ] as const)
    expect(extractAiQuotaError(text)?.message).toBe(
      hint === undefined
        ? undefined
        : `生图模型配额已耗尽${hint}，请等待配额恢复或切换有额度的模型/账号后再点「重绘此页」`,
    );
});
