import type { UiProject } from "../../contract.ts";
import { isEditorJob } from "../job-words.ts";
import type { PageState } from "../state.ts";
import type { Nav } from "./state.ts";

/** The views that list projects and templates. */
export type ProjectNav = Exclude<Nav, "layouts" | "tasks">;

/** The projects and templates of a view of the library, unfiltered. */
export function documentsOf(state: PageState, view: ProjectNav): readonly UiProject[] {
  const { projects, templates, prefs } = state;
  const [favorites, archived, trashed] = [prefs.favorites, prefs.archived, prefs.trashed].map(
    (ids) => new Set(ids),
  ) as [Set<string>, Set<string>, Set<string>];
  const inUse = ({ id }: UiProject) => !trashed.has(id) && !archived.has(id);
  const all = [...projects, ...templates];
  switch (view) {
    case "projects":
      return projects.filter(inUse);
    case "templates":
      return templates.filter(inUse);
    case "favorites":
      return all.filter(({ id }) => favorites.has(id) && !trashed.has(id));
    case "archived":
      return all.filter(({ id }) => archived.has(id) && !trashed.has(id));
    case "trash":
      return all.filter(({ id }) => trashed.has(id));
  }
}

export function navCounts(state: PageState): Readonly<Record<Nav, number>> {
  const { archived } = state.prefs;
  return {
    projects: documentsOf(state, "projects").length,
    layouts: state.layouts.length,
    templates: documentsOf(state, "templates").length,
    // An archived favourite is listed there too, but counted only here below.
    favorites: documentsOf(state, "favorites").filter(({ id }) => !archived.includes(id)).length,
    tasks: state.jobs.filter((job) => !isEditorJob(job)).length,
    archived: documentsOf(state, "archived").length,
    trash: documentsOf(state, "trash").length,
  };
}
