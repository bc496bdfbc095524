import { reasonText } from "../../../common/failure-text.ts";
import { post } from "../../../common/page/host.ts";
import { toast } from "../../../common/page/toast.ts";
import { withOwnSave } from "../../../common/page/workshop-edits.ts";
import type { UiPage, UiPixelArtConfig, UiProject, UiWidget } from "../../contract.ts";
import type { Page } from "../page.ts";

export type PixelScope = "project" | "page" | "widget";

type Settings = Omit<UiPixelArtConfig, "enabled" | "paletteHex" | "audit">;

/** What the dialog shows. */
export interface PixelForm {
  readonly scope: PixelScope;
  readonly settings: Settings;
  /** How a run goes or went. */
  readonly status: string;
}

interface Answer {
  readonly project?: UiProject;
  readonly stats?: {
    readonly processedAssets?: number;
    readonly touchedWidgets?: number;
    readonly nineSliceCount?: number;
  };
}

const DIALOG = "perfect-pixel-dialog";
export const PALETTE_COLORS = 32;

const nameOf = ({ name, text }: UiWidget) => name || text || "部件";

export const SCALES = [
  { id: "2", name: "精致细像素 (2×2 艺术点阵 · 推荐高分屏 UI)" },
  { id: "3", name: "经典 16-bit 像素 (3×3 艺术点阵)" },
  { id: "4", name: "复古大颗粒像素 (4×4 艺术点阵)" },
];
export const LIGHTS = [
  { id: "-45", name: "左上 45° 标准受光 (顶亮左亮 · 底暗右暗)" },
  { id: "-135", name: "右上 45° 受光 (顶亮右亮 · 底暗左暗)" },
  { id: "-90", name: "正上方天光 90°" },
];

const amongst = (items: readonly { readonly id: string }[], value: number, otherwise: number) =>
  items.some(({ id }) => id === String(value)) ? value : otherwise;

function refuseLayout({ isLayout }: UiProject): boolean {
  if (isLayout) toast("当前处于纯结构布局模式，请先在具体 UI 工程中执行完美像素化", { tone: "warn" });
  return isLayout;
}

export function openUiPerfectPixelDialog(page: Page, scope: PixelScope | "" = ""): void {
  const { store } = page;
  const { currentProject } = store.state;
  if (!currentProject || refuseLayout(currentProject)) return;
  const { enabled: _enabled, paletteHex: _palette, audit: _audit, ...stored } = currentProject.pixelArtConfig;
  const settings: Settings = {
    ...stored,
    pixelScale: amongst(SCALES, stored.pixelScale, 2),
    lightAngle: amongst(LIGHTS, stored.lightAngle, -45),
  };
  store.set({ pixelForm: { scope: "project", settings, status: "" } });
  setUpxScope(page, scope || "project");
  store.showDialog(DIALOG);
}

export function setUpxScope({ store, openDocument }: Page, scope: PixelScope): void {
  const { pixelForm } = store.state;
  const isThere = scope !== "widget" || openDocument.getSelectedWidget() !== undefined;
  if (pixelForm) store.set({ pixelForm: { ...pixelForm, scope: isThere ? scope : "page" } });
}

export function changePixelSettings({ store }: Page, changed: Partial<Settings>): void {
  const { pixelForm } = store.state;
  if (pixelForm) store.set({ pixelForm: { ...pixelForm, settings: { ...pixelForm.settings, ...changed } } });
}

const say = ({ store }: Page, status: string): void => {
  const { pixelForm } = store.state;
  if (pixelForm) store.set({ pixelForm: { ...pixelForm, status } });
};

/** Lets the host work on the whole document. Nothing is edited meanwhile, and what it answers is shown only where the
 * document is still open. */
async function letHostWork(
  { store, openDocument, editor, library }: Page,
  route: "pixelate" | "restore-pixel",
  scope: PixelScope,
  { settings, waitingFor }: { readonly settings?: Settings; readonly waitingFor: string },
): Promise<Answer["stats"]> {
  const isSavedFirst = route === "pixelate";
  const wait = { text: waitingFor };
  store.set({ waitingFor: wait });
  try {
    if (isSavedFirst) await editor.saveCurrentProject(true).catch(() => {}); // the host gets the document anyway
    const { currentProject: sent } = store.state;
    if (!sent) return undefined;
    sent.saves = withOwnSave(sent); // the host stores it
    const { project, stats } = await post<Answer>(`/api/projects/${encodeURIComponent(sent.id)}/${route}`, {
      project: sent,
      scope,
      pageId: openDocument.getActivePage()?.id ?? "",
      widgetId: openDocument.getSelectedWidget()?.id ?? "",
      ...settings,
    });
    if (project && store.state.editing && store.state.currentProject === sent)
      editor.applyPixelUpdatedProject(project);
    else if (project) library.keep("projects", project);
    return stats;
  } finally {
    if (store.state.waitingFor === wait) store.set({ waitingFor: undefined }); // else another document is open
  }
}

