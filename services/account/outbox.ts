import { appendFile } from "node:fs/promises";
import path from "node:path";
import { Refusal } from "./http.ts";

const PAUSE_MS = 55_000; // a little under the minute that the sign-in page counts down

/** Mail that this server would send, written to a file and the console instead. */
export class Outbox {
  readonly file: string;
  readonly #sent = new Map<string, number>();
  readonly #now: () => number;
  readonly #print: (line: string) => void;

  constructor(folder: string, print: (line: string) => void, now: () => number = Date.now) {
    this.file = path.join(folder, "outbox.txt");
    this.#print = print;
    this.#now = now;
  }

  /** `write` runs only when the mail may go out, so that a refused request leaves the code sent before valid. */
  async send(to: string, subject: string, write: () => string): Promise<void> {
    const key = `${to.toLowerCase()} ${subject}`;
    if ((this.#sent.get(key) ?? -Infinity) + PAUSE_MS > this.#now())
      throw new Refusal(429, "邮件发送过于频繁，请稍后再试");
    const text = write();
    this.#sent.set(key, this.#now());
    const at = new Date(this.#now()).toISOString();
    await appendFile(this.file, `${at}\nTo: ${to}\nSubject: ${subject}\n\n${text}\n\n`);
    this.#print(`Mail to ${to}: ${text}`);
  }
}
