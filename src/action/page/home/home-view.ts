import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { closeDialog, dialogView } from "../../../common/page/dialog-view.ts";
import { fileInput } from "../../../common/page/form-fields.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import { moveInRow } from "../../../common/page/move-in-row.ts";
import type { PageState } from "../state.ts";
import { tutorialButton } from "../tutorial-button.ts";
import type { Units } from "../units.ts";
import { CONFIRM, DELETE, DELETE_STATUS, UNDO, type ActionCardItem } from "./home.ts";
import { allActionCategories, allActionTags } from "./taxonomy.ts";

export function homeView(state: PageState, units: Units): TemplateResult {
  const { listStatus, removal, search, busy } = state;
  const { store, home, session, taxonomyDialog } = units;
  return html`<main class="home">
    <header class="home-top">
      <div>
        <p class="eyebrow">Tovik工坊</p>
        <h1>动作工坊</h1>
      </div>
      ${tutorialButton("action-tutorial-btn")}
      <button
        class="btn"
        id="restore-draft"
        @click=${() => document.getElementById("restore-draft-file")?.click()}
      >
        ${icon("upload")}恢复草稿
      </button>
      ${fileInput({
        id: "restore-draft-file",
        accept: ".json,application/json",
        take: ([file]) => file && session.restoreDraft(file),
      })}
      <button class="btn primary" id="new-project" @click=${session.create}>${glyph("＋", "plus")} 新建动作</button>
    </header>
    <section id="skill-list" aria-labelledby="skill-list-title">
      <div class="home-head">
        <h2 id="skill-list-title">动作列表</h2>
        <p class="note" id="skill-list-status" role="status" ?data-error=${listStatus.failed}>${listStatus.text}</p>
        <button
          class="btn small"
          id=${UNDO}
          ?hidden=${!removal}
          ?disabled=${busy.has(UNDO)}
          aria-busy=${busy.has(UNDO)}
          @click=${home.undoDeleteActionCard}
        >
          ${icon("undo", "small")}撤销删除
        </button>
        <label class="search">
          ${icon("search", "small")}
          <input
            class="input"
            type="search"
            id="action-search"
            aria-label="搜索动作"
            placeholder="搜索动作名称、分类或标签…"
            .value=${search}
            @input=${({ target }: Event) => store.set({ search: (target as HTMLInputElement).value })}
          />
        </label>
        <button class="btn" id="action-manage-taxonomy" @click=${() => taxonomyDialog.open()}>
          ${glyph("＋", "tag")} 管理分类/标签
        </button>
      </div>
      ${filterView(state, units)}
      <div class="card-grid" id="skill-cards">${cardsView(state, units)}</div>
    </section>
  </main>`;
}

function filterView(state: PageState, { store }: Units): TemplateResult {
  const choice = (
    chosen: boolean,
    label: string,
    change: Partial<PageState>,
    look: string | typeof nothing,
  ) =>
    html`<button class=${look} aria-pressed=${chosen} tabindex=${chosen ? 0 : -1} @click=${() => store.set(change)}>
      ${label}
    </button>`;
  const tab = (category: string, label = category) =>
    choice(state.category === category, label, { category }, nothing);
  const chip = (tag: string, label = `#${tag}`) =>
    choice(state.tag === tag, label, { tag: state.tag === tag ? "" : tag }, "chip");
  return html`<div id="action-taxonomy-bar">
    <div class="tabs" id="action-category-tabs" role="group" aria-label="动作分类" @keydown=${moveInRow}>
      ${tab("all", "全部")}${tab("uncategorized", "未分类")}${allActionCategories(state).map((name) => tab(name))}
    </div>
    <div class="tag-row">
      <span class="note">标签</span>
      <div class="chips" id="action-tag-chips" role="group" aria-label="动作标签" @keydown=${moveInRow}>
        ${chip("", "全部标签")}${allActionTags(state).map((tag) => chip(tag))}
      </div>
    </div>
  </div>`;
}

