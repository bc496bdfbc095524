import { failureText } from "../failure-text.ts";
import { toast } from "./toast.ts";

/** Lets an action run and tells the user when it fails. */
export function telling(work: Promise<unknown>, prefix = "", otherwise?: string): void {
  work.catch((error: unknown) => toast(prefix + failureText(error, otherwise), { tone: "bad" }));
}
