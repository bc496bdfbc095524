import { fetchOutside } from "../common/fetch-outside.ts";
import { failedConnection, refusal, UpdateError } from "./update-error.ts";

export interface SmallRequest {
  readonly timeoutMs: number;
  readonly atMost: number;
  /** What is said of an answer that has more bytes. */
  readonly tooLarge: string;
  /** What is said of an answer that is none. */
  readonly refused: (status: number) => string;
}

/** Fetches what fits into memory. Its failures say whether another try may help. */
export async function fetchSmall(url: string, request: SmallRequest): Promise<Buffer> {
  const { timeoutMs, atMost, tooLarge, refused } = request;
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), timeoutMs);
  try {
    const response = await fetchOutside(url, {
      redirect: "error",
      headers: { "Cache-Control": "no-cache" },
      signal: limit.signal,
    });
    if (!response.ok) throw refusal(response.status, refused(response.status));
    const tooMuch = () => new UpdateError(undefined, tooLarge);
    if (Number(response.headers.get("content-length")) > atMost) throw tooMuch();
    const chunks: Uint8Array[] = [];
    let bytes = 0;
    for await (const chunk of response.body ?? []) {
      bytes += chunk.length;
      if (bytes > atMost) throw tooMuch();
      chunks.push(chunk);
    }
    return Buffer.concat(chunks);
  } catch (cause) {
    if (cause instanceof UpdateError) throw cause;
    throw failedConnection(cause);
  } finally {
    clearTimeout(timer);
    limit.abort(); // lets go of an answer that wasn't read to its end
  }
}
