import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { glyph } from "../../../common/page/icon.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiWidget } from "../../contract.ts";
import { iconLayerOf, isWidgetEffectivelyVisible } from "../../model/ui-model.served.ts";
import type { Page } from "../page.ts";
import { layerNameField } from "./inspector/layer-name.ts";
import { adjustSelectedIconScale } from "./inspector/selected.ts";
import { chooseTextMode } from "./inspector/text-group.ts";
import { duplicateSelected, selectParent } from "./layer-commands.ts";
import { roomBeside } from "./layers/layer-window.ts";
import { toggleSelectedWidgetPixelate } from "./pixelation.ts";
import { isTextHidden, setWidgetTextDirection } from "./text/text-edits.ts";
import { whyNoIcon, whyNoPart, whyNoWordart } from "./tools/unseen.ts";

const ICON_SCALE_WIDGET_TYPES: ReadonlySet<string> = new Set([
  "skill-bar",
  "icon-button",
  "button",
  "avatar",
  "resource-bar",
  "slot-grid",
  "card",
  "quest-tracker",
  "title-banner",
  "image",
]);

/** Widgets whose text can't stand upright. */
const HORIZONTAL_TYPES: ReadonlySet<string> = new Set([
  "panel",
  "image",
  "effect-layer",
  "slot-grid",
  "joystick",
]);

/** For two rows beside the layer list. Where there is less, they lie over it. */
const LEAST_ROOM = 436;

/** What is done most often to a layer, right above it. */
export function quickbarView(page: Page): unknown {
  const { store, openDocument, editor } = page;
  const { quickbarOpen, inlineWidgetId, playtest, layerWindow } = store.state;
  const widget = openDocument.getSelectedWidget();
  const shown = openDocument.getActivePage();
  const { stage } = editor;
  if (!quickbarOpen || !widget || !shown || !stage || playtest || inlineWidgetId) return nothing;
  if (!isWidgetEffectivelyVisible(widget, shown)) return nothing;

  const { left, top, width } = stage.canvasToViewportRect(widget);
  const { clientWidth } = stage.canvas;
  const beside = roomBeside(layerWindow, clientWidth);
  const { start, room } = beside.room < LEAST_ROOM ? { start: 0, room: clientWidth } : beside;
  return html`<div class="quickbar-room" style=${styleMap({ left: `${start}px`, width: `${room}px` })}>
    <div
      id="widget-quickbar"
      class="menu quickbar"
      role="toolbar"
      aria-label="图层快捷栏"
      style=${styleMap({ "--x": `${left + width / 2 - start}px`, "--y": `${Math.max(46, top - 10)}px` })}
    >
      ${buttons(page, widget)}
    </div>
  </div>`;
}

interface QuickButton {
  readonly id: string;
  readonly sign: string;
  readonly icon: string;
  readonly label: string;
  readonly tip: string;
  readonly on?: boolean;
  /** Why the button is off. */
  readonly off?: string | undefined;
  readonly press: () => unknown;
}

/** The sign and its words are the button's text; most buttons show the symbol alone. */
const quickButton = ({ id, sign, icon, label, tip, on, off, press }: QuickButton): TemplateResult =>
  html`<button
    id=${id}
    class="icon-btn"
    title=${off ?? tip}
    aria-label=${label}
    aria-pressed=${on ?? nothing}
    ?disabled=${off !== undefined}
    @click=${press}
  >
    ${glyph(`${sign} ${label}`, icon)}
  </button>`;

