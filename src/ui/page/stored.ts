import { fieldsOf, type Fields } from "../../common/fields.ts";

/** What the page remembers in its browser under a key; without a readable record, one without fields. */
export function loadJson(key: string): Fields {
  try {
    return fieldsOf(JSON.parse(localStorage.getItem(key) ?? "{}"));
  } catch {
    return {};
  }
}

/** A full or missing storage is no reason to stop: the page goes on with what it knows. */
export function saveJson(key: string, value: unknown): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {
    // Only the next start forgets it.
  }
}

/** A switch, kept as "1" or "0". */
export function loadSwitch(key: string): boolean {
  try {
    return localStorage.getItem(key) === "1";
  } catch {
    return false;
  }
}

export const saveSwitch = (key: string, isOn: boolean): void => saveJson(key, isOn ? 1 : 0);
