import { open } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { failureText } from "./failure-text.ts";

/** What a handler answers. Nothing else writes to the connection, so a request gets one answer. */
export type Reply = {
  /** 200 when not given. */
  readonly status?: number;
  readonly headers?: Readonly<Record<string, string>>;
} & (
  | { readonly json: unknown }
  | { readonly type: string; readonly body: string | Uint8Array | Readable }
  | {
      readonly type: string;
      /** A plain file, streamed with its length. */
      readonly file: string;
      /** Lets a player ask for a part of it. */
      readonly ranges?: boolean;
    }
  | { readonly empty: true }
);

/** A failure with the HTTP status that it is answered with. */
export class HttpError extends Error {
  readonly status: number;
  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** A failure as the page shows it: its text, with its own status or 400. */
export const failureReply = (error: unknown): Reply => ({
  status: error instanceof HttpError ? error.status : 400,
  json: { error: error instanceof HttpError ? error.message : failureText(error, "请求失败") },
});

export async function sendReply(
  request: IncomingMessage,
  response: ServerResponse,
  reply: Reply,
): Promise<void> {
  for (const [name, value] of Object.entries(reply.headers ?? {})) response.setHeader(name, value);
  const status = reply.status ?? 200;
  if ("empty" in reply) {
    response.writeHead(status).end();
    return;
  }
  if ("file" in reply) return sendFile(request, response, reply);
  const [type, body] =
    "json" in reply
      ? ["application/json; charset=utf-8", JSON.stringify(reply.json)]
      : [reply.type, reply.body];
  response.setHeader("Content-Type", type);
  if (typeof body === "string" || body instanceof Uint8Array) {
    const bytes = typeof body === "string" ? Buffer.from(body) : body;
    response.writeHead(status, { "Content-Length": bytes.length }).end(bytes);
    return;
  }
  response.writeHead(status);
  response.flushHeaders(); // the first piece may take minutes
  await pipeline(body, response);
}

async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  reply: Extract<Reply, { file: string }>,
): Promise<void> {
  const handle = await open(reply.file);
  try {
    const found = await handle.stat();
    if (!found.isFile()) throw new HttpError(404, "文件不存在");
    const part = reply.ranges ? askedPart(request.headers.range, found.size) : undefined;
    if (reply.ranges) response.setHeader("Accept-Ranges", "bytes");
    if (part === "outside") {
      response.writeHead(416, { "Content-Range": `bytes */${found.size}` }).end();
      return;
    }
    const { start, end } = part ?? { start: 0, end: found.size - 1 };
    response.writeHead(part ? 206 : (reply.status ?? 200), {
      "Content-Type": reply.type,
      "Content-Length": end - start + 1,
      ...(part && { "Content-Range": `bytes ${start}-${end}/${found.size}` }),
    });
    if (found.size === 0) response.end();
    else await pipeline(handle.createReadStream({ start, end, autoClose: false }), response);
  } finally {
    await handle.close();
  }
}

/** One part of a file as `bytes=first-last`, `bytes=first-` or `bytes=-length`. Other forms get the whole file. */
function askedPart(
  range: string | undefined,
  size: number,
): { readonly start: number; readonly end: number } | "outside" | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range ?? "") ?? [];
  if (first === undefined || last === undefined || (first === "" && last === "")) return undefined;
  const start = first === "" ? Math.max(0, size - Number(last)) : Number(first);
  const end = first === "" || last === "" ? size - 1 : Math.min(Number(last), size - 1);
  return start > end ? "outside" : { start, end };
}
