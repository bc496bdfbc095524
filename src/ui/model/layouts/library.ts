import type { UiProject } from "../../contract.ts";
import { assemblePureLayout } from "./assemble.ts";
import { battleActionLayouts } from "./battle-action.ts";
import { battleTurnLayouts } from "./battle-turn.ts";
import { characterLayouts } from "./character.ts";
import type { LayoutDefinition } from "./definition.ts";
import { dungeonLayouts } from "./dungeon.ts";
import { forgeLayouts } from "./forge.ts";
import { gachaLayouts } from "./gacha.ts";
import { inventoryLayouts } from "./inventory.ts";
import { loginLayouts } from "./login.ts";
import { mailLayouts } from "./mail.ts";
import { mainHudLayouts } from "./main-hud.ts";
import { profileLayouts } from "./profile.ts";
import { questLayouts } from "./quest.ts";
import { rankLayouts } from "./rank.ts";
import { settingsLayouts } from "./settings.ts";
import { shopLayouts } from "./shop.ts";
import { skillsLayouts } from "./skills.ts";
import { slgSimHudLayouts } from "./slg-sim-hud.ts";
import { socialLayouts } from "./social.ts";
import { worldmapLayouts } from "./worldmap.ts";

const kinds = {
  login: loginLayouts,
  "main-hud": mainHudLayouts,
  "slg-sim-hud": slgSimHudLayouts,
  "battle-action": battleActionLayouts,
  "battle-turn": battleTurnLayouts,
  inventory: inventoryLayouts,
  settings: settingsLayouts,
  shop: shopLayouts,
  character: characterLayouts,
  skills: skillsLayouts,
  quest: questLayouts,
  gacha: gachaLayouts,
  dungeon: dungeonLayouts,
  forge: forgeLayouts,
  worldmap: worldmapLayouts,
  profile: profileLayouts,
  mail: mailLayouts,
  social: socialLayouts,
  rank: rankLayouts,
} satisfies Readonly<Record<string, readonly LayoutDefinition[]>>;

export type LayoutKindId = keyof typeof kinds;

export const LAYOUTS_BY_KIND: Readonly<Record<LayoutKindId, readonly LayoutDefinition[]>> = kinds;

/** Libraries show the layouts in runs of a kind, each taking up where the kind's last run ended. */
const RUNS: readonly (readonly [LayoutKindId, number])[] = [
  ["main-hud", 5],
  ["battle-action", 5],
  ["battle-turn", 5],
  ["slg-sim-hud", 5],
  ["login", 5],
  ["inventory", 2],
  ["character", 1],
  ["skills", 1],
  ["inventory", 1],
  ["gacha", 1],
  ["shop", 4],
  ["quest", 1],
  ["dungeon", 1],
  ["rank", 1],
  ["social", 1],
  ["quest", 1],
  ["inventory", 1],
  ["settings", 4],
  ["shop", 1],
  ["character", 3],
  ["skills", 3],
  ["quest", 2],
  ["gacha", 2],
  ["dungeon", 2],
  ["forge", 3],
  ["worldmap", 3],
  ["profile", 3],
  ["mail", 3],
  ["social", 2],
  ["rank", 2],
  ["login", 5],
  ["main-hud", 5],
  ["slg-sim-hud", 5],
  ["battle-action", 5],
  ["battle-turn", 5],
  ["inventory", 6],
  ["settings", 6],
  ["shop", 5],
  ["character", 6],
  ["skills", 6],
  ["quest", 6],
  ["gacha", 7],
  ["dungeon", 7],
  ["forge", 7],
  ["worldmap", 7],
  ["profile", 7],
  ["mail", 7],
  ["social", 7],
  ["rank", 7],
];

function inLibraryOrder(): LayoutDefinition[] {
  const taken = new Map<LayoutKindId, number>();
  return RUNS.flatMap(([kind, number]) => {
    const start = taken.get(kind) ?? 0;
    taken.set(kind, start + number);
    return LAYOUTS_BY_KIND[kind].slice(start, start + number);
  });
}

const definitions = inLibraryOrder();
const assembled: string[] = [];
let _cachedBuiltinLayouts: string | undefined;

/** Makes one more layout ready, and answers whether there was one left. All of them together take a while, in which a
 * host has other things to do too. */
export function assembleNextLayout(): boolean {
  const next = definitions[assembled.length];
  if (next) assembled.push(JSON.stringify(assemblePureLayout(next)));
  return next !== undefined;
}

/** All built-in layouts as JSON: some megabytes, ready to be sent. */
export function builtinLayoutsJson(): string {
  while (assembleNextLayout()) continue;
  return (_cachedBuiltinLayouts ??= `[${assembled.join()}]`);
}

/** A copy of all built-in layouts, to keep and to change. */
export const buildBuiltinLayouts = (): UiProject[] => JSON.parse(builtinLayoutsJson()) as UiProject[];

/** There are none: what users start from are layouts. */
export const buildBuiltinTemplates = (): UiProject[] => [];
