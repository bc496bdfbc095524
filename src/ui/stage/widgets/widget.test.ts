import { expect, test, vi } from "vitest";
import type { UiProject, UiWidget } from "../../contract.ts";
import { normalizeWidget } from "../../model/widget.ts";
import { recordTexts, standIns, viewFor } from "../../testing/recorded-texts.ts";
import { _renderWidget } from "./widget.ts";

vi.stubGlobal("CSS", standIns.CSS);
vi.stubGlobal("Path2D", standIns.Path2D);

/**
 * Widgets stand at 100, 100 unless a case says otherwise, so expected positions include that
 * offset.
 */
const textsOf = (widget: Partial<UiWidget>, document: Partial<UiProject> = {}) =>
  recordTexts((context) =>
    _renderWidget(context, normalizeWidget({ x: 100, y: 100, ...widget }), viewFor(document)),
  );

test("every type shows its role in an empty layout, and nothing where its text is off", () => {
  const shown = (widget: Partial<UiWidget>) => textsOf({ w: 400, h: 100, ...widget }).map(({ text }) => text);
  expect(shown({ type: "button", name: "开始按钮" })).toEqual(["开始按钮"]);
  expect(shown({ type: "title-banner" })).toEqual(["界面标题"]);
  expect(shown({ type: "avatar" })).toEqual(["冒险者", "Lv.60"]);
  expect(shown({ type: "resource-bar" })).toEqual(["1000", "500", "120"]);
  expect(shown({ type: "progress-bar" })).toEqual(["HP 84%", "MP 76%"]);
  expect(shown({ type: "tab-bar" })).toEqual(["总览", "详情"]);
  expect(shown({ type: "toggle-row" })).toEqual(["设置项", "开启"]);
  expect(shown({ type: "text-label" })).toEqual(["双击编辑文字"]);
  expect(shown({ type: "chat-box", text: "1\n2\n3\n4\n5" })).toEqual(["1", "2", "3", "4"]);
  // Turning the text off hides the skills' names, but their keys do not depend on it.
  expect(shown({ type: "skill-bar", textMode: "none" })).toEqual(["Q", "E", "R", "F"]);
  expect(shown({ type: "title-banner", textMode: "none" })).toEqual([]);
});

test("a title that keeps to a side begins or ends there", () => {
  const placed = (textAlign: UiWidget["textAlign"]) =>
    textsOf({ type: "title-banner", w: 400, h: 80, text: "标题", textAlign }).map(({ x, align }) => [
      x,
      align,
    ]);
  // Without artwork the room is 400 - 88 = 312 around the middle at 300, so its ends are at 144
  // and 456.
  expect([placed("left"), placed("center"), placed("right")].flat()).toEqual([
    [144, "left"],
    [300, "center"],
    [456, "right"],
  ]);
  const [long] = textsOf({ type: "title-banner", w: 400, h: 80, text: "标题".repeat(10), iconKey: "bag" });
  // The room of 312 shared among twenty letters gives 15.6.
  expect(long?.size).toBe(15.6); // clear of the icon
});

test("the two lines of a low title stay apart", () => {
  const [title, subtitle] = textsOf({
    type: "title-banner",
    w: 356,
    h: 58,
    text: "山河赛季",
    subtitle: "剩余 26 天",
  });
  // With y as the middle of a line, each line reaches half its size towards the other, so the
  // distance must exceed the sum of the halves.
  const halves = ((title?.size ?? 0) + (subtitle?.size ?? 0)) / 2;
  expect((subtitle?.y ?? 0) - (title?.y ?? 0)).toBeGreaterThan(halves);
});

test("dark letters get no dark outline, unless the document asks for it", () => {
  const outlines = (artStyle: string, widget: Partial<UiWidget> = {}) =>
    textsOf({ type: "tab-bar", w: 400, h: 50, ...widget }, { artStyle }).map(({ outline }) => outline);
  expect(outlines("guofeng")).toEqual([0, 3]);
  expect(outlines("cartoon")).toEqual([0, 0]);
  expect(outlines("cartoon", { textStroke: "#000000" })).toEqual([3, 3]);
});

test("slots fill their rows, and skills stand where the widget is long", () => {
  const items = Array.from({ length: 9 }, (_, i) => ({ count: `${i + 1}` }));
  // The single row asked for is raised to two, which gives the ninth item a place below the first.
  const counts = textsOf({ type: "slot-grid", w: 424, h: 100, props: { cols: 8, rows: 1, items } });
  const [first, ninth] = [counts[0], counts[8]];
  expect(ninth).toMatchObject({ text: "9", x: first?.x });
  // A missing first text becomes Infinity, so the comparison fails instead of passing by accident.
  expect(ninth?.y).toBeGreaterThan(first?.y ?? Infinity);

  const keys = (w: number, h: number) => textsOf({ type: "skill-bar", w, h, textMode: "none" });
  expect(new Set(keys(80, 300).map(({ x }) => x)).size).toBe(1);
  expect(new Set(keys(300, 80).map(({ y }) => y)).size).toBe(1);
});
