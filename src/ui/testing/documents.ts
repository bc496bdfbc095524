import fc from "fast-check";
import { normalizeUiProject } from "../model/project.ts";
import { normalizeWidget } from "../model/widget.ts";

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
