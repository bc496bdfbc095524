// Why a tool is off: what it makes wouldn't be seen.
import type { UiWidget } from "../../../contract.ts";
import { canShowIcon, canShowWordart } from "../../../model/ui-model.served.ts";

const PICTURELESS: ReadonlySet<string> = new Set(["text-label", "effect-layer"]);

export const whyNoPart = ({ type }: UiWidget): string | undefined =>
  PICTURELESS.has(type) ? "这个部件不显示原图" : undefined;

export const whyNoIcon = (widget: UiWidget): string | undefined =>
  canShowIcon(widget)
    ? undefined
    : `这个部件不显示图标${whyNoPart(widget) ? "" : "；要换画面，请用「去字 / 局部改图」"}`;

export const whyNoWordart = (widget: UiWidget): string | undefined =>
  canShowWordart(widget) ? undefined : "这个部件不显示图片文字";
