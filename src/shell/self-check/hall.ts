/*
 * Checks the hall around the workshops: signing in, the update badge, the cards, the status bar,
 * the folders and signing out. `checkHall` comes first, since it expects a client that nobody has
 * signed in to, and it leaves the client signed in for the workshop checks. `checkRestOfHall`
 * comes last, because it signs out for good. All of them write into the shared `walk.results`.
 */
import { stat } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { fieldsOf, listOf } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { TEST_MODEL } from "./agents.ts";
import type { Walk } from "./walk.ts";

/** A workshop that no client has opened yet. */
const CLOSED = "character-video";

/** The folder that is chosen for it, in the data folder. */
export const NEW_DIRECTORY = "new-directory-test";

export async function checkHall(walk: Walk): Promise<void> {
  const { client, hall, results } = walk;
  const { catalog, state, session, updater, app } = client;
  const inLobby = () => !state.live.selectedSystem && walk.isQuiet("skeleton", "effects");

  // Must be read before `signIn`, while the dialog still stands open by itself.
  results.loginRequired = session.login.open;
  await walk.signIn();
  results.loginEntersSystemList = inLobby();
  // Wants a measured number: "(12 ms)" passes, a placeholder without digits does not.
  results.serverHealthLatencyVisible =
    (await hall.shows("#client-server-latency")) &&
    /^\(\d+ ms\)$/.test(await hall.text("#client-server-latency"));

  // Without an updater the badge results are left out, not set to false, so the run can still
  // pass.
  if (updater) {
    // Announces a made-up release through the updater's own channel, so the badge is tested
    // without asking a server.
    updater.publish({
      phase: "available",
      latestVersion: "99.0.0",
      notes: "隔离更新角标检查",
      message: "发现新版本",
    });
    await walk.until(() => hall.shows("#update-badge"));
    results.updateBadgeVisible = (await hall.text("#update-badge")) === "可更新";
    await hall.click("#update-badge");
    await walk.until(() => hall.has("#client-update-dialog[open]"));
    results.updateBadgeOpensDialog = true;
    await hall.click("#update-close");
    // Takes the announcement back, so that the rest of the run sees a client that is up to date.
    updater.publish({ phase: "up-to-date", message: "隔离检查结束", latestVersion: app.version });
  }

  const listed = catalog.systems.length;
  await walk.until(async () => (await hall.count(".system-card")) === listed);
  results.allSystemsListed =
    !(await hall.has("#system-sidebar")) && (await hall.shows("#client-lobby-panel"));
  // The card itself is the button, so it must hold no other one, and each listed system needs
  // exactly one such card.
  results.cardNavigation =
    (await hall.count(".system-card[role=button][data-open-system]")) === listed &&
    !(await hall.has(".system-card button"));
  results.cardStatusWatermarks = await hall.run(
    `() => [...document.querySelectorAll(".system-card")].every((card) => {
      const [watermark, state] = [".system-watermark", ".system-state"].map((each) => card.querySelector(each));
      return watermark?.textContent.trim() === state?.textContent.trim();
    })`,
  );
  // Computed sizes show what the style sheets yield together, so a later rule that overrides the
  // size is noticed too.
  results.cardTextSizes = await hall.run(
    `() => {
      const size = (part) => getComputedStyle(document.querySelector(".system-card " + part)).fontSize;
      return size("h2") === "21px" && size("p") === "13px";
    }`,
  );
  await hall.click(`[data-open-system=${CLOSED}]`);
  results.closedCardDoesNotEnter = inLobby();
  await pause(250);
  await walk.picture(hall, "system-list.png");
}

export async function checkClosedWorkshop(walk: Walk): Promise<void> {
  walk.results.videoBlocked = await walk.refusesToEnter(CLOSED);
}

export async function checkRestOfHall(walk: Walk): Promise<void> {
  const { client, hall, results } = walk;
  const { catalog, state, session, agent, data, app } = client;
  // The agent connects on its own time, so its model may not be known yet when the walk gets here.
  await walk.until(() => !!agent.state.model);
  results.sharedModel = agent.state.model === TEST_MODEL;
  const oldRules = path.join(app.paths.app, "generation.mjs");
  // Asked of a packaged client only; one run from its source folder passes whether the file is
  // there or not.
  results.oldSkeletonRulesAbsent = !app.isPackaged || !(await fileExists(oldRules));
  // Each item must end before or where the next begins: a right edge at 120 and a left edge at 120
  // pass, 121 and 120 do not.
  results.statusbarOrder = await hall.run(
    `(ids) => {
      const places = ids.map((id) => document.getElementById(id).getBoundingClientRect());
      return places.every((place, index) => index === 0 || places[index - 1].right <= place.left);
    }`,
    ["codex-reconnect", "codex-provider", "codex-model", "codex-effort", "codex-state"],
  );

  await hall.click("#client-directory");
  await walk.until(async () => (await hall.count(".directory-row")) === catalog.systems.length);
  const folders = fieldsOf(await walk.ask("directory", { method: "status" }));
  results.oneDirectoryPerSystem = listOf(folders.systems).length === catalog.systems.length;
  // Two levels deep, in a folder that `forgetEarlierRuns` has removed, so setting it has to create
  // both. If it didn't, `stat` would throw and end the run.
  const directory = path.join(data, NEW_DIRECTORY, "video");
  await walk.ask("directory", { method: "set", system: CLOSED, directory });
  results.missingDirectoryCreated = (await stat(directory)).isDirectory();
  await hall.click("#directory-close");

  const quiet = () => walk.isQuiet("skeleton", "effects");
  await walk.ask("signOut");
  results.logoutStopsSystems = quiet() && !state.owner && session.login.open;
  // Signs in a second time to see that the client comes back to the list and not to a workshop,
  // then signs out again to end as it began.
  await walk.signIn();
  results.reloginReturnsToList = quiet() && !state.live.selectedSystem;
  await walk.ask("signOut");
}
