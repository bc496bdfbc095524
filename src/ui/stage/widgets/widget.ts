/*
 * Prepares a widget for painting and passes it to the painter for its type. Colours are resolved
 * first, then everything the painters share is gathered in one Look, built anew for each call. A
 * type without an entry in the table gets a bare frame.
 */
import { entryOf } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import type { Painting } from "../../../common/stage/surface.ts";
import type { UiWidget, UiWidgetType } from "../../contract.ts";
import { colorFrom } from "../colors.ts";
import { _createTextOnlyCtxProxy } from "../text-only.ts";
import { _resolveFontFamily, _shouldDrawText } from "../text.ts";
import type { View } from "../view.ts";
import { drawButton, drawIconButton, drawJoystick, drawTabBar, drawToggleRow } from "./buttons.ts";
import { drawTextLabel } from "./label.ts";
import { frame, outlineFor, type Look } from "./look.ts";
import {
  drawCard,
  drawEffectLayer,
  drawImageWidget,
  drawMinimap,
  drawPanel,
  drawTitleBanner,
} from "./plates.ts";
import { drawSkillBar, drawSlotGrid } from "./slots.ts";
import { drawAvatar, drawChatBox, drawProgressBar, drawQuestTracker, drawResourceBar } from "./status.ts";

/**
 * The Record type makes the compiler ask for a painter whenever a widget type is added to the
 * union.
 */
const PAINTERS: Readonly<Record<UiWidgetType, (look: Look) => void>> = {
  panel: drawPanel,
  "title-banner": drawTitleBanner,
  button: drawButton,
  "icon-button": drawIconButton,
  avatar: drawAvatar,
  "resource-bar": drawResourceBar,
  "progress-bar": drawProgressBar,
  "tab-bar": drawTabBar,
  "slot-grid": drawSlotGrid,
  card: drawCard,
  minimap: drawMinimap,
  "quest-tracker": drawQuestTracker,
  "chat-box": drawChatBox,
  "skill-bar": drawSkillBar,
  joystick: drawJoystick,
  "toggle-row": drawToggleRow,
  "text-label": drawTextLabel,
  image: drawImageWidget,
  "effect-layer": drawEffectLayer,
};

const drawUnknown = (look: Look) => frame(look, { hovered: look.isHovered });

const COLORS = ["textColor", "textStroke", "bgColor", "borderColor"] as const;

/** The widget with its colours as a context writes them. */
function withColors(widget: UiWidget, context: Painting): UiWidget {
  // Where no colour changes, the same object is returned; otherwise a copy is, so the caller's
  // widget is never altered.
  if (COLORS.every((field) => colorFrom(widget[field], context) === widget[field])) return widget;
  return {
    ...widget,
    ...Object.fromEntries(COLORS.map((field) => [field, colorFrom(widget[field], context)])),
  };
}

/** Draws a widget flat, where it stands: its artwork, or what stands in for that in the theme's colours. */
export function _renderWidget(
  target: Painting,
  given: UiWidget,
  view: View,
  { isHovered = false }: { readonly isHovered?: boolean } = {},
): void {
  // In a text-only capture the painters draw through the proxy, while colours are still resolved
  // on the target itself.
  const context = view._captureFilter === "text-only" ? _createTextOnlyCtxProxy(target, view) : target;
  const widget = withColors(given, target);
  const { theme } = view;
  const titleColor = widget.textColor || theme.titleColor;
  // The outline is judged against the title colour just settled. An iconScale of 0 counts as 1,
  // and one of 3 is cut to 2.2.
  const look: Look = {
    context,
    widget,
    view,
    isHovered,
    part: view.getImage(widget.imageUrl),
    showsText: _shouldDrawText(widget),
    textColor: widget.textColor || theme.text,
    titleColor,
    outline: outlineFor(widget, view, titleColor),
    fontFamily: _resolveFontFamily(widget, view),
    iconScale: clamp(widget.iconScale || 1, 0.35, 2.2),
  };
  // Kept so that the finally block can put it back even if a painter throws; otherwise one
  // pixelated widget would change how later images are drawn.
  const smoothing = context.imageSmoothingEnabled;
  if (widget.pixelated) context.imageSmoothingEnabled = false;
  try {
    (entryOf(PAINTERS, widget.type) ?? drawUnknown)(look);
  } finally {
    context.imageSmoothingEnabled = smoothing;
  }
}
