import { toast } from "../../../src/common/page/toast.ts";

/** Tells what the server has to say about its start. */
export function tellNotices(notices: readonly string[]): void {
  if (notices.length > 0) toast(notices.join("；"), { tone: "warn", ms: 15_000 });
}
