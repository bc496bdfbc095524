/*
 * Runs `LocalCodex` against agents in memory and checks which model it chooses, what it keeps in
 * `models.json`, and how it goes through failures, reconnections and the end of a session.
 * `connection` sets up each case: a folder with or without saved choices, a factory that notes
 * each bridge it makes, and lists of the states, events and pauses reported. Tests call `refresh`,
 * `select` or `close`, or end a bridge from its side, and then compare those lists. Pauses are
 * noted and not waited for, so retries take no time.
 */
import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import type { AgentBridge, AgentEvent, AgentResult, LocalCodexState } from "./contract.ts";
import { LocalCodex } from "./local-codex.ts";

/**
 * The last effort is the default one, so `low, high` defaults to `high`, and a model without
 * efforts has no default.
 */
const model = (id: string, efforts: readonly string[], more: object = {}) => ({
  id,
  supportedReasoningEfforts: efforts.map((reasoningEffort) => ({ reasoningEffort })),
  defaultReasoningEffort: efforts.at(-1),
  ...more,
});

/** An agent in memory; `answers` replace what it says to a call. */
class Bridge implements AgentBridge {
  readonly event: (event: AgentEvent) => void;
  readonly answers: Readonly<Record<string, () => AgentResult>>;
  /**
   * Tells the tests which bridges were given up and which one still stands.
   */
  closed = 0;

  constructor(event: (event: AgentEvent) => void, answers: Readonly<Record<string, () => AgentResult>>) {
    this.event = event;
    this.answers = answers;
  }

  async account() {
    // Called for its throw alone; what it returns is dropped, and the account is Ann in any case.
    this.answers.account?.();
    return { type: "test", name: "Ann" };
  }

  async rpc(method: string, params: object): Promise<AgentResult> {
    // A key is the method alone, or the method and its parameters as JSON to answer one certain
    // call. The method alone goes first.
    const answer = this.answers[method] ?? this.answers[`${method} ${JSON.stringify(params)}`];
    if (answer) return answer();
    return method === "model/list" ? { data: [model("a", ["low", "high"]), model("b", ["low"])] } : {};
  }

  send(): void {}

  /**
   * Reports the end before it returns, as part of the same call. Tests also call it directly, to
   * play an agent that ends by itself.
   */
  close(): void {
    this.closed++;
    this.event({ method: "bridge/disconnected", params: { message: "closed" } });
  }
}

async function connection(answers: Readonly<Record<string, () => AgentResult>> = {}, saved?: unknown) {
  const folder = path.join(await temporaryFolder(), "codex-connection");
  const file = path.join(folder, "models.json");
  // With nothing saved, not even the folder exists. A string is written as it is, so a test can
  // leave a broken file.
  if (saved !== undefined) {
    await mkdir(folder);
    await writeFile(file, typeof saved === "string" ? saved : JSON.stringify(saved));
  }
  const bridges: Bridge[] = [];
  const states: LocalCodexState[] = [];
  const waits: number[] = [];
  const events: AgentEvent[] = [];
  // Both agents get the same kind of bridge, so the two differ just in what `LocalCodex` makes of
  // them.
  const factory = (_: string, event: (event: AgentEvent) => void) => {
    const bridge = new Bridge(event, answers);
    bridges.push(bridge);
    return bridge;
  };
  const local = new LocalCodex(
    folder,
    { codex: factory, antigravity: factory },
    {
      onState: (state) => states.push(state),
      onEvent: (event) => events.push(event),
      wait: async (pause) => waits.push(pause),
    },
  );
  // Also runs when the test fails, so no connection outlives its test.
  onTestFinished(() => local.close());
  const read = async (): Promise<unknown> => JSON.parse(await readFile(file, "utf8"));
  return { local, bridges, states, events, waits, read };
}

const config = (name: string, effort: string) => ({
  "config/read": () => ({ config: { model: name, model_reasoning_effort: effort } }),
});

// Each row is the saved entry of `ann`, the agent's answers and the expected choice. A saved
// choice beats the agent's setting, which beats the list's default, which beats the first model.
// In the row with an entry for each agent, `x` gives way to the `a` kept under `codex`. In the row
// of the model that is gone, the setting's `a` is taken, but its effort isn't offered, so `a` gets
// its default, `high`.
for (const [name, saved, answers, expected] of [
  ["nothing: the first model", undefined, {}, { model: "a", effort: "high" }],
  ["the agent's own setting", undefined, config("a", "low"), { model: "a", effort: "low" }],
  [
    "the list's default",
    undefined,
    {
      "model/list": () => ({ data: [model("a", ["low"]), model("b", ["low", "max"], { isDefault: true })] }),
    },
    { model: "b", effort: "max" },
  ],
  [
    "an old entry, which is the first agent's",
    { model: "b", effort: "low" },
    config("a", "low"),
    { model: "b" },
  ],
  [
    "an entry for each agent",
    {
      provider: "codex",
      model: "x",
      providers: { codex: { model: "a", effort: "low" }, antigravity: { model: "b" } },
    },
    {},
    { provider: "codex", model: "a", effort: "low" },
  ],
  [
    "a model that is gone",
    { provider: "codex", model: "gone", effort: "low" },
    config("a", "gone too"),
    { model: "a", effort: "high" },
  ],
  [
    "the other agent",
    { provider: "antigravity" },
    {},
    { provider: "antigravity", providerName: "Antigravity" },
  ],
] as const)
  test(`the choice follows ${name}`, async () => {
    const { local } = await connection(answers, saved && { ann: saved });
    expect(await local.refresh("ann")).toMatchObject({ connected: true, error: "", ...expected });
  });

