import { expect, test } from "vitest";
import { UI_WIDGET_MODULES } from "../../../src/ui/model/widget-modules.ts";
import { apart, withModules } from "./chosen-modules.ts";
import { gameZones } from "./game-screen.ts";
import { GAMES, gameOf, wordsOf } from "./games.ts";
import { hudZones } from "./hud.ts";
import { lexiconOf } from "./lexicon.ts";
import { pageZones } from "./page-frame.ts";
import type { Zone } from "./zones.ts";

const ALL = UI_WIDGET_MODULES.map(({ name }) => name);
const CHOICES = [
  ["聊天频道框", "小地图雷达", "排行榜入口"],
  ALL.filter((name) => name.endsWith("入口")),
  ALL.filter((name) => !name.endsWith("入口")),
  ALL,
];

const words = lexiconOf("仙侠");
/** What screens are drawn when a game isn't known, or a page of one is wanted. */
const SCREENS: Readonly<Record<string, (ratio: number, modules: readonly string[]) => readonly Zone[]>> = {
  hud: (ratio, modules) => apart(hudZones({ modules, ratio, words, seed: "1" })),
  shop: (ratio, modules) =>
    pageZones({ kind: "shop", title: "商城", frame: "root", upright: ratio < 1, ratio, words, modules }),
  ...Object.fromEntries(
    GAMES.map((game) => [
      game,
      (ratio: number) => {
        const { screen, world } = gameOf(game);
        return gameZones(screen(wordsOf({ genre: world, game }), "", world), ratio);
      },
    ]),
  ),
};

test("whatever functions are chosen are on the screen, each in a place of its own", () => {
  const faults = Object.entries(SCREENS).flatMap(([name, screen]) =>
    [16 / 9, 1, 9 / 16].flatMap((ratio) =>
      CHOICES.flatMap((modules) => {
        const zones = withModules({ modules, ratio, words, screen: (r) => screen(r, modules) });
        const lost = modules.filter(
          (module) =>
            module.endsWith("入口") &&
            !zones.some(
              ({ name: own, text = "" }) => own === module || (text.length > 1 && module.includes(text)),
            ),
        );
        const added = zones.filter((zone) => modules.includes(zone.name));
        const isApart = apart(added).length === added.length;
        return lost.length > 0 || !isApart ? [`${name} ${ratio.toFixed(2)}: ${lost.join()} ${isApart}`] : [];
      }),
    ),
  );
  expect(faults).toEqual([]);
});
