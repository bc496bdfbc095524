import { expect, test, vi } from "vitest";
import type { Painting } from "../../common/stage/surface.ts";
import type { UiProject, UiWidget } from "../contract.ts";
import { styleThemeFor } from "../model/themes.ts";
import { normalizeWidget } from "../model/widget.ts";
import { recordTexts, standIns, viewFor } from "../testing/recorded-texts.ts";
import { _drawCrispText, _drawTextOrWordart, _resolveFontFamily, type TextOptions } from "./text.ts";

// Font strings are checked with CSS.supports before use, so a CSS object must exist before
// anything is drawn.
vi.stubGlobal("CSS", standIns.CSS);

test("a line shrinks to fit its room, down to what can be read, and its outline with it", () => {
  const line = (options: TextOptions, project?: Partial<UiProject>) => {
    const [drawn] = recordTexts((context) =>
      _drawCrispText(context, "文字文字文字", 10.4, 5, viewFor(project), options),
    );
    return drawn && [drawn.size, drawn.outline];
  };
  const stroke = "#000000";
  // Six characters at 30 are 180 wide, and 30 * 60 / 180 = 10. In the next row the same sum gives
  // 4, which is raised to the smallest size, 8.
  expect(line({ fontSize: 30, maxWidth: 60 })).toEqual([10, 0]);
  expect(line({ fontSize: 12, maxWidth: 24 })).toEqual([8, 0]);
  expect(line({ fontSize: 28, maxHeight: 20 })).toEqual([20, 0]);
  expect(line({ fontSize: 20, stroke, strokeWidth: 2 })).toEqual([20, 3]);
  // The outline shrinks with the text, but to no less than 0.65 of its width: 2 * 1.5 * 0.65 =
  // 1.95.
  expect(line({ fontSize: 20, stroke, strokeWidth: 2, maxWidth: 60 })).toEqual([10, expect.closeTo(1.95)]);
  // Without a width, the outline is 0.14 of the size.
  expect(line({ fontSize: 20, stroke })).toEqual([20, 2.8]);
  expect(line({}, { globalTextScale: 1.5 })).toEqual([24, 0]);
  // The document's scale comes after the fitting, so 10 becomes 15 and may exceed the room.
  expect(line({ fontSize: 30, maxWidth: 60 }, { globalTextScale: 1.5 })).toEqual([15, 0]);
  // Pixel style rounds the outline of 1.5 to whole units.
  expect(line({ stroke, strokeWidth: 1 }, { renderStyle: "pixel" })).toEqual([16, 2]);
  // A weight that makes the font invalid switches to the fallback font, which keeps the size.
  expect(line({ fontWeight: "粗", fontSize: 40 })).toEqual([40, 0]);
});

test("a vertical text runs down in columns from the right, its dashes and brackets with it", () => {
  const drawn = (text: string) => {
    const widget = normalizeWidget({ type: "text-label", text, textDirection: "vertical" });
    return recordTexts((context) =>
      _drawTextOrWordart(context, widget, text, 100, 100, 200, 200, viewFor(), { fontSize: 20 }),
    ).map((letter) => [letter.text, Math.round(letter.x), Math.round(letter.y), letter.turned]);
  };
  // At size 20, columns are 23.6 apart and characters 22.4. Two columns thus stand 11.8 to either
  // side of 100, and each is centred on its own height.
  expect(drawn("一（二\n三四")).toEqual([
    ["一", 112, 78, false],
    ["（", 112, 100, true],
    ["二", 112, 122, false],
    ["三", 88, 89, false],
    ["四", 88, 111, false],
  ]);
  // Lines of one character each share a single column, hence the same x.
  expect(drawn("上\n下").map(([, x]) => x)).toEqual([100, 100]);
});

test("a text's font is the widget's, else the document's, else the art style's", () => {
  const customFonts = [{ id: "own", name: "自带", family: "Own Font", url: "/own.woff2" }];
  const theme = styleThemeFor("guofeng").fontFamily;
  const family = (widget: Partial<UiWidget>, project: Partial<UiProject> = {}) =>
    _resolveFontFamily(normalizeWidget(widget), viewFor({ customFonts, ...project }));
  expect(family({})).toBe(theme);
  expect(family({ fontId: "own" })).toBe(`"Own Font", ${theme}`);
  // An unknown id falls back to the family name, which here matches a font of the document.
  expect(family({ fontId: "gone", fontFamily: "Own Font" })).toBe(`"Own Font", ${theme}`);
  expect(family({ fontFamily: "Georgia" }, { globalFontId: "own" })).toBe("Georgia");
  expect(family({}, { globalFontId: "own" })).toBe(`"Own Font", ${theme}`);
  expect(family({ fontId: "mono" })).toContain("Consolas");
});

test("text is marked as such while it is drawn, also when that fails, and left out of graphics", () => {
  const view = viewFor();
  const seen: boolean[] = [];
  const broken = () => {
    seen.push(view._insideTextDraw);
    throw new Error("no font");
  };
  // Enough for this call: without a maxWidth nothing is measured, and without a stroke there is no
  // outline.
  const context = { save: () => {}, restore: () => {}, fillText: broken } as unknown as Painting;
  expect(() => _drawCrispText(context, "文", 0, 0, view)).toThrow("no font");
  // True while drawing, and back to false although the drawing threw.
  expect([...seen, view._insideTextDraw]).toEqual([true, false]);
  expect(
    recordTexts((paper) => _drawCrispText(paper, "文", 0, 0, { ...view, _captureFilter: "graphics-only" })),
  ).toEqual([]);
});