function cardsView(state: PageState, units: Units): unknown {
  const { cards, category: wanted, tag, search } = state;
  if (!cards)
    return Array.from(
      { length: 5 },
      () => html`<div class="card"><div class="card-cover bone"></div><div class="bone"></div></div>`,
    );
  const query = search.trim().toLowerCase();
  const shown = cards.filter(({ category, tags, name, detail }) => {
    const text = [name, detail, category, ...tags].filter(Boolean).join(" ").toLowerCase();
    const fits = wanted === "all" || (wanted === "uncategorized" ? !category : category === wanted);
    return fits && (!tag || tags.includes(tag)) && text.includes(query);
  });
  if (shown.length === 0)
    return html`<p class="note empty">没有符合当前分类、标签或搜索条件的动作，可调整筛选或点击“＋ 新建动作”。</p>`;
  return repeat(
    shown,
    (card) => card.id,
    (card) => cardView(card, state, units),
  );
}

function cardView(card: ActionCardItem, { busy }: PageState, { home, metaDialog }: Units): TemplateResult {
  const { id, name, detail, category, tags, preview, placeholder, kind, exportAction, exportHint } = card;
  const press = ({ target, currentTarget }: Event) => {
    if (!(target as Element).closest("button"))
      (currentTarget as Element).querySelector<HTMLElement>(".card-open")?.click();
  };
  const isOpening = busy.has(`open ${id}`);
  const isExporting = busy.has(`export ${id}`);
  return html`<article class="card" data-card=${id} @click=${press}>
    <div class="card-cover">
      ${preview ? html`<img src=${preview} alt="" />` : html`<span class="placeholder cut-2">${placeholder}</span>`}
    </div>
    ${
      kind
        ? html`<button
            class="icon-btn filled card-remove"
            title="删除动作"
            aria-label=${`删除 ${name}`}
            @click=${() => home.askToDeleteCard(card)}
          >
            ${icon("trash")}
          </button>`
        : nothing
    }
    <h3 class="card-name"><span class="cut" title=${name}>${name}</span></h3>
    <div>
      <p class="note cut" title=${detail}>${detail}</p>
      <div class="badges">
        ${category ? html`<span class="badge" data-tone="emerald">${category}</span>` : nothing}
        ${tags.slice(0, 4).map((tag) => html`<span class="badge">#${tag}</span>`)}
      </div>
      <div class="card-actions">
        <button
          class="btn small card-open"
          ?disabled=${isOpening}
          aria-busy=${isOpening}
          @click=${() => home.open(card)}
        >
          打开
        </button>
        <button
          class="btn small quiet"
          title="设置分类与标签"
          @click=${() => metaDialog.openActionMetaDialog(card)}
        >
          分类
        </button>
        <button
          class="btn small quiet"
          title=${exportHint ?? nothing}
          ?disabled=${!exportAction || isExporting}
          aria-busy=${isExporting}
          @click=${() => home.exportSkill(card)}
        >
          导出
        </button>
      </div>
    </div>
  </article>`;
}

export function deleteCardView({ pendingCard, errors, busy }: PageState, { home }: Units): TemplateResult {
  const error = errors[DELETE_STATUS];
  return dialogView({
    id: DELETE,
    part: "delete-card",
    title: "删除动作",
    body: html`<p id="delete-card-name">删除「${pendingCard?.name}」？</p>
      <p class="note" id=${DELETE_STATUS} role="status" ?data-error=${error}>${error || "删除后可立即撤销。"}</p>`,
    foot: html`<button class="btn quiet" autofocus @click=${closeDialog}>取消</button>
      <button
        class="btn danger"
        id=${CONFIRM}
        ?disabled=${busy.has(CONFIRM)}
        aria-busy=${busy.has(CONFIRM)}
        @click=${home.deleteActionCard}
      >
        ${icon("trash")}删除
      </button>`,
  });
}
