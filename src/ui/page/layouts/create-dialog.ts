/*
 * Shows the dialog for a new layout and turns its form into a stored one. The category lives in
 * the page's state, because the subtypes on offer depend on it; the other fields stay in the form
 * until it is submitted. Submitting builds a project from them, posts it, keeps the answer in the
 * library and opens it in the editor. Several functions find the form's elements by id, so the
 * dialog must be drawn before they run.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { textOf } from "../../../common/fields.ts";
import { closeDialog, dialogOf, dialogView } from "../../../common/page/dialog-view.ts";
import { field, optionsOf } from "../../../common/page/form-fields.ts";
import { post } from "../../../common/page/host.ts";
import { glyph } from "../../../common/page/icon.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiLayoutCategory, UiProject } from "../../contract.ts";
import {
  buildUiProjectFromWizard,
  IMAGE_QUALITIES,
  LAYOUT_CONTROL_MODES,
  LAYOUT_TOP_CATEGORIES,
  LAYOUT_TOP_CATEGORY_BY_ID,
  SUBPAGE_LAYOUT_KIND_BY_ID,
  SUBPAGE_LAYOUT_KINDS,
  UI_RESOLUTIONS,
  UI_SCREEN_TYPE_BY_ID,
  UI_SCREEN_TYPES,
} from "../../model/ui-model.served.ts";
import type { Page } from "../page.ts";
import type { PageState } from "../state.ts";

const DIALOG = "create-layout-dialog";
const SUBMIT = "create-layout-submit-btn";
const CATEGORY = "create-layout-category";
const SUBTYPE = "create-layout-subtype";
const CASCADE = "create-layout-cascade";

/**
 * Sets the order of the options and also tells which library filters are categories.
 */
const CATEGORIES = ["main", "subpage", "login"] as const;

/**
 * The dialog is shown first, since the fields are looked up in it. The reset comes before the
 * category is set, or it would undo the preset checkbox. A filter that is no category opens the
 * dialog on main pages.
 */
export function openCreateLayoutDialog(page: Page): void {
  const { layoutTopFilter } = page.store.state;
  page.store.showDialog(DIALOG);
  field("create-layout-name").form?.reset();
  syncCreateLayoutSubtypeOptions(CATEGORIES.find((id) => id === layoutTopFilter) ?? "main", page);
  field("create-layout-name").focus();
}

/** What can be chosen follows from the category, and so does what usually goes with it. */
function syncCreateLayoutSubtypeOptions(newLayoutCategory: UiLayoutCategory, { store }: Page): void {
  // The new category's options must be drawn before the first of them is selected; otherwise the
  // index would apply to the old list. The checkbox is only preset and can still be changed.
  store.set({ newLayoutCategory });
  store.draw();
  (document.getElementById(SUBTYPE) as HTMLSelectElement).selectedIndex = 0;
  field(CASCADE).checked = newLayoutCategory === "main";
}

/**
 * An option shows plain text only, so the icon goes into the name.
 */
const named = ({ id, icon, name }: { id: string; icon: string; name: string }) => ({
  id,
  name: `${icon} ${name}`,
});

/**
 * The ids differ in meaning: for sub-pages they are layout kinds, for the others screen types.
 * Reading the form has to translate the former.
 */
const SUBTYPES: Readonly<
  Record<UiLayoutCategory, { readonly label: string; readonly types: Parameters<typeof optionsOf>[0] }>
> = {
  login: {
    label: "登录页版式类型",
    types: UI_SCREEN_TYPES.filter(({ id }) => id === "title-screen").map(named),
  },
  subpage: { label: "所属子页面类型", types: SUBPAGE_LAYOUT_KINDS.map(named) },
  main: {
    label: "所属主页面类型",
    types: UI_SCREEN_TYPES.filter(({ id }) => ["main-hud", "slg-sim-hud", "custom"].includes(id)).map(named),
  },
};

/**
 * The category's options use live, which compares with the real state of the option: a form reset
 * or the user's choice changes it without lit's knowledge, and a plain binding could then skip the
 * update.
 */
