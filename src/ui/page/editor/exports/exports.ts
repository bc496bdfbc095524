/*
 * Turns the open project into files that the browser saves: a layered PSD of one page, a ZIP of
 * PSDs, a Godot package, a PNG and a JSON copy. PSD and PNG data come from the editor's stage, the
 * Godot archive comes back from an API call, and the JSON is written from a normalized project.
 * Both PSD exports run their work inside exportPsd, which uses psdExport in the store as a lock
 * and as the progress label. Results and failures of the PSD work reach the user as toasts.
 */
import { reasonText } from "../../../../common/failure-text.ts";
import { cut } from "../../../../common/model/cut.ts";
import { api } from "../../../../common/page/host.ts";
import { saveBlob } from "../../../../common/page/save-as.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage } from "../../../contract.ts";
import { StoreZip } from "../../../export/ui-psd-export.served.ts";
import { normalizeProjectCascadesAndButtons } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { getPsdNamingRule } from "./naming-rule.ts";

/** A name that files can have on every system. */
export const sanitizeExportFilename = (raw: string | undefined, fallback = "ui"): string =>
  cut(
    (raw ?? "")
      .replace(/[\\/:*?"<>|\r\n\t]+/g, "_")
      .replace(/\s+/g, " ")
      .trim() || fallback,
    80,
  );

/**
 * Kept in psdExport.button, so the state tells which of the two exports is running.
 */
export const PAGE_PSD = "do-export-psd-btn";
export const ALL_PSD = "do-export-all-psd-btn";

/** One at a time: drawing a page takes the whole machine. */
async function exportPsd(
  page: Page,
  button: string,
  what: string,
  work: () => Promise<string>,
): Promise<void> {
  const { store } = page;
  // A second call during a run ends here without a word. No await stands between this check and
  // the set below, so two quick clicks cannot both pass.
  if (store.state.psdExport) return;
  store.set({ psdExport: { button, label: "正在生成 PSD…" } });
  try {
    // The work answers with its own success text. What it throws becomes the red toast below, so
    // the caller sees no rejection.
    toast(await work());
  } catch (error) {
    toast(`${what} 失败：${reasonText(error)}`, { ms: 4500, tone: "bad" });
  } finally {
    // Must run after a failure too, or the check at the top would refuse later exports.
    store.set({ psdExport: undefined });
  }
}

/**
 * The split and collapse settings are read anew with each call, while the rule is handed in by the
 * caller. A missing stage throws, which exportPsd shows as a toast.
 */
function psdOf({ store, editor }: Page, page: UiPage, rule: ReturnType<typeof getPsdNamingRule>) {
  const { splitComposite, collapsedLayerIds } = store.state;
  if (!editor.stage) throw new Error("当前没有可导出的 UI 工程");
  return editor.stage.exportPagePsdBytes(page, {
    splitComposite,
    collapsedIds: collapsedLayerIds,
    namingRule: rule,
  });
}

/**
 * Project and page are taken before the work starts, so the file carries the names from the click.
 * Project "a/b" with page "Main" gives "a_b-Main.psd".
 */
export async function exportCurrentPagePsd(page: Page): Promise<void> {
  const { currentProject } = page.store.state;
  const shown = page.openDocument.getActivePage();
  if (!currentProject || !shown) return;
  await exportPsd(page, PAGE_PSD, "导出分层 PSD", async () => {
    toast(`正在生成「${shown.name || "当前页"}」分层 PSD…`);
    const bytes = await psdOf(page, shown, getPsdNamingRule(page));
    const name = `${sanitizeExportFilename(currentProject.name, "tovik-ui")}-${sanitizeExportFilename(shown.name, "page")}.psd`;
    saveBlob(new Blob([bytes], { type: "image/vnd.adobe.photoshop" }), name);
    return `✓ 已导出带图层 PSD：「${name}」`;
  });
}

export async function exportAllPagesPsdZip(page: Page): Promise<void> {
  const { store } = page;
  const { currentProject } = store.state;
  if (!currentProject) return;
  const { id, pages, name: projectName } = currentProject;
  // One page needs no ZIP. This must come before exportPsd, because the inner export would find
  // psdExport set and return with nothing done.
  if (pages.length === 1) return exportCurrentPagePsd(page);
  // Replaces the label but leaves psdExport set, so the lock holds between pages.
  const say = (label: string) => store.set({ psdExport: { button: ALL_PSD, label } });
  await exportPsd(page, ALL_PSD, "导出全部页面 PSD", async () => {
    // Read once, so that a rule edited during the run does not name later pages differently.
    const rule = getPsdNamingRule(page);
    const zip = new StoreZip();
    // As blobs the files lie in the browser's care. All of them at once would fill the page's memory.
    const files: Blob[] = [];
    for (const [index, one] of pages.entries()) {
      const place = `${index + 1}/${pages.length}`;
      say(`正在生成 ${place}…`);
      toast(`正在生成分层 PSD (${place})：「${one.name || one.id}」…`);
      // The number keeps the files in page order and apart from each other: two pages called
      // "Main" become "01-Main.psd" and "02-Main.psd".
      const number = String(index + 1).padStart(2, "0");
      const name = sanitizeExportFilename(one.name, one.id || `page-${index + 1}`);
      // The user can go on to another interface meanwhile, whose colours and size the stage would draw with.
      if (page.editor.stage?.project?.id !== id) throw new Error("已打开另一个界面，请重新导出");
      const psd = await psdOf(page, one, rule);
      // What zip.add returns belongs directly in front of the bytes it was given, so the two are
      // joined in this order.
      files.push(new Blob([zip.add(`${number}-${name}.psd`, psd), psd]));
    }
    say("正在打包 ZIP…");
    const name = `${sanitizeExportFilename(projectName, "tovik-ui")}-PSD分层包.zip`;
    // The closing part of the archive comes last, after every file has been added.
    saveBlob(new Blob([...files, zip.finish()], { type: "application/zip" }), name);
    return `✓ 已导出全部 ${files.length} 个页面的分层 PSD 包！`;
  });
}

export async function exportGodotZip({ store, editor }: Page): Promise<void> {
  if (!store.state.currentProject) return;
  try {
    await editor.saveCurrentProject(true);
    toast("正在打包 Godot 4.6+ 场景级多页级联工程包（含字体与贴图）…", { ms: 20_000 });
    // Read again, since the project may have been replaced or closed while the save was awaited.
    const { currentProject: project } = store.state;
    if (!project) return;
    const answer = await api<Response>(`/api/projects/${encodeURIComponent(project.id)}/export-godot`, {
      method: "POST",
      body: JSON.stringify({ project }),
    }).catch((cause: unknown) => {
      throw new Error("导出失败", { cause });
    });
    saveBlob(await answer.blob(), `${project.name || "tovik-ui"}-godot4.6.zip`);
    // Header values cannot carry Chinese text as it is, hence the percent-encoding. A missing
    // header gives "", which leads to the plain success toast.
    const leftOut = decodeURIComponent(answer.headers.get("X-Tovik-Left-Out") ?? "");
    if (leftOut)
      toast(`Godot 4.6+ 场景级 ZIP 已导出，但缺少特效或声音${leftOut}：请到特效工坊和音频工坊查看`, {
        ms: 12_000,
        tone: "warn",
      });
    else toast("✓ Godot 4.6+ 场景级 ZIP 已导出！");
  } catch (error) {
    toast(`导出 Godot ZIP 失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}

export async function exportPng({ store, openDocument, editor }: Page): Promise<void> {
  const { currentProject } = store.state;
  if (!currentProject || !editor.stage) return;
  // Fetching the data URL yields a Blob without decoding it by hand.
  const picture = await fetch(editor.stage.exportPngDataUrl());
  saveBlob(
    await picture.blob(),
    `${currentProject.name || "ui"}-${openDocument.getActivePage()?.name || "page"}.png`,
  );
  toast("✓ 已导出当前页高清 PNG");
}

export function exportJson({ store }: Page): void {
  const { currentProject } = store.state;
  if (!currentProject) return;
  const repaired = normalizeProjectCascadesAndButtons(currentProject, {
    clone: true,
    propagateActionToCompanions: true,
  });
  // JSON.stringify drops keys that are undefined, so the file has no "saves" field.
  saveBlob(
    new Blob([JSON.stringify({ ...repaired, saves: undefined }, null, 2)], { type: "application/json" }),
    `${currentProject.name || "tovik-ui"}.ui.json`,
  );
  toast("✓ 已下载 UI 工程与级联规范 JSON（已同步统一图标文字级联）");
}
