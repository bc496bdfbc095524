import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";
import type { Readable, Writable } from "node:stream";
import { background } from "../common/background.ts";
import { Emitter } from "../common/emitter.ts";

type Commands = ProtocolMapping.Commands;
type ProtocolEvents = { [Name in keyof ProtocolMapping.Events]: ProtocolMapping.Events[Name][0] };

interface Waiting {
  readonly sessionId: string | undefined;
  readonly method: string;
  readonly resolve: (result: unknown) => void;
  readonly reject: (error: Error) => void;
}

interface Message {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method?: string;
  readonly params?: unknown;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

/** The browser refused a command, mostly because what it was meant for has just gone. */
export class Refused extends Error {}

/** Waits for a command whose page may go, or have gone, before it is carried out. */
export async function ifThere<Answer>(work: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await work;
  } catch (error) {
    if (error instanceof Refused) return undefined;
    throw error;
  }
}

/** Lets such a command run on its own. */
export const unlessGone = (what: string, work: Promise<unknown>): void => background(what, ifThere(work));

/** The browser's debugging pipe: commands and answers as JSON, each ended by a zero byte. */
export class DevTools {
  readonly #out: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #sessions = new Map<string, Session>();
  #parts: Buffer[] = [];
  #lastId = 0;
  #ended = false;
  /** The browser as a whole. */
  readonly root = new Session(this);

  constructor(out: Writable, into: Readable) {
    this.#out = out;
    out.on("error", () => this.#end());
    into.on("error", () => this.#end());
    into.on("close", () => this.#end());
    into.on("data", (chunk: Buffer) => this.#read(chunk));
  }

  get ended(): boolean {
    return this.#ended;
  }

  send(method: string, params: unknown, sessionId?: string): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.#ended) return reject(new Refused(`${method}: the browser has ended`));
      const id = ++this.#lastId;
      this.#waiting.set(id, { sessionId, method, resolve, reject });
      this.#out.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  session(id: string): Session {
    const session = this.#sessions.get(id) ?? new Session(this, id);
    this.#sessions.set(id, session);
    return session;
  }

  /** What the session was for has gone, and answers nothing any more. */
  forget(id: string): void {
    this.#sessions.delete(id);
    for (const [number, { sessionId, method, reject }] of this.#waiting) {
      if (sessionId !== id) continue;
      this.#waiting.delete(number);
      reject(new Refused(`${method}: the page has gone`));
    }
  }

  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...this.#parts, chunk.subarray(start, end)]).toString();
      this.#parts = [];
      start = end + 1;
      this.#take(JSON.parse(text) as Message);
    }
    if (start < chunk.length) this.#parts.push(chunk.subarray(start));
  }

  #take(message: Message): void {
    if (message.id !== undefined) {
      const waiting = this.#waiting.get(message.id);
      this.#waiting.delete(message.id);
      if (message.error) waiting?.reject(new Refused(`${waiting.method}: ${message.error.message}`));
      else waiting?.resolve(message.result);
      return;
    }
    const session = message.sessionId ? this.#sessions.get(message.sessionId) : this.root;
    session?.emit(message.method as keyof ProtocolEvents, message.params as never);
  }

  #end(): void {
    if (this.#ended) return;
    this.#ended = true;
    for (const { method, reject } of this.#waiting.values())
      reject(new Refused(`${method}: the browser has ended`));
    this.#waiting.clear();
  }
}

/** The commands and events of one page, frame or worker. */
export class Session extends Emitter<ProtocolEvents> {
  readonly #devtools: DevTools;
  readonly id: string | undefined;

  constructor(devtools: DevTools, id?: string) {
    super();
    this.#devtools = devtools;
    this.id = id;
  }

  end(): void {
    if (this.id) this.#devtools.forget(this.id);
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...[params]: Commands[Method]["paramsType"]
  ): Promise<Commands[Method]["returnType"]> {
    // The protocol's own types say what each method answers.
    return this.#devtools.send(method, params, this.id) as Promise<Commands[Method]["returnType"]>;
  }
}
