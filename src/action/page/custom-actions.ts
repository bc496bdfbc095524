// The list of a character's own actions, which floats beside its button.
import { html, nothing, render } from "lit-html";
import { glyph } from "../../common/page/icon.ts";
import type { RoleAction } from "../../sources/contract.ts";
import { clamp } from "../model/action-model.served.ts";
import type { Casting } from "./casting.ts";
import type { Editor } from "./editor.ts";
import { byId } from "./elements.ts";
import { closeCustomActionPopover, customTrigger, hideTrackMenu } from "./floating.ts";

const popover = byId("custom-action-popover");
const search = byId<HTMLInputElement>("custom-action-search");
const list = byId("custom-action-list");
const filterTabs = byId("custom-action-filter");

export class CustomActions {
  readonly #editor: Editor;
  readonly #casting: Casting;
  #customActionFilter: "all" | "edited" = "all";

  constructor(editor: Editor, casting: Casting) {
    this.#editor = editor;
    this.#casting = casting;
    byId("custom-popover-close").addEventListener("click", () => closeCustomActionPopover(true));
    search.addEventListener("input", () => this.renderCustomActionPopover());
    search.addEventListener("keydown", (event) => this.#searchKey(event));
    list.addEventListener("keydown", (event) => this.#listKey(event));
    filterTabs.addEventListener("click", (event) => {
      const tab = (event.target as HTMLElement).closest<HTMLElement>("[data-custom-filter]");
      if (!tab) return;
      this.#customActionFilter = tab.dataset.customFilter === "edited" ? "edited" : "all";
      this.renderCustomActionPopover();
    });
    addEventListener("resize", () => this.#positionCustomActionPopover());
  }

  get isOpen(): boolean {
    return !popover.hidden;
  }

  get actions(): RoleAction[] {
    return this.#editor.characterActions.filter((action) => action.custom);
  }

  openCustomActionPopover(): void {
    hideTrackMenu();
    popover.hidden = false;
    customTrigger()?.setAttribute("aria-expanded", "true");
    search.value = "";
    this.#customActionFilter = "all";
    this.renderCustomActionPopover();
    list.querySelector("[aria-selected='true']")?.scrollIntoView({ block: "nearest" });
    search.focus({ preventScroll: true });
  }

  renderCustomActionPopover(): void {
    if (!this.isOpen) return;
    const { actions } = this;
    if (actions.length === 0) return closeCustomActionPopover();
    const editor = this.#editor;
    const edited = actions.filter(({ name }) => editor.isActionChoreographed(name));
    if (edited.length === 0) this.#customActionFilter = "all";
    filterTabs.hidden = edited.length === 0;
    byId("custom-popover-count").textContent = `${actions.length} 个`;
    for (const tab of filterTabs.querySelectorAll<HTMLElement>("button")) {
      const filter = tab.dataset.customFilter;
      tab.textContent = filter === "edited" ? `已编排 (${edited.length})` : `全部 (${actions.length})`;
      tab.ariaPressed = String(filter === this.#customActionFilter);
    }
    const query = search.value.trim().toLowerCase();
    const shown = (this.#customActionFilter === "edited" ? edited : actions).filter(
      ({ name }) =>
        name.toLowerCase().includes(query) || editor.actionDisplayName(name).toLowerCase().includes(query),
    );
    render(
      shown.length > 0
        ? shown.map((action) => this.#option(action, edited.includes(action)))
        : html`<p class="note">${query ? "没有匹配的自定义动作" : "暂无已编排的自定义动作"}</p>`,
      list,
    );
    this.#positionCustomActionPopover();
  }

  #option({ name, duration }: RoleAction, isEdited: boolean): unknown {
    const label = this.#editor.actionDisplayName(name);
    const seconds = duration.toFixed(2);
    const choose = () => {
      this.#casting.chooseAction(name);
      closeCustomActionPopover(true);
    };
    return html`<button
      type="button"
      class="row"
      role="option"
      aria-selected=${this.#editor.character?.action === name}
      title=${`${label} · ${seconds} 秒`}
      @click=${choose}
    >
      ${glyph("✦", "spark")}<span class="cut grow">${label}</span>
      ${isEdited ? html`<span class="badge">已编排</span>` : nothing}<span class="note num">${seconds}s</span>
    </button>`;
  }

  /** Above its button where there is room, else below. */
  #positionCustomActionPopover(): void {
    const trigger = this.isOpen ? customTrigger() : null;
    if (!trigger) return;
    const { left, top, bottom } = trigger.getBoundingClientRect();
    const width = popover.offsetWidth || 330;
    const above = top - 12;
    const below = innerHeight - bottom - 12;
    const upwards = above >= 220 || above >= below;
    popover.style.left = `${Math.max(8, Math.min(left, innerWidth - width - 8))}px`;
    popover.style.bottom = upwards ? `${Math.max(8, innerHeight - top + 8)}px` : "auto";
    popover.style.top = upwards ? "auto" : `${Math.max(8, bottom + 8)}px`;
    popover.style.maxHeight = `${clamp((upwards ? above : below) - 8, 180, 380)}px`;
  }

  #options(): HTMLElement[] {
    return [...list.querySelectorAll<HTMLElement>("[role='option']")];
  }

  #searchKey(event: KeyboardEvent): void {
    const [first] = this.#options();
    if (!first || event.isComposing || (event.key !== "ArrowDown" && event.key !== "Enter")) return;
    event.preventDefault();
    if (event.key === "Enter") first.click();
    else first.focus();
  }

  #listKey(event: KeyboardEvent): void {
    const options = this.#options();
    const at = options.indexOf(event.target as HTMLElement);
    if (at < 0 || (event.key !== "ArrowDown" && event.key !== "ArrowUp")) return;
    event.preventDefault();
    const next = event.key === "ArrowDown" ? options[(at + 1) % options.length] : options[at - 1];
    (next ?? search).focus();
  }
}
