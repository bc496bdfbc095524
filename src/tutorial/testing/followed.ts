import type { Locator, Page } from "playwright-core";
import type { Reader } from "./reader.ts";

/** Keeps the page as it is, as a picture with that name. A marker belongs behind the text of each of these places. */
export type Take = (file: string, page: Page, marked: readonly Locator[]) => Promise<void>;

/** What the lessons lead to, workshop by workshop: each uses what the one before has made. */
export const FOLLOWED: Readonly<Record<string, (reader: Reader, take: Take) => Promise<void>>> = {
  async effects(reader, take) {
    const { page } = reader;
    await page.locator(".card").nth(11).waitFor();
    await take("effects-library.jpg", page, [
      reader.button("制作新特效"),
      reader.button("我的特效"),
      page.locator(".library-tools button").last(),
      reader.button("加入我的特效"),
    ]);
    await reader.press("制作新特效");
    await reader.write("想要什么样的特效", "冰蓝色的旋转剑气，收尾时炸开一圈霜花");
    await reader.write("名称", "霜花剑气");
    await reader.choose("类型", "斩击");
    await reader.press("开始制作");
    await page.getByText("已加入我的特效").waitFor();

    await reader.press("共享特效库");
    await reader.press("火焰");
    await reader.press("加入我的特效");
    await reader.press("调整");
    await reader.field("色相").fill("120");
    await reader.press("保存调整");
    await page.getByText("已保存调整").waitFor();
  },

  async skeleton(reader, take) {
    const { page } = reader;
    const knight = page.locator(".card", { hasText: "王城骑士" });
    await reader.press("模板库");
    await knight.getByText("王城骑士").click();
    await page.locator("#actions:enabled").waitFor(); // it stands on the stage
    const make = "用『王城骑士』制作新角色";
    await take("skeleton-library.jpg", page, [
      reader.button("生成角色库"),
      knight.getByText("王城骑士"),
      page.locator("#actions"),
      reader.button(make),
    ]);
    await reader.press(make);
    await reader.write("角色名称", "白发骑士");
    await reader.write("外形要求", "银色长发、红色披风的女骑士，金色眼睛");
    await reader.press("开始制作");
    await reader.press("验收角色"); // made, it opens by itself
    await reader.press("关闭");

    await reader.press("生成角色库");
    await page.locator(".role-card:visible").getByText("白发骑士").click();
    await reader.write("让本机 AI 编排新动作", "向后翻滚后举剑");
    await reader.press("编排动作");
    await page.locator("#actionPrompt:placeholder-shown").waitFor(); // it has learnt it, and plays it
  },

  async action(reader, take) {
    const { page } = reader;
    const timeline = page.getByRole("region", { name: "时间轴" });
    const goTo = (frame: number) => page.getByLabel("当前帧").fill(String(frame));
    await reader.press("新建动作");
    await reader.press("导入角色 / 模板");
    await page.locator("#asset-picker").getByText("白发骑士").click();
    await page.getByText("上场角色：白发骑士").waitFor();
    await reader.choose("背景", "赤枫崖台");

    const knight = page.getByLabel("选择或拖动舞台角色");
    await goTo(7); // where whoever has watched it attack stopped
    await page.getByTitle("回到起始帧").click();
    await page.locator("#timecode", { hasText: /^\s*000/ }).waitFor();
    await knight.click();
    await reader.press("关键帧");
    await goTo(12);
    const { x, y, width, height } = (await knight.boundingBox())!;
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + 110, y + height / 2, { steps: 5 });
    await page.mouse.up();
    await reader.press("关键帧");

    await goTo(8);
    await reader.press("特效", timeline);
    await reader.press("个人库");
    await page.locator("#asset-picker").getByText("霜花剑气").click();
    await goTo(5);
    await reader.press("配音", timeline);
    const sound = page.locator("#asset-picker .card:visible", { hasText: "冰晶爆散" });
    await sound.getByText("加入时间轴").click();
    await goTo(12);
    await reader.press("受击", timeline);
    await reader.write("扣血值", "150");
    await reader.field("扣血值").press("Enter");
    await reader.write("动作名称", "霜花突刺");
    await page.locator("#project-settings").click();
    await goTo(13);
    await take("action-editor.jpg", page, [
      page.locator("h2", { hasText: "素材库" }),
      page.locator("h2", { hasText: "场景预览" }),
      page.locator("h2", { hasText: "属性编辑" }),
      page.locator("h2", { hasText: "时间轴" }),
    ]);

    await reader.press("保存动作");
    await page.getByText("已保存").first().waitFor();
    await page.getByLabel("关闭动作编辑").click();
    const skill = page.locator("#skill-cards .card", { hasText: "霜花突刺" });
    await skill.waitFor();
    await take("action-library.jpg", page, [
      reader.button("新建动作"),
      page.locator("#action-category-tabs button").last(),
      reader.button("打开", skill),
    ]);
    await Promise.all([page.waitForEvent("download"), reader.press("导出", skill)]);
  },

  async audio(reader, take) {
    const { page } = reader;
    await reader.press("新增音效");
    await reader.write("描述你想听到的声音", "厚重石门缓缓开启，低沉摩擦声后落下一记闷响");
    await reader.press("加入制作任务");
    await page.locator(".audio-card").nth(7).waitFor();
    await take("audio-library.jpg", page, [
      reader.button("新增音效"),
      reader.button("背景音乐 BGM"),
      page.locator(".card-cover").first(),
      reader.button("创作 BGM / 以图生乐"),
    ]);
    await reader.press("创作 BGM / 以图生乐");
    await reader.press("文字 AI 编曲");
    await reader.press("仙侠竹林主城");
    await reader.press("AI 编曲 · 加入任务列表");
    await reader.press("模板精修", page.locator(".bgm-card"));
    await page.locator("#mst-report h3").waitFor();
    await reader.press("温暖");
    await page.locator("#mst-mode-b:enabled").waitFor();
    await take("audio-studio.jpg", page, [
      page.getByText("AI 音频模板处理引擎"),
      reader.button("B 模板处理后"),
      page.locator("#mst-presets button").last(),
    ]);
    await reader.press("保存到 BGM 库");
    await reader.press("背景音乐 BGM");
    await page.locator(".bgm-card", { hasText: "模板版" }).waitFor();
  },

  async ui(reader, take) {
    const { page } = reader;
    await reader.press("新建 UI 界面");
    await reader.write("一句话描述你想要的界面", "仙侠手游主城大厅，远山云雾");
    await reader.press("生成 UI 设计图");
    await reader.press("确认主设计图并拆件进入主界面");
    await page.getByLabel("工程名称").fill("云隐仙城");
    await reader.press("保存");

    await reader.press("返回列表");
    await reader.press("UI 布局库");
    await reader.press("主页面");
    await reader.press("以此布局生成 UI");
    await reader.field("一句话描述你想要的界面").fill("武侠手游主城，竹海听风");
    await reader.press("水墨武侠");
    await reader.press("生成 UI 设计图");
    await reader.press("确认主设计图并拆件进入主界面");
    await page.getByLabel("工程名称").fill("竹海听风");
    await reader.press("保存");

    await reader.press("我的 UI 工程");
    const project = page.locator(".card:visible", { hasText: "云隐仙城" });
    await reader.press("打开编辑", project);
    await reader.press("新建子页面");
    await reader.write("子页面名称", "行囊背包");
    await page.getByText("暂不链接组件").first().click();
    await page.locator(".trigger-list").getByText("背包入口").click();
    await reader.press("AI 生成并拆件此子页面");
    await page.getByText("已完成 (1)").waitFor();
    await page.locator(".page-open").first().click();
    await page.getByText("背包图标", { exact: true }).first().click();
    await take("ui-editor.jpg", page, [
      page.getByText("界面层级树"),
      page.getByText("当前页图层"),
      page.getByText("标题、字体与图片文字"),
      reader.button("交互试玩"),
    ]);
    await reader.button("保存").hover();
    await reader.press("导出");
    await Promise.all([page.waitForEvent("download"), reader.press("导出 Godot 4.6 ZIP")]);
    await page.keyboard.press("Escape");
    await reader.press("返回列表");
    await take("ui-library.jpg", page, [
      reader.button("新建 UI 界面"),
      reader.button("UI 布局库"),
      reader.button("制作任务"),
      reader.button("打开编辑"),
    ]);
  },
};
