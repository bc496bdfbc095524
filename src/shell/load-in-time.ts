import type { View } from "../platform/contract.ts";

const FIRST_PAGE_MS = 20_000;

/** Loads a page. The browser itself waits for minutes on a server that takes the connection and says nothing. */
export function loadInTime(view: View, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const tooLate = setTimeout(() => reject(new Error("ERR_CONNECTION_TIMED_OUT")), FIRST_PAGE_MS);
    view
      .load(address)
      .then(resolve, reject)
      .finally(() => clearTimeout(tooLate));
  });
}
