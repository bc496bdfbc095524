import { toast } from "../../../../common/page/toast.ts";
import type { UiProject, UiTextDirection, UiWidget } from "../../../contract.ts";
import {
  fitWidgetTextBoxForDirection,
  isWidgetEffectivelyLocked,
  UI_FONT_BY_ID,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";

export const isTextHidden = ({ textMode, showText }: UiWidget): boolean => textMode === "none" || !showText;

export function setTextMode(widget: UiWidget, textMode: UiWidget["textMode"]): void {
  widget.textMode = textMode;
  widget.showText = textMode !== "none";
}

/** Whoever writes a text wants to see it. */
function showWrittenText(widget: UiWidget): void {
  if (widget.text.trim() && isTextHidden(widget)) setTextMode(widget, "text");
}

/** Writes a layer's words. A picture of the old ones makes way, but is kept. */
export function writeText(widget: UiWidget, text: string): void {
  const isNew = text.replace(/\s/g, "") !== widget.text.replace(/\s/g, "");
  widget.text = text;
  if (isNew && text.trim() && widget.textMode === "image" && widget.textImageUrl) {
    setTextMode(widget, "text");
    toast("新文字已改用字体显示，可用快捷栏的「图片文字」重新生成");
  }
  showWrittenText(widget);
  readTabs(widget);
}

/** The labels of a row of tabs are written as one text, parted by "|". */
function readTabs(widget: UiWidget): void {
  if (widget.type !== "tab-bar") return;
  const tabs = widget.text.split("|").flatMap((tab) => tab.trim() || []);
  if (tabs.length > 0) widget.props = { ...widget.props, tabs };
}

/** Makes the box of a label fit its text. */
export const fitBox = (
  widget: UiWidget,
  { canvasWidth, canvasHeight }: UiProject,
  { reorient = false }: { readonly reorient?: boolean } = {},
): UiWidget => fitWidgetTextBoxForDirection(widget, { canvasWidth, canvasHeight, reorient });

/** A vertical text may be written one character a line; side by side these are one word. */
function joinLines(text: string): string {
  const lines = text.split("\n").flatMap((line) => line.trim() || []);
  return text.includes("\n") && lines.length > 1 && lines.every((line) => /^.$/u.test(line))
    ? lines.join("")
    : text;
}

/** Without a direction, the other one. */
export function setWidgetTextDirection(
  { store, openDocument }: Page,
  widget: UiWidget | undefined,
  direction?: UiTextDirection,
): void {
  const { currentProject } = store.state;
  const page = openDocument.getActivePage();
  if (!widget || !page || !currentProject) return;
  if (isWidgetEffectivelyLocked(widget, page)) {
    store.touch();
    return toast("当前图层（或其父图层）已锁定，请先解锁后再切换横排 / 竖排", { tone: "warn" });
  }
  const next = direction ?? (widget.textDirection === "vertical" ? "horizontal" : "vertical");
  widget.textDirection = next;
  if (next === "horizontal") widget.text = joinLines(widget.text);
  showWrittenText(widget);
  fitBox(widget, currentProject, { reorient: true });
  openDocument.commitEdit();
  toast(next === "vertical" ? "✓ 已切换为竖排文字（修改保存后将始终保持竖向排布）" : "✓ 已切换为横排文字");
}

export interface Font {
  readonly id: string;
  readonly name: string;
  readonly family: string;
}

/** One of the project's own fonts or of the presets; an unknown one follows the art style. */
export function fontOf(project: UiProject, id: string): Font {
  const found = project.customFonts.find((font) => font.id === id) ?? UI_FONT_BY_ID.get(id);
  return { id, name: found?.name ?? "默认字体", family: found?.family ?? "" };
}
