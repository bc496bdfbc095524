import { rm } from "node:fs/promises";
import path from "node:path";
import type { LoopbackServer } from "../../common/loopback-server.ts";
import { save } from "../../common/save.ts";
import { accountKey } from "../../common/sha256.ts";
import type { App } from "../../platform/contract.ts";
import { openTestAccountServer, TEST_ACCOUNT } from "./account-server.ts";
import { testAgents } from "./agents.ts";
import { checkAction, checkAudio, checkSigningOut } from "./audio-and-action.ts";
import { checkCharacters, VISUAL_DONE, VISUAL_READY } from "./characters.ts";
import { checkEffects } from "./effects.ts";
import { checkClosedWorkshop, checkHall, checkRestOfHall, NEW_DIRECTORY } from "./hall.ts";
import { Walk, type CheckedClient } from "./walk.ts";

const RESULTS = "system-hall-smoke.json";
const FAILURE = "system-hall-smoke-error.json";

/** The client checks itself: it walks through the hall and every workshop as a user would, against an account server
 * and agents of its own, and says in the data folder what it found. */
export class SelfCheck {
  readonly agents = testAgents;
  readonly accountOrigin: string;
  #passed = false;

  private constructor(app: App, server: LoopbackServer) {
    this.accountOrigin = new URL(server.url).origin;
    app.beforeQuit(async () => {
      await server.close();
      // Whoever asked for the end: a client that was closed or lost its browser in the middle has not passed.
      await app.exit(this.#passed ? 0 : 1);
    });
  }

  static async open(app: App): Promise<SelfCheck> {
    const { executable, app: modules } = app.paths;
    const client = app.isPackaged ? path.dirname(executable) : modules;
    return new SelfCheck(app, await openTestAccountServer(path.resolve(client, "../services/published")));
  }

  /** Ends the client: with 0 when all is well, else with 1. */
  async smoke(client: CheckedClient): Promise<void> {
    const walk = new Walk(client);
    try {
      await forgetEarlierRuns(client);
      await walkThrough(walk);
      this.#passed = true;
      console.log("The client has checked itself: all is well.");
    } catch (error) {
      console.error(error);
      await reportFailure(walk, error).catch((failure: unknown) => console.error(failure));
    }
    await client.app.quit();
  }
}

/** Removes what the test account made in an earlier run in the same folder, and what was said of it. */
async function forgetEarlierRuns({ data, hosts }: CheckedClient): Promise<void> {
  const { skeleton, effects, action, audio } = hosts.table;
  const left = [RESULTS, FAILURE, VISUAL_READY, VISUAL_DONE, NEW_DIRECTORY].map((name) =>
    path.join(data, name),
  );
  for (const host of [skeleton, action, audio])
    if (host?.storage) left.push(path.join(host.storage, accountKey(TEST_ACCOUNT)));
  if (effects) left.push(effects.userDirectory(TEST_ACCOUNT), effects.outputPath(TEST_ACCOUNT).directory);
  await Promise.all(left.map((place) => rm(place, { recursive: true, force: true })));
}

async function walkThrough(walk: Walk): Promise<void> {
  const { client, results } = walk;
  const { app, catalog, hosts } = client;
  const isOpen = (id: string) => catalog.systems.some((entry) => entry.id === id && entry.enabled);
  const runsHere = (id: string) => catalog.profile === "local" && !!hosts.get(id) && isOpen(id);

  await checkHall(walk);
  if (runsHere("audio")) await checkAudio(walk);
  if (runsHere("action")) await checkAction(walk);
  const short = app.args.includes("--action-smoke-only");
  if (short) await checkSigningOut(walk);
  else {
    await checkEffects(walk);
    await checkClosedWorkshop(walk);
    if (isOpen("skeleton")) await checkCharacters(walk);
    else results.releaseSkeletonBlocked = (await walk.refusesToEnter("skeleton")) && walk.isQuiet("skeleton");
    await checkRestOfHall(walk);
  }
  await save(path.join(client.data, RESULTS), results);
  if (!Object.values(results).every(Boolean))
    throw new Error(short ? "动作与音频工坊大厅检查失败" : "系统列表检查失败");
}

/** Leaves what is known of a failure, with the words on the page where it happened. */
async function reportFailure({ client, results }: Walk, error: unknown): Promise<void> {
  const { views, state, data } = client;
  const [open] = views.openSystems;
  const page = open === undefined ? undefined : views.find(open);
  await save(path.join(data, FAILURE), {
    error: error instanceof Error ? (error.stack ?? error.message) : String(error),
    state: state.live,
    results,
    page:
      (await page
        ?.run(
          `() => ({
          notice: document.getElementById("notice")?.textContent ?? "",
          body: document.body.innerText.slice(0, 2000),
          cards: document.querySelectorAll(".template-card").length,
        })`,
        )
        .catch(() => null)) ?? null,
  });
}
