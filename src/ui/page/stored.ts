import { fieldsOf, type Fields } from "../../common/fields.ts";
import { api } from "../../common/page/host.ts";

/** The host's answer is a few milliseconds away; a page that can't have it opens all the same. */
const PATIENCE_MS = 2000;

/** What the page remembers of its user, by key. The host keeps it: the browser forgets all when the tab closes. */
const remembered = await api<Record<string, unknown>>("/api/remembered", {
  signal: AbortSignal.timeout(PATIENCE_MS),
}).catch((): Record<string, unknown> => ({}));

let last: Promise<unknown> = Promise.resolve();

/** Without a record under the key, one without fields. */
export const loadJson = (key: string): Fields => fieldsOf(remembered[key]);

/** What can't be stored is no reason to stop: only the next start forgets it. */
export function saveJson(key: string, value: unknown): void {
  remembered[key] = value;
  const body = JSON.stringify({ [key]: value });
  last = last.then(() => api("/api/remembered", { method: "PUT", body, keepalive: true })).catch(() => {});
}

/** A switch, kept as 1 or 0. */
export const loadSwitch = (key: string): boolean => remembered[key] === 1;

export const saveSwitch = (key: string, isOn: boolean): void => saveJson(key, isOn ? 1 : 0);
