import type { Browser } from "playwright-core";
import { openClientPage } from "./pages.ts";

/** What a recorded main process answers: a value, or a refusal. */
export type Answers = Readonly<Record<string, unknown>>;
export const refuse = (text: string): unknown => ({ refusal: text });

interface Recorded {
  answers: Record<string, unknown>;
  readonly asked: [name: string, argument: unknown][];
  /** How many answers are still on their way. */
  owed: number;
  push(name: string, value: unknown): void;
}

/** A page of the shell whose main process is played by the test. */
export interface RecordedPage extends Awaited<ReturnType<typeof openClientPage>> {
  push(name: string, value: unknown): Promise<void>;
  answer(answers: Answers): Promise<void>;
  /** What the page has asked since `forget`. */
  asked(...names: string[]): Promise<(readonly [string, unknown])[]>;
  forget(): Promise<void>;
  /** Waits until the page has got all its answers: a late one would take the place of what is pushed next. */
  answered(): Promise<unknown>;
}

export async function openRecorded(
  browser: Browser,
  document: string,
  answers: Answers,
  size: { readonly width: number; readonly height: number },
): Promise<RecordedPage> {
  const page = await openClientPage(browser, {
    document,
    ...size,
    before: putBridge as (state: never) => void,
    state: answers,
  });
  return Object.assign(page, {
    push: (name: string, value: unknown) =>
      page.evaluate(([to, sent]) => recorded.push(to, sent), [name, value] as const),
    answer: (more: Answers) => page.evaluate((given) => void Object.assign(recorded.answers, given), more),
    asked: async (...names: string[]) => {
      const all = await page.evaluate(() => recorded.asked);
      return names.length > 0 ? all.filter(([name]) => names.includes(name)) : all;
    },
    forget: () => page.evaluate(() => void recorded.asked.splice(0)),
    answered: () => page.waitForFunction(() => recorded.owed === 0),
  });
}

declare const recorded: Recorded;

/** Runs in the page before its own script. */
function putBridge(answers: Record<string, unknown>): void {
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const asked: Recorded["asked"] = [];
  const recorded: Recorded = {
    answers,
    asked,
    owed: 0,
    push: (name, value) => listeners.get(name)?.forEach((listener) => listener(value)),
  };
  const tovik = {
    async request(name: string, argument: unknown = null) {
      asked.push([name, argument]);
      const answer = recorded.answers[name];
      recorded.owed++;
      await new Promise((resolve) => setTimeout(resolve, 5));
      recorded.owed--;
      if (answer && typeof answer === "object" && "refusal" in answer)
        throw new Error(String(answer.refusal));
      if (answer && typeof answer === "object" && "never" in answer) return new Promise(() => {});
      return answer ?? {};
    },
    on(name: string, listener: (value: unknown) => void) {
      listeners.set(name, (listeners.get(name) ?? new Set()).add(listener));
      return () => listeners.get(name)?.delete(listener);
    },
  };
  Object.assign(globalThis, { recorded, tovik: Object.freeze(tovik) });
}
