/*
 * Paints the two widgets that repeat a slot: the item grid and the skill bar. Both read loosely
 * typed lists from the widget's props and turn each entry into fields before using it. The grid
 * works out its cells on the spot, while the skill bar first gets a Slots layout for a column or a
 * row and then runs one loop that is the same for both. Within a slot the plate comes first, then
 * the glyph, then the text.
 */
import { entryOf, fieldsOf, numberOf, textOf } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import { drawGlyph } from "../glyphs.ts";
import { roundRectPath } from "../rounded-rectangle.ts";
import { frame, frameAt, listIn, outlineOnPanel, plainText, sizeOr, titleStyle, type Look } from "./look.ts";

const RARITY_COLORS: Readonly<Record<string, string>> = {
  legendary: "#ffb703",
  epic: "#c77dff",
  rare: "#4cc9f0",
};

/** Columns or rows: nobody could tell more of them apart, and a document may ask for millions. */
const MOST = 100;

export function drawSlotGrid(look: Look): void {
  const { context, widget, view, iconScale } = look;
  const { x, y, w, h, props, bgColor } = widget;
  const { theme } = view;
  frame(look, { fill: bgColor });
  // A 0 falls back to 5, and the range starts at 2, so a document that asks for a single column or
  // row gets two.
  const columns = clamp(Math.floor(numberOf(props?.cols) || 5), 2, MOST);
  const rows = clamp(Math.floor(numberOf(props?.rows) || 4), 2, MOST);
  const items = listIn(props, "items");
  // The padding of 12 on both sides and the gaps of 8 come off first: w 424 with 8 columns gives
  // (424 - 24 - 56) / 8 = 43.
  const [width, height] = [(w - 24 - 8 * (columns - 1)) / columns, (h - 24 - 8 * (rows - 1)) / rows];
  const colorOf = (rarity: string) =>
    rarity === "common" ? theme.panelInnerBorder : (entryOf(RARITY_COLORS, rarity) ?? theme.accent);
  for (let i = 0; i < columns * rows; i++) {
    const item = items[i] ? fieldsOf(items[i]) : undefined;
    const color = item ? colorOf(textOf(item.rarity)) : theme.panelInnerBorder;
    // Places fill row by row, so with 8 columns the item at index 8 opens the second row. Items
    // beyond columns * rows are not drawn.
    const left = x + 12 + (i % columns) * (width + 8);
    const top = y + 12 + Math.floor(i / columns) * (height + 8);
    roundRectPath(context, left, top, width, height, Math.min(8, theme.radius));
    context.fillStyle = "rgba(0,0,0,0.32)";
    context.fill();
    context.strokeStyle = color;
    context.lineWidth = item ? 1.8 : 1;
    context.stroke();
    // An empty place keeps its plate and thin border, so the grid shows its full extent however
    // few items it holds.
    if (!item) continue;
    const size = Math.min(width, height) * Math.min(0.88, 0.46 * iconScale);
    drawGlyph(context, textOf(item.iconKey) || "gem", left + width / 2, top + 0.44 * height, size, color);
    plainText(look, textOf(item.count), left + width - 6, top + height - 10, {
      fontSize: 10,
      color: "#fff",
      align: "right",
    });
  }
}

/**
 * A layout that serves both directions: slot i stands at left + i * stepX and top + i * stepY,
 * where one of the two steps is 0.
 */
interface Slots {
  readonly side: number;
  /** Where the first one stands and how far it is to the next. */
  readonly left: number;
  readonly top: number;
  readonly stepX: number;
  readonly stepY: number;
  /** From the upper right corner of a slot. */
  readonly key: readonly [inward: number, down: number, size: number];
  /** How far below a slot its name stands, and how wide it may be. */
  readonly name: readonly [down: number, width: number];
}

const PLACEHOLDERS = [
  { name: "技能1", key: "Q", iconKey: "sword" },
  { name: "技能2", key: "E", iconKey: "spark" },
  { name: "技能3", key: "R", iconKey: "bolt" },
  { name: "技能4", key: "F", iconKey: "shield" },
];

