import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { closeDialog, dialogView } from "../../../../common/page/dialog-view.ts";
import { glyph, icon } from "../../../../common/page/icon.ts";
import { isDefaultPsdNamingRule } from "../../../export/ui-psd-export.served.ts";
import type { Page, View } from "../../page.ts";
import {
  ALL_PSD,
  exportAllPagesPsdZip,
  exportCurrentPagePsd,
  exportGodotZip,
  exportJson,
  exportPng,
  PAGE_PSD,
} from "./exports.ts";
import { namingPanel } from "./naming-panel.ts";
import { getPsdNamingRule, psdNamingSummaryText } from "./naming-rule.ts";

const DIALOG = "export-dialog";

export function openExportDialog(page: Page): void {
  if (!page.store.state.currentProject) return;
  getPsdNamingRule(page);
  page.store.showDialog(DIALOG, "do-export-godot-btn");
}

interface Way {
  readonly icon: string;
  readonly title: string;
  readonly note: string;
}

const wayOut = ({ icon: name, title, note }: Way, buttons: unknown, more?: unknown): TemplateResult =>
  html`<section class="export-way">
    <span class="icon-box">${icon(name)}</span>
    <div class="grow">
      <h3>${title}</h3>
      <p class="note">${note}</p>
      ${more}
    </div>
    <div class="stack">${buttons}</div>
  </section>`;

export const exportView: View = (state, page) =>
  dialogView({
    id: DIALOG,
    title: "导出游戏 UI 工程与素材",
    body: state.currentProject ? ways(page) : nothing,
    foot: html`<button class="btn" @click=${closeDialog}>关闭</button>`,
  });

function ways(page: Page): TemplateResult {
  const { store } = page;
  const { currentProject, busy, splitComposite, namingOpen } = store.state;
  const pages = currentProject?.pages.length ?? 0;
  return html`${wayOut(
    {
      icon: "component",
      title: "Godot 4.6+ 场景级多页级联工程包 (.zip)",
      note: "场景、字体、贴图与页面跳转，解压即可运行",
    },
    html`<button
      id="do-export-godot-btn"
      class="btn primary"
      aria-busy=${busy.has("do-export-godot-btn")}
      @click=${() => store.during("do-export-godot-btn", () => exportGodotZip(page))}
    >
      导出 Godot 4.6 ZIP
    </button>`,
  )}
  ${wayOut(
    {
      icon: "layers",
      title: "Photoshop 分层源文件 (.psd)",
      note: "图层名、文件夹、位置与隐藏状态都与画布一致",
    },
    html`${psdButton(page, PAGE_PSD, "导出当前页 PSD", exportCurrentPagePsd)}
    ${pages > 1 ? psdButton(page, ALL_PSD, `全部 ${pages} 页 PSD (.zip)`, exportAllPagesPsdZip) : nothing}`,
    html`<label class="check"
        ><input
          id="psd-split-composite"
          type="checkbox"
          .checked=${live(splitComposite)}
          @change=${(event: Event) => store.set({ splitComposite: (event.target as HTMLInputElement).checked })}
        />复合部件自动拆分为「底板 + 文字」独立子图层</label
      >
      ${namingToggle(page)}`,
  )}
  ${namingOpen ? namingPanel(page, splitComposite) : nothing}
  ${wayOut(
    { icon: "image", title: "当前界面高清截图 (.png)", note: "当前页面的完整画面，不含选框与参考线" },
    html`<button id="do-export-png-btn" class="btn" @click=${() => exportPng(page)}>导出 PNG</button>`,
  )}
  ${wayOut(
    { icon: "page", title: "UI 工程与级联规范 (.json)", note: "全部页面、图层与跳转，供自己的工具读取" },
    html`<button id="do-export-json-btn" class="btn" @click=${() => exportJson(page)}>下载 JSON</button>`,
  )}`;
}

function psdButton(
  page: Page,
  id: string,
  label: string,
  run: (page: Page) => Promise<void>,
): TemplateResult {
  const { psdExport } = page.store.state;
  const isRunning = psdExport?.button === id;
  return html`<button
    id=${id}
    class="btn"
    ?disabled=${psdExport !== undefined}
    aria-busy=${isRunning}
    @click=${() => run(page)}
  >
    ${isRunning ? psdExport.label : label}
  </button>`;
}

function namingToggle({ store }: Page): TemplateResult {
  const { psdNamingRule, namingOpen } = store.state;
  const isCustom = psdNamingRule !== undefined && !isDefaultPsdNamingRule(psdNamingRule);
  return html`<button
    id="psd-naming-toggle"
    class="btn small"
    aria-expanded=${namingOpen}
    @click=${() => store.set({ namingOpen: !namingOpen })}
  >
    ${glyph("⚙", "settings")} 导出图层命名规则
    <span id="psd-naming-badge" class="badge cut" data-tone=${isCustom ? "sky" : nothing}
      >${psdNamingRule ? psdNamingSummaryText(psdNamingRule) : "默认原名"}</span
    >
    ${glyph(namingOpen ? "▴" : "▾", namingOpen ? "up" : "down")}
  </button>`;
}
