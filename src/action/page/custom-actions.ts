// The character's actions in the timeline's heading, and the list of its own ones, which floats beside its button.
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { glyph, icon } from "../../common/page/icon.ts";
import type { RoleAction } from "../../sources/contract.ts";
import { clamp } from "../model/action-model.served.ts";
import { byId } from "./elements.ts";
import type { PageState } from "./state.ts";
import type { Units } from "./units.ts";

const mostButtons = 6;
const SEARCH = "custom-action-search";

export class CustomActions {
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
    addEventListener("resize", () => this.#positionCustomActionPopover());
  }

  get actions(): RoleAction[] {
    return this.#units.editor.characterActions.filter((action) => action.custom);
  }

  /** With the character its list is gone, too. */
  settle(): void {
    const { store, floating } = this.#units;
    if (store.state.floating === "actions" && this.actions.length === 0) floating.close();
  }

  readonly toggle = (): void => {
    const { store, floating } = this.#units;
    if (store.state.floating === "actions") return floating.close(true);
    store.set({ actionSearch: "", actionFilter: "all" });
    floating.open("actions");
    this.#positionCustomActionPopover();
    byId("custom-action-list").querySelector("[aria-selected='true']")?.scrollIntoView({ block: "nearest" });
    byId(SEARCH).focus({ preventScroll: true });
  };

  /** Above its button where there is room, else below. */
  #positionCustomActionPopover(): void {
    if (this.#units.store.state.floating !== "actions") return;
    const popover = byId("custom-action-popover");
    const { left, top, bottom } = byId("custom-action-trigger").getBoundingClientRect();
    const above = top - 12;
    const below = innerHeight - bottom - 12;
    const upwards = above >= 220 || above >= below;
    popover.style.left = `${Math.max(8, Math.min(left, innerWidth - popover.offsetWidth - 8))}px`;
    popover.style.bottom = upwards ? `${Math.max(8, innerHeight - top + 8)}px` : "auto";
    popover.style.top = upwards ? "auto" : `${Math.max(8, bottom + 8)}px`;
    popover.style.maxHeight = `${clamp((upwards ? above : below) - 8, 180, 380)}px`;
  }
}

export function actionListView({ floating: open }: PageState, units: Units): TemplateResult {
  const { editor, casting, customActions, floating } = units;
  const custom = customActions.actions;
  const regular = editor.characterActions.filter((action) => !action.custom);
  const current = editor.character?.action;
  const isCurrent = ({ name }: RoleAction) => name === current;
  const choose = (event: Event, name: string) => {
    floating.close();
    casting.chooseAction(name);
    (event.currentTarget as HTMLElement).focus();
  };
  const buttons = () =>
    html`<div class="segmented">
      ${regular.map(
        ({ name }) =>
          html`<button
            title=${name}
            aria-pressed=${name === current}
            @click=${(event: Event) => choose(event, name)}
          >
            ${editor.actionDisplayName(name)}
          </button>`,
      )}
    </div>`;
  const menu = () =>
    html`<select
      class="input"
      aria-label="切换常规动作"
      @change=${(event: Event) => choose(event, (event.currentTarget as HTMLSelectElement).value)}
    >
      ${regular.some(isCurrent) ? nothing : html`<option value="" disabled .selected=${live(true)}>常规动作</option>`}
      ${regular.map(({ name }) => html`<option value=${name} .selected=${live(name === current)}>${editor.actionDisplayName(name)}</option>`)}
    </select>`;
  const trigger = () => {
    const isOwn = custom.some(isCurrent);
    const label = isOwn ? editor.actionDisplayName(current ?? "") : "自定义";
    return html`<button
      class="btn small"
      id="custom-action-trigger"
      aria-haspopup="dialog"
      aria-expanded=${open === "actions"}
      aria-pressed=${isOwn}
      title=${
        isOwn
          ? `当前自定义动作：${label}（共 ${custom.length} 个，点击切换）`
          : `选择角色的自定义动作（共 ${custom.length} 个）`
      }
      @click=${customActions.toggle}
    >
      ${glyph("✦", "spark")}<span class="cut">${label}</span><span class="count">${custom.length}</span
      >${glyph("▾", "down")}
    </button>`;
  };
  return html`<div class="action-list" id="action-list" role="group" aria-label="角色动作列表">
    ${regular.length === 0 ? nothing : regular.length <= mostButtons ? buttons() : menu()}
    ${custom.length > 0 ? trigger() : nothing}
  </div>`;
}

