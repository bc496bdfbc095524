import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "../../../../../common/page/icon.ts";
import type { UiWidget } from "../../../../contract.ts";
import {
  labelOf,
  LAYER_ROLE_META,
  LINK_WIDGET_TYPE_GROUPS,
  resolveWidgetTypeGroupId,
  widgetLayerRole,
} from "../../../layer-roles.ts";
import type { Page } from "../../../page.ts";
import { unseenSign } from "../../../signs.ts";
import { applySubwizTriggerSelection, changeDraft, hostPageOf, triggerOf, triggersOn } from "./draft.ts";

const MENU = "subwiz-trigger-menu";
const NONE = "暂不链接组件（仅新建独立子页面）";

type Group = (typeof LINK_WIDGET_TYPE_GROUPS)[number];

const formatLinkWidgetDisplayTitle = (widget: UiWidget): string =>
  (labelOf(widget) || widget.id).replace(/\s*\n\s*/g, " ").trim();

/** The layer that opens the new page, chosen among those of the page it belongs to. */
export function triggerChooser(page: Page): TemplateResult {
  const trigger = triggerOf(page);
  return html`<button id="subwiz-trigger-btn" class="input trigger" popovertarget=${MENU}>
      ${trigger ? entry(page, trigger) : html`<span class="cut grow">${NONE}</span>`} ${icon("down", "small")}
    </button>
    <div id=${MENU} class="menu trigger-menu" popover>${menu(page, trigger)}</div>`;
}

const roleBadge = (widget: UiWidget): TemplateResult => {
  const { sign, name } = LAYER_ROLE_META[widgetLayerRole(widget)];
  return html`<span class="role" title=${name}>${sign}</span>`;
};

/** A layer by its kind, text and name, with the page that it opens already. */
function entry({ store }: Page, widget: UiWidget): TemplateResult {
  const { targetPageId } = widget.action;
  const linked = store.state.currentProject?.pages.find(({ id }) => id === targetPageId);
  const title = formatLinkWidgetDisplayTitle(widget);
  return html`${roleBadge(widget)}<span class="cut grow">${title}</span
    >${
      widget.name && widget.name !== title ? html`<span class="cut note">${widget.name}</span>` : nothing // several say "+"
    }${linked ? html`<span class="badge">已链：${linked.name}</span>` : nothing}`;
}

function menu(page: Page, trigger: UiWidget | undefined): TemplateResult {
  const { triggerSearch, triggerTypeTab } = page.store.state.newSubpageWiz;
  const query = triggerSearch.trim().toLowerCase();
  const found = triggersOn(hostPageOf(page)).filter((widget) =>
    `${formatLinkWidgetDisplayTitle(widget)} ${widget.name} ${LAYER_ROLE_META[widgetLayerRole(widget)].name}`
      .toLowerCase()
      .includes(query),
  );
  const groups = Map.groupBy(found, resolveWidgetTypeGroupId);
  const countOf = ({ id }: Group) => groups.get(id)?.length ?? 0;
  const isEmpty = (tab: string) =>
    LINK_WIDGET_TYPE_GROUPS.some((group) => group.id === tab && !countOf(group));
  const tab =
    found.length > 0 && !query && isEmpty(triggerTypeTab)
      ? (LINK_WIDGET_TYPE_GROUPS.find(countOf)?.id ?? "all")
      : triggerTypeTab;
  const isAll = query !== "" || tab === "all";
  const choose = (id: string) => () => {
    document.getElementById(MENU)?.hidePopover();
    applySubwizTriggerSelection(page, id);
  };
  const show = (id: string) => () => changeDraft(page, { triggerTypeTab: id, triggerSearch: "" });
  const rows = (group: Group) =>
    countOf(group) === 0
      ? nothing
      : html`<p class="note">${group.name} ${countOf(group)}</p>
          ${groups.get(group.id)?.map(
            (widget) =>
              html`<button class="row" aria-pressed=${widget === trigger} @click=${choose(widget.id)}>
                  ${entry(page, widget)}
                </button>`,
          )}`;
  const shown = LINK_WIDGET_TYPE_GROUPS.find(({ id }) => id === tab) ?? LINK_WIDGET_TYPE_GROUPS[0];
  return html`<div id="subwiz-trigger-type-tabs" class="segmented wide">
      ${LINK_WIDGET_TYPE_GROUPS.map(
        (group) =>
          html`<button
            data-trigger-tab=${group.id}
            aria-pressed=${!query && tab === group.id}
            ?disabled=${countOf(group) === 0 && tab !== group.id}
            @click=${show(group.id)}
          >
            ${group.label} ${countOf(group)}
          </button>`,
      )}
      <button data-trigger-tab="all" aria-pressed=${isAll} @click=${show("all")}>全部 ${found.length}</button>
    </div>
    <input
      id="subwiz-trigger-search"
      class="input"
      placeholder="搜索组件名称…"
      aria-label="搜索组件名称"
      autofocus
      .value=${live(triggerSearch)}
      @input=${(event: Event) => changeDraft(page, { triggerSearch: (event.target as HTMLInputElement).value })}
    />
    <div id="subwiz-trigger-list" class="trigger-list">
      <button class="row" aria-pressed=${!trigger} @click=${choose("")}>
        ${unseenSign("⊘")}<span class="cut grow">${NONE}</span>
      </button>
      ${
        found.length === 0
          ? html`<p class="note">未找到匹配的组件</p>`
          : isAll
            ? LINK_WIDGET_TYPE_GROUPS.map(rows)
            : shown && countOf(shown) > 0
              ? rows(shown)
              : html`<p class="note">当前页面暂无「${shown?.name}」，可切换到上方其他类型查看</p>`
      }
    </div>`;
}
