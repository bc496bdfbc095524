// The layouts that users choose for their pages: projects whose pages show where things are to be.
import { type Fields, fieldsOf, isFields, listOf, textOf } from "../../common/fields.ts";
import type { UiAccount } from "../host/contract.ts";
import type { UiImageSpec } from "../model/image-spec.ts";
import { buildLoginPageScaffold, mainPageOfLayout } from "../model/login-page.ts";
import { asNumber } from "../model/values.ts";

/** The layout as the page sent it, else as it is stored. Jobs go on without one that can't be found. */
export async function findLayout(
  { documents }: UiAccount,
  id: unknown,
  snapshot: unknown,
): Promise<Fields | undefined> {
  if (isFields(snapshot)) return snapshot;
  const stored = await documents.readLayout(textOf(id)).catch(() => undefined);
  return isFields(stored) ? stored : undefined;
}

const pageOf = (layout: unknown): Fields =>
  mainPageOfLayout(listOf(fieldsOf(layout).pages).map(fieldsOf)) ?? {};

/** The id of a layout's main page, which the design's gets too. */
export const mainPageIdOf = (layout: unknown): string => textOf(pageOf(layout).id) || "page_main";

/** What a layout's main page consists of; nothing when it has no list. */
export function widgetsOfLayout(layout: unknown): readonly Fields[] | undefined {
  const { widgets } = pageOf(layout);
  return Array.isArray(widgets) ? widgets.filter(isFields) : undefined;
}

/** A login layout that was made for another canvas, brought to that of the design. */
export function fitLoginLayout(
  login: Fields,
  game: { readonly name: string; readonly mainPageId: string },
  { aspectRatio, canvasWidth, canvasHeight, width, height }: UiImageSpec,
): Fields {
  if (asNumber(login.canvasWidth) === canvasWidth && asNumber(login.canvasHeight) === canvasHeight)
    return login;
  const page = buildLoginPageScaffold({
    canvasWidth,
    canvasHeight,
    mainPageId: game.mainPageId,
    gameTitle: game.name || textOf(login.name),
    loginLayout: login,
  });
  return {
    ...login,
    aspectRatio,
    canvasWidth,
    canvasHeight,
    targetWidth: width,
    targetHeight: height,
    pages: [page],
  };
}
