// What a layer shows of the pictures that it holds: its type decides, on the stage and in an exported game.
import type { UiPage, UiWidget, UiWidgetType } from "../contract.ts";
import type { UiTheme } from "./themes.ts";
import { isButton } from "./widget.ts";

/** The types that show an icon: all the same, or only without artwork of their own. */
const ICONS: Readonly<Partial<Record<UiWidgetType, "always" | "bare">>> = {
  button: "always",
  "icon-button": "always",
  avatar: "always",
  image: "always",
  "title-banner": "bare",
  card: "bare",
  "quest-tracker": "bare",
};

/** What a layer's icon is: a picture, or drawn in the theme's colours. Nothing where it shows none. */
export function shownIcon({
  type,
  imageUrl,
  iconUrl,
  iconKey,
}: Pick<UiWidget, "type" | "imageUrl" | "iconUrl" | "iconKey">): "picture" | "drawn" | undefined {
  const shows = ICONS[type];
  if (!shows || (shows === "bare" && imageUrl)) return undefined;
  if (iconUrl) return "picture";
  if (type === "image") return imageUrl ? "picture" : undefined;
  const needsKey = type === "button" || type === "title-banner";
  return imageUrl || (needsKey && !iconKey) ? undefined : "drawn";
}

/** Whether a new picture for its icon would be seen. */
export const canShowIcon = (widget: UiWidget): boolean =>
  shownIcon({ ...widget, iconUrl: "new" }) !== undefined;

const WORDART: ReadonlySet<UiWidgetType> = new Set([
  "title-banner",
  "button",
  "icon-button",
  "avatar",
  "card",
  "minimap",
  "text-label",
]);

/** Whether a picture in place of its text would be seen. Bars draw their own numbers until they have artwork. */
export const canShowWordart = ({ type, imageUrl }: Pick<UiWidget, "type" | "imageUrl">): boolean =>
  WORDART.has(type) || ((type === "resource-bar" || type === "progress-bar") && imageUrl !== "");

/** The layer that is a button's icon: in a design that was taken apart it lies on a plate of its own. */
export const iconLayerOf = (widget: UiWidget, page: Pick<UiPage, "widgets"> | undefined): UiWidget =>
  (isButton(widget) &&
    page?.widgets.find(({ parentId, layerRole }) => parentId === widget.id && layerRole === "icon")) ||
  widget;

const VARIANTS = ["accent", "accent2", "mpColor", "danger"] as const satisfies readonly (keyof UiTheme)[];

/** The colour of a drawn icon. The first of the four is the usual one of its place. */
export const iconColor = (
  { iconVariant }: Pick<UiWidget, "iconVariant">,
  theme: UiTheme,
  usual = theme.accent,
) => {
  const variant = (iconVariant || 0) % VARIANTS.length;
  return variant === 0 ? usual : theme[VARIANTS[variant] ?? "accent"];
};
