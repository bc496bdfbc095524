import { request } from "node:http";
import { buffer } from "node:stream/consumers";

interface LocalRequest {
  readonly method?: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string;
  readonly signal: AbortSignal;
}

/** `fetch` for the workshops' servers on this machine. They have a new address at every start, and Node's own never
 * forgets one that it has talked to. */
export function fetchLocal(
  address: string | URL,
  { method = "GET", headers, body, signal }: LocalRequest,
): Promise<Response> {
  // Node leaves the length out where a method mostly has no body, such as DELETE.
  const length = body === undefined ? {} : { "Content-Length": Buffer.byteLength(body) };
  return new Promise((resolve, reject) => {
    const fail = (error: unknown) => reject(signal.aborted ? signal.reason : error);
    request(address, { agent: false, method, headers: { ...headers, ...length }, signal }, (answer) => {
      const status = answer.statusCode ?? 0;
      buffer(answer)
        .then((whole) => resolve(new Response(whole.length > 0 ? whole : null, { status })))
        .catch(fail);
    })
      .on("error", fail)
      .end(body);
  });
}
