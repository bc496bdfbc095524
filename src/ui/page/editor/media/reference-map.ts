import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { closeDialog, dialogOf } from "../../../../common/page/dialog-view.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiProject } from "../../../contract.ts";
import { ART_STYLE_BY_ID } from "../../../model/ui-model.served.ts";
import type { MapSource } from "../../answers.ts";
import type { Page, View } from "../../page.ts";
import { openToolDialog, toolDialogView } from "../tool-dialog.ts";

const DIALOG = "ref-map-dialog";

export const openRefMapSwitcher = (page: Page): void => openToolDialog(page, DIALOG);

/** What a project takes over of a map's art. */
function takeArt(project: UiProject, map: MapSource): void {
  const { artStyle = "", artStyleLabel, renderStyle, coloringStyle, pixelScale, stylePrompt } = map;
  const style = ART_STYLE_BY_ID.get(artStyle);
  if (style) Object.assign(project, { artStyle, artStyleLabel: artStyleLabel || style.name });
  project.renderStyle = renderStyle === "pixel" ? "pixel" : "smooth";
  project.pixelScale = pixelScale === 2 ? 2 : 3;
  if (coloringStyle) project.coloringStyle = coloringStyle;
  if (stylePrompt) project.stylePrompt = stylePrompt;
}

function applyRefMapToCurrentProject({ store, openDocument }: Page, key: string): void {
  const { currentProject: project, sources, syncMapArt } = store.state;
  const map = sources.maps.maps.find((one) => one.key === key);
  if (!project || !map) return;
  const { id, name, previewUrl = "" } = map;
  Object.assign(project, {
    referenceMapId: id,
    referenceMapKey: key,
    referenceMapName: name,
    referenceMapImageUrl: previewUrl,
    showReferenceMapBackdrop: previewUrl !== "",
    syncMapArt,
  });
  if (syncMapArt) takeArt(project, map);
  openDocument.commitEdit();
  dialogOf(DIALOG).close();
  toast(`已绑定参考地图「${name}」${syncMapArt ? "并同步同一美工设定" : ""}`, { tone: "good" });
}

function unbind({ store, openDocument }: Page): void {
  const { currentProject: project } = store.state;
  if (!project) return;
  Object.assign(project, {
    referenceMapId: "",
    referenceMapKey: "",
    referenceMapName: "",
    referenceMapImageUrl: "",
    showReferenceMapBackdrop: false,
    syncMapArt: false,
  });
  openDocument.commitEdit();
  dialogOf(DIALOG).close();
  toast("已解除参考地图绑定");
}

/** Not a step of the history: it changes what is seen, not what is made. */
export function toggleMapBackdrop(page: Page): void {
  const { currentProject: project } = page.store.state;
  if (!project) return;
  if (!project.referenceMapImageUrl) return openRefMapSwitcher(page);
  project.showReferenceMapBackdrop = !project.showReferenceMapBackdrop;
  page.openDocument.markDirty();
}

export const refMapView: View = ({ currentProject: project, sources, syncMapArt }, page) =>
  toolDialogView(page, {
    id: DIALOG,
    subtitle:
      "从地图工坊「我的地图工程」列表中挑选参考地图，自动同步相同的美术风格、上色/像素模式并可选作画布底层预览",
    title: "选择参考地图（来源：我的地图工程）",
    body: () => html`<label class="check"
        ><input
          id="ref-map-sync-art-toggle"
          type="checkbox"
          .checked=${live(syncMapArt)}
          @change=${(event: Event) => page.store.set({ syncMapArt: (event.target as HTMLInputElement).checked })}
        />同时同步该地图的美术风格、高清/像素模式与上色设定</label
      >
      ${
        sources.maps.maps.length > 0
          ? html`<div id="ref-map-dialog-grid" class="card-grid maps-grid">
              ${sources.maps.maps.map((map) => mapCard(map, project?.referenceMapId === map.id, page))}
            </div>`
          : html`<p class="empty">
              暂未在地图工坊「我的地图工程」中检测到地图。请先在地图工坊创建或保存地图工程后点击刷新。
            </p>`
      }`,
    foot: html`${
      project?.referenceMapId
        ? html`<button id="ref-map-clear-btn" class="btn quiet" @click=${() => unbind(page)}>解除地图绑定</button>`
        : nothing
    }
      <span class="grow"></span>
      <button class="btn" @click=${closeDialog}>关闭</button>`,
  });

function mapCard(map: MapSource, isBound: boolean, page: Page): TemplateResult {
  const { key, name, source, previewUrl, artStyle, artStyleLabel, renderStyle } = map;
  const facts = [source, artStyleLabel || artStyle, renderStyle === "pixel" ? "像素风" : "高清手绘"];
  return html`<article class=${`card picker-card ${isBound ? "active" : ""}`}>
    <button data-pick-refmap=${key} class="effect-pick" aria-pressed=${isBound} @click=${() => applyRefMapToCurrentProject(page, key)}>
      <span class="card-cover"
        >${previewUrl ? html`<img src=${previewUrl} alt="" loading="lazy" />` : html`<span class="no-picture note">无预览图</span>`}</span
      >
      <span class="card-name"><b class="cut" title=${name}>${name}</b></span>
      <span class="note">${facts.filter(Boolean).join(" · ")}</span>
    </button>
  </article>`;
}
