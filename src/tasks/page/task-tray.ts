import { render } from "lit-html";
import { bridge } from "../../common/page/bridge.ts";
import type { TrayMessages, TrayRequests } from "../contract.ts";
import { TrayStore } from "./tray-store.ts";
import { trayView } from "./tray-view.ts";

const store = new TrayStore(bridge<TrayRequests, TrayMessages>(), draw);

function draw(): void {
  document.body.classList.toggle("expanded", store.page.expanded);
  render(trayView(store.page, store), document.body);
}

// Fingers and pens open the tray with a tap on its tab.
document.documentElement.addEventListener("pointerenter", (event) => {
  if (event.pointerType === "mouse") store.expand(true);
});
document.documentElement.addEventListener("pointerleave", (event) => {
  if (event.pointerType === "mouse") store.leave();
});
addEventListener("keydown", ({ key }) => {
  if (key === "Escape") store.expand(false);
});
addEventListener("blur", () => store.expand(false));

draw();
store.start();
