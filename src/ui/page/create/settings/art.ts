import { html, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { ref } from "lit-html/directives/ref.js";
import {
  ART_STYLE_BY_ID,
  ART_STYLES,
  COLORING_BY_ID,
  COLORING_STYLES,
  PICTURE_KINDS,
  PIXEL_GRAINS,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import type { PageState } from "../../state.ts";
import { renderArtStylePresetPreview } from "../../ui-style-preview.served.ts";
import { boundMap, changeWizard } from "../draft.ts";
import type { Wizard } from "../state.ts";

const PIXEL_STYLES = new Set(["cyber-pixel", "pixel-cozy"]);

export function artView(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const change = (changes: Partial<Wizard>) => () => changeWizard(page, changes);
  const isPixel = wiz.renderStyle === "pixel";
  return html`<h4>3. 细分美术设定</h4>
    ${previewView(state, page)}
    <p class="label">① 美术风格</p>
    <div id="wiz-style-chips" class="chips">
      ${ART_STYLES.map(
        ({ id, name, desc }) =>
          html`<button
            class="chip"
            data-wiz-style=${id}
            aria-pressed=${wiz.artStyle === id}
            title=${desc}
            @click=${change({
              artStyle: id,
              quickPreset: "",
              quickPresetManual: true,
              ...(PIXEL_STYLES.has(id) && { renderStyle: "pixel" }),
            })}
          >
            ${name}
          </button>`,
      )}
    </div>
    <p class="label">② 画面类型</p>
    <div id="wiz-picture-chips" class="chips">
      ${PICTURE_KINDS.map(
        ({ id, name, desc }) =>
          html`<button
            class="chip"
            data-wiz-picture=${id}
            aria-pressed=${wiz.renderStyle === id}
            title=${desc}
            @click=${change({ renderStyle: id === "pixel" ? "pixel" : "smooth" })}
          >
            ${name}
          </button>`,
      )}
    </div>
    <p class="label">${isPixel ? "③ 像素颗粒" : "③ 上色方式"}</p>
    ${isPixel ? grainsView(wiz, change) : coloringsView(wiz, change)}`;
}

type Change = (changes: Partial<Wizard>) => () => void;

const choiceRow = (
  attribute: { readonly coloring?: string; readonly grain?: number },
  isChosen: boolean,
  { name, desc }: { name: string; desc: string },
  choose: () => void,
): TemplateResult =>
  html`<button
    class="row"
    data-wiz-coloring=${attribute.coloring ?? ""}
    data-wiz-grain=${attribute.grain ?? ""}
    aria-pressed=${isChosen}
    title=${desc}
    @click=${choose}
  >
    <span>${name}<span class="note cut">${desc}</span></span>
  </button>`;

const coloringsView = ({ coloringStyle }: Wizard, change: Change): TemplateResult =>
  html`<div id="wiz-coloring-chips" class="coloring">
    ${COLORING_STYLES.map(({ id, name, desc, prompt }) =>
      choiceRow(
        { coloring: id },
        coloringStyle === id,
        { name, desc: desc || prompt },
        change({ coloringStyle: id }),
      ),
    )}
  </div>`;

const grainsView = ({ pixelScale }: Wizard, change: Change): TemplateResult =>
  html`<div id="wiz-grain-chips" class="coloring">
    ${PIXEL_GRAINS.map(({ id, name, desc }) =>
      choiceRow({ grain: id }, pixelScale === id, { name, desc }, change({ pixelScale: id })),
    )}
  </div>`;

/** A picture that the preview follows, once it is there. */
let stylePreviewRefSrc = "";
let stylePreviewRefImg: HTMLImageElement | undefined;

function referencePicture(wanted: string, { store }: Page): HTMLImageElement | undefined {
  if (wanted === stylePreviewRefSrc) return stylePreviewRefImg;
  stylePreviewRefSrc = wanted;
  stylePreviewRefImg = undefined;
  if (!wanted) return undefined;
  const image = new Image();
  image.src = wanted;
  image.decode().then(
    () => {
      if (stylePreviewRefSrc !== wanted) return;
      stylePreviewRefImg = image;
      store.touch();
    },
    () => {}, // drawn without it
  );
  return undefined;
}

function previewView(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const { artStyle, renderStyle, coloringStyle, pixelScale, referenceImages } = wiz;
  const refImage = referencePicture(referenceImages[0]?.dataUrl || boundMap(state)?.previewUrl || "", page);
  const draw = (canvas?: Element) =>
    renderArtStylePresetPreview(canvas as HTMLCanvasElement | undefined, {
      artStyle,
      renderStyle,
      coloringStyle,
      pixelScale,
      refImage: refImage ?? null,
    });
  const art = (ART_STYLE_BY_ID.get(artStyle) ?? ART_STYLES[0])?.name;
  const third =
    renderStyle === "pixel"
      ? pixelScale === 2
        ? "32-bit 细像素 (2x)"
        : "16-bit 粗像素 (3x)"
      : (COLORING_BY_ID.get(coloringStyle)?.name ?? "赛璐璐");
  // The canvas is drawn before it stands on the page, whose language it can't know yet.
  return html`<figure class="preview">
    ${guard(
      [artStyle, renderStyle, coloringStyle, pixelScale, refImage],
      () =>
        html`<canvas
          id="wiz-style-preview-canvas"
          lang="zh-CN"
          width="360"
          height="204"
          aria-label="固定风格效果预览"
          ${ref(draw)}
        ></canvas>`,
    )}
    <figcaption class="note">
      当前固定预览：${art} · ${renderStyle === "pixel" ? "像素风" : "高清手绘"} · ${third}<span class="badge"
        >${art}</span
      >
    </figcaption>
  </figure>`;
}