export function drawSkillBar(look: Look): void {
  const { context, widget, view, isHovered, showsText, iconScale } = look;
  const { accent } = view.theme;
  const given = listIn(widget.props, "skills").map(fieldsOf);
  const skills = given.length > 0 ? given : PLACEHOLDERS;
  // A column needs a box clearly taller than wide: 80 by 300 passes, as 300 is more than 108. A
  // single skill takes the row layout whatever the form.
  const isVertical = widget.h > 1.35 * widget.w && skills.length > 1;
  const slots = isVertical ? slotsBelow(look, skills.length) : slotsBeside(look, skills.length);
  const { side, key, name } = slots;
  // The side of the slot already follows the icon scale, so the glyph's share of it varies only
  // within narrow limits, from about 0.48 to 0.81.
  const grown = 0.56 * side * clamp(iconScale, 0.85, 1.45);
  for (const [i, skill] of skills.entries()) {
    const [left, top] = [slots.left + i * slots.stepX, slots.top + i * slots.stepY];
    const middle = left + side / 2;
    frameAt(look, left, top, side, side, {
      border: accent,
      radius: Math.round(0.25 * side),
      hovered: isHovered,
    });
    const size = Math.max(10, Math.min(0.9 * side, grown));
    drawGlyph(context, textOf(skill.iconKey) || "bolt", middle, top + side / 2, size, accent);
    plainText(look, textOf(skill.key), left + side - key[0], top + key[1], {
      fontSize: key[2],
      color: "#fff",
      stroke: outlineOnPanel(look, "#fff"),
    });
    if (showsText)
      plainText(look, textOf(skill.name), middle, top + side + name[0], {
        ...titleStyle(look, 12),
        shadow: widget.textShadow !== false,
        maxWidth: name[1],
      });
  }
}

/** Larger icons take from the gaps between the slots. */
const gapFor = (usual: number, iconScale: number, least: number) =>
  iconScale > 1 ? Math.max(least, Math.round(usual / iconScale)) : usual;

/**
 * Only roomX limits the scaled result; roomY counts before scaling. Rooms of 60 and 40 at scale 1
 * give 40, and at scale 2 they give 60 instead of 80.
 */
const sideFor = (roomX: number, roomY: number, iconScale: number) =>
  Math.max(18, Math.min(roomX, Math.round(Math.min(roomX, roomY) * iconScale)));

/** Where the first of things in a row begins, so that the row stands in the middle. */
const firstOf = (room: number, count: number, size: number, gap: number) =>
  Math.max(0, Math.round((room - (count * size + (count - 1) * gap)) / 2));

/**
 * Each step down holds a slot, its name and a gap. For w 80, h 300, four skills with names, font
 * size 12 and scale 1: label 17, gap 8, roomY 69 - 17 = 52, side 52 and stepY 77, which fills the
 * height exactly.
 */
function slotsBelow(look: Look, count: number): Slots {
  const { x, y, w, h } = look.widget;
  const label = look.showsText ? Math.max(16, Math.round(1.45 * sizeOr(look, 12))) : 2;
  const gap = gapFor(clamp(Math.round(0.1 * w), 6, 16), look.iconScale, 2);
  const roomY = Math.max(18, Math.floor((h - gap * (count - 1)) / count) - label);
  const side = sideFor(Math.max(18, w - 4), roomY, look.iconScale);
  return {
    side,
    left: x + Math.round((w - side) / 2),
    top: y + firstOf(h, count, side + label, gap),
    stepX: 0,
    stepY: side + label + gap,
    key: [
      Math.max(8, Math.round(0.16 * side)),
      Math.max(10, Math.round(0.18 * side)),
      Math.max(9, Math.round(0.17 * side)),
    ],
    name: [Math.round(0.56 * label), w + 8],
  };
}

/**
 * Here the label takes from the height once, not once per slot. For w 300, h 80, four skills
 * without names and scale 1: label 4, gap 7, roomX 69, side 69 and stepX 76. A name may be as wide
 * as one step, so neighbours have equal shares.
 */
function slotsBeside(look: Look, count: number): Slots {
  const { x, y, w, h } = look.widget;
  const label = look.showsText ? Math.max(20, Math.round(1.65 * sizeOr(look, 12))) : 4;
  const gap = gapFor(clamp(Math.round(0.09 * Math.min(w, h)), 6, 18), look.iconScale, 3);
  const roomX = Math.max(18, Math.floor((w - gap * (count - 1)) / count));
  const side = sideFor(roomX, Math.max(18, h - label), look.iconScale);
  return {
    side,
    left: x + firstOf(w, count, side, gap),
    top: y + Math.max(0, Math.round((h - label - side) / 2)),
    stepX: side + gap,
    stepY: 0,
    key: [
      Math.max(9, Math.round(0.16 * side)),
      Math.max(11, Math.round(0.18 * side)),
      clamp(Math.round(0.17 * side), 9, 16),
    ],
    name: [Math.max(11, Math.round(0.56 * label)), side + gap],
  };
}
