import { stat } from "node:fs/promises";

/** Whether there is a plain file, links followed. */
export const fileExists = (file: string): Promise<boolean> =>
  stat(file).then(
    (found) => found.isFile(),
    () => false,
  );
