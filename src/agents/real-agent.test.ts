import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { json } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { deferred } from "../common/deferred.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { AgentTurns, Codex, LocalCodex, readyAgent, startedId, turnParams } from "./agents.ts";
import type { AgentEvent } from "./contract.ts";

const program = path.resolve(
  import.meta.dirname,
  "../../out/tools/codex/node_modules/@openai/codex/bin/codex.js",
);

/** A model service of our own: lets the agent run `command`, then say "done". */
async function modelService(command: string): Promise<string> {
  const server = createServer((request, response) => {
    answer(request).then(
      (items) => {
        const id = "r";
        const events = [
          { type: "response.created", response: { id } },
          ...items.map((item) => ({ type: "response.output_item.done", item })),
          {
            type: "response.completed",
            response: { id, usage: { input_tokens: 1, output_tokens: 1, total_tokens: 2 } },
          },
        ];
        response.setHeader("Content-Type", "text/event-stream");
        response.end(
          events.map((event) => `event: ${event.type}\ndata: ${JSON.stringify(event)}\n\n`).join(""),
        );
      },
      () => response.writeHead(404).end(),
    );
  });
  async function answer(request: IncomingMessage): Promise<object[]> {
    const { input } = (await json(request)) as { input: { type: string }[] };
    if (!input.some((item) => item.type === "function_call_output"))
      return [
        {
          type: "function_call",
          call_id: "c",
          name: "exec_command",
          arguments: JSON.stringify({ cmd: command }),
        },
      ];
    const content = [{ type: "output_text", text: "done" }];
    return [{ type: "message", role: "assistant", id: "m", content }];
  }
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
}

/** The real program with a model that has it run `command` in the folder of its job. */
async function openProgram(command: string, onEvent: (event: AgentEvent) => void) {
  const folder = await temporaryFolder();
  const home = path.join(folder, "home");
  vi.stubEnv("HOME", home); // the program runs commands in a login shell, which reads the user's own start-up files
  onTestFinished(() => {
    vi.unstubAllEnvs();
  });
  const cwd = path.join(folder, "job");
  await Promise.all([mkdir(home), mkdir(cwd)]);
  const address = await modelService(command);
  await writeFile(
    path.join(home, "config.toml"),
    `model = "gpt-5"
model_provider = "own"
[model_providers.own]
name = "own"
base_url = "${address}"
wire_api = "responses"
requires_openai_auth = false
`,
  );
  const local = new LocalCodex(
    path.join(folder, "codex-connection"),
    (directory, event) => new Codex(directory, event, { executable: program, home }),
    { onEvent },
  );
  onTestFinished(() => local.close());
  return { local, cwd, state: await local.refresh("ann") };
}

test.skipIf(!existsSync(program))(
  "the real program does a turn with commands and files over this bridge",
  async () => {
    const events: AgentEvent[] = [];
    const { local, cwd, state } = await openProgram("echo 你好 > hello.txt", (event) => events.push(event));
    expect(state).toMatchObject({
      connected: true,
      error: "",
      account: { type: "provider", name: "本机配置服务" },
    });
    assert.ok(state.model && state.effort && local.bridge);

    const started = await local.bridge.rpc("thread/start", {
      cwd,
      model: state.model,
      sandbox: "danger-full-access",
      approvalPolicy: "never",
      ephemeral: true,
    });
    const threadId = startedId(started, "thread");
    const turn = await local.bridge.rpc("turn/start", {
      threadId,
      cwd,
      model: state.model,
      effort: state.effort,
      approvalPolicy: "never",
      sandboxPolicy: { type: "dangerFullAccess" },
      input: [{ type: "text", text: "write hello.txt" }],
    });
    await vi.waitFor(() => assert.ok(events.some((event) => event.method === "turn/completed")), 20_000);
    assert.equal(await readFile(path.join(cwd, "hello.txt"), "utf8"), "你好\n");
    const told = events.map((event) => ({ method: event.method, ...turnParams(event) }));
    expect(told).toContainEqual(
      expect.objectContaining({ method: "item/completed", item: expect.objectContaining({ text: "done" }) }),
    );
    expect(told.find((event) => event.method === "turn/completed")).toMatchObject({
      threadId,
      turn: { id: startedId(turn, "turn"), status: "completed" },
    });
    await local.bridge.rpc("thread/unsubscribe", { threadId });
  },
);

test.skipIf(!existsSync(program))("nothing of a stopped turn goes on writing", async () => {
  const turns = new AgentTurns();
  const command = `node -e "setInterval(() => require('fs').writeFileSync('alive', ''), 20)"`;
  const { local, cwd } = await openProgram(command, (event) => turns.event(event));
  const stop = new AbortController();
  const left = deferred();
  const turn = turns.run({
    agent: readyAgent(local) ?? expect.fail("the agent is there"),
    folder: cwd,
    sandbox: "workspace-write",
    input: [{ type: "text", text: "write on and on" }],
    signal: stop.signal,
    onLeave: (leaving) => void leaving.then(left.resolve),
  });
  const alive = path.join(cwd, "alive");
  await vi.waitFor(() => assert.ok(existsSync(alive)), 20_000);
  stop.abort(new Error("stopped"));
  await expect(turn).rejects.toThrow("stopped");
  await left.promise;
  await vi.waitFor(async () => {
    await rm(alive, { force: true });
    await wait(300);
    assert.ok(!existsSync(alive));
  }, 5000);
});
