import { writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { eventually } from "../common/testing/eventually.ts";
import { deferred } from "../common/deferred.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { AgentTurns } from "./agent-turns.ts";
import type { AgentBridge, TurnWish } from "./contract.ts";

type Asked = readonly [method: string, params: Readonly<Record<string, unknown>>];

const GOODBYES = ["thread/backgroundTerminals/clean", "thread/unsubscribe"];

/** An agent that answers each call at once, or when the test's promise for its method settles. */
function scene(held: Readonly<Record<string, Promise<unknown>>> = {}) {
  const asked: Asked[] = [];
  const bridge = {
    async rpc(method, params) {
      asked.push([method, params]);
      await held[method];
      return method === "thread/start" ? { thread: { id: "a" } } : { turn: { id: "1" } };
    },
  } as Partial<AgentBridge> as AgentBridge;
  const turns = new AgentTurns();
  const run = (wish: Partial<TurnWish> = {}) =>
    turns.run({
      agent: { bridge, name: "Agent", model: "m", effort: null },
      folder: "/job",
      sandbox: "read-only",
      input: [{ type: "text", text: "draw" }],
      ...wish,
    });
  const tell = (method: string, params: object = {}) =>
    turns.event({ method, params: { threadId: "a", ...params } });
  const methods = () => asked.map(([method]) => method);
  const begun = () => eventually(() => expect(methods()).toContain("turn/start"));
  return { asked, methods, turns, run, tell, begun };
}

test("gives the agent its folder and pictures, and gathers what it says and draws", async () => {
  const folder = await temporaryFolder();
  const picture = { type: "localImage", path: path.join(folder, "a.png") } as const;
  await writeFile(picture.path, "");
  const { asked, methods, run, tell, begun } = scene();
  const text = { type: "text", text: "draw" } as const;
  const input = [text, picture, { type: "localImage", path: path.join(folder, "none.png") } as const];
  const turn = run({ folder, sandbox: "workspace-write", instructions: "be brief", input });
  await begun();
  expect(asked.map(([, params]) => params)).toMatchObject([
    { cwd: folder, sandbox: "workspace-write", ephemeral: true, developerInstructions: "be brief" },
    { sandboxPolicy: { type: "workspaceWrite", writableRoots: [folder] }, input: [text, picture] },
  ]);
  expect(tell("item/agentMessage/delta", { threadId: "another" })).toBe(false);
  tell("item/agentMessage/delta", { delta: "I begin" });
  tell("item/completed", { item: { type: "agentMessage", text: "I begin." } });
  tell("item/completed", { item: { type: "imageGeneration", savedPath: " b.png ", result: "iVBO" } });
  tell("item/completed", { item: { type: "imageGeneration", savedPath: "old.png", status: "failed" } });
  for (let piece = 0; piece < 100_000; piece++) tell("item/agentMessage/delta", { delta: "x" });
  tell("turn/completed", { turn: { id: "1", status: "completed" } });
  expect(await turn).toEqual({
    threadId: "a",
    status: "completed",
    text: "x".repeat(100_000),
    error: "",
    savedImagePaths: ["b.png"],
    imageResults: ["iVBO"],
  });
  expect(methods()).toEqual(["thread/start", "turn/start", ...GOODBYES]);
  expect(tell("item/agentMessage/delta", { delta: "late" })).toBe(false);
});

test("an answer stays when the agent says goodbye after it", async () => {
  const { run, tell, begun } = scene();
  const turn = run();
  await begun();
  for (const text of ['{"draft":1}', '{"a":1}', "All done!"])
    tell("item/completed", { item: { type: "agentMessage", text } });
  tell("turn/completed", { turn: { id: "1", status: "completed" } });
  expect(await turn).toMatchObject({ text: '{"a":1}\nAll done!' });
});

test("a turn may end before the agent has answered its start", async () => {
  const answer = deferred();
  const { methods, turns, run, tell, begun } = scene({ "turn/start": answer.promise });
  const turn = run();
  await begun();
  tell("turn/completed", { turn: { status: "failed", error: { message: "no quota" } } });
  expect(await turn).toMatchObject({ status: "failed", error: "no quota" });
  answer.reject(new Error("too late"));
  await eventually(() => expect(methods().at(-1)).toBe("thread/unsubscribe"));
  expect(methods()).not.toContain("turn/interrupt");
  expect(turns.size).toBe(0);
});

test("whatever stops a turn, nobody waits for the agent to stop", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  for (const stop of ["signal", "host", "limit", "disconnected"]) {
    const never = new Promise(() => {});
    const { methods, turns, run, tell, begun } = scene({ "turn/interrupt": never });
    const give = new AbortController();
    const turn = run({ signal: give.signal, ...(stop === "limit" && { limitMs: 60_000 }) }).catch(String);
    await begun();
    tell("turn/started", { turn: { id: "1" } });
    tell("item/completed", { item: { type: "imageGeneration", savedPath: "b.png" } });
    if (stop === "signal") give.abort(new Error("cancelled"));
    if (stop === "host") turns.stop(new Error("closed"));
    if (stop === "limit") vi.advanceTimersByTime(60_000);
    if (stop === "disconnected") turns.event({ method: "bridge/disconnected", params: {} });
    expect(await turn, stop).toEqual(
      {
        signal: "Error: cancelled",
        host: "Error: closed",
        disconnected: "Error: 本机 AI 连接已断开",
        limit: expect.objectContaining({ status: "late", savedImagePaths: ["b.png"] }) as unknown,
      }[stop],
    );
    expect(methods().includes("turn/interrupt"), stop).toBe(stop !== "disconnected");
  }
});

test("a turn given up before or during its start asks no more of the agent", async () => {
  const opened = deferred();
  const { methods, run } = scene({ "thread/start": opened.promise });
  await expect(run({ signal: AbortSignal.abort(new Error("cancelled")) })).rejects.toThrow("cancelled");
  expect(methods()).toEqual([]);
  const give = new AbortController();
  const turn = run({ signal: give.signal });
  give.abort(new Error("cancelled"));
  await expect(turn).rejects.toThrow("cancelled");
  opened.resolve();
  await eventually(() => expect(methods()).toEqual(["thread/start", ...GOODBYES]));
});
