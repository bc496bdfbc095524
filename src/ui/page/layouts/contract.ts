import type { UiLayoutCategory, UiProject } from "../../contract.ts";

export interface PickerOptions {
  /** Login pages when `isLoginPage`, else sub-pages. */
  readonly scope?: UiLayoutCategory;
  readonly title?: string;
  readonly subtitle?: string;
  readonly initialCat?: string;
  readonly initialOrient?: "landscape" | "portrait";
  /** "free" for none. */
  readonly selectedLayoutId?: string;
  readonly isLoginPage?: boolean;
  readonly wantPortrait?: boolean;
  readonly preferScreenType?: string;
  /** Called once with the choice, with nothing for a free composition; not at all when the picker is just closed. */
  readonly onSelect?: (layout: UiProject | undefined) => void;
}

export interface PickerContext {
  readonly scope: UiLayoutCategory;
  readonly title: string;
  readonly subtitle: string;
  readonly activeCat: string;
  readonly orientFilter: "all" | "landscape" | "portrait";
  readonly defaultOrient: "landscape" | "portrait";
  readonly ctrlFilter: string;
  readonly searchQuery: string;
  readonly selectedLayoutId: string;
  readonly hoverLayoutId: string;
  readonly wantPortrait: boolean;
  readonly preferScreenType: string;
  readonly onSelect: ((layout: UiProject | undefined) => void) | undefined;
}

/** The account's own layouts and the built-in ones: choosing, making and editing them. */
export interface Layouts {
  /** The one dialog for every place that bases a page on a layout. */
  openSubpageLayoutPickerDialog(options: PickerOptions): void;
  openCreateLayoutDialog(): void;
  /** Opens a layout in the editor; of a built-in one, a copy of the account's own. */
  openLayoutForEdit(layoutId: string): void;
}
