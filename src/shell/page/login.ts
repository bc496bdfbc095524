import { render } from "lit-html";
import { bridge } from "../../common/page/bridge.ts";
import type { LoginMessages, LoginRequests } from "../contract.ts";
import { LoginStore } from "./login-store.ts";
import { loginView } from "./login-view.ts";

const store = new LoginStore(bridge<LoginRequests, LoginMessages>(), draw);
let ready = false;
let busyAt: HTMLElement | undefined;

function draw(): void {
  const { page } = store;
  const active = document.activeElement;
  if (page.busy && active instanceof HTMLElement && active !== document.body) busyAt = active;
  document.body.classList.toggle("register", page.mode === "register");
  render(loginView(page, store), document.body);
  // A disabled field loses the focus: give it back where the user was, and start in the first field.
  if (!page.busy && busyAt) {
    busyAt.focus();
    busyAt = undefined;
  }
  if (!ready && page.connection.phase === "ready") document.getElementById("identity")?.focus();
  ready = page.connection.phase === "ready";
}

draw();
// A page that isn't on screen yet can't take the keyboard.
document.addEventListener("visibilitychange", () => {
  if (ready && document.activeElement === document.body) document.getElementById("identity")?.focus();
});
store.start().catch((error: unknown) => console.error("The state did not come:", error));
