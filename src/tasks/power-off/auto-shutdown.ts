import { background } from "../../common/background.ts";
import type { AutoShutdownState } from "../contract.ts";

const DEFAULT_SETTLE_MS = 6000;
const DEFAULT_COUNTDOWN_SECONDS = 60;
/** A tick of the countdown that is this late was not held up by work. */
const SLEPT_MS = 10_000;

export interface WorkObservation {
  readonly running: number;
  readonly queued: number;
  readonly busy: boolean;
}

export interface AutoShutdownOptions {
  /** How long everything must stay quiet before the countdown. */
  readonly settleMs?: number;
  readonly countdownSeconds?: number;
  readonly tickMs?: number;
  readonly now?: () => number;
  readonly checkWork: () => Promise<WorkObservation>;
  readonly onStateChange: (state: AutoShutdownState) => void;
  readonly onCountdownStart: (state: AutoShutdownState) => void;
  readonly onExecuteShutdown: () => Promise<void>;
}

type Phase = AutoShutdownState["phase"];

const MESSAGES: Record<Phase, (seconds: number) => string> = {
  off: () => "进行中与排队任务全部完成后自动关机",
  waiting_task: () => "待命中：启动任务并在全部完成后自动关机",
  armed: () => "已开启：进行中与排队任务全部完成后自动关机",
  settling: () => "任务已结束，正在确认后续队列…",
  countdown: (seconds) => `所有任务已完成，将在 ${seconds} 秒后自动关机`,
  shutting_down: () => "正在保存工坊状态并执行系统关机…",
};

const hasActiveOrQueuedWork = (work: WorkObservation): boolean =>
  work.running > 0 || work.queued > 0 || work.busy;

/** Powers the computer off once all work has ended, a quiet time has passed and a countdown has run in view of the
 * user. It rides on the observations it is given and holds for one run of the client. */
export class AutoShutdownController {
  readonly #options: AutoShutdownOptions;
  readonly #settleMs: number;
  readonly #countdownSeconds: number;
  readonly #tickMs: number;
  readonly #now: () => number;
  #enabled = false;
  #phase: Phase = "off";
  #sawWork = false;
  /** When the work was first seen gone. */
  #idleSince: number | undefined;
  #remaining = 0;
  #settleTimer: NodeJS.Timeout | undefined;
  #ticker: NodeJS.Timeout | undefined;
  #verifying = false;
  /** Raised by every switch, so that whatever waited before it does nothing. */
  #epoch = 0;

