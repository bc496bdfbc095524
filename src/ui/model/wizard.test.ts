import { expect, test } from "vitest";
import type { UiProject } from "../contract.ts";
import { computeCascadeGraph } from "./cascades.ts";
import { buildUiProjectFromWizard, type UiWizardChoices } from "./wizard.ts";

const mainPage = ({ pages }: UiProject) => pages.find(({ id }) => id === "page_main");
const boxes = (choices: UiWizardChoices) =>
  Object.fromEntries(
    mainPage(buildUiProjectFromWizard(choices))?.widgets.map(({ id, x, y, w, h }) => [
      id,
      [x, y, w, h].join(" "),
    ]) ?? [],
  );

test("makes a whole linked project without any choice", () => {
  const project = buildUiProjectFromWizard();
  expect(project).toMatchObject({
    name: "主城 / 大厅界面",
    description: "国风手绘风格 · 主城 / 大厅界面 · 10 个界面",
    activePageId: "page_main",
  });
  expect(project.pages.map(({ name }) => name)).toEqual([
    "主城大厅",
    "个人档案",
    "充值与兑换",
    "世界大地图",
    "角色养成",
    "行囊背包",
    "珍宝商城",
    "任务日志",
    "功法技能",
    "系统设置",
  ]);
  const { edges } = computeCascadeGraph(project);
  for (const { id } of project.pages.slice(1)) {
    expect(edges.some(({ toPageId, reverse }) => toPageId === id && !reverse)).toBe(true);
    expect(edges.some(({ fromPageId, reverse }) => fromPageId === id && reverse)).toBe(true);
  }
});

test("places the chosen modules inside the safe area", () => {
  for (const [choices, expected] of [
    [
      {},
      {
        w_avatar: "21 16 264 74",
        w_currency: "765 24 340 44",
        w_minimap: "1117 16 142 142",
        w_quest_tracker: "21 216 254 102",
        w_btn_character: "767 622 72 78",
        w_btn_settings: "1187 622 72 78",
      },
    ],
    [{ imageQuality: "1k" }, { w_avatar: "32 24 264 74" }],
    [{ imageQuality: "4k" }, { w_avatar: "16 14 264 74" }],
    [
      { aspectRatio: "9:16" },
      {
        w_avatar: "16 43 248 74",
        w_currency: "344 127 360 44",
        w_btn_character: "180 1167 64 72",
        w_btn_settings: "180 1085 64 72",
      },
    ],
    [
      { aspectRatio: "9:16", screenType: "shop" },
      { w_title: "16 47 316 62", w_currency: "344 51 360 44" },
    ],
    [
      { aspectRatio: "9:16", screenType: "battle-hud" },
      { w_avatar: "16 43 248 74", w_boss: "26 215 668 60" },
    ],
    [
      { screenType: "battle-hud" },
      { w_skills: "919 558 340 132", w_joystick: "43 548 136 136", w_btn_inventory: "1103 104 72 78" },
    ],
    [
      { screenType: "title-screen" },
      {
        w_title: "400 115 480 96",
        w_start_play: "508 403 264 50",
        w_start_server: "508 527 264 50",
        w_mail: "1191 24 62 66",
      },
    ],
  ] as const)
    expect(boxes(choices), JSON.stringify(choices)).toMatchObject(expected);
});

test("links pages as chosen", () => {
  const plain = buildUiProjectFromWizard({ createSubpages: false, includeLoginPage: true });
  expect(plain.pages.map(({ id }) => id)).toEqual(["page_login", "page_main"]);
  expect(new Set(mainPage(plain)?.widgets.map(({ action }) => action.type))).toEqual(new Set(["none"]));

  const replacing = buildUiProjectFromWizard({
    subpageDisplayMode: "replace",
    selectedModules: ["btn-shop", "chat-box"],
  });
  expect(mainPage(replacing)?.widgets.map(({ action }) => `${action.type} ${action.mode}`)).toEqual([
    "none replace",
    "replace_page replace",
  ]);

  const { pages, loginLayoutId } = buildUiProjectFromWizard({
    includeLoginPage: true,
    selectedModules: ["btn-settings"],
  });
  expect([pages[0]?.id, loginLayoutId]).toEqual(["page_login", "free"]);
  expect(pages[0]?.widgets.find(({ id }) => id === "login_w_settings")?.action.targetPageId).toBe(
    pages[2]?.id,
  );
  expect(
    buildUiProjectFromWizard({ includeLoginPage: true, screenType: "title-screen" }).includeLoginPage,
  ).toBe(false);
});

test("copes with what it doesn't know", () => {
  const project = buildUiProjectFromWizard({
    screenType: "?",
    name: "  ",
    selectedModules: ["btn-a", "btn-shop", "btn-shop"],
  });
  expect(project).toMatchObject({
    name: "未命名 UI 工程",
    screenType: "main-hud",
    selectedModules: ["btn-a", "btn-shop"],
  });
  expect(mainPage(project)).toMatchObject({
    kind: "?",
    name: "主城大厅",
    widgets: [{ id: "w_btn_shop", x: 1187 }],
  });
  const mapped = buildUiProjectFromWizard({
    referenceMap: { id: 7, name: "青石镇", previewUrl: "/m.png", stylePrompt: "水墨" },
  });
  expect(mapped).toMatchObject({
    name: "青石镇 · 主城 / 大厅界面",
    referenceMapId: "7",
    referenceImageUrl: "/m.png",
    stylePrompt: "水墨",
    syncMapArt: true,
  });
});
