import { html, noChange } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import type { View } from "../page.ts";
import { deletionView } from "./deletion.ts";
import { sidebarView, topBarView } from "./frame-view.ts";
import { galleryView } from "./gallery.ts";
import { pendingConfirmView } from "./pending-confirm.ts";

/** While the editor stands in its place, what it shows rests: a drag on the canvas draws the page sixty times a second. */
const libraryView: View = (state, page) =>
  html`<main class="library-main" ?hidden=${state.editing}>
    ${state.editing ? noChange : html`${topBarView(state, page)} ${galleryView(state, page)}`}
  </main>`;

const menuView: View = (state, page) => {
  const { editing, nav, projects, templates, layouts, jobs, prefs, loaded, sources } = state;
  return guard([editing, nav, projects, templates, layouts, jobs, prefs, loaded, sources], () =>
    sidebarView(state, page),
  );
};

export const libraryViews: readonly View[] = [menuView, libraryView, pendingConfirmView, deletionView];
