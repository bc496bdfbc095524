/*
 * Draws the hall's status bar from agent states that come out of a connection attempt instead of
 * being written by hand. Each entry picks a provider, a factory that builds the bridge for a given
 * home and, for some, environment variables; the state that LocalCodex answers with is then handed
 * to openHall as the page's codex. The home is created first because both the factories and
 * LocalCodex need it.
 */
import { existsSync } from "node:fs";
import { mkdtemp, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { Antigravity, Codex, LocalCodex } from "../../agents/agents.ts";
import type { AgentBridgeFactory, AgentProvider } from "../../agents/contract.ts";
import type { Look } from "../../common/testing/look.ts";
import { practiceAgent } from "../../common/testing/practice-agent.ts";
import { openHall } from "../testing/recorded.ts";

const root = path.resolve(import.meta.dirname, "../../..");
const real = path.join(root, "out/tools/codex/node_modules/@openai/codex/bin/codex.js");

/** The hall's status bar with the state that a real connection has come to. */
const look = (
  name: string,
  provider: AgentProvider,
  factory: (home: string) => AgentBridgeFactory,
  environment: Readonly<Record<string, string>> = {},
): Look => ({
  name: `hall-agent-${name}`,
  async open(browser) {
    const home = await mkdtemp(path.join(tmpdir(), "tovik-look-"));
    await writeFile(
      path.join(home, "config.toml"),
      'model_provider = "own"\n[model_providers.own]\nname = "own"\nbase_url = "http://127.0.0.1:9"\nwire_api = "responses"\nrequires_openai_auth = false\n',
    );
    // The copy is taken before the look's own variables go in and is put back afterwards, so
    // PRACTICE_AGENT set to signed-out does not carry over into a look opened later.
    const before = { ...process.env };
    Object.assign(process.env, environment);
    const local = new LocalCodex(home, { codex: factory(home), antigravity: factory(home) }, { delays: [] });
    const codex = await local.refresh("ann", false, provider);
    local.close();
    process.env = before;
    return openHall(browser, { codex }, {}, { width: 1500, height: 1000 });
  },
});

const codex =
  (executable: string): ((home: string) => AgentBridgeFactory) =>
  (home) =>
  (directory, event) =>
    new Codex(directory, event, { executable, home });
/**
 * Without an executable the option is left out altogether, and PATH is empty, so a search along it
 * finds nothing; the missing look depends on this.
 */
const antigravity =
  (executable?: string): ((home: string) => AgentBridgeFactory) =>
  (home) =>
  (directory, event) =>
    new Antigravity(directory, event, {
      home,
      userHome: home,
      env: { PATH: "" },
      ...(executable && { executable }),
    });

export const looks: readonly Look[] = [
  look("practice", "codex", codex(practiceAgent)),
  ...(existsSync(real) ? [look("real", "codex", codex(real))] : []), // `npm test` installs it
  look("antigravity", "antigravity", antigravity(practiceAgent)),
  look("missing", "antigravity", antigravity()),
  look("signed-out", "antigravity", antigravity(practiceAgent), { PRACTICE_AGENT: "signed-out" }),
  look("codex-signed-out", "codex", codex(practiceAgent), { PRACTICE_AGENT: "signed-out" }),
];
