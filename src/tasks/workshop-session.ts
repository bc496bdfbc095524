import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import type { CharacterTaskHost, EffectsTaskHost, TaskHost } from "./contract.ts";

/*
 * How the client reaches a workshop: over its host's loopback address, with the token of the host's current start.
 */

export interface Address {
  readonly url: string;
  readonly token: string;
}

/** Where the host answers for the account; undefined while it doesn't run for it. */
export const liveAddress = (host: TaskHost | undefined, owner: string | undefined): Address | undefined =>
  host?.child && owner && host.owner === owner && host.url && host.token
    ? { url: host.url, token: host.token }
    : undefined;

/** The same, but starts the host when it does not run for the account. */
export async function ensureNodeService(
  host: TaskHost | undefined,
  owner: string,
  label: string,
): Promise<Address> {
  if (!host) throw new Error(`${label}不可用`);
  return liveAddress(host, owner) ?? (await host.start(owner));
}

export async function fetchJson(address: string, token: string, timeout = 3000): Promise<unknown> {
  const answer = await fetch(address, { headers: clientToken(token), signal: AbortSignal.timeout(timeout) });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return answer.json();
}

export interface WorkshopRequest {
  readonly method?: "POST" | "DELETE";
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: unknown;
  readonly timeout: number;
  /** What a refusal without a text of its own is called. */
  readonly refused: string;
  /** Where the workshop puts the text of a refusal, best first. */
  readonly reasons?: readonly string[];
}

/** A refusal in the workshop's own words, with its code and HTTP status. */
export class WorkshopRefusal extends Error {
  readonly code: string;
  readonly status: number;

  constructor(message: string, code: string, status: number) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

/** Asks the workshop to do something. An answer that is not JSON counts as empty. */
export async function askWorkshop(
  { url, token }: Address,
  route: string,
  { method = "POST", headers, body = {}, timeout, refused, reasons = ["error"] }: WorkshopRequest,
): Promise<Fields> {
  const response = await fetch(url + route, {
    method,
    headers: { ...clientToken(token), "Content-Type": "application/json", ...headers },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(timeout),
  });
  const answer = fieldsOf(await response.json().catch(() => undefined));
  if (response.ok) return answer;
  const message = reasons.map((name) => textOf(answer[name])).find(Boolean) ?? refused;
  throw new WorkshopRefusal(message, textOf(answer["code"]), response.status);
}

export interface SkeletonSession extends Address {
  readonly workshopToken: string;
}

/** The character runtime takes a second token, which only its page knows. */
async function ensureSkeletonSession(
  host: CharacterTaskHost | undefined,
  owner: string,
): Promise<SkeletonSession> {
  const address = await ensureNodeService(host, owner, "角色工坊");
  const page = await fetch(address.url, {
    headers: clientToken(address.token),
    signal: AbortSignal.timeout(8000),
  });
  if (!page.ok) throw new Error("无法连接角色工坊");
  const workshopToken = /<meta[^>]*\sname="workshop-token"\s+content="([^"]+)"/i.exec(await page.text())?.[1];
  if (!workshopToken) throw new Error("无法获取角色工坊会话令牌");
  return { ...address, workshopToken };
}

export async function postSkeletonApi(
  host: CharacterTaskHost | undefined,
  owner: string,
  route: string,
  body: object = {},
): Promise<Fields> {
  const session = await ensureSkeletonSession(host, owner);
  return askWorkshop(session, route, {
    headers: { "X-Workshop-Token": session.workshopToken },
    body,
    timeout: 15_000,
    refused: "角色工坊请求失败",
  });
}

export interface EffectsSession {
  readonly address: Address;
  readonly headers: Readonly<Record<string, string>>;
  /** The runtime's own overview, with its jobs. */
  readonly boot: Fields;
}

export async function ensureEffectsSession(
  host: EffectsTaskHost | undefined,
  owner: string,
): Promise<EffectsSession> {
  const address = await ensureNodeService(host, owner, "特效工坊");
  const boot = fieldsOf(await fetchJson(`${address.url}${EFFECTS_BOOTSTRAP}`, address.token, 8000));
  const studio = textOf(boot["token"]);
  return { address, headers: studio ? { "X-Studio-Token": studio } : {}, boot };
}

export const EFFECTS_BOOTSTRAP = "api/bootstrap?view=shell&scope=none";

const clientToken = (token: string) => ({ "X-Tovik-Client-Token": token });
