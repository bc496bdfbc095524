import { html } from "lit-html";
import type { View } from "../page.ts";
import { deletionView } from "./deletion.ts";
import { sidebarView, topBarView } from "./frame-view.ts";
import { galleryView } from "./gallery.ts";
import { pendingConfirmView } from "./pending-confirm.ts";

const libraryView: View = (state, page) =>
  html`<main class="library-main" ?hidden=${state.editing}>
    ${topBarView(state, page)} ${galleryView(state, page)}
  </main>`;

export const libraryViews: readonly View[] = [sidebarView, libraryView, pendingConfirmView, deletionView];
