import { html, nothing, type TemplateResult } from "lit-html";
import { glyph } from "../../common/page/icon.ts";
import type { MarkedScreenshot, PublishedChapter, PublishedWorkshop } from "./lessons/published.ts";
import { markedText } from "./marked-text.ts";
import { twoDigits } from "./search.ts";

export interface ChapterActions {
  readonly selectChapter: (chapter: number) => void;
  readonly enlarge: (shot: MarkedScreenshot) => void;
}

const block = (heading: string, content: unknown): TemplateResult =>
  html`<section>
    <h4>${heading}</h4>
    ${content}
  </section>`;

/** The whole chapter: what it has, always in the same order. `animation` is the demonstration's box. */
export function renderContent(
  workshop: PublishedWorkshop,
  at: number,
  { selectChapter, enlarge }: ChapterActions,
  screenshots: string,
  animation: () => TemplateResult,
): TemplateResult {
  const { chapters, name, tone } = workshop;
  const chapter = chapters[at] as PublishedChapter;
  const { title, lead, steps, shot, tips, shortcuts, bridges } = chapter;
  const turn = (to: number, label: string, text: unknown) =>
    chapters[to]
      ? html`<button class="btn quiet" title=${chapters[to].title} @click=${() => selectChapter(to)}>
          <span class="note">${label}</span><span class="cut">${text}</span>
        </button>`
      : html`<span></span>`;
  return html`
    <header class="tovik-tut-head">
      <span class="badge" data-tone=${tone}>
        ${name} · ${twoDigits(at + 1)} / ${twoDigits(chapters.length)}
      </span>
      <h3>${title}</h3>
      <p class="tut-lead">${lead}</p>
      ${at === 0 && workshop.summary ? html`<p class="tut-summary">${workshop.summary}</p>` : nothing}
    </header>
    ${
      steps
        ? block(
            "操作方法",
            html`<ol class="tovik-tut-steps">
            ${steps.map(
              (step) =>
                html`<li>
                  <b>${step.title}</b>
                  <p>${markedText(step.desc)}</p>
                </li>`,
            )}
          </ol>`,
          )
        : nothing
    }
    ${shot ? block("界面位置说明", renderShotBlock(shot, screenshots, enlarge)) : nothing}
    ${chapter.showAnim ? block("整体制作流程速览", animation()) : nothing}
    ${
      tips
        ? block(
            "常见问题与小技巧",
            html`<div class="tovik-tut-tips">
            ${tips.map(
              (tip) =>
                html`<div>
                  <b>${glyph("💡 ", "bulb")}${tip.name}</b>
                  <p>${markedText(tip.desc)}</p>
                </div>`,
            )}
          </div>`,
          )
        : nothing
    }
    ${
      shortcuts
        ? block(
            "常用快捷键",
            html`<ul class="tovik-tut-keys">
            ${shortcuts.map(({ key, desc }) => html`<li>${desc}<kbd class="kbd">${key}</kbd></li>`)}
          </ul>`,
          )
        : nothing
    }
    ${
      bridges
        ? block(
            "与其他工坊配合使用",
            html`<ul class="tovik-tut-bridges">
            ${bridges.map(({ target, desc }) => html`<li><b>${target}</b>${desc}</li>`)}
          </ul>`,
          )
        : nothing
    }
    <nav class="tovik-tut-pager" aria-label="上下章节切换">
      ${turn(at - 1, "← 上一节", chapters[at - 1]?.title)} ${turn(at + 1, "下一节 →", chapters[at + 1]?.title)}
    </nav>
  `;
}

/** Marks a picture that can't be had: its markers and texts still tell where things are. */
const mark = (missing: boolean) => (event: Event) =>
  (event.currentTarget as HTMLElement).classList.toggle("is-missing", missing);

const renderShotBlock = (
  shot: MarkedScreenshot,
  screenshots: string,
  enlarge: ChapterActions["enlarge"],
): TemplateResult =>
  html`<div class="tovik-tut-shot">
    <button class="tut-picture" @click=${() => enlarge(shot)}>
      <img
        loading="lazy"
        width="1500"
        height="884"
        src=${screenshots + shot.file}
        alt=${shot.title}
        @load=${mark(false)}
        @error=${mark(true)}
      />
      ${shot.callouts.map(({ n, x, y }) => html`<i class="tut-marker" data-x=${x} data-y=${y}>${n}</i>`)}
      <span class="tut-hint">${glyph("🔍 ", "search")}点击放大看界面大图</span>
    </button>
    <div>
      <b>${shot.title}</b>
      <p>${shot.desc}</p>
      <ol>
        ${shot.callouts.map(({ n, text }) => html`<li><i class="tut-marker">${n}</i>${text}</li>`)}
      </ol>
    </div>
  </div>`;
