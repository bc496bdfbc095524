import { ask } from "../../../src/common/page/ask.ts";
import { attempt } from "./attempt.ts";

/** Removes something that lies in the bin once the user has agreed to what goes with it. */
export function removeForGood(kind: string, text: string, remove: () => Promise<unknown>): void {
  const question = ask({
    title: `彻底删除${kind}`,
    text: `${text}会一并删除，无法恢复。`,
    answers: [
      { id: "keep", label: "取消", kind: "quiet" },
      { id: "remove", label: "彻底删除", kind: "danger" },
    ],
  });
  attempt(question.then((answer) => (answer === "remove" ? remove() : undefined)));
}
