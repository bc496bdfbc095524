import { html, type TemplateResult } from "lit-html";
import { glyph } from "../../common/page/icon.ts";
import type { PublishedChapter, PublishedWorkshop } from "./lessons/published.ts";
import { markedText } from "./marked-text.ts";

/** Whether the query, trimmed and in lower case, stands in a text of the chapter. */
export function chapterMatches(chapter: PublishedChapter, query: string): boolean {
  const { title, lead, steps = [], tips = [], shortcuts = [], bridges = [], shot } = chapter;
  const texts = [
    title,
    lead,
    ...steps.flatMap((step) => [step.title, step.desc]),
    ...tips.flatMap((tip) => [tip.name, tip.desc]),
    ...shortcuts.flatMap((shortcut) => [shortcut.key, shortcut.desc]),
    ...bridges.flatMap((bridge) => [bridge.target, bridge.desc]),
    ...(shot ? [shot.title, shot.desc] : []),
  ];
  return query !== "" && texts.join(" ").toLowerCase().includes(query);
}

export const twoDigits = (number: number): string => String(number).padStart(2, "0");

export function renderSearchResults(
  { name, chapters }: PublishedWorkshop,
  query: string,
  current: number,
  selectChapter: (chapter: number) => void,
): TemplateResult {
  const found = chapters.flatMap((chapter, at) => (chapterMatches(chapter, query) ? [{ chapter, at }] : []));
  if (found.length === 0)
    return html`<div class="empty">
      <h3>在「${name}」中未找到包含“${query}”的说明</h3>
      <p class="note">可以换个关键词（例如：新建、重绘、音效、导出），或点击上方切换其他工坊教程。</p>
    </div>`;
  const has = (...texts: string[]) => texts.join(" ").toLowerCase().includes(query);
  return html`
    <div class="tovik-tut-found">
      <h3>找到 ${found.length} 个相关功能章节</h3>
      <button class="btn small" @click=${() => selectChapter(current)}>返回章节目录浏览</button>
    </div>
    ${found.map(
      ({ chapter, at }) => html`
        <article class="tovik-tut-result">
          <header>
            <span class="badge">第 ${twoDigits(at + 1)} 节</span>
            <h4>${chapter.title}</h4>
            <button class="btn quiet small" @click=${() => selectChapter(at)}>查看完整章节 →</button>
          </header>
          <p>${chapter.lead}</p>
          ${(chapter.steps ?? [])
            .filter(({ title, desc }) => has(title, desc))
            .map(({ title, desc }) => html`<p class="tut-hit">• <b>${title}</b>：${markedText(desc)}</p>`)}
          ${(chapter.tips ?? [])
            .filter((tip) => has(tip.name, tip.desc))
            .map(
              (tip) =>
                html`<p class="tut-hit">${glyph("💡 ", "bulb")}<b>${tip.name}</b>：${markedText(tip.desc)}</p>`,
            )}
        </article>
      `,
    )}
  `;
}