export function createLayoutView({ newLayoutCategory, busy }: PageState, page: Page): TemplateResult {
  const { label, types } = SUBTYPES[newLayoutCategory];
  // The same key under which submitting runs, so the button is disabled meanwhile.
  const isBusy = busy.has(SUBMIT);
  // Keeps the order given above and drops an id that the model doesn't list.
  const categories = CATEGORIES.flatMap(
    (id) => LAYOUT_TOP_CATEGORIES.find((category) => category.id === id) ?? [],
  );
  const chosen = (event: Event) => (event.target as HTMLSelectElement).value as UiLayoutCategory;
  // The submit button stands in the foot, outside the form, and is tied to it by its form
  // attribute. A click and the Enter key thus both end in the submit handler, which stops the
  // browser's own submission.
  return dialogView({
    id: DIALOG,
    subtitle: "UI 布局库",
    title: "新建自定义 UI 布局",
    body: html`<form
      id="create-layout-form"
      class="layout-form"
      @submit=${(event: SubmitEvent) => {
        event.preventDefault();
        submitCreateLayout(page);
      }}
    >
      <p class="note wide">
        设定布局名称、所属分类（登录页 / 主页面 / 子页面）与初始骨架，进入画布自由拖拽调整后保存为可复用布局
      </p>
      <label class="field wide"
        >布局名称<input
          id="create-layout-name"
          class="input"
          name="name"
          maxlength="64"
          autocomplete="off"
          placeholder="例如：三栏装备背包 / 双列系统设置 / 横屏主城布局"
      /></label>
      <label class="field"
        >所属布局大类<select
          id=${CATEGORY}
          class="input"
          name="category"
          @change=${(event: Event) => syncCreateLayoutSubtypeOptions(chosen(event), page)}
        >
          ${categories.map(
            (category) =>
              html`<option value=${category.id} .selected=${live(category.id === newLayoutCategory)}>
                ${category.icon} ${category.name}
              </option>`,
          )}
        </select></label
      >
      <label class="field"
        >${label}<select id=${SUBTYPE} class="input" name="subtype">
          ${optionsOf(types)}
        </select></label
      >
      <label class="field"
        >适配比例<select class="input" name="aspectRatio">
          ${optionsOf(UI_RESOLUTIONS.filter((ratio) => !ratio.custom))}
        </select></label
      >
      <label class="field"
        >清晰度规格<select class="input" name="imageQuality">
          ${IMAGE_QUALITIES.map(
            ({ id, name }) => html`<option value=${id} ?selected=${id === "2k"}>${name}</option>`,
          )}
        </select></label
      >
      <label class="field"
        >操作方式分类<select class="input" name="controlMode">
          ${optionsOf(LAYOUT_CONTROL_MODES.map(named))}
        </select></label
      >
      <label class="check"><input id=${CASCADE} type="checkbox" name="cascade" />同时生成默认级联子页面</label>
      <label class="field wide"
        >布局说明（可选，悬停选择布局时展示）<input
          class="input"
          name="description"
          maxlength="160"
          autocomplete="off"
          placeholder="例如：左上状态栏 + 右侧快捷功能竖排 + 底部技能栏"
      /></label>
    </form>`,
    foot: html`<button class="btn quiet" @click=${closeDialog}>取消</button>
      <button
        id=${SUBMIT}
        class="btn primary"
        form="create-layout-form"
        aria-busy=${isBusy}
        ?disabled=${isBusy}
      >
        ${glyph("✓", "check", "")} 创建并进入布局设计
      </button>`,
  });
}

function submitCreateLayout(page: Page): void {
  const { store, library, create, editor } = page;
  const work = async () => {
    // From here on the server's answer counts, not the project that was sent. If the request
    // rejects, none of the steps below run, and the dialog stays open with what was entered.
    const { layout } = await post<{ layout: UiProject }>("/api/layouts", newLayout());
    library.keep("layouts", layout);
    dialogOf(DIALOG).close();
    // The dialog can be used while the wizard is open, which is closed too before the editor takes
    // over.
    if (store.state.wizardOpen) create.closeCreateWizard();
    editor.openEditor(layout);
    const category = LAYOUT_TOP_CATEGORY_BY_ID.get(layout.layoutCategory)?.name;
    toast(`已创建自定义${category}布局「${layout.name}」，可自由调整位置后保存！`, { tone: "good" });
  };
  telling(store.during(SUBMIT, work), "创建布局失败：");
}

/** The skeleton that the dialog describes. */
function newLayout(): UiProject {
  const form = new FormData(document.getElementById("create-layout-form") as HTMLFormElement);
  const text = (name: string) => textOf(form.get(name)).trim();
  const layoutCategory = text("category") as UiLayoutCategory;
  // Looked up for sub-pages only, so it also serves below as the sign of one.
  const kind = layoutCategory === "subpage" ? SUBPAGE_LAYOUT_KIND_BY_ID.get(text("subtype")) : undefined;
  // Login pages have a fixed screen type, a sub-page takes that of its kind, and a main page's
  // subtype is one already: "slg-sim-hud" passes through unchanged.
  const screenType = layoutCategory === "login" ? "title-screen" : kind ? kind.screenType : text("subtype");
  // The default modules are copied, so the project doesn't share the model's array; an unknown
  // screen type takes those of the first. An unchecked box is absent from the form data, which is
  // why its presence is the answer.
  const project = buildUiProjectFromWizard({
    name: text("name") || "自定义 UI 布局",
    screenType,
    artStyle: "custom",
    renderStyle: "smooth",
    aspectRatio: text("aspectRatio"),
    imageQuality: text("imageQuality"),
    selectedModules: [...(UI_SCREEN_TYPE_BY_ID.get(screenType) ?? UI_SCREEN_TYPES[0]).defaultModules],
    createSubpages: form.has("cascade"),
    subpageDisplayMode: "modal",
    addReturnButton: true,
  });
  const category = LAYOUT_TOP_CATEGORY_BY_ID.get(layoutCategory)?.name;
  // The spread comes first so that the layout's own fields win over the project's. The kind is
  // empty except for sub-pages, and a description left blank is made up from ratio, category and
  // page count.
  return {
    ...project,
    isLayout: true,
    isBuiltinLayout: false,
    layoutCategory,
    subpageKind: kind?.id ?? "",
    screenType,
    controlMode: text("controlMode"),
    genreTag: kind ? `自定义${kind.short}` : "自定义布局",
    description:
      text("description") ||
      `${project.aspectRatio} 自定义${category}纯结构布局骨架（共 ${project.pages.length} 页）`,
  };
}
