// The character's actions in the timeline's heading.
import { html, nothing, render } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { glyph } from "../../common/page/icon.ts";
import type { Casting } from "./casting.ts";
import type { CustomActions } from "./custom-actions.ts";
import type { Editor } from "./editor.ts";
import { byId } from "./elements.ts";
import { closeCustomActionPopover, customTrigger } from "./floating.ts";

const list = byId("action-list");
const mostButtons = 6;

export function drawActionList(editor: Editor, casting: Casting, customActions: CustomActions): void {
  const { character, characterActions } = editor;
  const custom = customActions.actions;
  const regular = characterActions.filter((action) => !action.custom);
  if (custom.length === 0) closeCustomActionPopover();
  const current = character?.action;
  const choose = (name: string, focus: () => HTMLElement | null) => {
    closeCustomActionPopover();
    casting.chooseAction(name);
    focus()?.focus();
  };
  const buttons = () =>
    html`<div class="segmented">
      ${regular.map(({ name }) => {
        const press = (event: Event) => {
          const button = event.currentTarget as HTMLElement;
          choose(name, () => button);
        };
        return html`<button type="button" title=${name} aria-pressed=${name === current} @click=${press}>
          ${editor.actionDisplayName(name)}
        </button>`;
      })}
    </div>`;
  const menu = () => {
    const isRegular = regular.some(({ name }) => name === current);
    const change = (event: Event) => {
      const select = event.currentTarget as HTMLSelectElement;
      choose(select.value, () => select);
    };
    return html`<select class="input" aria-label="切换常规动作" @change=${change}>
      ${isRegular ? nothing : html`<option value="" disabled .selected=${live(true)}>常规动作</option>`}
      ${regular.map(({ name }) => html`<option value=${name} .selected=${live(name === current)}>${editor.actionDisplayName(name)}</option>`)}
    </select>`;
  };
  const trigger = () => {
    const isCurrent = custom.some(({ name }) => name === current);
    const label = isCurrent ? editor.actionDisplayName(current ?? "") : "自定义";
    const toggle = () =>
      customActions.isOpen ? closeCustomActionPopover(true) : customActions.openCustomActionPopover();
    return html`<button
      type="button"
      class="btn small"
      id="custom-action-trigger"
      aria-haspopup="dialog"
      aria-expanded=${customActions.isOpen}
      aria-pressed=${isCurrent}
      title=${
        isCurrent
          ? `当前自定义动作：${label}（共 ${custom.length} 个，点击切换）`
          : `选择角色的自定义动作（共 ${custom.length} 个）`
      }
      @click=${toggle}
    >
      ${glyph("✦", "spark")}<span class="cut">${label}</span><span class="count">${custom.length}</span
      >${glyph("▾", "down")}
    </button>`;
  };
  render(
    html`${regular.length === 0 ? nothing : regular.length <= mostButtons ? buttons() : menu()}
    ${custom.length > 0 ? trigger() : nothing}`,
    list,
  );
  if (customTrigger()) customActions.renderCustomActionPopover();
}
