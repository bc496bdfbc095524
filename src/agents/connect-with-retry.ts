import { setTimeout as pause } from "node:timers/promises";
import { errorMessage } from "../common/error-message.ts";

export interface RetryOptions {
  readonly wait?: (milliseconds: number) => Promise<unknown>;
  readonly onRetry?: (retry: { readonly attempt: number; readonly error: string }) => void;
  readonly delays?: readonly number[];
}

const LASTING = /登录|登陆|unauthorized|authentication|ENOENT/i;
const PASSING =
  /断开|超时|退出|连接|EPIPE|ECONN|ETIMEDOUT|fetch failed|stream disconnected|error sending request|connection reset|socket hang up/i;

/** Whether the same attempt may succeed a moment later. */
export function transient(error: unknown): boolean {
  const message = errorMessage(error, "");
  return !LASTING.test(message) && PASSING.test(message);
}

/** Tries a connection again after each delay while its failure reads as a passing one. */
export async function connectWithRetry<T>(
  connect: () => Promise<T>,
  { wait = pause, onRetry, delays = [1000, 3000] }: RetryOptions = {},
): Promise<T> {
  for (const [at, delay] of delays.entries())
    try {
      return await connect();
    } catch (error) {
      if (!transient(error)) throw error;
      onRetry?.({ attempt: at + 1, error: errorMessage(error, "") });
      await wait(delay);
    }
  return connect();
}
