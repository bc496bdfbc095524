/** What the page's host refused, with the text for the user. */
export class HostError extends Error {
  readonly status: number;
  readonly code: string | undefined;
  constructor(message: string, status: number, code?: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** Says in words that the host is out of reach, slow or cut off. What nobody waits for any more stays an abort. */
const inWords =
  ({ signal }: RequestInit) =>
  (error: unknown): never => {
    const isLate = error instanceof DOMException && error.name === "TimeoutError";
    if (signal?.aborted && !isLate) throw error;
    throw new HostError("工坊没有回应，请稍后重试", 0);
  };

/** Fetches from the page's own host. */
export const fetchFromHost = (url: string, options: RequestInit = {}): Promise<Response> =>
  fetch(url, options).catch(inWords(options));

/** Reads an answer in JSON, which may break off. */
export const readJson = (answer: Response, options: RequestInit = {}): Promise<unknown> =>
  answer.json().catch(inWords(options));

/** Asks the page's own host. Answers the parsed JSON, or the `Response` itself when it is something else, such as a
 * file. The client adds the host's token on the way. */
export async function api<T>(url: string, options: RequestInit = {}): Promise<T> {
  const headers = new Headers(options.headers);
  if (typeof options.body === "string" && !headers.has("Content-Type"))
    headers.set("Content-Type", "application/json");
  const response = await fetchFromHost(url, { ...options, headers });
  const isJson = response.headers.get("Content-Type")?.includes("application/json") ?? false;
  const answer: unknown = isJson ? await readJson(response, options) : response;
  if (response.ok) return answer as T; // the host's contract
  const { error, code } = (isJson ? answer : {}) as { error?: string; code?: string };
  throw new HostError(error || `请求失败 (${response.status})`, response.status, code);
}

/** Sends a value as JSON. */
export const post = <T>(url: string, value: unknown = {}): Promise<T> =>
  api<T>(url, { method: "POST", body: JSON.stringify(value) });
