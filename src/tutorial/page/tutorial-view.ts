import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { glyph, icon } from "../../common/page/icon.ts";
import { renderAnimationOnly, type AnimationActions } from "./animation-view.ts";
import { renderContent, type ChapterActions } from "./chapter-view.ts";
import type { Surface } from "./layers.ts";
import type { MarkedScreenshot, PublishedWorkshop } from "./lessons/published.ts";
import { chapterMatches, renderSearchResults, twoDigits } from "./search.ts";

export interface Shown {
  readonly activeId: string;
  readonly activeChapterIdx: number;
  /** Of the demonstration, from 0 to 4. */
  readonly activeStep: number;
  /** The demonstration goes on by itself. */
  readonly playing: boolean;
  /** As it stands in the search field. */
  readonly searchText: string;
  readonly enlarged?: MarkedScreenshot;
}

export interface Lessons {
  readonly workshop: PublishedWorkshop;
  /** Those with a tab. */
  readonly workshops: readonly PublishedWorkshop[];
  /** Markup of the demonstration's current step. */
  readonly mock: string;
  /** Address of the pictures' folder. */
  readonly screenshots: string;
}

export interface TutorialActions extends AnimationActions, ChapterActions {
  readonly surface: Surface;
  readonly pictureSurface: Surface;
  readonly close: () => void;
  readonly reduce: () => void;
  readonly search: (text: string) => void;
  readonly selectWorkshop: (id: string) => void;
}

/** Both layers, the lessons and the enlarged picture. */
export function tutorialView(shown: Shown, lessons: Lessons, actions: TutorialActions): TemplateResult {
  const { workshop, workshops, screenshots } = lessons;
  const { activeChapterIdx, searchText, enlarged } = shown;
  const searchQuery = searchText.trim().toLowerCase();
  const { surface, pictureSurface } = actions;
  return html`
    <dialog
      class="tovik-tut-backdrop"
      hidden
      aria-modal="true"
      aria-label="Tovik工坊使用教程"
      @pointerdown=${surface.press}
      @click=${surface.click}
      @cancel=${surface.cancel}
      @close=${surface.closed}
    >
      <div class="tovik-tut-panel">
        <header class="tovik-tut-top">
          <span class="badge" data-tone="accent">使用教程</span>
          <div class="grow">
            <h2>${workshop.name} · 使用教程</h2>
            <p class="note">哪块没搞懂，点左侧对应功能目录即可查看具体用法</p>
          </div>
          <label class="search">
            ${icon("search")}
            <input
              class="input"
              type="search"
              autocomplete="off"
              aria-label="搜索教程"
              placeholder="搜索不会用的功能，如：子页面、导出…"
              .value=${live(searchText)}
              @input=${(event: Event) => actions.search((event.target as HTMLInputElement).value)}
            />
          </label>
          <button class="btn quiet" aria-label="关闭使用教程" @click=${actions.close}>
            ${glyph("✕ ", "close")}关闭
          </button>
        </header>
        <div class="tovik-tut-tabs tabs" role="group" aria-label="切换工坊教程">
          ${renderTabs(workshops, workshop, actions)}
        </div>
        <div class="tovik-tut-body">
          <nav class="tovik-tut-toc" aria-label="功能目录">
            ${renderToc(workshop, activeChapterIdx, searchQuery, actions)}
          </nav>
          <div class="tovik-tut-content" tabindex="0" autofocus>
            ${
              searchQuery
                ? renderSearchResults(workshop, searchQuery, activeChapterIdx, actions.selectChapter)
                : renderContent(workshop, activeChapterIdx, actions, screenshots, () =>
                    renderAnimationOnly(workshop, shown, lessons.mock, actions),
                  )
            }
          </div>
        </div>
      </div>
    </dialog>
    <dialog
      class="tovik-tut-lightbox"
      hidden
      aria-modal="true"
      aria-label="界面截图预览"
      @pointerdown=${pictureSurface.press}
      @click=${pictureSurface.click}
      @cancel=${pictureSurface.cancel}
      @close=${pictureSurface.closed}
    >
      <header>
        <h2>${enlarged?.title || "界面截图预览"}</h2>
        <button class="btn" @click=${actions.reduce}>${glyph("✕ ", "close")}关闭大图</button>
      </header>
      <img alt="高清界面截图" src=${enlarged ? screenshots + enlarged.file : "data:,"} />
    </dialog>
  `;
}

const renderTabs = (
  workshops: readonly PublishedWorkshop[],
  active: PublishedWorkshop,
  { selectWorkshop }: TutorialActions,
): readonly TemplateResult[] =>
  workshops.map(
    ({ id, name, tone }) =>
      html`<button data-tone=${tone} aria-pressed=${id === active.id} @click=${() => selectWorkshop(id)}>
        <i class="dot"></i>${name}
      </button>`,
  );

const renderToc = (
  { name, chapters }: PublishedWorkshop,
  current: number,
  query: string,
  { selectChapter }: TutorialActions,
): TemplateResult =>
  html`<h3>${name} · 功能目录</h3>
    ${chapters.map(
      (chapter, at) =>
        html`<button
          class=${`row ${chapterMatches(chapter, query) ? "is-hit" : ""}`}
          aria-current=${!query && at === current}
          @click=${() => selectChapter(at)}
        >
          <span class="num">${twoDigits(at + 1)}</span>${chapter.title}
        </button>`,
    )}`;
