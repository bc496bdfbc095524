import type { Store } from "../../common/page/store.ts";
import type { PageState } from "./state.ts";

export type Notice = (text: string, isError?: boolean) => void;

/** Writes the editor's last line. An error stays until the user goes on: what other work reports meanwhile doesn't take
 * its place. */
export function noticeIn(store: Store<PageState>): Notice {
  /** Whether the user has done anything since the last notice. */
  let active = true;
  for (const type of ["pointerdown", "keydown"])
    document.addEventListener(type, () => (active = true), { capture: true });
  return (text, failed = false) => {
    if (!failed && !active && store.state.notice.failed) return;
    active = false;
    store.set({ notice: { text, failed } });
  };
}
