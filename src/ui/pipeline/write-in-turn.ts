import type { Run } from "../host/contract.ts";

/** Does what a job writes outside its own folder, in turn with all other changes of its project. A stop of the job waits
 * for it, and nothing that has not begun by then is written. */
export const writeInTurn = <T>(run: Run, write: () => Promise<T>): Promise<T> =>
  run.account.documents.writeFor("projects", run.job.projectId, async () => {
    run.goOn();
    return write();
  });
