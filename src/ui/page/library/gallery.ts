import { html, nothing, type TemplateResult } from "lit-html";
import { glyph, icon } from "../../../common/page/icon.ts";
import { ART_STYLES, UI_SCREEN_TYPES } from "../../model/ui-model.served.ts";
import { emptyView } from "../empty-view.ts";
import { layoutCount, layoutGallery } from "../layouts/gallery.ts";
import type { Page } from "../page.ts";
import { firstName, unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import { onEmptyTrashClick } from "./actions.ts";
import { projectCount, projectGallery } from "./projects-view.ts";
import type { Nav } from "./state.ts";
import { taskCount, taskGallery } from "./tasks-view.ts";

const TITLES: Readonly<Record<Nav, string>> = {
  projects: "我的 UI 工程",
  layouts: "UI 布局库",
  templates: "UI 工程库",
  favorites: "我的收藏",
  tasks: "AI 制作任务",
  archived: "已归档界面",
  trash: "回收站",
};

/** What stands below the top bar: the view that was chosen in the sidebar. */
export function galleryView(state: PageState, page: Page): TemplateResult {
  const { nav, prefs } = state;
  return html`<header class="library-head">
      <h1 id="view-title">${TITLES[nav]}</h1>
      <span id="view-count" class="note">${countOf(state)}</span>
      <button
        id="new-layout-btn"
        class="btn push"
        ?hidden=${nav !== "layouts"}
        @click=${() => page.layouts.openCreateLayoutDialog()}
      >
        ${glyph("＋", "plus", "")} 新建布局
      </button>
      <button
        id="empty-trash-btn"
        class="btn danger push"
        ?hidden=${nav !== "trash" || prefs.trashed.length === 0}
        @click=${() => onEmptyTrashClick(page)}
      >
        ${icon("trash")}清空回收站
      </button>
    </header>
    ${filterBar(state, page)}
    <section id="gallery-section">${state.loaded ? contentOf(state, page) : unloadedView(state, page)}</section>`;
}

function countOf(state: PageState): string {
  if (!state.loaded) return "";
  if (state.nav === "layouts") return layoutCount(state);
  return state.nav === "tasks" ? taskCount(state) : projectCount(state, state.nav);
}

function contentOf(state: PageState, page: Page): unknown {
  if (state.nav === "layouts") return layoutGallery(state, page);
  return state.nav === "tasks" ? taskGallery(state, page) : projectGallery(state, state.nav, page);
}

const unloadedView = ({ loadError }: PageState, { library }: Page) =>
  loadError
    ? emptyView(
        "UI 工坊载入失败",
        loadError,
        html`<button class="btn" @click=${() => library.bootstrap()}>${icon("refresh")}重新载入</button>`,
      )
    : html`<div class="card-grid" aria-busy="true">
        ${Array.from(
          { length: 8 },
          () =>
            html`<div class="card"><div class="card-cover bone"></div><div class="bone half"></div></div>`,
        )}
      </div>`;

const TYPES = UI_SCREEN_TYPES.filter(({ hasLayoutPack }) => hasLayoutPack);
/** The first follows a reference, the last two have no works yet. */
const STYLES = ART_STYLES.slice(1, 9);

function filterBar({ nav, filterType, filterStyle }: PageState, { store }: Page): TemplateResult {
  return html`<div id="filter-bar" class="filters" ?hidden=${nav === "layouts" || nav === "tasks"}>
    <div class="filter">
      <span>类型</span>
      <div id="filter-type-group" class="chips" aria-label="类型">
        ${[{ id: "all", icon: "", name: "全部界面", desc: nothing }, ...TYPES].map(
          ({ id, icon: sign, name, desc }) =>
            html`<button
              class="chip"
              data-filter-type=${id}
              aria-pressed=${filterType === id}
              title=${desc}
              @click=${() => store.set({ filterType: id })}
            >
              ${sign ? unseenSign(sign) : nothing}${firstName(name)}</button
            >`,
        )}
      </div>
    </div>
    <div class="filter">
      <span>风格</span>
      <div id="filter-style-group" class="chips" aria-label="风格">
        ${[{ id: "all", name: "全部风格", desc: nothing }, ...STYLES].map(
          ({ id, name, desc }) =>
            html`<button
              class="chip"
              data-filter-style=${id}
              aria-pressed=${filterStyle === id}
              title=${desc}
              @click=${() => store.set({ filterStyle: id })}
            >
              ${name}
            </button>`,
        )}
      </div>
    </div>
  </div>`;
}
