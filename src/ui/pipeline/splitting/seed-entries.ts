import { fieldsOf, firstText, listOf, type Fields } from "../../../common/fields.ts";
import { buildLoginPageScaffold } from "../../model/login-page.ts";
import { asNumber } from "../../model/values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "../../model/widget-modules.ts";
import { buildUiProjectFromWizard, type UiWizardChoices } from "../../model/wizard.ts";
import type { DecomposeRequest } from "./contract.ts";
import { share } from "./layer-plan.ts";

/** What stands in for the agent's list of layers: those that the page had, or that a page of its kind usually has. */
export function seedEntries(request: DecomposeRequest, theme: Fields): Fields[] {
  const { existingWidgets = [], spec } = request;
  const seeds = existingWidgets.length > 0 ? existingWidgets : usualWidgets(request);
  return seeds.map(fieldsOf).map(({ id, moduleId, type, name, text, subtitle, x, y, w, h, ...seed }) => {
    const module = UI_WIDGET_MODULE_BY_ID.get(firstText(moduleId));
    const across = (value: unknown) => share(asNumber(value) / spec.canvasWidth);
    const down = (value: unknown) => share(asNumber(value) / spec.canvasHeight);
    return {
      id,
      moduleId: firstText(moduleId),
      type: type || "panel",
      name: firstText(name, text) || "部件",
      text: firstText(text),
      subtitle: firstText(subtitle),
      box: [across(x), down(y), across(w), down(h)],
      fontSize: seed.fontSize || 20,
      textColor: seed.textColor || theme.text,
      supportsSubpage: module?.supportsSubpage === true,
      subpageTitle: firstText(name, text),
      iconPrompt: firstText(seed.iconPrompt),
    };
  });
}

function usualWidgets({ params, spec, isLoginPage }: DecomposeRequest): readonly unknown[] {
  const { canvasWidth, canvasHeight } = spec;
  const fields = fieldsOf(params);
  if (isLoginPage)
    return buildLoginPageScaffold({ canvasWidth, canvasHeight, gameTitle: firstText(fields.name) }).widgets;
  const chosen = [fields.moduleIds, fields.selectedModules].map(listOf).find((ids) => ids.length > 0);
  const choices = { ...fields, selectedModules: chosen, includeLoginPage: false } as UiWizardChoices;
  return buildUiProjectFromWizard(choices).pages[0]?.widgets ?? [];
}
