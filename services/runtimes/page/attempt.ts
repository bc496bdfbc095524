import { telling } from "../../../src/common/page/telling.ts";
import { toast } from "../../../src/common/page/toast.ts";

/** Runs what the user asked for and tells them how it went. */
export function attempt(work: Promise<unknown>, success?: string): void {
  const tell = async () => {
    await work;
    if (success) toast(success, { tone: "good" });
  };
  telling(tell());
}
