import type { IncomingMessage } from "node:http";

/** Reads a request's whole body; past `limit` bytes it fails with `tooLarge` at once and drops the rest as it comes,
 * so that the sender still gets its answer. */
export function readRawBody(request: IncomingMessage, limit: number, tooLarge: string): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const pieces: Buffer[] = [];
    let length = 0;
    request.on("data", (piece: Buffer) => {
      length += piece.length;
      if (length <= limit) pieces.push(piece);
      else {
        pieces.length = 0;
        reject(new Error(tooLarge));
      }
    });
    request.on("end", () => resolve(Buffer.concat(pieces)));
    request.on("error", reject);
    request.on("close", () => reject(new Error("连接已断开")));
  });
}

/** The same for a JSON document; an empty or malformed body fails with the parser's message. */
export async function readBodyJSON(
  request: IncomingMessage,
  limit: number,
  tooLarge: string,
): Promise<unknown> {
  return JSON.parse((await readRawBody(request, limit, tooLarge)).toString("utf8"));
}
