import { readFile } from "node:fs/promises";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import path from "node:path";
import { exactText, fieldsOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { type Effort, isEffort, isSafeModel } from "./antigravity-models.ts";
import type { AgentAccount } from "./contract.ts";

export interface AgyAccountInfo {
  /** Whether the agent was ever set up on this machine. */
  readonly hasLocalState: boolean;
  readonly defaultModel: string;
  readonly defaultEffort: Effort | "";
  readonly account: AgentAccount;
}

/** Reads who is signed in, and the user's own defaults, from the agent's settings. Nothing is ever written there. */
export async function readAgyAccountInfo(
  options: { readonly home?: string; readonly userHome?: string; readonly env?: NodeJS.ProcessEnv } = {},
): Promise<AgyAccountInfo> {
  const env = options.env ?? process.env;
  const home = options.home || env.GEMINI_CLI_HOME || path.join(options.userHome ?? homedir(), ".gemini");
  const [settings, accounts] = await Promise.all([
    readRecord(path.join(home, "antigravity-cli", "settings.json")),
    readRecord(path.join(home, "google_accounts.json")),
  ]);
  const email = exactText(accounts.active)?.trim() || exactText(accounts.email)?.trim() || "";
  const model = (exactText(settings.model) ?? exactText(settings.defaultModel) ?? "").trim();
  const effort = exactText(settings.effort)?.trim().toLowerCase();
  const byKey = settings.modelProvider === "gemini" && !!env.GEMINI_API_KEY?.trim();
  return {
    hasLocalState:
      byKey ||
      Object.keys(settings).length > 0 ||
      existsSync(path.join(home, "antigravity", "antigravity_state.pbtxt")),
    defaultModel: isSafeModel(model) ? model : "",
    defaultEffort: isEffort(effort) ? effort : "",
    account: {
      ...(byKey
        ? { type: "api_key", name: "Antigravity (API Key)", credentialSource: "api_key" }
        : {
            type: "antigravity",
            name: email || "本机 Antigravity 账号",
            credentialSource: "antigravity_cli",
          }),
      email,
      planType: "antigravity",
      requiresOpenaiAuth: false,
    },
  };
}

async function readRecord(file: string): Promise<Fields> {
  try {
    return fieldsOf(parseJson(await readFile(file, "utf8")));
  } catch {
    return {}; // missing or broken: the agent's own business
  }
}
