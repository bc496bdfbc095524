/*
 * Builds a small world for tests of OnlineUpdate: a maker publishes three releases one after
 * another, a server offers the maker's published folder, and open creates an updater that is set
 * to 1.0.0 and reads from that server. Maker, server and updates folder are shared by all updaters
 * of one machine.
 */
import path from "node:path";
import { Maker } from "../../../services/release/testing/maker.ts";
import { serveReleases } from "../../../services/release/testing/serve-releases.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE } from "../../common/client-files.ts";
import type { UpdateState } from "../contract.ts";
import { OnlineUpdate, type OnlineUpdateOptions } from "../online-update.ts";

/** A machine with 1.0.0, whose maker has published 1.0.1 and 1.0.2. */
export async function openMachine(channel: "release" | "local" = "release") {
  const maker = await Maker.open();
  await maker.change({ [CLIENT_EXECUTABLE]: "no program" });
  const installed = await maker.release("1.0.0", channel);
  for (const version of ["1.0.1", "1.0.2"]) {
    // The archive's text differs by version, so a test can tell from the content which release it
    // has.
    await maker.change({ [CLIENT_ARCHIVE]: `program of ${version}` });
    await maker.release(version, channel);
  }
  const server = await serveReleases(maker.published.folder);
  const root = path.join(maker.folder, "updates", channel);
  // A second call gives a new updater on the same root, much like a client that starts again. The
  // given options come last and replace the defaults.
  const open = (options: Partial<OnlineUpdateOptions> = {}) => {
    const states: UpdateState[] = [];
    const updater = new OnlineUpdate({
      root,
      stageRoots: [],
      profile: channel,
      currentVersion: "1.0.0",
      currentRevision: 1,
      key: maker.key.publicPem,
      baseURL: `${server.url}client-updates/v2`,
      deltaBaseURL: `${server.url}client-updates/v3/`,
      retryDelay: 1,
      executable: path.join(installed, CLIENT_EXECUTABLE),
      ...options,
    });
    // The list grows with each state reported from here on, so a test can check their order and
    // not just the last.
    updater.onState = (state) => states.push(state);
    return { updater, states };
  };
  return { maker, installed, server, root, open };
}