function buttons(page: Page, widget: UiWidget): TemplateResult {
  const { openDocument, editor, tools, media } = page;
  const shown = openDocument.getActivePage();
  const parent = shown?.widgets.find(({ id }) => id === widget.parentId && id !== widget.id);
  const hasParent = shown && parent && isWidgetEffectivelyVisible(parent, shown);
  const parentLabel = parent?.name || parent?.text || "";
  const isVertical = widget.textDirection === "vertical";
  const isHidden = isTextHidden(widget);
  const unseen = whyNoIcon(iconLayerOf(widget, shown));
  return html`${layerNameField(page, widget, "qb-layer-name", "图层名称")}
    ${
      hasParent
        ? quickButton({
            id: "qb-select-parent",
            sign: "↑",
            icon: "up",
            label: "父级",
            tip: `向上选中父级「${parentLabel}」以整体拖动（快捷键 Esc）`,
            press: () => selectParent(page),
          })
        : nothing
    }
    ${quickButton({
      id: "qb-edit-text",
      sign: "✎",
      icon: "edit",
      label: "改文字",
      tip: "直接在界面上修改此部件的标题文字 (双击也可编辑)",
      press: () => editor.openInlineTextEditor(widget),
    })}
    ${
      HORIZONTAL_TYPES.has(widget.type)
        ? nothing
        : quickButton({
            id: "qb-text-dir",
            sign: isVertical ? "↕" : "↔",
            icon: "text-v",
            label: isVertical ? "竖排" : "横排",
            tip: isVertical
              ? "当前为竖排文字（点击切换为横排）"
              : "当前为横排文字（点击切换为竖排，适合侧边页签、牌匾、对联）",
            on: isVertical,
            press: () => setWidgetTextDirection(page, openDocument.getSelectedWidget()),
          })
    }
    ${quickButton({
      id: "qb-toggle-text",
      sign: isHidden ? "T" : "∅",
      icon: isHidden ? "eye-off" : "text",
      label: isHidden ? "显文字" : "去文字",
      tip: isHidden
        ? "恢复显示此部件的画布文字"
        : "去掉此按钮上叠加的画布文字（当按钮原图本身已有美术字时建议去掉）",
      on: isHidden,
      press() {
        chooseTextMode(page, isHidden ? "text" : "none", "已去掉该按钮的叠加文字（仅保留原图自带美术字）");
        if (isHidden) toast("已恢复显示该按钮的叠加文字");
      },
    })}
    ${quickButton({
      id: "qb-wordart",
      sign: "🖼",
      icon: "image",
      label: "图片文字",
      tip: "用同风格艺术图片文字替代当前文字",
      off: whyNoWordart(widget),
      press: () => tools.openWordartDialog(widget),
    })}
    <button
      id="qb-regen-icon"
      class="btn quiet lit"
      title=${unseen ?? `点击重新生成此单个图标（锁定${page.store.state.mapsUnmentioned ? "" : "参考地图与"}当前画风）`}
      ?disabled=${unseen !== undefined}
      @click=${() => tools.openIconRegenDialog(widget)}
    >
      ${glyph("✦ ", "spark")}重生图标
    </button>
    ${ICON_SCALE_WIDGET_TYPES.has(widget.type) ? iconScale(page, widget) : nothing}
    ${quickButton({
      id: "qb-edit-part-art",
      sign: "🧹",
      icon: "erase",
      label: "去字/改图",
      tip: "抹除贴图上的旧文字/数字，或局部替换贴图内图标",
      off: whyNoPart(widget),
      press: () => tools.openPartArtDialog(widget, "erase_all_text"),
    })}
    ${quickButton({
      id: "qb-split-widget",
      sign: "✂",
      icon: "cut",
      label: "细拆部件",
      tip: "将复合部件（如货币栏/头像框/任务卷轴）细拆为空白底板、独立图标、独立按钮和独立文字",
      off: whyNoPart(widget),
      press: () => tools.openPartArtDialog(widget, "split"),
    })}
    ${quickButton({
      id: "qb-pixelate-widget",
      sign: widget.pixelated ? "↩" : "▦",
      icon: "pixel",
      label: widget.pixelated ? "还原高清" : "像素化",
      tip: widget.pixelated
        ? "此部件已像素化（点击一键无损还原原高清贴图与尺寸）"
        : "一键完美像素化此部件（1px硬边框线 + 自动识别九宫格防拉伸变形）",
      on: widget.pixelated,
      press: () => toggleSelectedWidgetPixelate(page),
    })}
    ${quickButton({
      id: "qb-focus-rot3d",
      sign: "↻",
      icon: "rotate",
      label: "旋转",
      tip: "定位到右侧「三方向 3D 旋转」调节面板",
      press: focusRotation,
    })}
    ${quickButton({
      id: "qb-cascade",
      sign: "🔗",
      icon: "cascade",
      label: "级联",
      tip: "设置或新建此按钮级联跳转的子页面",
      press: () => (widget.action.targetPageId ? tools.openCascadeDialog() : tools.openCreateSubpageDialog()),
    })}
    ${quickButton({
      id: "qb-effect",
      sign: "✨",
      icon: "ws-effects",
      label: "特效",
      tip: "为该部件添加流光/粒子/特效工坊特效",
      press: () => media.openEffectsDialog(),
    })}
    ${quickButton({
      id: "qb-sound",
      sign: "🔊",
      icon: "volume",
      label: "音效",
      tip: "为该部件绑定悬停/点击互动音效",
      press: () => media.openAudioDialog("widget-click"),
    })}
    ${quickButton({
      id: "qb-dup",
      sign: "⧉",
      icon: "copy",
      label: "复制部件",
      tip: "复制部件",
      press: () => duplicateSelected(page),
    })}
    ${quickButton({
      id: "qb-del",
      sign: "✕",
      icon: "trash",
      label: "删除部件",
      tip: "删除部件",
      press: () => editor.deleteSelected(),
    })}`;
}

function iconScale(page: Page, { iconScale: stored }: UiWidget): TemplateResult {
  const scale = stored || 1;
  const reset = () => {
    adjustSelectedIconScale(page, 1);
    toast("已将此部件图标大小比例重置为 100%");
  };
  return html`<span class="btn-group" title="调整此部件内图标大小比例">
    <button
      id="qb-icon-smaller"
      class="icon-btn"
      title="缩小图标大小比例 (-10%)"
      aria-label="图标－"
      @click=${() => adjustSelectedIconScale(page, scale - 0.1)}
    >
      ${glyph("图标－", "minus")}
    </button>
    <button
      id="qb-icon-scale-label"
      class="btn quiet num"
      title="当前图标大小比例（点击重置为 100%）"
      aria-pressed=${Math.round(scale * 100) !== 100}
      @click=${reset}
    >
      ${Math.round(scale * 100)}%
    </button>
    <button
      id="qb-icon-larger"
      class="icon-btn"
      title="放大图标大小比例 (+10%)"
      aria-label="图标＋"
      @click=${() => adjustSelectedIconScale(page, scale + 0.1)}
    >
      ${glyph("图标＋", "plus")}
    </button>
  </span>`;
}

function focusRotation(): void {
  const card = document.getElementById("insp-rot3d-card") as HTMLDetailsElement | null;
  if (card) card.open = true;
  card?.scrollIntoView({ block: "center", behavior: "smooth" });
  document.getElementById("insp-rotz-num")?.focus({ preventScroll: true });
}
