import type { UiJobView, UiProject } from "../../contract.ts";
import { BUILTIN_UI_EFFECTS, BUILTIN_UI_SOUNDS } from "../../model/ui-model.served.ts";
import type { DeleteQuestion } from "./deletion.ts";
import type { AiStatus, LibraryPrefs, Sources } from "../answers.ts";

export type Nav = "projects" | "layouts" | "templates" | "favorites" | "tasks" | "archived" | "trash";
export type TaskFilter = "running" | "attention" | "done" | "all";

/** What the account has, and which part of it the library shows. */
export interface LibraryState {
  readonly ai: AiStatus;
  /** The records of these lists are replaced when they change, never changed in place. */
  readonly projects: readonly UiProject[];
  readonly templates: readonly UiProject[];
  readonly layouts: readonly UiProject[];
  readonly jobs: readonly UiJobView[];
  readonly prefs: LibraryPrefs;
  readonly sources: Sources;
  /** Once the map workshop was missing, the page's texts no longer speak of reference maps. */
  readonly mapsUnmentioned: boolean;
  readonly loaded: boolean;
  readonly loadError: string;

  readonly nav: Nav;
  readonly taskFilter: TaskFilter;
  readonly search: string;
  readonly filterType: string;
  readonly filterStyle: string;
  readonly layoutTopFilter: string;
  readonly layoutScreenFilter: string;
  readonly layoutOrientFilter: string;
  readonly layoutControlFilter: string;

  /** Designs that wait for a yes and that the user has waved away: job id, colon, status. */
  readonly dismissedConfirmKeys: ReadonlySet<string>;

  /** What the delete dialog asks, or asked last. */
  readonly pendingDeleteAction: DeleteQuestion | undefined;
  /** The question whose deletion is under way. */
  readonly deleting: DeleteQuestion | undefined;
}

export const LIBRARY: LibraryState = {
  ai: { available: false, connected: false, providerName: "检测中" },
  projects: [],
  templates: [],
  layouts: [],
  jobs: [],
  prefs: { favorites: [], archived: [], trashed: [] },
  sources: {
    maps: { maps: [], connected: false },
    effects: { builtin: BUILTIN_UI_EFFECTS, personal: [], shared: [], connected: false },
    audio: { builtin: BUILTIN_UI_SOUNDS, personal: [], library: [], connected: false },
  },
  mapsUnmentioned: false,
  loaded: false,
  loadError: "",

  nav: "projects",
  taskFilter: "running",
  search: "",
  filterType: "all",
  filterStyle: "all",
  layoutTopFilter: "all",
  layoutScreenFilter: "all",
  layoutOrientFilter: "all",
  layoutControlFilter: "all",

  dismissedConfirmKeys: new Set(),

  pendingDeleteAction: undefined,
  deleting: undefined,
};