export async function runUiPerfectPixelate(page: Page): Promise<void> {
  const { pixelForm, waitingFor } = page.store.state;
  if (!page.store.state.currentProject || !pixelForm || waitingFor) return;
  const { scope, settings } = pixelForm;
  const working = "正在执行 UI 单像素框线拉直、自动九宫格识别、统一调色板量化与转角消双像素…";
  say(page, working);
  try {
    const stats = await letHostWork(page, "pixelate", scope, {
      settings: {
        ...settings,
        paletteColors: PALETTE_COLORS,
        palettePreset: settings.palettePreset || "video-classic-32",
      },
      waitingFor: working,
    });
    const { processedAssets = 0, touchedWidgets = 0, nineSliceCount = 0 } = stats ?? {};
    say(
      page,
      `✓ 完美像素化完成！共处理 ${processedAssets} 张贴图，对齐 ${touchedWidgets} 个部件，自动识别 ${nineSliceCount} 个九宫格框体。`,
    );
    toast(`✓ 已完成 UI 完美像素化（自动九宫格 ${nineSliceCount} 个）`);
  } catch (error) {
    say(page, `像素化失败：${reasonText(error)}`);
    toast(`UI 像素化失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}

export async function runUiRestorePixel(page: Page, given: PixelScope | "" = ""): Promise<void> {
  const { currentProject, pixelForm, waitingFor } = page.store.state;
  if (!currentProject || waitingFor) return;
  try {
    const scope = given || pixelForm?.scope || "project";
    await letHostWork(page, "restore-pixel", scope, { waitingFor: "正在还原高清原稿…" });
    say(page, "↩ 已无损还原原高清贴图、字体阴影与几何尺寸。");
    toast("↩ 已无损还原高清原稿");
  } catch (error) {
    toast(`还原失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}

/** One layer, with what the project was set to last. */
export async function toggleSelectedWidgetPixelate(page: Page): Promise<void> {
  const { currentProject, waitingFor } = page.store.state;
  const widget = page.openDocument.getSelectedWidget();
  if (!currentProject || !widget || waitingFor || refuseLayout(currentProject)) return;
  if (widget.pixelated) return runUiRestorePixel(page, "widget");
  const name = nameOf(widget);
  const {
    enabled: _enabled,
    paletteHex: _palette,
    audit: _audit,
    ...settings
  } = currentProject.pixelArtConfig;
  const working = `正在完美像素化部件「${name}」…`;
  toast(working);
  try {
    await letHostWork(page, "pixelate", "widget", {
      settings: {
        ...settings,
        crispBorders: true,
        snapGeometry: true,
        crispTypography: true,
        syncRefMapPalette: currentProject.referenceMapId !== "",
      },
      waitingFor: working,
    });
    toast(`✓ 已像素化部件「${name}」`);
  } catch (error) {
    toast(`部件像素化失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}

/** Whether there is something to restore. */
export function isPixelatedIn(
  scope: PixelScope,
  project: UiProject,
  shown?: UiPage,
  widget?: UiWidget,
): boolean {
  const isLayer = (one: UiWidget) => one.pixelated || one.pixelBackup !== null;
  if (scope === "widget") return widget !== undefined && isLayer(widget);
  const isPage = (one: UiPage) => one.pixelated || one.pixelBackup !== null || one.widgets.some(isLayer);
  if (scope === "page") return shown !== undefined && isPage(shown);
  return isPixelOn(project, shown) || project.pages.some(isPage);
}

export const isPixelOn = ({ renderStyle, pixelArtConfig }: UiProject, shown?: UiPage): boolean =>
  renderStyle === "pixel" || pixelArtConfig.enabled || (shown?.pixelated ?? false);

export const selectionLabel = (widget: UiWidget | undefined): string =>
  `仅选中部件（${widget ? nameOf(widget).slice(0, 8) : "未选"}）`;
