import type { Run } from "../../host/contract.ts";
import { refuseStopped } from "../../host/stopped.ts";

/** Does work that may fail without ending the job, and answers the failure. When the job itself is over, it ends here. */
export async function attempt(run: Run, work: () => Promise<unknown>): Promise<Error | undefined> {
  let failure: Error | undefined;
  try {
    await work();
  } catch (error) {
    refuseStopped(run.account);
    failure = error instanceof Error ? error : new Error(String(error));
  }
  run.goOn();
  return failure;
}
