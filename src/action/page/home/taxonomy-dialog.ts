// The dialog in which the user names categories and tags.
import { html, type TemplateResult } from "lit-html";
import { background } from "../../../common/background.ts";
import { errorMessage } from "../../../common/error-message.ts";
import { dialogOf, dialogView, errorLine } from "../../../common/page/dialog-view.ts";
import { firstPress } from "../../../common/page/first-press.ts";
import { field, onEnter, textIn } from "../../../common/page/form-fields.ts";
import { icon } from "../../../common/page/icon.ts";
import type { ActionTaxonomy } from "../../contract.ts";
import { request } from "../request.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";

const DIALOG = "action-taxonomy-dialog";

const panes = [
  {
    id: "cat",
    tab: "categories",
    kind: "category",
    what: "分类",
    placeholder: "输入新动作分类名称（如：Boss大招、必杀技）",
    hint: "删除分类不会删除动作文件，原动作将自动归为未分类。",
  },
  {
    id: "tag",
    tab: "tags",
    kind: "tag",
    what: "标签",
    placeholder: "输入新动作标签名称（如：霸体、多段、空中）",
    hint: "重命名或删除标签将同步更新关联动作上的标签。",
  },
] as const;
type Pane = (typeof panes)[number];

const errorOf = ({ id }: Pane) => `action-tax-${id}-error`;

export class TaxonomyDialog {
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
  }

  open(): void {
    const { store } = this.#units;
    for (const pane of panes) store.say(errorOf(pane));
    store.showDialog(DIALOG, "action-tax-cat-input");
    // A name that was typed and not taken is gone with the last opening.
    for (const row of dialogOf(DIALOG).querySelectorAll<HTMLInputElement>("[data-name]"))
      row.value = row.dataset.name ?? "";
  }

  create(pane: Pane): void {
    const input = `action-tax-${pane.id}-input`;
    const name = textIn(input);
    if (!name) return;
    field(input).value = "";
    this.run(pane, { action: "create", name });
  }

  run(pane: Pane, operation: Readonly<Record<string, string>>): void {
    const { store, home } = this.#units;
    const line = errorOf(pane);
    store.say(line);
    const run = async () => {
      try {
        const body = { kind: pane.kind, ...operation };
        store.set({ taxonomy: await request<ActionTaxonomy>("/api/taxonomy", body) });
        await home.loadSkillList();
      } catch (error) {
        store.say(line, errorMessage(error));
        store.draw();
        field(line).scrollIntoView({ block: "nearest" }); // what failed may stand far below
      }
    };
    background("change the taxonomy", run());
  }
}

export function taxonomyView(state: PageState, { store, taxonomyDialog }: Units): TemplateResult {
  const { taxonomyTab } = state;
  return dialogView({
    id: DIALOG,
    part: "action-taxonomy",
    above: "CUSTOM TAXONOMY",
    title: "管理动作分类与标签",
    body: html`<div class="segmented wide" role="group" aria-label="管理内容">
        ${panes.map(
          ({ tab, what }) =>
            html`<button
              data-action-tax-tab=${tab}
              aria-pressed=${tab === taxonomyTab}
              @click=${() => store.set({ taxonomyTab: tab })}
            >
              自定义${what}
            </button>`,
        )}
      </div>
      ${panes.map((pane) => paneView(state, pane, taxonomyDialog))}`,
  });
}

function paneView({ taxonomy, taxonomyTab, errors }: PageState, pane: Pane, on: TaxonomyDialog) {
  const { id, tab, what, placeholder, hint } = pane;
  const row = (name: string) => {
    const rename = (event: Event) => {
      const box = (event.currentTarget as HTMLElement).parentElement?.querySelector("input");
      const newName = box?.value.trim();
      if (newName && newName !== name) on.run(pane, { action: "rename", oldName: name, newName });
    };
    return html`<div class="btn-row">
      <input
        class="input"
        maxlength="24"
        aria-label=${`「${name}」的名称`}
        data-name=${name}
        .value=${name}
        @keydown=${onEnter(rename)}
      />
      <button class="btn small" @click=${rename}>改名</button>
      <button
        class="btn small quiet danger"
        @click=${firstPress(() => on.run(pane, { action: "delete", name }))}
      >
        删除
      </button>
    </div>`;
  };
  const names = taxonomy[tab];
  return html`<section class="taxonomy-pane" id=${`action-tax-${id}-pane`} ?hidden=${tab !== taxonomyTab}>
    <div class="btn-row">
      <input
        class="input"
        id=${`action-tax-${id}-input`}
        maxlength="24"
        aria-label=${`新${what}名称`}
        placeholder=${placeholder}
        @keydown=${onEnter(() => on.create(pane))}
      />
      <button class="btn" id=${`action-tax-${id}-create`} @click=${() => on.create(pane)}>
        ${icon("plus", "small")}创建${what}
      </button>
    </div>
    <p class="note">${hint}</p>
    ${errorLine(errorOf(pane), errors)}
    <div class="list" id=${`action-tax-${id}-list`}>
      ${names.length > 0 ? names.map(row) : html`<p class="note">暂无自定义${what}，可在上方创建。</p>`}
    </div>
  </section>`;
}
