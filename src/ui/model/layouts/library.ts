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
