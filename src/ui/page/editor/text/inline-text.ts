import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { clamp } from "../../../../common/model/numbers.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiWidget } from "../../../contract.ts";
import {
  isWidgetEffectivelyLocked,
  isWidgetEffectivelyVisible,
  splitVerticalTextColumns,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { fitBox, writeText } from "./text-edits.ts";

const SIZE = { w: 340, h: 72, margin: 12 };

const input = () => document.getElementById("inline-text-input") as HTMLTextAreaElement | null;

/** Lets the user write a layer's text where it stands. */
export function openInlineTextEditor({ store, openDocument, tools }: Page, widget: UiWidget): void {
  const page = openDocument.getActivePage();
  if (!page) return;
  if (isWidgetEffectivelyLocked(widget, page))
    return toast("该图层（或其父图层）当前已锁定，请先解锁后再编辑文字", { tone: "warn" });
  if (!isWidgetEffectivelyVisible(widget, page))
    return toast("该图层（或其父图层）当前已隐藏，请先恢复显示后再编辑", { tone: "warn" });
  if (widget.type === "panel" && widget.imageUrl) {
    toast(
      "该面板的文字画在原图 PNG 里，已为你打开「去字/细拆」面板：可先抹除图上旧字或原子细拆后再改/删文字！",
      { ms: 4800 },
    );
    return tools.openPartArtDialog(widget, "split");
  }
  const { textDirection, id } = widget;
  store.set({ inlineWidgetId: id, inlineTextDir: textDirection === "vertical" ? "vertical" : "horizontal" });
  store.draw();
  const field = input();
  if (!field) return;
  field.value = textToEdit(widget);
  field.focus();
  field.select();
}

/** A single column is one word, however its characters were written. */
function textToEdit({ text, textDirection }: UiWidget): string {
  const [column, ...others] = splitVerticalTextColumns(text);
  return textDirection === "vertical" && text.includes("\n") && column && others.length === 0
    ? column.join("")
    : text;
}

export const closeInlineTextEditor = ({ store }: Page): void => store.set({ inlineWidgetId: undefined });

export function commitInlineTextEditor(page: Page): void {
  const { store, openDocument } = page;
  const { inlineWidgetId, inlineTextDir, currentProject } = store.state;
  const widget = openDocument.getActivePage()?.widgets.find(({ id }) => id === inlineWidgetId);
  const field = input();
  closeInlineTextEditor(page);
  if (!widget || !field || !currentProject) return;
  const turns = widget.textDirection !== inlineTextDir;
  widget.textDirection = inlineTextDir;
  writeText(widget, field.value);
  fitBox(widget, currentProject, { reorient: turns || inlineTextDir === "vertical" });
  openDocument.commitEdit();
}

/** Whether the text is another one than the layer has. */
export function isTextWritten({ store, openDocument }: Page): boolean {
  const { inlineWidgetId, inlineTextDir } = store.state;
  const widget = openDocument.getActivePage()?.widgets.find(({ id }) => id === inlineWidgetId);
  return (
    widget !== undefined &&
    (input()?.value !== textToEdit(widget) || (widget.textDirection || "horizontal") !== inlineTextDir)
  );
}

/** Takes over what was written, if anything was. */
export function leaveInlineTextEditor(page: Page): void {
  if (isTextWritten(page)) commitInlineTextEditor(page);
  else closeInlineTextEditor(page);
}

export function inlineTextView(page: Page): unknown {
  const { store, openDocument, editor } = page;
  const { inlineWidgetId, inlineTextDir } = store.state;
  const widget = openDocument.getActivePage()?.widgets.find(({ id }) => id === inlineWidgetId);
  const { stage } = editor;
  if (!widget || !stage) return nothing;
  const { left, top, width, height } = stage.canvasToViewportRect(widget);
  const { clientWidth, clientHeight } = stage.canvas;
  const { w, h, margin } = SIZE;
  const x = clamp(left + width / 2 - 155, margin, clientWidth - w);
  const y = clamp(top + height / 2 - 24, margin, clientHeight - h);
  const press = (event: KeyboardEvent) => {
    if (event.isComposing || event.keyCode === 229) return;
    if (event.key === "Escape") closeInlineTextEditor(page);
    if (event.key !== "Enter" || event.shiftKey) return;
    event.preventDefault();
    commitInlineTextEditor(page);
  };
  return html`<div
    id="inline-text-editor"
    class="inline-text"
    style=${styleMap({ left: `${x}px`, top: `${y}px` })}
    @keydown=${press}
  >
    <textarea id="inline-text-input" class="input" rows="1" maxlength="300" aria-label="文字"></textarea>
    ${directionButton(page, inlineTextDir === "vertical")}
    <button id="inline-text-ok" class="btn step" @click=${() => commitInlineTextEditor(page)}>确定</button>
    <button id="inline-text-cancel" class="btn quiet" @click=${() => closeInlineTextEditor(page)}>取消</button>
  </div>`;
}

function directionButton({ store }: Page, isVertical: boolean): TemplateResult {
  const turn = () => {
    store.set({ inlineTextDir: isVertical ? "horizontal" : "vertical" });
    input()?.focus();
  };
  return html`<button
    id="inline-text-dir"
    class="btn"
    aria-pressed=${isVertical}
    title=${
      isVertical
        ? "当前为竖排：直接输入如「装备」即可自动竖排（点击可切为横排）"
        : "当前为横排（点击可切换为竖排文字）"
    }
    @click=${turn}
  >
    ${isVertical ? "↕ 竖排" : "↔ 横排"}
  </button>`;
}
