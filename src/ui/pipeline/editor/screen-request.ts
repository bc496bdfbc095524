import { isFields, listOf, textOf } from "../../../common/fields.ts";
import type { UiPage, UiProject } from "../../contract.ts";
import type { SubpageWish } from "../../host/contract.ts";
import { _resolvePrimaryMainPage, _resolveProjectPageStrict } from "../../host/project-pages.ts";
import { normalizePage } from "../../model/page.ts";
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
      triggerWidgetId: text("triggerWidgetId"),
    },
    isSubpage: isSub,
    prompt: text("prompt"),
    layoutName: text("layoutName"),
    extraReferences: postedPictures(...listOf(body["referenceDataUrls"])),
    inheritMainStyle: body["inheritMainStyle"] !== false,
    mainDesignUrl: textOf(project.conceptImageUrl) || main?.conceptImageUrl || main?.backgroundUrl || "",
  };
}

/** The layout that the user chose, as the editor fitted it to this page or else as it is kept. */
export async function chosenLayout({ request }: ScreenRequest): Promise<UiProject | undefined> {
  const { account, body } = request;
  const snapshot = isFields(body["layoutSnapshot"])
    ? (body["layoutSnapshot"] as unknown as UiProject)
    : undefined;
  return snapshot ?? account.documents.readLayout(posted(request, "layoutId")).catch(() => undefined);
}

type Reference = readonly [label: string, source: unknown];

/** The pictures that the agent is to go by; empty ones are left out when they are copied. */
export function screenReferences(screen: ScreenRequest, hasLayout: boolean): readonly Reference[] {
  const { request, project, page, mainDesignUrl, inheritMainStyle, extraReferences } = screen;
  const mapUrl = project.referenceMapImageUrl;
  const given = listOf(project.referenceImageUrls);
  const styles = new Set(given.length > 0 ? given : [project.referenceImageUrl]);
  const guide = request.body["layoutGuideDataUrl"];
  const numbered = (label: string, sources: readonly unknown[]) =>
    sources.map((source, index): Reference => [`${label}_${index + 1}`, source]);
  const ofMainStyle = (...references: readonly Reference[]) => (inheritMainStyle ? references : []);
  const ownStyles = [...styles].filter((url) => url && url !== mapUrl);
  const ownDesign = page.conceptImageUrl === mainDesignUrl ? "" : page.conceptImageUrl;
  return [
    ...ofMainStyle(["concept_ref", mainDesignUrl]),
    ["page_ref", ownDesign],
    ...ofMainStyle(["map_ref", mapUrl], ...numbered("style_ref", ownStyles)),
    ...numbered("prompt_ref", extraReferences),
    ["layout_guide", hasLayout && isPicture(guide) ? guide : ""],
  ];
}
