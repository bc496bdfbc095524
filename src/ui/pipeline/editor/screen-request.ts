import { listOf, textOf } from "../../../common/fields.ts";
import type { UiPage, UiProject } from "../../contract.ts";
import type { SubpageWish } from "../../host/contract.ts";
import { _resolvePrimaryMainPage, _resolveProjectPageStrict } from "../../host/project-pages.ts";
import { normalizePage } from "../../model/page.ts";
import { type Labelled, numbered } from "../labelled-references.ts";
import { isPicture, postedPictures } from "../posted-pictures.ts";
import { isSubpage } from "./design-split.ts";
import { type EditorRequest, posted } from "./editor-job.ts";
import { SCREEN as TEXTS } from "./texts.ts";

/** What is to be drawn for which page, as the editor asked for it. */
export interface ScreenRequest {
  readonly request: EditorRequest;
  readonly project: UiProject;
  /** As it is, or as a new one will begin. */
  readonly page: UiPage;
  readonly name: string;
  /** How a sub-page is made that is not saved yet; of any other page, what it has of this. */
  readonly wish: SubpageWish;
  readonly isSubpage: boolean;
  readonly prompt: string;
  readonly layoutName: string;
  readonly extraReferences: readonly string[];
  /** Whether it follows the main page's design. */
  readonly inheritMainStyle: boolean;
  readonly mainDesignUrl: string;
}

export function screenRequest(request: EditorRequest): ScreenRequest {
  const { project, body } = request;
  const text = (name: string) => posted(request, name);
  const pageId = text("pageId");
  const known = _resolveProjectPageStrict(project, pageId);
  const isSub =
    text("pageRole") === "subpage" || (known ? isSubpage(known) : /^page_(?!(main|login)$)/i.test(pageId));
  if (pageId && !known && !isSub) throw new Error(TEXTS.noPage);

  const main = _resolvePrimaryMainPage(project);
  const parentPageId = text("parentPageId") || known?.parentPageId || main?.id || "page_main";
  const role = isSub ? "subpage" : "root";
  const [pageName, pageKind, wished] = [text("pageName"), text("pageKind"), text("displayMode")];
  const page =
    known ??
    normalizePage(
      {
        id: pageId,
        name: pageName.trim() || "新子页面",
        role,
        kind: pageKind || (isSub ? "subpage" : "main-hud"),
        parentPageId,
        displayMode: wished === "modal" ? "modal" : "replace",
      },
      listOf(project.pages).length,
    );
  const isChosen = wished === "replace" || wished === "modal";
  const ownMode = page.displayMode === "replace" ? "replace" : isSub ? "modal" : "root";
  const name = (pageName || page.name || (isSub ? "新子页面" : "主界面")).trim();
  const parent = _resolveProjectPageStrict(project, parentPageId);
  const opener = parent?.widgets?.find(({ action }) => action?.targetPageId === page.id);
  return {
    request,
    project,
    page,
    name,
    wish: {
      role: isSub ? role : page.role || role,
      name,
      kind: pageKind || page.kind || (isSub ? "subpage" : "main-hud"),
      parentPageId: isSub ? parentPageId : "",
      displayMode: isChosen ? wished : ownMode,
      triggerWidgetId: text("triggerWidgetId") || (isSub && opener?.id) || "",
    },
    isSubpage: isSub,
    prompt: text("prompt"),
    layoutName: text("layoutName"),
    extraReferences: postedPictures(...listOf(body.referenceDataUrls)),
    inheritMainStyle: body.inheritMainStyle !== false,
    mainDesignUrl: textOf(project.conceptImageUrl) || main?.conceptImageUrl || main?.backgroundUrl || "",
  };
}

/** The pictures that the agent is to go by; empty ones are left out when they are copied. */
export function screenReferences(screen: ScreenRequest, hasLayout: boolean): Labelled {
  const { request, project, page, mainDesignUrl, inheritMainStyle, extraReferences } = screen;
  const mapUrl = textOf(project.referenceMapImageUrl);
  const styles = listOf(project.referenceImageUrls).map(textOf);
  const ownStyles = (styles.length > 0 ? styles : [textOf(project.referenceImageUrl)]).filter(
    (url) => url !== mapUrl,
  );
  const guide = request.body.layoutGuideDataUrl;
  const ofMainStyle = (...references: Labelled) => (inheritMainStyle ? references : []);
  return [
    ...ofMainStyle(["concept_ref", mainDesignUrl]),
    ["page_ref", page.conceptImageUrl === mainDesignUrl ? "" : page.conceptImageUrl],
    ...ofMainStyle(["map_ref", mapUrl], ...numbered("style_ref", ownStyles)),
    ...numbered("prompt_ref", extraReferences),
    ["layout_guide", hasLayout && isPicture(guide) ? guide : ""],
  ];
}
