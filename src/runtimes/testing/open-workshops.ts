import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../../common/build.ts";
import { errorMessage } from "../../common/error-message.ts";
import type { CharacterHostOptions, EffectsHostOptions } from "../../hosting/contract.ts";
import type { SlotGate } from "../../hosting/run-in-slot.ts";
import { TemplateHost } from "../character-host.ts";
import { createEffectsClient } from "../effects-client.ts";
import type { SystemHost } from "../effects-host.ts";
import { TestAgent } from "./test-agent.ts";

const published = path.resolve(appFolder, "../services/published");

const shared = (folder: string, agent: TestAgent) => ({
  storage: folder,
  directory: folder,
  tutorialDirectory: folder,
  localCodex: agent,
  canStartTask: () => undefined,
  onTaskChange: () => undefined,
  onGenerationCompleted: () => undefined,
  pageDirectory: async () => undefined,
  verify: () => undefined,
  onExit: () => undefined,
});

/** What an agent does in a turn: it may `say` something and answer what it writes into the job's folder; null when the
 * turn doesn't end. */
type Written = string | null | undefined;
type Answer = (say: (text: string) => void) => Written | Promise<Written>;

/** Ends each turn after its answer. Where that throws, the turn fails with its words. */
function answerTurns(
  agent: TestAgent,
  event: (event: { method: string; params: Record<string, unknown> }) => unknown,
  file: string,
  answer: Answer,
): void {
  agent.before = async (method) => {
    if (method !== "turn/start") return;
    const { cwd = "", threadId = "" } = agent.last(method) as Record<string, string>;
    let turn: object = { status: "completed" };
    try {
      const text = await answer((said) =>
        event({
          method: "item/completed",
          params: { threadId, item: { type: "agentMessage", text: said } },
        }),
      );
      if (text === null) return;
      if (text !== undefined) await writeFile(path.join(cwd, file), text);
    } catch (error) {
      turn = { status: "failed", error: { message: errorMessage(error) } };
    }
    setTimeout(event, 0, { method: "turn/completed", params: { threadId, turn } });
  };
}

/** The built effects workshop, with the published library and an agent that designs `recipe`. */
export async function openEffectsWorkshop(
  folder: string,
  recipe: Answer = () => undefined,
  slotGate?: SlotGate,
): Promise<SystemHost> {
  const agent = new TestAgent();
  const host = createEffectsClient({
    ...shared(folder, agent),
    slotGate,
    runtime: path.join(appFolder, "effects-runtime.zip"),
    authorizeLocal: () => undefined,
    api: async (endpoint: string) => {
      const file = endpoint.includes("bundle") ? "bundles/effects.json" : "effects/catalog.json";
      return JSON.parse(await readFile(path.join(published, file), "utf8")) as unknown;
    },
    downloadCatalog: async (endpoint: string) => {
      const [, id = "", file = ""] = /catalog\/(.+?)\/assets\/(.+)$/.exec(endpoint) ?? [];
      return readFile(path.join(published, "effects", id, decodeURIComponent(file)));
    },
  } as unknown as EffectsHostOptions);
  answerTurns(agent, (event) => host.event(event), "recipe.json", recipe);
  await host.start("ann");
  return host;
}

/** The built character workshop with an agent that decides on `look`. */
export async function openCharacterWorkshop(
  folder: string,
  look: Answer = () => undefined,
): Promise<TemplateHost> {
  const agent = new TestAgent();
  const host = new TemplateHost({
    ...shared(folder, agent),
    runtime: path.join(appFolder, "template-runtime.zip"),
    nativeDirectory: folder,
    verifyInference: () => undefined,
  } as unknown as CharacterHostOptions);
  answerTurns(agent, (event) => host.event(event), "look.json", look);
  await host.start("ann");
  return host;
}
