import { failureText, reasonText } from "../failure-text.ts";
import { toast } from "./toast.ts";

/** Lets an action run and tells the user when it fails, behind the heading if there is one. */
export function telling(work: Promise<unknown>, heading = ""): void {
  work.catch((error: unknown) =>
    toast(heading ? heading + reasonText(error) : failureText(error), { tone: "bad" }),
  );
}
