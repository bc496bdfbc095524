import { fetchFromHost } from "../../common/page/host.ts";

/** Asks the workshop's host, which answers in JSON. What comes with a body is posted. */
export async function request<T>(route: string, body?: unknown, signal?: AbortSignal): Promise<T> {
  const post = {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  };
  const answer = await fetchFromHost(route, { ...(body !== undefined && post), signal: signal ?? null });
  const value: unknown = await answer.json();
  if (answer.ok) return value as T; // the host's contract
  throw new Error((value as { error?: string } | null)?.error || "本地请求失败");
}
