// The real agent program, with a model of our own in place of the one that it needs an account for.
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { json } from "node:stream/consumers";
import { onTestFinished, vi } from "vitest";
import { hasSandbox } from "../../../scripts/real-agent.mjs";
import { temporaryFolder } from "./temporary-folder.ts";

/** Where the tests' start has put it, if it could be had. */
export const realAgent: string = path.resolve(
  import.meta.dirname,
  "../../../out/tools/codex/node_modules/@openai/codex/bin/codex.js",
);

/** Whether it is there and can run commands in its own sandbox. */
export const hasSandboxedAgent: boolean = existsSync(realAgent) && hasSandbox();

/** What it is to run in the folder of its job, for what it was asked. */
type Command = (prompt: string) => string | Promise<string>;

/** A home for the program. Its model has it run one command in each turn, and then says "done". */
export async function realAgentHome(command: Command): Promise<string> {
  const home = path.join(await temporaryFolder(), "home");
  await mkdir(home);
  vi.stubEnv("HOME", home); // the program runs commands in a login shell, which reads the user's own start-up files
  onTestFinished(() => {
    vi.unstubAllEnvs();
  });
  await writeFile(
    path.join(home, "config.toml"),
    `model = "gpt-5"
model_provider = "own"
[model_providers.own]
name = "own"
base_url = "${await modelService(command)}"
wire_api = "responses"
requires_openai_auth = false
`,
  );
  return home;
}

interface Item {
  readonly type: string;
  readonly output?: unknown;
  readonly role?: string;
  readonly content?: readonly { readonly text?: string }[];
}

async function modelService(command: Command): Promise<string> {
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
    const { input } = (await json(request)) as { input: Item[] };
    const call = (name: string, wish: object) => {
      const arguments_ = JSON.stringify({ ...wish, yield_time_ms: 30_000 });
      return [{ type: "function_call", call_id: `c${input.length}`, name, arguments: arguments_ }];
    };
    const ran = input.findLast((item) => item.type === "function_call_output");
    if (!ran) {
      const asked = input.findLast((item) => item.role === "user")?.content ?? [];
      return call("exec_command", { cmd: await command(asked.map(({ text = "" }) => text).join("\n")) });
    }
    const running = /running with session ID (\d+)/.exec(JSON.stringify(ran.output));
    if (running) return call("write_stdin", { session_id: Number(running[1]), chars: "" }); // waits on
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
