/*
 * Draws a page onto any 2D context, for the editor as well as for exports. The backdrop comes
 * first, then the widgets and groups in the order that layersOf gives. A group is painted on a
 * surface of its own, where its members go through the same steps again, so groups can be nested.
 * Effects are drawn apart from their widget, behind or before it. The view carries the hover, the
 * time and the images, and is copied rather than changed.
 */
import type { Area, Painting } from "../../common/stage/surface.ts";
import type { UiPage, UiWidget } from "../contract.ts";
import { artboardOf } from "./artboard.ts";
import { isGroup, layersOf, waitingEffects, type Drawn, type PageLayers } from "./drawing-order.ts";
import { _renderEffect, effectReach, playTime } from "./effects.ts";
import { _has3dRotation, centreOf, projectOnce, type Point } from "./projection.ts";
import type { View } from "./view.ts";
import { _renderWidget } from "./widgets/widget.ts";

export interface PageOptions {
  /** Shows no widget as hovered. */
  readonly previewOnly?: boolean;
  /** The page takes the pointer in a play-test. */
  readonly isTopPlaytest?: boolean;
  /** For whoever has looked through the page already. */
  readonly layers?: PageLayers;
}

/** Draws a page in canvas units: its backdrop, then its widgets from back to front. */
export function _renderPage(
  context: Painting,
  page: UiPage,
  view: View,
  { previewOnly = false, isTopPlaytest = false, layers = layersOf(page) }: PageOptions = {},
): void {
  context.save();
  drawBackdrop(context, page, view);
  // Outside a play-test hovering shows on every page unless previewOnly is set; in a play-test
  // only the top page shows it. Clearing the id in a copy of the view also stops effects that play
  // on hover.
  const showsHover = !previewOnly && (isTopPlaytest || !view.playtestMode);
  drawAll(context, layers.drawn, showsHover ? view : { ...view, hoveredWidgetId: null });
  context.restore();
}

/** Draws what lies on one surface, from back to front. */
function drawAll(context: Painting, all: readonly Drawn[], view: View, flat?: UiWidget): void {
  // Maps something drawn to the buttons whose front effects have to wait until it is there. Those
  // buttons are drawn with effectsWait, so that their effects don't appear twice.
  const waiting = waitingEffects(all);
  const buttons = new Set<Drawn>(Array.from(waiting.values()).flat());
  for (const one of all) {
    draw(context, one, view, { flat, effectsWait: buttons.has(one) });
    for (const button of waiting.get(one) ?? []) drawEffects(context, button, view, false);
  }
}

function drawBackdrop(context: Painting, page: UiPage, { project, getImage }: View): void {
  const { w, h } = artboardOf(project);
  if (page.dimBackdrop) {
    // The PSD export paints this colour solid and gives its layer an opacity of 0.62, so the two
    // places must change together. The same goes for the 0.92 below.
    context.fillStyle = "rgba(6, 9, 13, 0.62)";
    context.fillRect(0, 0, w, h);
  }
  const image = getImage(page.backgroundUrl);
  if (!image) return;
  context.save();
  // Multiplying keeps an alpha that the caller has already set.
  context.globalAlpha *= page.backdropOpacity ?? 0.92;
  if (page.pixelated) context.imageSmoothingEnabled = false;
  context.drawImage(image, 0, 0, w, h);
  context.restore();
}

interface DrawOptions {
  /** The widget that the surface turns as, if it is one. */
  readonly flat?: UiWidget | undefined;
  /** Leaves the effects before the widget to the caller. */
  readonly effectsWait?: boolean;
}

/** Draws a widget, or a group as one surface. */
export function draw(
  context: Painting,
  drawn: Drawn,
  view: View,
  { flat, effectsWait = false }: DrawOptions = {},
): void {
  if (!isGroup(drawn)) {
    drawEffects(context, drawn, view, true);
    // The root of a group lies flat on the group's surface, which is turned as a whole; turning it
    // here too would turn it twice.
    drawWidget(context, drawn, view, drawn !== flat && _has3dRotation(drawn));
    if (!effectsWait) drawEffects(context, drawn, view, false);
    return;
  }
  const { root, members } = drawn;
  const area = areaAround(
    members.flatMap((member) => cornersOf(member, root)),
    56,
  );
  // Members are drawn with the view that the surface hands over, not with the outer one.
  view.surfaces.paint(context, root, area, view, (surface, inside) => {
    drawAll(surface, members, inside, root);
  });
}

