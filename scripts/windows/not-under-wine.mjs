import { beforeEach } from "vitest";

/** Tests of what Wine can't do though Windows can, by their names, each with the reason.
 * @type {Readonly<Record<string, string>>} */
const REASONS = {};

beforeEach(({ task, skip }) => {
  const reason = REASONS[task.name];
  skip(reason !== undefined, reason);
});
