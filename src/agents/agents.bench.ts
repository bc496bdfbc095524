import { spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { environmentPackage } from "../../services/release/environment-package.ts";
import { type Bench, collectGarbage, medians } from "../common/testing/bench.ts";
import { Codex } from "./codex.ts";
import { installPackage } from "./install-package.ts";

/** An agent that answers "long" with a line of 20 MB, and "many" after 50,000 short pieces of text. */
const AGENT = `
const write = (message) => process.stdout.write(JSON.stringify(message) + "\\n");
const answers = {
  "account/read": () => ({ requiresOpenaiAuth: false }),
  long: () => ({ image: "x".repeat(20_000_000) }),
  many: () => {
    let lines = "";
    for (let n = 0; n < 50_000; n++)
      lines += JSON.stringify({ method: "item/agentMessage/delta", params: { threadId: "t", turnId: "u", itemId: "i", delta: "word " + n } }) + "\\n";
    process.stdout.write(lines);
    return {};
  },
};
const answer = ({ id, method }) => id && write({ id, result: answers[method]?.() ?? {} });
let begun = "";
process.stdin.on("data", (piece) => {
  const lines = (begun + piece).split("\\n");
  begun = lines.pop();
  for (const line of lines) answer(JSON.parse(line));
});
`;

async function inFolder<T>(work: (folder: string) => Promise<T>): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-bench-"));
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** The floor: the same agent, whose output is read and parsed, and nothing more. */
function openPlain(executable: string) {
  const { stdin, stdout } = spawn(process.execPath, [executable], { stdio: ["pipe", "pipe", "inherit"] });
  return {
    async ask(method: string): Promise<void> {
      stdin.write(`${JSON.stringify({ id: 1, method })}\n`);
      const pieces: Buffer[] = [];
      for await (const piece of stdout.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
        pieces.push(piece);
        if (piece.at(-1) !== 10) continue; // in the middle of a line
        const lines = Buffer.concat(pieces.splice(0)).toString().trimEnd().split("\n");
        const messages = lines.map((line) => JSON.parse(line) as { id?: number });
        if (messages.at(-1)?.id) return;
      }
    },
    close: () => stdin.end(),
  };
}

const output: Bench = {
  name: "agent output: one line of 20 MB, and 50,000 short ones",
  unit: "ms",
  goals: {
    "long line": [1.5, "long line, only read and parsed"],
    "short lines": [1.5, "short lines, only read and parsed"],
  },
  run: () =>
    inFolder(async (folder) => {
      const executable = path.join(folder, "agent.mjs");
      await writeFile(executable, AGENT);
      let heard = 0;
      const codex = new Codex(folder, ({ method }) => (heard += Number(method.endsWith("delta"))), {
        executable,
      });
      const plain = openPlain(executable);
      await Promise.all([codex.account(), plain.ask("none")]);
      try {
        return await medians(5, {
          "long line": () => codex.rpc("long", {}),
          "long line, only read and parsed": () => plain.ask("long"),
          "short lines": () => codex.rpc("many", {}),
          "short lines, only read and parsed": () => plain.ask("many"),
        });
      } finally {
        codex.close();
        plain.close();
        if (heard !== 250_000) console.error(`Heard ${heard} pieces of text instead of 250,000`);
      }
    }),
};

const packages: Bench = {
  name: "installing a package of 200 MB: the longest time in which the client does nothing else",
  unit: "ms",
  goals: { "longest pause": 50 },
  run: () =>
    inFolder(async (folder) => {
      const content = path.join(folder, "content");
      const big = randomBytes(50 * 1024 * 1024);
      await mkdir(content);
      for (const name of ["a", "b", "c", "d"]) await writeFile(path.join(content, name), big);
      const { entry, bytes } = await environmentPackage("skills", "1", content);
      collectGarbage();
      const delay = monitorEventLoopDelay({ resolution: 5 });
      const pause = async (work: () => Promise<unknown>) => {
        delay.reset();
        delay.enable();
        await work();
        delay.disable();
        return Math.round(delay.max / 1e6);
      };
      return {
        "longest pause of an idle second": await pause(
          () => new Promise((resolve) => setTimeout(resolve, 1000)),
        ),
        "longest pause": await pause(() => installPackage(path.join(folder, "root"), entry, bytes)),
      };
    }),
};

export const benches = [output, packages];
