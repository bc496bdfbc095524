import { setTimeout as wait } from "node:timers/promises";
import { errorCode } from "./error-message.ts";

const BUSY = new Set(["EBUSY", "EPERM", "EACCES", "ENOTEMPTY"]);

/** Whether the system refused something that may go well in a moment, as Windows does with a file that another program
 * reads or a virus scanner holds. */
export const isBusy = (error: unknown): boolean => BUSY.has(errorCode(error) ?? "");

/** 20 seconds, in which a program that has ended lets go of its files, and a virus scanner has looked through new ones. */
export const PATIENT: readonly number[] = Array.from({ length: 79 }, () => 250);

/** Runs a file operation again after each pause while the system refuses it for a moment. */
export async function retryPhysical<T>(
  operation: () => Promise<T>,
  pauses: readonly number[] = [100, 200, 300, 400],
): Promise<T> {
  for (const pause of pauses)
    try {
      return await operation();
    } catch (error) {
      if (!isBusy(error)) throw error;
      await wait(pause);
    }
  return operation();
}
