import type { MapSource } from "../answers.ts";
import type { Page } from "../page.ts";
import type { PageState } from "../state.ts";
import type { Wizard } from "./state.ts";

export const changeWizard = ({ store }: Page, changes: Partial<Wizard>): void =>
  store.set({ wiz: { ...store.state.wiz, ...changes } });

export const boundMap = ({ wiz, sources }: PageState): MapSource | undefined =>
  sources.maps.maps.find(({ key }) => key === wiz.referenceMapKey);

/** Pictures or a map lead the style, in the place of the brief's words. */
export const wizardHasUiReference = ({ referenceImages, referenceMapKey }: Wizard): boolean =>
  referenceImages.length > 0 || referenceMapKey !== "";
