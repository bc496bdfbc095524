import { setTimeout as wait } from "node:timers/promises";
import { errorCode } from "./error-message.ts";

const BUSY = new Set(["EBUSY", "EPERM", "EACCES", "ENOTEMPTY"]);

/** Runs a file operation again after each pause while the system refuses it for a moment, as Windows does with a
 * file that another program reads or a virus scanner holds. */
export async function retryBusy<T>(
  operation: () => Promise<T>,
  pauses: readonly number[] = [100, 200, 300, 400],
): Promise<T> {
  for (const pause of pauses)
    try {
      return await operation();
    } catch (error) {
      if (!BUSY.has(errorCode(error) ?? "")) throw error;
      await wait(pause);
    }
  return operation();
}