/** Where the corners of all that is drawn lie on the surface around it. */
function cornersOf(drawn: Drawn, flat?: UiWidget): Point[] {
  // Members' corners are first found on the group's own surface and then projected as its root
  // turns, one level at a time for nested groups.
  if (isGroup(drawn))
    return drawn.members
      .flatMap((member) => cornersOf(member, drawn.root))
      .map((corner) => projectOnce(drawn.root, corner));
  const { x, y } = centreOf(drawn);
  const around = (halfWidth: number, halfHeight: number): Point[] =>
    [x - halfWidth, x + halfWidth].flatMap((left) =>
      [y - halfHeight, y + halfHeight].map((top) => ({ x: left, y: top })),
    );
  const corners = around(drawn.w / 2, drawn.h / 2);
  // Effects don't turn with the widget, so their reach is added unprojected. Those set off by a
  // click are not drawn here and need no room.
  return [
    ...(drawn === flat ? corners : corners.map((corner) => projectOnce(drawn, corner))),
    ...(drawn.effects ?? [])
      .filter(({ trigger }) => trigger !== "click")
      .flatMap((fx) => around(...effectReach(fx, drawn.w, drawn.h))),
  ];
}

function areaAround(points: readonly Point[], margin: number): Area {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  // The width is measured from the rounded-down edge, so the far side stays covered: 40.5 to 240.5
  // with a margin of 56 gives x = -16 and width 313, which reaches 297.
  const [x, y] = [Math.floor(Math.min(...xs) - margin), Math.floor(Math.min(...ys) - margin)];
  return {
    x,
    y,
    width: Math.ceil(Math.max(...xs) + margin - x),
    height: Math.ceil(Math.max(...ys) + margin - y),
  };
}

const POPS = ["button", "icon-button", "toggle-row"];
const isInteractive = ({ type, action }: UiWidget) =>
  POPS.includes(type) || (action !== undefined && action.type !== "none");

/** Draws a widget without its effects, which neither fade nor turn with it. */
function drawWidget(context: Painting, widget: UiWidget, view: View, isTurned: boolean): void {
  const isHovered = widget.id === view.hoveredWidgetId;
  const pops = isHovered && view.playtestMode && isInteractive(widget);
  const alpha = context.globalAlpha;
  context.globalAlpha = alpha * (widget.opacity ?? 1);
  if (pops) {
    const { x, y } = centreOf(widget);
    context.save();
    // Scales around the widget's centre: one 200 wide grows by 3 on each side.
    context.translate(x, y);
    context.scale(1.03, 1.03);
    context.translate(-x, -y);
  }
  if (isTurned) {
    const { x, y, w, h } = widget;
    // A widget of 200 by 60 gets a margin of 56; below a longer side of about 171 the minimum of
    // 48 applies.
    const margin = Math.max(48, Math.round(0.28 * Math.max(w, h)));
    const area = areaAround(
      [
        { x, y },
        { x: x + w, y: y + h },
      ],
      margin,
    );
    view.surfaces.paint(context, widget, area, view, (surface, inside) =>
      _renderWidget(surface, widget, inside, { isHovered }),
    );
  } else _renderWidget(context, widget, view, { isHovered });
  if (pops) context.restore();
  // Needed after restore as well, because the state was saved when the widget's opacity had
  // already been applied.
  context.globalAlpha = alpha;
}

/** Those set off by a click play above all pages. */
function drawEffects(context: Painting, widget: UiWidget, view: View, behind: boolean): void {
  for (const fx of widget.effects ?? []) {
    // An effect that doesn't say where it belongs counts as lying in front.
    if (Boolean(fx.behind) !== behind) continue;
    const { x, y } = centreOf(widget);
    const play = (seconds: number, loop: boolean) =>
      _renderEffect(context, fx, x, y, widget.w, widget.h, seconds, view, loop);
    // Effects for always and hover loop on the view's clock. One for open plays once, counted from
    // the page's opening, and is gone after its play time.
    if (fx.trigger === "always" || (fx.trigger === "hover" && widget.id === view.hoveredWidgetId))
      play(view.seconds, true);
    else if (fx.trigger === "open" && view.openFor < playTime(fx, view)) play(view.openFor, false);
  }
}
