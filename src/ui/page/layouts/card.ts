/*
 * Builds the card of one layout in the library from the facts gathered about it. The cover comes
 * from a thumbnail store shared by the cards, while two helpers turn the same facts into the
 * badges over the cover and the tags below the description. The card keeps no state: its buttons
 * hand the layout or its id to the page's dialogs and editor.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { glyph } from "../../../common/page/icon.ts";
import type { UiProject } from "../../contract.ts";
import {
  computeCascadeGraph,
  LAYOUT_CONTROL_MODE_BY_ID,
  LAYOUT_TOP_CATEGORY_BY_ID,
  SUBPAGE_LAYOUT_KIND_BY_ID,
  UI_SCREEN_TYPE_BY_ID,
} from "../../model/ui-model.served.ts";
import type { Page } from "../page.ts";
import { firstName, signOf, unseenSign } from "../signs.ts";
import { Thumbnails } from "../thumbnails.ts";
import { renderLayoutBlueprintCanvas } from "../ui-style-preview.served.ts";
import { confirmDeleteLayout } from "./delete-layout.ts";
import { isPortrait, type LayoutFacts } from "./facts.ts";

/**
 * The first function paints a canvas, the second marks it with the layout's id. The top inset
 * keeps the artboard clear of the badges: a 1280×720 layout gets the remaining 202 - 42 - 10 = 150
 * pixels of height.
 */
const thumbnails = new Thumbnails<UiProject>(
  (canvas, layout) => renderLayoutBlueprintCanvas(canvas, layout, { width: 360, height: 202, topInset: 42 }),
  (canvas, { id }) => (canvas.dataset.layoutThumb = id),
);

export function layoutCard(facts: LayoutFacts, page: Page): TemplateResult {
  const { layout, isOwn } = facts;
  const { id, name, description, targetWidth, targetHeight, pages } = layout;
  const editTip = isOwn ? "点击进入编辑布局界面" : "点击复制并进入编辑布局界面";
  // Shared by the cover, the title and the edit button. It is the same for own and built-in
  // layouts, as opening a built-in one makes the copy; only the wording differs here. Deleting is
  // offered for own layouts alone.
  const edit = () => page.layouts.openLayoutForEdit(id);
  return html`<article class="card">
    <button class="card-cover" data-edit-layout=${id} title=${editTip} aria-label=${name} @click=${edit}>
      ${thumbnails.of(layout)}<span class="badges">${badges(facts)}</span>
    </button>
    <div class="card-name">
      <button class="cut ui-card-title" data-edit-layout=${id} title=${editTip} @click=${edit}>${name}</button>
    </div>
    <p class="note cut ui-card-desc" title=${description || nothing}>
      ${description || "无画风纯结构骨架：选择此布局并指定画风或参考图，即可生成完整界面与子页面。"}
    </p>
    <p class="tags">${tags(facts).map((tag) => html`<span>${tag}</span>`)}</p>
    <p class="note num cut">
      ${targetWidth || 1920}×${targetHeight || 1080} · ${pages[0]?.widgets.length ?? 0} 个区块部件 ·
      ${Math.max(0, pages.length - 1)} 个级联子页
    </p>
    <div class="card-actions">
      <button
        class="btn small"
        data-use-layout=${id}
        @click=${() => page.create.openCreateWizard(undefined, id)}
      >
        ${glyph("✦", "spark")} 以此布局生成 UI
      </button>
      <button
        class="btn quiet small"
        data-edit-layout=${id}
        title="进入画布调整区块位置、图标大小比例与级联关系"
        @click=${edit}
      >
        ${isOwn ? "编辑布局" : "复制改版"}
      </button>
      ${
        isOwn
          ? html`<button
              class="icon-btn small"
              data-del-layout=${id}
              title="删除布局"
              aria-label="删除布局"
              @click=${() => confirmDeleteLayout(layout, page)}
            >
              ${glyph("✕", "trash")}
            </button>`
          : nothing
      }
    </div>
  </article>`;
}

function badges(facts: LayoutFacts): TemplateResult {
  const { layout, orientation, isOwn } = facts;
  // May be undefined for a mode that isn't in the table; the last badge then tells own layouts
  // from built-in ones. The cascade graph is computed only for layouts with more than one page.
  const mode = LAYOUT_CONTROL_MODE_BY_ID.get(layout.controlMode);
  const [sign, direction] = isPortrait(facts) ? ["▯", "竖屏"] : ["▭", "横屏"];
  return html`<span class="badge solid num"
      >${signOf(orientation, sign, "small")}${direction} · ${layout.aspectRatio || "16:9"}</span
    >
    ${
      layout.pages.length > 1
        ? html`<span class="unseen"
            >${layout.pages.length} 页 · ${computeCascadeGraph(layout).edges.length} 级联</span
          >`
        : nothing
    }
    <span class="badge solid push"
      >${
        mode ? html`${signOf(mode.id, mode.icon, "small")}${mode.short}` : isOwn ? "自定义布局" : "纯结构布局"
      }</span
    >`;
}

function tags(facts: LayoutFacts): readonly unknown[] {
  const { layout, category, kind, isOwn } = facts;
  const top = LAYOUT_TOP_CATEGORY_BY_ID.get(category);
  // The category decides which lookup counts: a sub-page shows its kind, a main page its screen
  // type, and a login page neither.
  const subpage = category === "subpage" && SUBPAGE_LAYOUT_KIND_BY_ID.get(kind);
  const screen = category === "main" && UI_SCREEN_TYPE_BY_ID.get(layout.screenType);
  // Conditions that fail leave false, undefined or an empty string in the list, and the filter
  // drops them. An own portrait login layout without a genre tag ends up with its category, its
  // orientation and the mark for own layouts.
  return [
    top && html`${unseenSign(top.icon)}${top.name}`,
    isPortrait(facts) ? html`${unseenSign("▯")}竖屏模板` : html`${unseenSign("▭")}横屏模板`,
    subpage && html`${unseenSign(subpage.icon)}${subpage.short || subpage.name}`,
    screen && html`${unseenSign(screen.icon)}${firstName(screen.name)}`,
    layout.genreTag,
    isOwn && "自定义",
  ].filter(Boolean);
}