const options = () => [...document.querySelectorAll<HTMLElement>("#custom-action-list [role='option']")];

function searchKey(event: KeyboardEvent): void {
  const [first] = options();
  if (!first || event.isComposing || (event.key !== "ArrowDown" && event.key !== "Enter")) return;
  event.preventDefault();
  if (event.key === "Enter") first.click();
  else first.focus();
}

function listKey(event: KeyboardEvent): void {
  const all = options();
  const at = all.indexOf(event.target as HTMLElement);
  if (at < 0 || (event.key !== "ArrowDown" && event.key !== "ArrowUp")) return;
  event.preventDefault();
  const next = event.key === "ArrowDown" ? all[(at + 1) % all.length] : all[at - 1];
  (next ?? byId(SEARCH)).focus();
}

export function customActionsView(state: PageState, units: Units): TemplateResult {
  const { store, editor, casting, floating } = units;
  const { actions } = units.customActions;
  const edited = actions.filter(({ name }) => editor.isActionChoreographed(name));
  const filter = edited.length > 0 ? state.actionFilter : "all";
  const query = state.actionSearch.trim().toLowerCase();
  const shown = (filter === "edited" ? edited : actions).filter(
    ({ name }) =>
      name.toLowerCase().includes(query) || editor.actionDisplayName(name).toLowerCase().includes(query),
  );
  const tab = (id: PageState["actionFilter"], label: string) =>
    html`<button data-custom-filter=${id} aria-pressed=${id === filter} @click=${() => store.set({ actionFilter: id })}>
      ${label}
    </button>`;
  const option = (action: RoleAction) => {
    const { name, duration } = action;
    const label = editor.actionDisplayName(name);
    const seconds = duration.toFixed(2);
    const choose = () => {
      casting.chooseAction(name);
      floating.close(true);
    };
    return html`<button
      class="row"
      role="option"
      aria-selected=${editor.character?.action === name}
      title=${`${label} · ${seconds} 秒`}
      @click=${choose}
    >
      ${glyph("✦", "spark")}<span class="cut grow">${label}</span>
      ${edited.includes(action) ? html`<span class="badge">已编排</span>` : nothing}<span class="note num">${seconds}s</span>
    </button>`;
  };
  return html`<div
    class="custom-actions"
    id="custom-action-popover"
    role="dialog"
    aria-label="选择自定义动作"
    ?hidden=${state.floating !== "actions"}
  >
    <header class="panel-head">
      <h3>${glyph("✦", "spark")} 自定义动作</h3>
      <span class="note" id="custom-popover-count">${actions.length} 个</span>
      <button
        class="icon-btn small push"
        id="custom-popover-close"
        aria-label="关闭自定义动作列表"
        @click=${() => floating.close(true)}
      >
        ${glyph("×", "close")}
      </button>
    </header>
    <div class="custom-actions-filter">
      <label class="search">
        ${icon("search", "small")}
        <input
          class="input"
          type="search"
          id=${SEARCH}
          placeholder="搜索自定义动作…"
          aria-label="搜索自定义动作"
          .value=${live(state.actionSearch)}
          @input=${({ target }: Event) => store.set({ actionSearch: (target as HTMLInputElement).value })}
          @keydown=${(event: KeyboardEvent) => {
            store.draw(); // it chooses from what was typed just now
            searchKey(event);
          }}
        />
      </label>
      <div
        class="segmented wide"
        id="custom-action-filter"
        role="group"
        aria-label="筛选自定义动作"
        ?hidden=${edited.length === 0}
      >
        ${tab("all", `全部 (${actions.length})`)} ${tab("edited", `已编排 (${edited.length})`)}
      </div>
    </div>
    <div
      class="list custom-actions-list"
      id="custom-action-list"
      role="listbox"
      aria-label="自定义动作列表"
      @keydown=${listKey}
    >
      ${
        shown.length > 0
          ? shown.map(option)
          : html`<p class="note">${query ? "没有匹配的自定义动作" : "暂无已编排的自定义动作"}</p>`
      }
    </div>
  </div>`;
}
