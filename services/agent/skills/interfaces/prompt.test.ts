import { expect, test } from "vitest";
import { UI_SCREEN_TYPES } from "../../../../src/ui/model/screens.ts";
import { attachedPictures } from "../../../../src/ui/host/attached-pictures.ts";
import * as prompts from "../../../../src/ui/testing/prompts.ts";
import {
  blocksOf,
  chosenModulesOf,
  functionsOf,
  HEADS,
  modulesOf,
  PHRASES,
  says,
  sizeOf,
  styleOf,
  taskOf,
  told,
} from "./prompt.ts";

const PICTURES = {
  referenceMapName: "云海",
  referenceMapImageUrl: "/map.png",
  referenceImageUrls: ["/a.png"],
};
const WISH = "水墨江湖，留白\n主色：朱砂\n不要文字水印";
const design = prompts.design(
  {
    ...PICTURES,
    name: "孤舟",
    prompt: WISH,
    moduleIds: ["hp-mp-bar", "btn-inventory"],
    stylePrompt: "水墨武侠——写意江湖",
    coloringStyle: "ink-wash",
    surfaceMaterial: "xuan-paper",
  },
  { width: 1080, height: 1920 },
  {
    canvasWidth: 1000,
    canvasHeight: 1000,
    pages: [
      {
        widgets: [
          { name: "左上玩家头像", x: 20, y: 30, w: 210, h: 100 },
          { name: "左侧装备槽 2", x: 40, y: -20, w: 60, h: 120 },
        ],
      },
    ],
  },
);
const page = { name: "珍宝商城", subpageKind: "shop", prompt: "多一些留白" };
const subpage = prompts.subpage(page, { prompt: "渔村经营\n左下角鱼篓" });
const login = prompts.subpage({ ...page, isLoginPage: true }, { name: "孤舟", prompt: "渔村经营" });
const screen = prompts.screen(PICTURES, { prompt: "多一些留白" }) + attachedPictures("", ["page_ref"]);
const element = { subject: "宝箱", wish: "多一些留白", styleHint: "描金", project: PICTURES };

const TASKS = [
  [design, "drawDesign"],
  [subpage, "drawPage"],
  [login, "drawPage"],
  [screen, "redraw"],
  [prompts.screen(PICTURES, { pageId: "page_shop", displayMode: "modal", prompt: "多一些留白" }), "redraw"],
  [prompts.split("text"), "takeApart"],
  [prompts.split("image"), "takeApart"],
  [prompts.continuation(), "takeApart"],
  [prompts.repair(), "takeApart"],
  [prompts.splitWidget("多一些留白"), "takePartApart"],
  [prompts.review(), "review"],
  [prompts.icon(element), "drawIcon"],
  [prompts.wordArt(element), "letter"],
  ...["erase_all_text", "erase_body_keep_title", "replace_icon", ""].map(
    (mode) => [prompts.edit(mode, "多一些留白"), "editPart"] as const,
  ),
  [prompts.analysis({ prompt: "仙侠主城" }), "analyse"],
  [prompts.analysis({ prompt: "仙侠主城" }, "login"), "analyse"],
  [prompts.analysis({ prompt: "仙侠主城" }, "subpage"), "analyse"],
  ["请把 concept.png 的说明写进 notes.md", undefined],
] as const;

test("every task is known by the whole name of its file", () => {
  for (const [prompt, task] of TASKS) expect(taskOf(prompt), prompt.slice(-80)).toBe(task);
});

test("the workshop uses every heading and phrase that is looked for", () => {
  const all = TASKS.map(([prompt]) => `\n${prompt}`).join("");
  const known = [
    ...Object.values(HEADS).flatMap((heads) => heads.map((head) => `\n${head}`)),
    ...Object.values(PHRASES).flat(),
  ];
  expect(known.filter((phrase) => !all.includes(phrase))).toEqual([]);
});

test("the user's own words end where the fixed text goes on", () => {
  expect(told(design, "wish")).toBe(WISH);
  expect(told(subpage, "wish")).toBe("渔村经营\n左下角鱼篓");
  expect(told(login, "wish")).toBe("渔村经营");
  expect(told(subpage, "contents")).toContain("商店商品货架卡片");
  for (const [prompt, task] of TASKS)
    if (/drawPage|redraw|takePartApart|drawIcon|letter|editPart/.test(task ?? ""))
      expect(told(prompt, "detail"), task).toBe("多一些留白");
});

test("layout, modules, size and style come as the prompt words them", () => {
  expect(blocksOf(design)).toEqual([
    { name: "左上玩家头像", box: [0.02, 0.03, 0.21, 0.1] },
    { name: "左侧装备槽 2", box: [0.04, -0.02, 0.06, 0.12] },
  ]);
  expect(modulesOf(design)).toEqual(["生命 / 灵力条", "背包 / 仓库入口"]);
  expect(sizeOf(design)).toEqual({ width: 1080, height: 1920 });
  expect(styleOf(design)).toEqual({
    style: "传统水墨写意 国风手绘",
    surface: expect.stringMatching(/^温润手工宣纸.*反光$/),
  });
  for (const prompt of [subpage, login, screen, prompts.icon(element), prompts.edit("")])
    expect(styleOf(prompt).style, prompt).toMatch(/^\S+ 国风手绘$/);
  for (const pixelScale of [2, 3])
    expect(styleOf(prompts.design({ renderStyle: "pixel", pixelScale })).grain).toBe(pixelScale);
});

test("a split's prompt tells the functions and how texts are kept", () => {
  expect(says(prompts.split("image"), "imageTexts")).toBe(true);
  expect(says(prompts.split("text"), "imageTexts")).toBe(false);
  const functions = functionsOf(prompts.split("text"));
  expect(functions).toContainEqual({
    moduleId: "quest-tracker",
    name: "左侧任务追踪",
    opensPage: false,
    pageTitle: "",
  });
  expect(functions).toContainEqual({
    moduleId: "btn-shop",
    name: "商城 / 集市入口",
    opensPage: true,
    pageTitle: "珍宝商城",
  });
});

test("the user's own choice of functions is told from what every screen is offered", () => {
  for (const { id, name, defaultModules } of UI_SCREEN_TYPES) {
    const asked = (...more: readonly string[]) => {
      const prompt = prompts.design({ screenType: id, moduleIds: [...defaultModules, ...more] });
      return [chosenModulesOf(prompt), modulesOf(prompt)];
    };
    expect(asked()[0], name).toEqual([]);
    const [chosen, all] = asked("chat-box");
    expect(chosen, name).toEqual(all);
    expect(chosen, name).toContain("聊天频道框");
  }
});
