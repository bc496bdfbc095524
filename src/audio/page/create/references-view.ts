import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { optionsOf } from "../../../common/page/form-fields.ts";
import { glyph } from "../../../common/page/icon.ts";
import type { Reference } from "../answers.ts";
import type { HqState, RefTab, SelectedRef } from "../state.ts";
import type { HighQuality } from "./high-quality.ts";

interface TabRow {
  readonly sign: string;
  readonly icon: string;
  readonly label: string;
  readonly workshop: string;
}

const TABS: Readonly<Record<RefTab, TabRow>> = {
  map: { sign: "🗺", icon: "ws-map", label: "参考地图", workshop: "地图工坊" },
  character: { sign: "🧍", icon: "user", label: "参考角色与动作", workshop: "角色/动作工坊" },
  ui: { sign: "🖼", icon: "ws-ui", label: "参考 UI", workshop: "UI 工坊" },
};

const KINDS: Readonly<
  Record<
    string,
    { readonly sign: string; readonly icon: string; readonly label: string; readonly tone: string }
  >
> = {
  map: { sign: "🗺", icon: "ws-map", label: "地图", tone: "cyan" },
  ui: { sign: "🖼", icon: "ws-ui", label: "UI", tone: "sky" },
  action: { sign: "⚔", icon: "ws-action", label: "动作技能", tone: "emerald" },
  character: { sign: "🧍", icon: "user", label: "角色", tone: "lime" },
};
const OTHER = { sign: "✦", icon: "spark", label: "参考", tone: "slate" };

const getHqRefListForTab = ({ catalog }: HqState, tab: RefTab): readonly Reference[] =>
  tab === "map"
    ? catalog.mapProjects
    : tab === "ui"
      ? catalog.uiProjects
      : [...catalog.actionProjects, ...catalog.characters];

/** The user's work in other workshops, to choose from. */
export function referencesView(hq: HqState, on: HighQuality): TemplateResult {
  const search = hq.refSearch.trim().toLowerCase();
  const listed = getHqRefListForTab(hq, hq.refTab).filter((item) =>
    [item.name, item.artStyleLabel || item.artStyle, item.screenTypeLabel, item.actionName, item.description]
      .join(" ")
      .toLowerCase()
      .includes(search),
  );
  const tab = ([id, { sign, icon: name, label }]: readonly [string, TabRow]) => html`<button
    data-hq-ref-tab=${id}
    aria-pressed=${hq.refTab === id}
    @click=${() => on.show({ refTab: id as RefTab })}
  >
    ${glyph(sign, name)} ${label}
    <span class="count">${getHqRefListForTab(hq, id as RefTab).length}</span>
  </button>`;
  return html`<div class="field">
    <div class="btn-row hq-ref-head">
      <div class="tabs grow" aria-label="参考作品">${Object.entries(TABS).map(tab)}</div>
      <input
        id="hq-ref-search"
        class="input"
        type="search"
        autocomplete="off"
        aria-label="筛选参考作品"
        placeholder="筛选名称或风格…"
        .value=${hq.refSearch}
        @input=${(event: Event) => on.show({ refSearch: (event.target as HTMLInputElement).value })}
      />
      <button
        id="hq-ref-refresh"
        class="btn quiet"
        aria-busy=${hq.catalogLoading}
        @click=${() => on.loadCrossRefCatalog(true)}
      >
        ${glyph("↻", "refresh")} 刷新
      </button>
    </div>
    <div id="hq-ref-grid" class="hq-ref-grid">
      ${
        listed.length > 0
          ? repeat(
              listed,
              ({ refType, id }) => `${refType}:${id}`,
              (item) => referenceCard(item, hq, on),
            )
          : html`<p class="note hq-ref-none">
              ${
                hq.catalogLoading
                  ? "正在加载跨工坊作品…"
                  : `暂未找到「${TABS[hq.refTab].workshop}」作品，可直接上传参考图或用自然语言描述需求。`
              }
            </p>`
      }
    </div>
    <div id="hq-selected-chips" class="chips" ?hidden=${hq.selectedRefs.length === 0}>
      ${repeat(
        hq.selectedRefs,
        ({ refType, id }) => `${refType}:${id}`,
        (ref) => selectedChip(ref, on),
      )}
    </div>
  </div>`;
}

function detailOf(item: Reference): string {
  const style = item.artStyleLabel || item.artStyle;
  if (item.refType === "map") return style || "地图场景";
  if (item.refType === "ui") return `${item.screenTypeLabel || "UI"} · ${style ?? ""}`;
  if (item.refType === "action") return `动作技能 · ${item.actionName || item.source || ""}`;
  return `${item.source || "角色"} · ${item.actions?.length ?? 0} 个动作`;
}

function referenceCard(item: Reference, hq: HqState, on: HighQuality): TemplateResult {
  const chosen = hq.selectedRefs.some(({ refType, id }) => refType === item.refType && id === item.id);
  const { sign, icon: name, tone } = KINDS[item.refType] ?? OTHER;
  return html`<button
    class="finder hq-ref-card"
    data-tone=${tone}
    aria-pressed=${chosen}
    @click=${() => on.toggleHqRefSelection(item)}
  >
    <span class="well hq-ref-picture"
      >${
        item.previewUrl ? html`<img loading="lazy" alt="" src=${item.previewUrl} />` : glyph(sign, name, "")
      }</span
    >
    <strong class="cut" title=${item.name}>${chosen ? "✓ " : ""}${item.name}</strong>
    <span class="note cut">${detailOf(item)}</span>
  </button>`;
}

function selectedChip(ref: SelectedRef, on: HighQuality): TemplateResult {
  const { sign, icon: name, label, tone } = KINDS[ref.refType] ?? OTHER;
  return html`<span class="chip active" data-tone=${tone}>
    ${glyph(sign, name)} ${label}：${ref.name}
    ${
      ref.refType === "character" && ref.actions.length > 0
        ? html`<select
            class="input"
            title="选择参考的角色动作"
            @change=${(event: Event) => on.setRefAction(ref, (event.target as HTMLSelectElement).value)}
          >
            ${optionsOf(
              ref.actions.map((action) => ({ id: action, name: action })),
              ref.actionName,
            )}
          </select>`
        : nothing
    }
    <button title="取消参考" aria-label=${`取消参考 ${ref.name}`} @click=${() => on.toggleHqRefSelection(ref)}>
      ${glyph("×", "close")}
    </button>
  </span>`;
}
