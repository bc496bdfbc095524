import { html, render } from "lit-html";
import { bridge } from "../../common/page/bridge.ts";
import { taskQueue } from "../../tasks/page/tasks.ts";
import type { HallMessages, HallRequests } from "../contract.ts";
import { AntigravityPanel } from "./antigravity-panel.ts";
import { ClosePanel } from "./close-panel.ts";
import { HallStore, quietly } from "./hall-store.ts";
import { headerView } from "./header-view.ts";
import { loadingView } from "./loading-view.ts";
import { resolveLobbySystems } from "./lobby-systems.ts";
import { lobbyView } from "./lobby-view.ts";
import { PythonPanel } from "./python-panel.ts";
import { SettingsPanel } from "./settings-panel.ts";
import { statusView } from "./status-view.ts";
import * as TovikUpdateNotice from "./update-notice.served.ts";
import { UpdatePanel } from "./update-panel.ts";

const place = (id: string) => document.getElementById(id) as HTMLElement;

const hall = new HallStore(bridge<HallRequests, HallMessages>(), draw);
const notice = TovikUpdateNotice.create({ toast: place("client-update-toast") });
const python = new PythonPanel(hall, draw);
const antigravity = new AntigravityPanel(hall, draw);
const update = new UpdatePanel(hall, notice, draw);
const settings = new SettingsPanel(hall, draw);
const closing = new ClosePanel(hall, draw);

const openSettings = () => quietly(settings.open());
const openUpdate = (instead?: HTMLDialogElement) => quietly(update.open(instead));
const openEnvironment = (instead: HTMLDialogElement) => quietly(python.openEnvDialog(true, instead));

/** The whole page is a function of what these hold; what hasn't changed keeps its elements. */
function draw(): void {
  render(
    html`
      ${headerView(hall, { openSettings, openUpdate, update: update.badge })}
      ${lobbyView(hall)} ${loadingView(hall, openSettings)} ${statusView(hall, { python, antigravity })}
      ${settings.view({ checkEnvironment: openEnvironment, checkUpdate: openUpdate })} ${closing.view()}
      ${update.view()} ${python.dialog()} ${antigravity.dialog()}
    `,
    place("hall"),
  );
}

draw();

hall.watch(({ systems }) => {
  const enabled = resolveLobbySystems(systems).filter((system) => system.enabled === true);
  Object.assign(globalThis, { __tovikEnabledSystemIds: enabled.map(({ id }) => id) });
});
let selected: string | null = null;
hall.watch(({ user, selectedSystem, ready }) => {
  document.documentElement.classList.toggle("has-workshop", selectedSystem !== null && ready);
  // The next user must not find what the last one had open.
  if (!user)
    for (const dialog of document.querySelectorAll<HTMLDialogElement>("dialog[open]")) dialog.close();
  if (selectedSystem !== selected)
    document.querySelector(".hall-tab.active")?.scrollIntoView({ inline: "nearest" });
  selected = selectedSystem;
});
hall.on("state", (state) => hall.render(state));
closing.start();
taskQueue(hall);
// What can't be had now comes with the next push.
quietly(hall.request("state").then((state) => hall.render(state)));
quietly(update.start());
quietly(python.start());
quietly(antigravity.start());

// Every dialog of the page, whoever owns it: the workshop shows again once the last has closed.
document.addEventListener("close", () => hall.syncOverlayAfterClose(), { capture: true });
document.addEventListener(
  "keydown",
  (event) => {
    if (event.key !== "Escape" || !hall.page.userMenuOpen) return;
    event.preventDefault();
    event.stopPropagation();
    hall.closeUserMenu();
    place("client-user-button").focus();
  },
  { capture: true },
);
addEventListener("tovik-tutorial-open", () => hall.setTutorialOpen(true));
addEventListener("tovik-tutorial-close", () => hall.setTutorialOpen(false));

Object.assign(globalThis, { tovikTemplateReady: true });
