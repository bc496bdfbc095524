import type { Store } from "../../common/page/store.ts";
import { toast } from "../../common/page/toast.ts";
import type { PageState } from "./state.ts";

/** Ids of the lines in which a form says what it lacks: the wizard's first step, the dialog for a new sub-page. */
export type AlertLine = "wiz-step1-alert" | "subwiz-alert";

/** Leads the eye to a field. */
export function pulseMissingField(field: HTMLElement | null | undefined): void {
  if (!field) return;
  field.scrollIntoView({ behavior: "smooth", block: "center" });
  field.focus({ preventScroll: true });
  field.classList.add("input-missing-pulse");
  setTimeout(() => field.classList.remove("input-missing-pulse"), 2400);
}

/** Says something in a form's line, where `errorLine` shows it, and beside it in a toast. */
export function showAlert(
  store: Store<PageState>,
  line: AlertLine,
  message: string,
  field?: HTMLElement | null,
): void {
  store.say(line, message);
  pulseMissingField(field);
  toast(message, { ms: 4800 });
}

/** Takes both away: what was missing is there. */
export function hideAlert(store: Store<PageState>, line: AlertLine): void {
  if (!store.state.errors[line]) return;
  store.say(line);
  toast("");
}
