/*
 * Runs the real agent program, where it is installed, against a temporary home set up so that it
 * answers a request by running a given command. One test speaks to the bridge directly and follows
 * a turn from start to end through the events it sends. The other goes through AgentTurns and
 * checks that aborting a turn also ends the process it started.
 */
import { existsSync } from "node:fs";
import { mkdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { eventually } from "../common/testing/eventually.ts";
import { hasSandboxedAgent, realAgent, realAgentHome } from "../common/testing/real-agent.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { AgentTurns, Codex, LocalCodex, readyAgent, startedId, turnParams } from "./agents.ts";
import type { AgentEvent } from "./contract.ts";

/** The real program, which runs `command` when it is asked for anything. */
async function openProgram(command: string, onEvent: (event: AgentEvent) => void) {
  const home = await realAgentHome(() => command);
  const folder = await temporaryFolder();
  const local = new LocalCodex(
    path.join(folder, "codex-connection"),
    (directory, event) => new Codex(directory, event, { executable: realAgent, home }),
    { onEvent },
  );
  // Registered before the connection is opened, so the program is closed even if refresh fails.
  onTestFinished(() => local.close());
  const cwd = path.join(folder, "job");
  await mkdir(cwd);
  return { local, cwd, state: await local.refresh("ann") };
}

test.skipIf(!existsSync(realAgent))(
  "the real program does a turn with commands and files over this bridge",
  async () => {
    const events: AgentEvent[] = [];
    const { local, cwd, state } = await openProgram("echo 你好 > hello.txt", (event) => events.push(event));
    expect(state).toMatchObject({
      connected: true,
      error: "",
      account: { type: "provider", name: "本机配置服务" },
    });
    // The bridge may be absent; failing here gives a clear message and narrows the type for the
    // calls below.
    const bridge = local.bridge ?? expect.fail("the agent is there");

    const started = await bridge.rpc("thread/start", {
      cwd,
      model: state.model,
      sandbox: "danger-full-access",
      approvalPolicy: "never",
      ephemeral: true,
    });
    const threadId = startedId(started, "thread");
    // The answer supplies the turn's id, but the end of the turn comes as an event, so the file is
    // read after waiting for that.
    const turn = await bridge.rpc("turn/start", {
      threadId,
      cwd,
      model: state.model,
      effort: state.effort,
      approvalPolicy: "never",
      sandboxPolicy: { type: "dangerFullAccess" },
      input: [{ type: "text", text: "write hello.txt" }],
    });
    await eventually(() => expect(events.some((event) => event.method === "turn/completed")).toBe(true));
    // The Chinese text shows that the command and its output keep their encoding on the way.
    expect(await readFile(path.join(cwd, "hello.txt"), "utf8")).toBe("你好\n");
    const told = events.map((event) => ({ method: event.method, ...turnParams(event) }));
    expect(told).toContainEqual(
      expect.objectContaining({ method: "item/completed", item: expect.objectContaining({ text: "done" }) }),
    );
    expect(told.find((event) => event.method === "turn/completed")).toMatchObject({
      threadId,
      turn: { id: startedId(turn, "turn"), status: "completed" },
    });
    await bridge.rpc("thread/unsubscribe", { threadId });
  },
);

test.skipIf(!hasSandboxedAgent)("nothing of a stopped turn goes on writing", async () => {
  // Made before the program is opened, because the event callback passes everything on to it.
  const turns = new AgentTurns();
  const command = `node -e "setInterval(() => require('fs').writeFileSync('alive', ''), 20)"`;
  const { local, cwd } = await openProgram(command, (event) => turns.event(event));
  const stop = new AbortController();
  let leaving: Promise<void> | undefined;
  const turn = turns.run({
    agent: readyAgent(local) ?? expect.fail("the agent is there"),
    folder: cwd,
    sandbox: "workspace-write",
    input: [{ type: "text", text: "write on and on" }],
    signal: stop.signal,
    onLeave(left) {
      leaving = left;
    },
  });
  const alive = path.join(cwd, "alive");
  // The abort has to hit a command that is already writing; otherwise the test could pass without
  // anything to stop.
  await eventually(() => expect(existsSync(alive)).toBe(true));
  stop.abort(new Error("stopped"));
  await expect(turn).rejects.toThrow("stopped");
  await leaving;
  // A living writer would bring the file back within about 20 ms, so 300 ms leaves room for some
  // fifteen writes. A last late write merely causes another round, while a process that keeps
  // writing fails each round until eventually gives up.
  await eventually(async () => {
    await rm(alive, { force: true });
    await wait(300);
    expect(existsSync(alive)).toBe(false);
  });
});
