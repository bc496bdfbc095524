import { setTimeout as wait } from "node:timers/promises";
import { AgentTurns, readyAgent } from "../../agents/agents.ts";
import type { AgentConnection, AgentEvent, TurnEnd, TurnParams } from "../../agents/contract.ts";
import { background } from "../../common/background.ts";
import { type Deferred, deferred } from "../../common/deferred.ts";
import { fieldsOf, textOf } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import type { UiJob } from "../contract.ts";
import { attachedPictures, labelOfFile } from "./attached-pictures.ts";
import type { TurnWish, UiAccount, UiAiStatus, UiTurnResult } from "./contract.ts";
import { refuseStopped, STOPPED } from "./stopped.ts";

const MINUTE = 60_000;
const CANCELLED = "制作任务已取消";
const LIVE_OUTPUT = 1500;
/** How long a cancel waits for the agent to let go. */
const LEAVE_PATIENCE = 5000;

export interface UiTurnsOptions {
  readonly localCodex: AgentConnection | undefined;
  /** What the agent is told ahead of every prompt. */
  readonly rules: (account: UiAccount) => Promise<unknown>;
}

interface JobTurn {
  readonly stop: AbortController;
  readonly left: Deferred<void>;
}

/** The work that the user's agent does for the workshop. */
export class Turns {
  readonly #options: UiTurnsOptions;
  readonly #turns = new AgentTurns();
  readonly #ofJobs = new Map<UiJob, JobTurn>();

  constructor(options: UiTurnsOptions) {
    this.#options = options;
  }

  aiStatus(): UiAiStatus {
    const { state, bridge } = this.#options.localCodex ?? {};
    if (!state)
      return {
        available: false,
        connected: false,
        providerName: "未接入主客户端",
        model: null,
        hint: "在「Tovik工坊开发版」底部连接 ChatGPT 或 Antigravity 后即可启用本机 AI 生成界面视觉稿与单图标重绘；也可直接编辑或上传本地素材。",
      };
    return {
      available: true,
      connected: Boolean(bridge && state.connected && state.model),
      provider: state.provider || "codex",
      providerName: state.providerName || "本机 AI",
      model: state.model || null,
      effort: state.effort || null,
      error: state.error || "",
    };
  }

  async runAiTurn(wish: TurnWish): Promise<UiTurnResult> {
    const { run, account, cwd, prompt, imagePaths = [], imageLabels = imagePaths.map(labelOfFile) } = wish;
    const agent = readyAgent(this.#options.localCodex);
    if (!agent) throw new Error("请先在Tovik工坊底部状态栏连接 ChatGPT 或 Antigravity 并选择模型");
    const goOn = () => {
      run?.goOn();
      if (run && account.signal.aborted) throw new Error(CANCELLED);
      refuseStopped(account);
    };
    goOn();
    const { conceptDirective, conceptSystemRule } = fieldsOf(
      await this.#options.rules(account).catch(() => undefined),
    );
    goOn();
    const header = textOf(conceptDirective) || textOf(conceptSystemRule);
    const areThere = await Promise.all(imagePaths.map(fileExists));
    goOn();
    const pictures = imagePaths.filter((_, at) => areThere[at]);
    const told =
      prompt +
      attachedPictures(
        prompt,
        imageLabels.filter((_, at) => areThere[at]),
      );
    const limitMs = Math.max(5000, wish.timeoutMs && wish.timeoutMs > 0 ? wish.timeoutMs : 15 * MINUTE);
    const job = run?.job;
    const turn: JobTurn = { stop: new AbortController(), left: deferred() };
    if (job) this.#ofJobs.set(job, turn);
    const progress = new TurnProgress(job);
    try {
      const end = await this.#turns.run({
        agent,
        folder: cwd,
        sandbox: "workspace-write",
        input: [
          { type: "text", text: header ? `${header}\n\n${told}` : told },
          ...pictures.map((path) => ({ type: "localImage", path }) as const),
        ],
        signal: turn.stop.signal,
        limitMs,
        onEvent: (event, params) => progress.note(event, params),
        onLeave: (left) => background("letting a job go", left.finally(turn.left.resolve)),
      });
      return resultOf(end, progress.lastError, limitMs);
    } finally {
      if (job && this.#ofJobs.get(job) === turn) this.#ofJobs.delete(job);
    }
  }

  /** Ends the turn of a job and gives the agent some time to let go of its folder. */
  async cancel(job: UiJob): Promise<void> {
    const turn = this.#ofJobs.get(job);
    if (!turn) return;
    turn.stop.abort(new Error(CANCELLED));
    await Promise.race([turn.left.promise, wait(LEAVE_PATIENCE, undefined, { ref: false })]);
  }

  event(event: AgentEvent): boolean {
    return this.#turns.event(event);
  }

  /** The host stops. Nobody waits for the agent. */
  stop(): void {
    this.#turns.stop(new Error(STOPPED));
  }
}

function resultOf(end: TurnEnd, lastError: string, limitMs: number): UiTurnResult {
  const { status, text: finalText, error, imageResults, savedImagePaths } = end;
  if (status === "late" && imageResults.length + savedImagePaths.length === 0) {
    const minutes = Math.max(1, Math.round(limitMs / MINUTE));
    throw Object.assign(new Error(`AI 制作超时（超过 ${minutes} 分钟），已自动中止本次请求，请重试`), {
      code: "AI_TIMEOUT",
    });
  }
  if (status === "failed") throw new Error(error || lastError || "本机 AI 制作任务失败");
  if (status === "interrupted") throw new Error("制作任务已被中断");
  return { finalText, imageResults, savedImagePaths };
}

/** Shows on a job what its agent does. */
class TurnProgress {
  readonly #job: UiJob | undefined;
  /** The end of all that the agent has said: a turn may come in a hundred thousand pieces. */
  #said = "";
  lastError = "";

  constructor(job: UiJob | undefined) {
    this.#job = job;
    if (job) job.liveOutput = "";
  }

  note({ method }: AgentEvent, { delta, item, error, message, willRetry }: TurnParams): void {
    if (method === "item/agentMessage/delta" && delta) {
      this.#say(delta);
      this.#show(this.#said.slice(-300).replaceAll(/\s+/g, " ").slice(-140).trim());
    } else if (method === "item/started" && drawsPicture(item)) this.#show("正在调用内置生图工具绘制画面…");
    else if (method === "item/completed" && isPicture(item?.type) && item?.status === "completed")
      this.#show("内置生图已完成，正在写入工作区文件…");
    else if (method === "error") {
      const text = error?.message || message;
      if (!text) return;
      this.lastError = text;
      const prefix = willRetry ? "模型服务响应异常，正在自动重试：" : "模型服务返回异常：";
      this.#say(`\n[${prefix}${text}]\n`);
      this.#show(prefix + text.slice(0, 120));
    }
  }

  #say(text: string): void {
    this.#said = (this.#said + text).slice(-LIVE_OUTPUT);
    if (this.#job) this.#job.liveOutput = this.#said.trim();
  }

  #show(stage: string): void {
    if (this.#job && stage) this.#job.stage = stage;
  }
}

const isPicture = (type: string | undefined): boolean =>
  type === "imageGeneration" || type === "imageGenerationCall";

const drawsPicture = (item: TurnParams["item"]): boolean =>
  isPicture(item?.type) ||
  (item?.type === "mcpToolCall" && /imagegen|image_gen|generate_image/i.test(item.tool ?? ""));