  constructor(options: AutoShutdownOptions) {
    this.#options = options;
    this.#settleMs = atLeast(0, options.settleMs ?? DEFAULT_SETTLE_MS, "settleMs");
    this.#countdownSeconds = atLeast(
      1,
      Math.round(options.countdownSeconds ?? DEFAULT_COUNTDOWN_SECONDS),
      "countdownSeconds",
    );
    this.#tickMs = atLeast(50, options.tickMs ?? 1000, "tickMs");
    this.#now = options.now ?? Date.now;
  }

  get state(): AutoShutdownState {
    return {
      enabled: this.#enabled,
      phase: this.#phase,
      sawWork: this.#sawWork,
      remainingSeconds: this.#remaining,
      totalSeconds: this.#countdownSeconds,
      message: MESSAGES[this.#phase](this.#remaining),
    };
  }

  /** Switches the power-off; `work` spares asking for it. */
  async setEnabled(enabled: boolean, work?: WorkObservation): Promise<AutoShutdownState> {
    this.#restart();
    if (!enabled) {
      this.#enabled = false;
      this.#sawWork = false;
      return this.#enter("off");
    }
    const epoch = this.#epoch;
    const present = hasActiveOrQueuedWork(
      work ?? (await this.#options.checkWork().catch(() => ({ running: 0, queued: 0, busy: false }))),
    );
    if (epoch !== this.#epoch) return this.state;
    this.#enabled = true;
    this.#sawWork = present;
    return this.#enter(present ? "armed" : "waiting_task");
  }

  cancel(): Promise<AutoShutdownState> {
    return this.setEnabled(false);
  }

  observe(work: WorkObservation): AutoShutdownState {
    if (!this.#enabled || this.#phase === "shutting_down") return this.state;
    if (hasActiveOrQueuedWork(work)) {
      const changed = this.#phase !== "armed" || !this.#sawWork;
      this.#sawWork = true;
      this.#stopTimers();
      return changed ? this.#enter("armed") : this.state;
    }
    if (!this.#sawWork) return this.#phase === "waiting_task" ? this.state : this.#enter("waiting_task");
    if (this.#phase === "countdown") return this.state;
    if (this.#idleSince === undefined) {
      this.#idleSince = this.#now();
      this.#enter("settling");
    }
    const quiet = this.#now() - this.#idleSince;
    if (quiet >= this.#settleMs) this.#verify();
    else if (!this.#settleTimer)
      this.#settleTimer = setTimeout(
        () => {
          this.#settleTimer = undefined;
          this.#verify();
        },
        Math.max(20, this.#settleMs - quiet + 20),
      ).unref();
    return this.state;
  }

  async triggerShutdownNow(): Promise<AutoShutdownState> {
    if (this.#phase === "shutting_down") return this.state;
    this.#restart();
    this.#enabled = false;
    this.#enter("shutting_down");
    await this.#options.onExecuteShutdown();
    return this.state;
  }

  /** Ends everything without telling anybody. */
  destroy(): void {
    this.#restart();
    this.#enabled = false;
    this.#phase = "off";
    this.#remaining = 0;
  }

  #verify(): void {
    background("Checking for work before the power-off", this.#verifyAndStartCountdown());
  }

  async #verifyAndStartCountdown(): Promise<void> {
    if (!this.#enabled || this.#phase !== "settling" || this.#verifying) return;
    const epoch = this.#epoch;
    this.#verifying = true;
    try {
      const work = await this.#options.checkWork();
      if (epoch !== this.#epoch) return;
      if (hasActiveOrQueuedWork(work)) {
        this.#idleSince = undefined;
        this.#enter("armed");
      } else if (this.#idleSince !== undefined && this.#now() - this.#idleSince >= this.#settleMs) {
        this.#startCountdown();
      }
    } catch {
      // The next observation tries again.
    } finally {
      if (epoch === this.#epoch) this.#verifying = false;
    }
  }

  #startCountdown(): void {
    this.#stopTimers();
    let ticked = this.#now();
    const deadline = ticked + this.#countdownSeconds * 1000;
    this.#enter("countdown", this.#countdownSeconds);
    this.#ticker = setInterval(() => {
      const now = this.#now();
      // The computer slept, and whoever woke it has seen no countdown; or its clock was set anew.
      if (Math.abs(now - ticked) > this.#tickMs + SLEPT_MS) return this.#startCountdown();
      ticked = now;
      const left = Math.max(0, Math.ceil((deadline - now) / 1000));
      if (left === 0) background("Powering off", this.triggerShutdownNow());
      else if (left !== this.#remaining) this.#enter("countdown", left);
    }, this.#tickMs).unref();
    tell(this.#options.onCountdownStart, this.state);
  }

  /** Every change that others see goes through here. */
  #enter(phase: Phase, remaining = 0): AutoShutdownState {
    this.#phase = phase;
    this.#remaining = remaining;
    const { state } = this;
    tell(this.#options.onStateChange, state);
    return state;
  }

  #restart(): void {
    this.#epoch++;
    this.#verifying = false;
    this.#stopTimers();
  }

  #stopTimers(): void {
    clearTimeout(this.#settleTimer);
    clearInterval(this.#ticker);
    this.#settleTimer = undefined;
    this.#ticker = undefined;
    this.#idleSince = undefined;
  }
}

function atLeast(least: number, value: number, name: string): number {
  if (!(Number.isFinite(value) && value >= least)) throw new RangeError(`${name} must be at least ${least}`);
  return value;
}

function tell(callback: (state: AutoShutdownState) => void, state: AutoShutdownState): void {
  try {
    callback(state);
  } catch (error) {
    console.error("Telling of the power-off:", error);
  }
}
