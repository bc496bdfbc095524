// What the dialogs of the AI tools have in common.
import { html, nothing, type TemplateResult } from "lit-html";
import { icon } from "../../../../common/page/icon.ts";
import type { UiHistoryEntry, UiProject, UiWidget } from "../../../contract.ts";
import { ART_STYLE_BY_ID } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import type { PageState } from "../../state.ts";

export const artStyleOf = ({ artStyleLabel, artStyle }: UiProject): string =>
  artStyleLabel || ART_STYLE_BY_ID.get(artStyle)?.name || artStyle;

export const mapSuffixOf = ({ referenceMapName }: UiProject): string =>
  referenceMapName ? ` · 跟随「${referenceMapName}」` : "";

/** Part of what says whose look is followed; nothing where there is no map workshop. */
export const andMaps = ({ mapsUnmentioned }: PageState): string => (mapsUnmentioned ? "" : "与参考地图");

/** The layer that a dialog was opened for; without it, the selected one. */
export const layerFor = ({ openDocument }: Page, id: string | undefined): UiWidget | undefined =>
  openDocument.getActivePage()?.widgets.find((widget) => widget.id === id) ??
  openDocument.getSelectedWidget();

/** Where a dialog says how its job goes, or what it lacks. */
export const statusLine = (id: string, { errors }: PageState): TemplateResult =>
  html`<p id=${id} class="banner" role="status" ?hidden=${!errors[id]}>${icon("info")}<span>${errors[id]}</span></p>`;

export interface Past {
  readonly id: string;
  readonly title: string;
  readonly otherwise: string;
  readonly history: readonly UiHistoryEntry[];
  readonly restore: (past: UiHistoryEntry) => void;
}

/** Earlier pictures, each of which can be had back. */
export const historyView = ({ id, title, otherwise, history, restore }: Past): unknown =>
  history.length === 0
    ? nothing
    : html`<section>
        <h3>${title}</h3>
        <div id=${id} class="history">
          ${history.map((past) => {
            const title = past.prompt || otherwise;
            const picture = past.page?.conceptImageUrl || past.url; // a page made by hand may have none
            return html`<button class="finder" title=${title} aria-label=${title} @click=${() => restore(past)}>
              ${picture ? html`<img src=${picture} alt="" loading="lazy" />` : icon("grid")}
            </button>`;
          })}
        </div>
      </section>`;
