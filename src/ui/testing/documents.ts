import fc from "fast-check";
import { BUILTIN_UI_EFFECTS } from "../model/effects.ts";
import { normalizeUiProject } from "../model/project.ts";
import { normalizeWidget, WIDGET_TYPES } from "../model/widget.ts";

// Documents as they may come from a file, a request or an agent: the right fields, with anything in them.

/** Values that conversions trip over. */
const TRICKY = [
  null,
  false,
  true,
  0,
  -0,
  "",
  " ",
  "0",
  "-0.4",
  "1e999",
  "-1e999",
  "constructor",
  "图层 3",
  "部件",
  "replace",
  "subpage",
  "vertical",
  -0.4,
  540,
  1e306,
  [],
  [5],
  {},
  { toString: null },
  `${"长".repeat(40)} ${"名".repeat(60)}`,
  `${" ".repeat(299)}layer`,
  `${"a".repeat(63)} b`,
] as const;

const tricky = fc.constantFrom(...TRICKY);
/** As JSON brings it back: without the −0 that only matters where a field is read as a number. */
const stored = fc.jsonValue({ maxDepth: 2 }).map((value): unknown => JSON.parse(JSON.stringify(value)));
const anything = fc.oneof({ weight: 4, arbitrary: tricky }, { weight: 1, arbitrary: stored });

/** Any of these fields, each with anything or with something fitting. */
const fields = (names: readonly string[], fitting: Readonly<Record<string, fc.Arbitrary<unknown>>> = {}) =>
  fc.record(
    Object.fromEntries(
      names.map((name) => [name, fitting[name] ? fc.oneof(anything, fitting[name]) : anything]),
    ),
    { requiredKeys: [], noNullPrototype: true },
  );

const ids = fc.constantFrom("a", "b", "c", "a".repeat(64), "a".repeat(70));
const sample = normalizeUiProject({ pages: [{ widgets: [{}] }] });
const widgetFields = [...Object.keys(normalizeWidget({})), "rotation", "rotation3d"];

const anyEffect = fc.constantFrom(...BUILTIN_UI_EFFECTS.map(({ id }) => id), "builtin-fx-other");

export const anyWidget = fields(widgetFields, {
  id: ids,
  parentId: ids,
  type: fc.constantFrom("text-label", "button", "tab-bar", "title-banner"),
  layerRole: fc.constantFrom("text", "icon", "button"),
  text: fc.constantFrom("攻击力", "背包|仓库", "上\n下", "+"),
  w: fc.constantFrom(20, 60, 70),
  h: fc.constantFrom(60, 100, 200),
  nineSlice: fields(["enabled", "left", "right", "top", "bottom"]),
  effects: fc.array(fields(["id", "effectId", "trigger", "loop", "scale", "rotation", "color"]), {
    maxLength: 9,
  }),
  sounds: fields(["hover", "click"], { click: fields(["soundId", "url", "volume", "pitch", "kind"]) }),
});

/** Of any type, with anything where its type looks for what to draw. */
export const anyDrawnWidget = fields(widgetFields, {
  id: ids,
  parentId: ids,
  type: fc.constantFrom(...WIDGET_TYPES),
  w: fc.constantFrom(24, 60, 700),
  h: fc.constantFrom(24, 300),
  rotX: fc.constantFrom(0, 80),
  rotZ: fc.constantFrom(0, 45),
  props: fields(["tabs", "activeIndex", "cols", "rows", "hp", "mp", "items", "skills"], {
    tabs: fc.array(anything),
    items: fc.array(fc.oneof(anything, fields(["val", "icon", "iconKey", "rarity", "count"]))),
    skills: fc.array(fc.oneof(anything, fields(["name", "key", "iconKey"]))),
    cols: fc.constant(1e9),
  }),
  effects: fc.array(fields(["id", "effectId", "kind", "trigger", "scale", "color"], { effectId: anyEffect })),
});

export const anyPage = fields(Object.keys(sample.pages[0] ?? {}), {
  id: ids,
  role: fc.constant("subpage"),
  widgets: fc.array(anyWidget, { maxLength: 6 }),
});

export const anyProject = fields(Object.keys(sample), {
  pages: fc.array(anyPage, { maxLength: 3 }),
  activePageId: ids,
  aspectRatio: fc.constantFrom("custom", "9:16", "1:1"),
  screenType: fc.constantFrom("battle-hud", "title-screen", "shop"),
  customFonts: fc.array(fields(["id", "name", "family", "url"]), { maxLength: 3 }),
});
