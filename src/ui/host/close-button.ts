import type { UiPage, UiWidget } from "../contract.ts";
import { builtinSound } from "../model/sounds.ts";
import { normalizeWidget } from "../model/widget.ts";

/** The way out of a sub-page whose design shows none. */
export function closeButton(
  { id, displayMode }: Pick<UiPage, "id" | "displayMode">,
  canvas: { readonly width: number; readonly height: number },
  opacity: number,
  index: number,
): UiWidget {
  const isFullScreen = displayMode === "replace";
  return normalizeWidget(
    {
      id: `${id || "sub"}_close`,
      type: "icon-button",
      variant: "danger-icon",
      name: isFullScreen ? "返回上级按钮" : "关闭弹窗按钮",
      text: isFullScreen ? "返回" : "关闭",
      textMode: "none",
      iconKey: isFullScreen ? "back" : "close",
      x: Math.round(canvas.width * 0.87),
      y: Math.round(canvas.height * 0.08),
      w: 56,
      h: 56,
      zIndex: 40,
      opacity,
      action: {
        type: isFullScreen ? "back" : "close_page",
        mode: isFullScreen ? "replace" : "modal",
        transition: "scale-fade",
      },
      sounds: {
        hover: builtinSound("builtin-sfx-hover-soft", 0.45),
        click: builtinSound("builtin-sfx-close-soft", 0.72),
      },
    },
    index,
  );
}
