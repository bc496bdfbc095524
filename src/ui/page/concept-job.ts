// What the host answers of a job that designs a game's interface.
import { fieldsOf, firstText, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import type { UiJobView } from "../contract.ts";

/** One page of the game besides the main one. */
export interface Subpage {
  readonly id: string;
  readonly name: string;
  readonly isLoginPage: boolean;
  /** "free" for none. */
  readonly layoutId: string;
  readonly layoutName: string;
  readonly subpageKind: string;
  readonly triggerWidgetName: string;
  readonly displayMode: "modal" | "replace";
  readonly conceptImageUrl: string;
  readonly prompt: string;
  readonly referenceImageUrls: readonly string[];
  readonly width: number;
  readonly height: number;
  readonly status: string;
  /** Place from 1 in the wait for a redraw, 0 when it waits for none. */
  readonly queuePosition: number;
  readonly error: string;
}

export function subpagesOf(job: UiJobView | undefined): readonly Subpage[] {
  return listOf(job?.result?.subpages).map((item) => readSubpage(fieldsOf(item)));
}

/** Says how many further pages could not be drawn; empty when all were. */
export function subpageFailure(job: UiJobView): string {
  const failed = subpagesOf(job).filter(({ status }) => status === "failed").length;
  return failed > 0 ? `有 ${failed} 张子界面设计图生成失败` : "";
}

function readSubpage(item: Fields): Subpage {
  const text = (name: string) => textOf(item[name]);
  const isLoginPage = item.isLoginPage === true;
  return {
    id: text("id"),
    name: text("name") || "子页面",
    isLoginPage,
    layoutId: text(isLoginPage ? "loginLayoutId" : "layoutId") || "free",
    layoutName: text(isLoginPage ? "loginLayoutName" : "layoutName"),
    subpageKind: text("subpageKind"),
    triggerWidgetName: text("triggerWidgetName"),
    displayMode: item.displayMode === "replace" ? "replace" : "modal",
    conceptImageUrl: text("conceptImageUrl"),
    prompt: text("prompt"),
    referenceImageUrls: listOf(item.referenceImageUrls).map(textOf).filter(Boolean),
    width: numberOf(item.width),
    height: numberOf(item.height),
    status: text("status"),
    queuePosition: numberOf(item.queuePosition),
    error: text("error"),
  };
}

/** The request that a job was begun with, as the host recorded it. Texts that it doesn't name are empty. */
export function conceptParamsOf(job: UiJobView | undefined) {
  const params = fieldsOf(job?.result?.params);
  const text = (name: string) => textOf(params[name]);
  const flag = (name: string) => (typeof params[name] === "boolean" ? params[name] : undefined);
  return {
    name: text("name"),
    prompt: text("prompt"),
    layoutName: text("layoutName"),
    artStyle: text("artStyle"),
    artStyleLabel: text("artStyleLabel"),
    renderStyle: text("renderStyle"),
    coloringStyle: text("coloringStyle"),
    surfaceMaterial: text("surfaceMaterial"),
    referenceMapName: text("referenceMapName"),
    referenceMapImageUrl: text("referenceMapImageUrl"),
    aspectRatio: text("aspectRatio"),
    imageQuality: text("imageQuality"),
    customWidth: numberOf(params.customWidth),
    customHeight: numberOf(params.customHeight),
    enforceExactSize: flag("enforceExactSize") ?? false,
    createSubpages: flag("createSubpages"),
    includeLoginPage: flag("includeLoginPage"),
  };
}

/** The main design. */
export const designUrlOf = (job: UiJobView | undefined): string =>
  firstText(job?.result?.mainConceptImageUrl, job?.result?.conceptImageUrl, job?.previewUrl);

/** The main design's pixels. */
export const designSizeOf = (
  job: UiJobView | undefined,
): { readonly width: number; readonly height: number } => ({
  width: numberOf(job?.result?.width) || 1920,
  height: numberOf(job?.result?.height) || 1080,
});