// `__proto__` is such a name: setting it on a plain object changes the prototype and stores no
// entry, so the choice would be lost.
test("choices are kept for each account and agent, also for one named like a built-in member", async () => {
  // `note` is a field that the choice has no use for; it must still be in the file after another
  // account has saved.
  const { local, read } = await connection({}, { bob: { model: "b", effort: "low", note: 1 } });
  // Nothing is connected yet, so there are no models to hold the choice against.
  await expect(local.select("__proto__", { model: "a", effort: "low" })).rejects.toThrow(
    "请先连接本机 ChatGPT",
  );
  await local.refresh("__proto__");
  // `b` offers `low` alone. Model and effort are each known here, but they don't go together.
  await expect(local.select("__proto__", { model: "b", effort: "high" })).rejects.toThrow(
    "该模型或推理强度不受本机 ChatGPT 支持",
  );
  await local.select("__proto__", { model: "a", effort: "low" });
  expect(
    await local.select("__proto__", { provider: "antigravity", model: "b", effort: "low" }),
  ).toMatchObject({
    provider: "antigravity",
    model: "a", // the model of the call belongs to the agent that was left
  });
  await local.select("__proto__", { model: "b", effort: "low" });
  // Compared as lists of entries, so that `__proto__` counts as a key. The brackets around it make
  // it a real member, as `JSON.parse` does. The outer fields repeat the choice of the agent used
  // last, and `providers` keeps one for each.
  expect(Object.entries((await read()) as object)).toEqual(
    Object.entries({
      bob: { model: "b", effort: "low", note: 1 },
      ["__proto__"]: {
        provider: "antigravity",
        model: "b",
        effort: "low",
        providers: { codex: { model: "a", effort: "low" }, antigravity: { model: "b", effort: "low" } },
      },
    }),
  );
  // Every plain object inherits a `constructor`, so a simple lookup by this name would find
  // something.
  await expect(local.selectProvider("ann", "constructor")).rejects.toThrow("不支持的 AI 引擎");
  await expect(local.refresh("ann", false, "constructor")).rejects.toThrow("不支持的 AI 引擎");
});

test("models come from every page; hidden, blind and effortless ones are left out", async () => {
  const pages = [
    { data: [model("a", ["low"], { model: "real", displayName: "A" }), model("b", [])], nextCursor: "x" },
    {
      data: [
        model("c", ["low"], { hidden: true }),
        model("d", ["low"], { inputModalities: ["text"] }),
        model("e", ["low"], { inputModalities: ["text", "image"] }),
      ],
      nextCursor: null,
    },
  ];
  // Each call takes the next page. `b` has no efforts, `c` is hidden and `d` takes text alone. `a`
  // says nothing of its inputs and stays.
  const { local } = await connection({ "model/list": () => pages.shift() ?? {} });
  const { models } = await local.refresh("ann");
  // The `model` field goes before the `id`, so `a` is known as `real`. Without a display name the
  // id serves, as for `e`.
  expect(models.map(({ id, name }) => [id, name])).toEqual([
    ["real", "A"],
    ["e", "e"],
  ]);
});

// The same cursor coming back would mean asking for pages without end. In each row the agent
// itself answers, so the connection stands and the trouble shows in `error`.
for (const [name, answers, saved, error] of [
  [
    "repeats its pages",
    { "model/list": () => ({ data: [], nextCursor: "x" }) },
    {},
    "模型列表分页异常，请重连",
  ],
  [
    "has no model for pictures",
    { "model/list": () => ({}) },
    {},
    "当前服务未返回可用的图像输入模型，请检查服务配置后重连",
  ],
  ["meets broken preferences", {}, "{", "文件内容不完整或已损坏"],
] as const)
  test(`a connection that ${name} stands without models`, async () => {
    const { local } = await connection(answers, saved);
    expect(await local.refresh("ann")).toMatchObject({
      connected: true,
      models: [],
      model: null,
      error: expect.stringContaining(`模型列表未加载：${error}`),
    });
  });

