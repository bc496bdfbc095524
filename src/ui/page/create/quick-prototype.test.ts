import { expect, test } from "vitest";
import { buildUiProjectFromWizard } from "../../model/wizard.ts";
import { initialState } from "../state.ts";
import { prototype } from "./quick-prototype.ts";
import type { Wizard } from "./state.ts";

test("a layout that was taken from a game with a login page gives one, which leads to the main page", () => {
  const game = buildUiProjectFromWizard({ includeLoginPage: true, selectedModules: ["btn-shop"] });
  const made = (changes: Partial<Wizard>) => {
    const state = initialState();
    const { pages } = prototype({
      ...state,
      layouts: [{ ...game, isLayout: true }],
      wiz: { ...state.wiz, layoutId: game.id, ...changes },
    });
    return pages.map(({ id, kind, widgets }) =>
      [kind, ...widgets.flatMap(({ action }) => (id === "page_login" && action.targetPageId) || [])].join(
        " → ",
      ),
    );
  };
  const login = "title-screen → page_main";
  expect(made({})).toEqual(["main-hud"]);
  expect(made({ includeLoginPage: true })).toEqual([login, "main-hud"]);
  expect(made({ includeLoginPage: true, createSubpages: true })).toEqual([login, "main-hud", "shop"]);
  expect(made({ createSubpages: true })).toEqual([login, "main-hud", "shop"]);
});
