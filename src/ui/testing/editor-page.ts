import type { Browser } from "playwright-core";
import type { RecordedPage } from "../../common/testing/recorded-host.ts";
import type { UiProject } from "../contract.ts";
import { normalizeUiProject } from "../model/project.ts";
import type { Sources } from "../page/answers.ts";
import { NEW, openRecordedPage, type PageOptions } from "./recorded-ui.ts";

interface EditorOptions extends Omit<PageOptions, "library"> {
  readonly project?: UiProject;
  /** What the other workshops have. */
  readonly sources?: Sources;
}

/** The page with a document in its editor. The host stores what it gets. */
export async function openEditorPage(
  browser: Browser,
  { project = dungeon(), sources = NEW.sources, answers, ...size }: EditorOptions = {},
): Promise<RecordedPage> {
  const stored = (document: UiProject) => ({ project: { ...document, updatedAt: new Date().toISOString() } });
  const page = await openRecordedPage(browser, {
    ...size,
    library: { ...NEW, projects: [project], ...(sources && { sources }) },
    answers: {
      [`GET /api/projects/${project.id}`]: { project },
      [`PUT /api/projects/${project.id}`]: stored,
      ...answers,
    },
  });
  await page.locator(`[data-open-id="${project.id}"]`).first().click();
  await page.waitForSelector("#ui-canvas");
  return page;
}

/** Saves the open document and answers what was sent, once the page has told of it: it would take the place of the next
 * message. */
export async function saveByKey(page: RecordedPage): Promise<UiProject> {
  const saves = () => page.sent("PUT /api/projects/ui-dungeon");
  const before = saves().length;
  await page.evaluate(() => document.getElementById("toast")?.hidePopover());
  await page.keyboard.press("Control+S");
  await page.locator("#toast:popover-open", { hasText: "已保存" }).waitFor();
  if (saves().length === before) throw new Error("Nothing was sent");
  return saves().at(-1);
}

/** A page with groups in groups, a login page and a pop-up. */
export const dungeon = (): UiProject =>
  normalizeUiProject({
    id: "ui-dungeon",
    name: "九曜地宫 · 主界面",
    artStyle: "guofeng",
    pages: [
      {
        id: "page_main",
        name: "主界面",
        widgets: [
          {
            id: "avatar",
            type: "avatar",
            name: "玩家头像框",
            text: "云游剑客",
            subtitle: "Lv.60",
            x: 24,
            y: 20,
            w: 260,
            h: 78,
            iconKey: "hero",
          },
          {
            id: "money",
            type: "resource-bar",
            name: "货币资源栏",
            text: "128,400|6,850|120/160",
            x: 880,
            y: 24,
            w: 376,
            h: 44,
            iconKey: "coin",
          },
          { id: "board", type: "panel", name: "活动面板", x: 340, y: 150, w: 600, h: 420 },
          {
            id: "title",
            type: "title-banner",
            name: "九曜地宫牌匾",
            text: "九曜地宫",
            parentId: "board",
            x: 430,
            y: 120,
            w: 420,
            h: 70,
            iconKey: "crown",
          },
          {
            id: "prizes",
            type: "panel",
            name: "奖励预览",
            parentId: "board",
            x: 380,
            y: 330,
            w: 520,
            h: 130,
          },
          {
            id: "prize1",
            type: "card",
            name: "首通奖励",
            text: "龙纹剑坯",
            badge: "首通",
            parentId: "prizes",
            x: 400,
            y: 345,
            w: 150,
            h: 100,
            iconKey: "sword",
          },
          {
            id: "prize2",
            type: "card",
            name: "必得奖励",
            text: "聚灵丹",
            parentId: "prizes",
            x: 565,
            y: 345,
            w: 150,
            h: 100,
            iconKey: "potion",
          },
          {
            id: "prize3",
            type: "card",
            name: "稀有奖励",
            text: "星髓",
            parentId: "prizes",
            x: 730,
            y: 345,
            w: 150,
            h: 100,
            iconKey: "gem",
            reviewIssue: "图标边缘有残留底色",
          },
          {
            id: "rules",
            type: "text-label",
            name: "规则文字",
            text: "每日可挑战三次，未用次数次日清零",
            parentId: "board",
            x: 440,
            y: 230,
            w: 400,
            h: 40,
          },
          {
            id: "start",
            type: "button",
            name: "开始挑战按钮",
            text: "开始挑战",
            variant: "primary",
            parentId: "board",
            x: 520,
            y: 490,
            w: 240,
            h: 56,
            action: { type: "open_page", targetPageId: "page_team" },
            effects: [{ effectId: "builtin-fx-shimmer", name: "鎏金扫光流光", trigger: "always" }],
          },
          {
            id: "bag",
            type: "icon-button",
            name: "背包入口",
            text: "背包",
            x: 1170,
            y: 600,
            w: 76,
            h: 82,
            iconKey: "bag",
          },
          {
            id: "mail",
            type: "icon-button",
            name: "邮件入口",
            text: "邮件",
            x: 1080,
            y: 600,
            w: 76,
            h: 82,
            iconKey: "mail",
            badge: "3",
          },
          {
            id: "mist",
            type: "effect-layer",
            name: "远山薄雾",
            x: 60,
            y: 520,
            w: 180,
            h: 140,
            visible: false,
          },
        ],
      },
      {
        id: "page_login",
        name: "登录启动页",
        kind: "title-screen",
        widgets: [
          {
            id: "enter",
            type: "button",
            name: "进入游戏按钮",
            text: "进入游戏",
            x: 520,
            y: 560,
            w: 240,
            h: 60,
          },
        ],
      },
      {
        id: "page_team",
        name: "组队邀请",
        role: "subpage",
        parentPageId: "page_main",
        displayMode: "modal",
        widgets: [
          { id: "team_panel", type: "panel", name: "组队底板", x: 380, y: 160, w: 520, h: 400 },
          {
            id: "team_close",
            type: "icon-button",
            name: "关闭弹窗按钮",
            text: "关闭",
            iconKey: "close",
            parentId: "team_panel",
            x: 830,
            y: 175,
            w: 48,
            h: 48,
            action: { type: "close_page" },
          },
        ],
      },
    ],
  });

export interface Hand {
  /** Where a point of the document lies in the window. */
  at(x: number, y: number): { readonly x: number; readonly y: number };
}

/** Finds out how the canvas lies in the window, from the coordinates that the page tells under the pointer. */
export async function handOn(page: RecordedPage): Promise<Hand> {
  const canvas = page.locator("#ui-canvas");
  await canvas.waitFor();
  const room = await canvas.boundingBox();
  if (!room) throw new Error("The canvas isn't shown");
  const read = async (x: number, y: number) => {
    await page.mouse.move(x, y);
    const [, left = "", top = ""] =
      /坐标: (-?\d+), (-?\d+)/.exec(await page.locator("#canvas-coords").innerText()) ?? [];
    return { x: Number(left), y: Number(top) };
  };
  // Along the upper edge, where nothing floats over the canvas.
  const [from, to] = [room.x + room.width * 0.32, room.x + room.width * 0.66];
  const y = room.y + 4;
  const [start, end] = [await read(from, y), await read(to, y)];
  const zoom = (to - from) / (end.x - start.x);
  return { at: (left, top) => ({ x: from + (left - start.x) * zoom, y: y + (top - start.y) * zoom }) };
}