test("a passing failure is tried again, a lasting one is told with its code", async () => {
  // Counted down at each try: 2 and 1 throw, 0 passes, so the third connection holds.
  let failures = 2;
  const { local, states, waits, bridges } = await connection({
    account: () => {
      if (failures-- > 0) throw new Error("连接超时");
      return {};
    },
  });
  expect(await local.refresh("ann", true)).toMatchObject({ connected: true });
  expect(waits).toEqual([1000, 3000]);
  // One state at the start, one after each failure with its number, and one when it is done.
  expect(states.map(({ reconnecting, retryAttempt, error }) => [reconnecting, retryAttempt, error])).toEqual([
    [true, undefined, ""],
    [true, 1, "连接超时"],
    [true, 2, "连接超时"],
    [false, undefined, ""],
  ]);
  // Each try has a bridge of its own, and a failed one is closed before the end.
  expect(bridges.map(({ closed }) => closed)).toEqual([1, 1, 0]);
  const lasting = await connection({
    account: () => {
      throw Object.assign(new Error("请先登录，然后重新连接"), { code: "SIGN_IN" });
    },
  });
  expect(await lasting.local.refresh("ann")).toMatchObject({ connected: false, errorCode: "SIGN_IN" });
  // An error that needs the user to act isn't tried again, so no pause was asked for.
  expect(lasting.waits).toEqual([]);
});

test("the end of a session ends all that was under way, and nothing of it shows later", async () => {
  const { local, states, bridges } = await connection({
    "model/list": () => {
      // Ends the session in the middle of loading the models. The condition spares the second
      // bridge, which serves `bob` below.
      if (bridges.length === 1) local.close();
      return { data: [model("a", ["low"])] };
    },
  });
  // Not awaited, so that the choice is made while the refresh is still under way and both meet the
  // end.
  const refresh = local.refresh("ann");
  const choice = local.select("ann", { model: "a", effort: "low" });
  await expect(choice).rejects.toThrow("客户端连接会话已结束");
  expect((await refresh).connected).toBe(false);
  expect(states.length).toBe(1); // what `close` said
  expect(local.owner).toBeNull();
  // The end of a session isn't the end of the object: the next account connects with it as usual.
  expect(await local.refresh("bob")).toMatchObject({ connected: true });
});

test("an agent that ends by itself is connected again, but not twice within a minute", async () => {
  const { local, bridges, states, events } = await connection();
  await local.refresh("ann");
  const heard: unknown[] = [];
  // Notes the state at the moment of the event, in place of the event. The state must be up to
  // date before hosts hear of the end, or they would act on the old one.
  events.push = () => heard.push(local.state.reconnecting); // hosts begin their next jobs at this moment
  bridges[0]?.close();
  expect(local.state).toMatchObject({ connected: false, models: [], error: "closed", reconnecting: true });
  await expect.poll(() => local.state).toMatchObject({ connected: true, error: "", reconnecting: false });
  // The second end comes within the minute, so the state stays disconnected until someone
  // refreshes.
  bridges[0]?.close();
  expect(local.state).toMatchObject({ connected: false, models: [], error: "closed", reconnecting: false });
  expect(heard).toEqual([true, false]);
  await local.refresh("ann");
  expect(bridges.length).toBe(1); // the same one connects again
  // `true` asks for a new connection even though one stands, which makes a second bridge.
  await local.refresh("ann", true);
  expect(bridges.length).toBe(2);
  const told = states.length;
  // The first bridge has been replaced, so a late word from it must not touch the state of the new
  // one.
  bridges[0]?.event({ method: "bridge/disconnected", params: {} });
  expect(states.length).toBe(told);
});

test("hosts hear that a connection ends under their turns, whoever ends it, but for the end of the session", async () => {
  let signedIn = true;
  const { local, events } = await connection({
    account: () => {
      if (!signedIn) throw new Error("请先登录");
      return {};
    },
  });
  const lost = (name: string) => ({
    method: "bridge/disconnected",
    params: { message: `${name} 连接已断开，请重连` },
  });
  await local.refresh("ann");
  // A plain refresh of a standing connection leaves it alone, so no turn is cut off and no event
  // is sent.
  await local.refresh("ann");
  expect(events).toEqual([]);
  await local.refresh("ann", true, "antigravity");
  // Taking the events out leaves the list empty, so the next check sees just what came after.
  expect(events.splice(0)).toEqual([lost("ChatGPT")]);
  signedIn = false;
  // This refresh finds the sign-in gone and ends the connection. The next has none left to end, so
  // there is one event for the two calls.
  await local.refresh("ann"); // another workshop only looks whether the agent is there
  await local.refresh("ann");
  expect(events.splice(0)).toEqual([lost("Antigravity")]);
  signedIn = true;
  await local.refresh("ann");
  // A connection stands at this moment, so the empty list shows that closing the session is what
  // keeps it silent.
  local.close();
  expect(events).toEqual([]);
});
