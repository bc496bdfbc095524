import { render } from "lit-html";
import { bridge } from "../../common/page/bridge.ts";
import type { LoginMessages, LoginRequests } from "../contract.ts";
import { LoginStore, type Mode } from "./login-store.ts";
import { loginView } from "./login-view.ts";

const store = new LoginStore(bridge<LoginRequests, LoginMessages>(), draw);
/** The form on screen, if there is one. */
let form: Mode | undefined;
/** The id of what has the keyboard when work begins. */
let busyAt = "";
/** Where the keyboard was when the connection was lost, which takes the form off the screen. */
let lostAt: { readonly form: Mode; readonly field: Element | null } | undefined;

const field = (id: string) => document.getElementById(id);

function draw(): void {
  const { page } = store;
  const active = document.activeElement;
  if (page.busy && active !== document.body) busyAt = active?.id ?? "";
  document.body.classList.toggle("register", page.mode === "register");
  render(loginView(page, store), document.body);
  if (page.busy) return;
  const before = form;
  form = page.connection.phase === "ready" ? page.mode : undefined;
  if (before && !form && active !== document.body) lostAt = { form: before, field: active };
  // A form begins in its first field, or goes on where it was. Work disables the one that has the keyboard, which then
  // gets it back; the button that sent a code rests on, and the code comes next.
  const first = form && form === lostAt?.form ? lostAt.field : field("identity");
  const last = field(busyAt);
  const next = form !== before ? first : last?.matches(":disabled") ? field("email-code") : last;
  if (form) lostAt = undefined;
  if (next instanceof HTMLElement) next.focus();
  busyAt = "";
}

draw();
// A page that isn't on screen yet can't take the keyboard.
document.addEventListener("visibilitychange", () => {
  if (form && document.activeElement === document.body) field("identity")?.focus();
});
store.start().catch((error: unknown) => console.error("The state did not come:", error));
