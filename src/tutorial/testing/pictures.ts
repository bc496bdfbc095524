import type { Locator, Page } from "playwright-core";

export { openBrowser } from "../../common/testing/pages.ts";
export { python } from "../../common/testing/python.ts";

/** Takes a picture of the page as it is. A marker stands behind the text of each of these places. */
export type Take = (file: string, marked: readonly Locator[]) => Promise<void>;

const button = (page: Page, name: string) => page.getByRole("button", { name }).first();

/** What the lessons lead to, workshop by workshop: each uses what the one before has made. */
export const PICTURES: Readonly<Record<string, (page: Page, take: Take) => Promise<void>>> = {
  async effects(page, take) {
    await page.locator(".card").nth(11).waitFor();
    await take("effects-library.jpg", [
      button(page, "制作新特效"),
      button(page, "我的特效"),
      button(page, "雷电"),
      button(page, "加入我的特效"),
    ]);
    await button(page, "制作新特效").click();
    await page.getByLabel("想要什么样的特效").fill("冰蓝色的旋转剑气，收尾时炸开一圈霜花");
    await page.getByLabel("名称", { exact: true }).fill("霜花剑气");
    await page.getByLabel("类型", { exact: true }).selectOption("斩击");
    await button(page, "开始制作").click();
    await page.getByText("已加入我的特效").waitFor();
  },

  async skeleton(page, take) {
    const knight = page.locator(".card", { hasText: "王城骑士" });
    await knight.getByRole("button").first().click();
    await page.locator("#actions:enabled").waitFor(); // it stands on the stage
    await page.waitForTimeout(700);
    await take("skeleton-library.jpg", [
      button(page, "生成角色库"),
      knight.getByText("王城骑士"),
      page.locator("label", { hasText: "动作" }),
      button(page, "制作新角色"),
    ]);
    await button(page, "制作新角色").click();
    await page.getByLabel("角色名称").fill("白发骑士");
    await page.getByLabel("外形要求").fill("银色长发、红色披风的女骑士，金色眼睛");
    await button(page, "开始制作").click();
    // Made, it opens by itself.
    await page.locator("#roleDialog").getByRole("button", { name: "验收角色" }).click({ timeout: 120_000 });
    await page.waitForTimeout(1000);
  },

  async action(page, take) {
    const frame = (number: number) => page.getByLabel("当前帧").fill(String(number));
    await button(page, "新建动作").click();
    await button(page, "导入角色 / 模板").click();
    await page.locator("#asset-picker").getByText("白发骑士").click();
    await page.getByText("上场角色：白发骑士").waitFor();
    await page.getByLabel("背景").selectOption("赤枫崖台");

    const knight = page.getByLabel("选择或拖动舞台角色");
    await knight.click();
    await button(page, "关键帧").click();
    await frame(12);
    const { x, y, width, height } = (await knight.boundingBox())!;
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + 110, y + height / 2, { steps: 5 });
    await page.mouse.up();
    await button(page, "关键帧").click();

    await frame(8);
    await page.locator("#add-effect").click();
    await page.locator("#asset-picker").getByText("个人库").filter({ visible: true }).click();
    await page.locator("#asset-picker").getByText("霜花剑气").click();
    await frame(5);
    await page.locator("#add-audio").click();
    await page
      .locator("#asset-picker .card:visible", { hasText: "冰晶爆散" })
      .getByText("加入时间轴")
      .click();
    await frame(12);
    await page.locator("#add-hit").click();
    await page.getByLabel("扣血值").fill("150");
    await page.getByLabel("扣血值").press("Enter");
    await page.getByLabel("动作名称").fill("霜花突刺");
    await page.locator("#project-settings").click();
    await frame(13);
    await page.waitForTimeout(500);
    await take("action-editor.jpg", [
      page.locator("h2", { hasText: "素材库" }),
      page.locator("h2", { hasText: "场景预览" }),
      page.locator("h2", { hasText: "属性编辑" }),
      page.locator("h2", { hasText: "时间轴" }),
    ]);

    await button(page, "保存动作").click();
    await page.getByText("已保存").first().waitFor();
    await page.getByLabel("关闭动作编辑").click();
    await page.locator("#skill-cards").getByText("霜花突刺").waitFor();
    await page.waitForTimeout(1000);
    await take("action-library.jpg", [
      button(page, "新建动作"),
      page.locator("#action-category-tabs button").last(),
      page.locator("#skill-cards .card").first().getByRole("button", { name: "打开" }),
    ]);
  },

  async audio(page, take) {
    await button(page, "新增音效").click();
    await page.getByLabel("描述你想听到的声音").fill("厚重石门缓缓开启，低沉摩擦声后落下一记闷响");
    await button(page, "加入制作任务").click();
    await page.locator(".audio-card").nth(7).waitFor({ timeout: 60_000 });
    await page.waitForTimeout(4000);
    await take("audio-library.jpg", [
      button(page, "新增音效"),
      button(page, "背景音乐 BGM"),
      page.locator(".card-cover").first(),
      button(page, "创作 BGM / 以图生乐"),
    ]);
    await button(page, "创作 BGM / 以图生乐").click();
    await page.getByRole("button", { name: "文字 AI 编曲" }).click();
    await page.getByRole("button", { name: "仙侠竹林主城" }).click();
    await page.getByRole("button", { name: "AI 编曲 · 加入任务列表" }).click();
    await page.locator(".bgm-card").getByRole("button", { name: "模板精修" }).click({ timeout: 90_000 });
    await page.locator("#mst-report h3").waitFor();
    await button(page, "温暖").click();
    await button(page, "应用模板处理并试听").click();
    await page.locator("#mst-mode-b:enabled").waitFor({ timeout: 60_000 });
    await page.mouse.move(700, 400);
    await page.mouse.wheel(0, -2000);
    await page.waitForTimeout(5000); // messages have gone
    await take("audio-studio.jpg", [
      button(page, "从作品库载入"),
      page.locator("#mst-mode-b"),
      page.getByText("复古", { exact: true }),
    ]);
  },

  async ui(page, take) {
    for (const [brief, name] of [
      ["暗黑魔幻 RPG 背包界面", "古堡遗物"],
      ["赛博朋克射击游戏战斗 HUD", "霓虹追猎"],
      ["仙侠手游主城大厅，远山云雾", "云隐仙城"],
    ] as const) {
      await button(page, "新建 UI 界面").click();
      await page.getByRole("textbox").first().fill(brief);
      await page.keyboard.press("Control+Enter");
      await button(page, "确认主设计图并拆件进入主界面").click({ timeout: 120_000 });
      await page.locator("#ui-canvas").waitFor({ timeout: 120_000 });
      await page.getByLabel("工程名称").fill(name);
      await button(page, "保存").click();
      if (name !== "云隐仙城") await button(page, "返回列表").click();
    }
    await button(page, "新建子页面").click();
    await page.getByLabel("子页面名称").fill("行囊背包");
    await page.getByText("暂不链接组件").first().click();
    await page.locator(".trigger-list").getByText("背包入口").click();
    await button(page, "AI 生成并拆件此子页面").click();
    await page.getByText("已完成 (1)").waitFor({ timeout: 120_000 });
    await page.locator(".page-open").first().click();
    await page.getByText("背包图标", { exact: true }).first().click();
    await page.waitForTimeout(5000); // messages have gone
    await take("ui-editor.jpg", [
      page.getByText("界面层级树"),
      page.getByText("当前页图层"),
      page.getByText("标题、字体与图片文字"),
      button(page, "交互试玩"),
    ]);
    await button(page, "返回列表").click();
    await button(page, "打开编辑").waitFor();
    await page.waitForTimeout(1000);
    await take("ui-library.jpg", [
      button(page, "新建 UI 界面"),
      button(page, "UI 布局库"),
      button(page, "制作任务"),
      page.getByText("打开编辑", { exact: true }),
    ]);
  },
};

/** In percent of the window: beside the place's first text, so that it hides none. */
export const placeOfMarker = (place: Locator): Promise<[x: number, y: number]> =>
  place.first().evaluate((element) => {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    range.selectNodeContents(element);
    // Blanks, and signs that symbols stand for, have no width.
    for (let text = texts.nextNode(); text; text = texts.nextNode()) {
      range.selectNodeContents(text);
      if (range.getBoundingClientRect().width > 5) break;
    }
    const { left, right, top, height } = range.getBoundingClientRect();
    const x = right + 50 < innerWidth ? right + 30 : left - 30;
    const percent = (part: number, whole: number) => Math.round((1000 * part) / whole) / 10;
    return [percent(x, innerWidth), percent(top + height / 2, innerHeight)];
  });
