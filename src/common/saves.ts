// Several computers may share a folder. A document there names the last save that each of them has made, and whoever edits
// it keeps these names: so edits from before another computer's save are known. This computer's own saves never count.
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { homedir, hostname } from "node:os";
import { fieldsOf, textOf, type Fields } from "./fields.ts";
import { cut } from "./model/cut.ts";
import { sha256 } from "./sha256.ts";

/** Names this computer in folders that others share. */
export const COMPUTER = sha256(`${machine()} ${homedir()}`).slice(0, 12);

interface Saved {
  readonly saves?: unknown;
}

/** Whether another computer has saved the document since these edits of it were begun. */
export function isOvertaken(edits: Saved, stored: Saved): boolean {
  const known = fieldsOf(edits.saves);
  const isNews = ([by, name]: [string, unknown]) => !by.startsWith(COMPUTER) && known[by] !== name;
  return Object.entries(fieldsOf(stored.saves)).some(isNews);
}

/** The names once this computer has saved as well. A page has named its save; what jobs change is none of a page's. */
export function withSave({ saves }: Saved): Fields {
  const { here, ...known } = fieldsOf(saves);
  return { ...known, ...(here ? { [COMPUTER]: here } : { [`${COMPUTER} job`]: randomUUID() }) };
}

/** What edits are called that become a document of their own. Names are cut off after 80 characters. */
export const ownName = (name: unknown): string => `${cut(textOf(name), 73)}（另存的修改）`;

/** On Linux, the host's name may change with the network, and many are called like their system. */
function machine(): string {
  try {
    return readFileSync("/etc/machine-id", "utf8").trim() || hostname();
  } catch {
    return hostname();
  }
}
