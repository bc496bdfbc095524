import { fetchFromHost, readJson } from "../../common/page/host.ts";
import { DAMAGED_HEADER } from "../model/action-model.served.ts";

/** Asks the workshop's host, which answers in JSON. What comes with a body is posted. */
export async function request<T>(route: string, body?: unknown, signal?: AbortSignal): Promise<T> {
  const post = {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  };
  const options = { ...(body !== undefined && post), signal: signal ?? null };
  return valueOf(await fetchFromHost(route, options), options);
}

/** A list of the account's records, and how many of their files can't be read. */
export async function requestList<T>(route: string): Promise<{ records: readonly T[]; damaged: number }> {
  const answer = await fetchFromHost(route);
  return { records: await valueOf(answer), damaged: Number(answer.headers.get(DAMAGED_HEADER)) };
}

async function valueOf<T>(answer: Response, options: RequestInit = {}): Promise<T> {
  const value = await readJson(answer, options);
  if (answer.ok) return value as T; // the host's contract
  throw new Error((value as { error?: string } | null)?.error || "本地请求失败");
}
