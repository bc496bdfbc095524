import { runProcess, type RunOptions } from "../common/run-process.ts";

export interface ChildStep {
  readonly command: string;
  readonly args: readonly string[];
  readonly env: NodeJS.ProcessEnv;
  readonly timeoutMs: number;
  readonly signal: AbortSignal;
  readonly onOutput: (text: string) => void;
  /** What is said of each way to fail. */
  readonly failures: {
    readonly start: (reason: string) => string;
    readonly timeout: string;
    readonly exit: (code: number | string | null) => string;
  };
  readonly run?: typeof runProcess | undefined;
}

/** Runs one step of an installation. A cancelled one fails with the signal's reason. */
export async function runChild({
  command,
  args,
  failures,
  run = runProcess,
  ...rest
}: ChildStep): Promise<void> {
  rest.signal.throwIfAborted();
  const options: RunOptions = rest;
  const result = await run(command, args, options);
  rest.signal.throwIfAborted();
  if (result.ended === "not started") throw new Error(failures.start(result.error.message));
  if (result.ended === "timeout") throw new Error(failures.timeout);
  if (result.ended === "exited" && result.code === 0) return;
  throw new Error(failures.exit(result.ended === "exited" ? (result.code ?? result.signal) : result.ended));
}
