import type { Protocol } from "devtools-protocol";
import type { Session } from "./devtools.ts";

export type Paused = Protocol.Fetch.RequestPausedEvent;

/** Where a view's pages come from, and what they may reach. */
export interface PageSource {
  readonly origin: string;
  /** Sets the rules for a page, or for a worker that it started, before either has run. */
  arm(session: Session, target: "page" | "worker"): Promise<unknown>;
  /** Decides about a request that the rules hold back. */
  decide(session: Session, paused: Paused): Promise<unknown>;
}

export const refuse = (session: Session, paused: Paused): Promise<unknown> =>
  session.send("Fetch.failRequest", { requestId: paused.requestId, errorReason: "Aborted" });

export function fulfil(
  session: Session,
  paused: Paused,
  answer: { status?: number; headers: Readonly<Record<string, string>>; body: Buffer | string },
): Promise<unknown> {
  return session.send("Fetch.fulfillRequest", {
    requestId: paused.requestId,
    responseCode: answer.status ?? 200,
    responseHeaders: Object.entries(answer.headers).map(([name, value]) => ({ name, value })),
    body: Buffer.from(answer.body).toString("base64"),
  });
}
