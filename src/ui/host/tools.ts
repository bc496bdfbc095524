import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { errorMessage } from "../../common/error-message.ts";
import { exactText, fieldsOf, isFields, listOf } from "../../common/fields.ts";
import { runProcess } from "../../common/run-process.ts";
import type { ToolAnswer, UiAccount, UiTools } from "./contract.ts";
import { refuseStopped } from "./stopped.ts";

const MIB = 1024 * 1024;

export interface UiToolsOptions {
  /** The interpreter, asked at every run: the user may have installed a better one meanwhile. */
  readonly python: () => string;
  /** Answers the path of a script of the core bundle, written where it can run. */
  readonly stage: (script: string, account: UiAccount) => Promise<string>;
}

/** The tool itself says why it can't do something, such as a package that is missing. */
class ToolRefusal extends Error {}

/** Runs the workshop's Python tools, each time as a process of its own that answers one JSON value. */
export class Tools implements UiTools {
  readonly #options: UiToolsOptions;

  constructor(options: UiToolsOptions) {
    this.#options = options;
  }

  runPythonTool(account: UiAccount, args: readonly string[]): Promise<unknown> {
    return this.#run(account, "ui-image-tools.py", args, 120_000);
  }

  async tryPythonTool(account: UiAccount, args: readonly string[]): Promise<unknown> {
    try {
      return await this.runPythonTool(account, args);
    } catch (error) {
      if (account.signal.aborted) throw error;
      console.error(`${args[0]}:`, error);
      return undefined;
    }
  }

  async runPythonTools(
    account: UiAccount,
    calls: readonly (readonly string[])[],
  ): Promise<readonly ToolAnswer[]> {
    const answers: ToolAnswer[] = [];
    const folder = await mkdtemp(path.join(tmpdir(), "tovik-ui-calls-"));
    try {
      const list = path.join(folder, "calls.json");
      while (answers.length < calls.length) {
        const rest = calls.slice(answers.length);
        await writeFile(list, JSON.stringify(rest));
        answers.push(...(await this.#inOneGo(account, list, rest)));
      }
      return answers;
    } finally {
      await rm(folder, { recursive: true, force: true }).catch(() => undefined); // a virus scanner may hold it
    }
  }

  /** Answers the first of some calls: the tool begins no new one after a while. */
  async #inOneGo(
    account: UiAccount,
    list: string,
    calls: readonly (readonly string[])[],
  ): Promise<readonly ToolAnswer[]> {
    try {
      const { results } = fieldsOf(await this.runPythonTool(account, ["batch", list]));
      if (listOf(results).length > 0) return listOf(results).map(answerIn);
    } catch (error) {
      if (account.signal.aborted) throw error;
      console.error("batch:", error);
      if (error instanceof ToolRefusal) return calls.map(() => ({ error: error.message }));
    }
    // It broke down: only the call that is to blame has no result.
    const answers: ToolAnswer[] = [];
    for (const call of calls) answers.push(await this.#alone(account, call));
    return answers;
  }

  async #alone(account: UiAccount, call: readonly string[]): Promise<ToolAnswer> {
    try {
      return { answer: await this.runPythonTool(account, call) };
    } catch (error) {
      if (account.signal.aborted) throw error;
      return { error: errorMessage(error) };
    }
  }

  runPerfectPixelEngine(
    account: UiAccount,
    args: readonly string[],
    { timeout = 240_000 } = {},
  ): Promise<unknown> {
    return this.#run(account, "perfect-pixel-engine.py", args, timeout);
  }

  async #run(
    account: UiAccount,
    script: string,
    args: readonly string[],
    timeoutMs: number,
  ): Promise<unknown> {
    refuseStopped(account); // the scripts are those of the account that is served
    try {
      const staged = await this.#options.stage(script, account);
      const run = await runProcess(this.#options.python(), ["-X", "utf8", staged, ...args], {
        timeoutMs,
        atMost: 16 * MIB,
      });
      if (run.ended === "not started") throw new Error(`无法启动图片处理工具：${run.error.message}`);
      if (run.ended !== "exited") throw new Error("图片处理超时，请重试");
      if (run.code !== 0) {
        const complaint = complaintIn(run.stderr);
        if (complaint) throw new ToolRefusal(complaint);
        throw new Error(run.stderr.trim() || `图片处理工具退出 (${run.code})`);
      }
      return JSON.parse(run.stdout.trim());
    } catch (error) {
      refuseStopped(account); // a stop takes the scripts away: that is no picture that can't be processed
      throw error;
    }
  }
}

const answerIn = (result: unknown): ToolAnswer => {
  const { answer, error } = fieldsOf(result);
  return error === undefined ? { answer } : { error: exactText(error) ?? "图片处理失败" };
};

function complaintIn(text: string): string | undefined {
  try {
    const said: unknown = JSON.parse(text);
    return isFields(said) ? exactText(said.error) : undefined;
  } catch {
    return undefined;
  }
}
