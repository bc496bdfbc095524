import { fieldsOf } from "../../common/fields.ts";
import type { UiLayoutCategory } from "../contract.ts";
import {
  LAYOUT_TOP_CATEGORIES,
  SUBPAGE_LAYOUT_KIND_BY_ID,
  SUBPAGE_LAYOUT_SCREEN_TYPES,
  type SubpageKind,
} from "./screens.ts";
import { asNumber, asText } from "./values.ts";

// Where a layout is offered: by orientation, by top category and, for sub-pages, by kind. A layout here is any
// record with some of a project's fields.

const isKind = (value: unknown): value is SubpageKind => SUBPAGE_LAYOUT_KIND_BY_ID.has(asText(value));

export function getLayoutOrientation(layout: unknown): "landscape" | "portrait" {
  const { aspectRatio, canvasWidth, canvasHeight, targetWidth, targetHeight } = fieldsOf(layout);
  if (["9:16", "9:19.5", "3:4"].includes(asText(aspectRatio))) return "portrait";
  const width = asNumber(canvasWidth) || asNumber(targetWidth) || 0;
  const height = asNumber(canvasHeight) || asNumber(targetHeight) || 0;
  return width > 0 && height > width ? "portrait" : "landscape";
}

export function getLayoutTopCategory(layout: unknown): UiLayoutCategory {
  const { subpageKind, screenType, layoutCategory } = fieldsOf(layout);
  const type = asText(screenType);
  if (isKind(subpageKind)) return "subpage";
  const recorded = LAYOUT_TOP_CATEGORIES.find(({ id }) => id === layoutCategory)?.id;
  // Battle screens were main pages once, and stored layouts still say so.
  if (type === "battle-hud" || type === "turn-card-hud") return recorded === "login" ? "login" : "subpage";
  if (recorded) return recorded;
  if (type === "title-screen") return "login";
  return SUBPAGE_LAYOUT_SCREEN_TYPES.has(type) ? "subpage" : "main";
}

/** The first kind of whose words the label holds one: many labels hold words of several. */
const KIND_WORDS: readonly (readonly [SubpageKind, RegExp])[] = [
  ["battle-turn", /回合|卡牌对战|战棋|自走棋|手牌|出牌|对局|棋盘|turn|card.?battle|srpg|tactics|autobattler/],
  [
    "battle-action",
    /战斗|交战|动作|射击|moba|摇杆|弹幕|割草|塔防|跑酷|守关|竞技对战|pvp|battle|combat|arena|fps/,
  ],
  ["settings", /设置|偏好|选项|音频|画质|键位|settings|options|config/],
  ["inventory", /背包|行囊|储物|仓库|包裹|道具|物品|inventory|bag|backpack/],
  ["gacha", /抽卡|招募|祈愿|卡池|寻仙|召唤|十连|gacha|summon/],
  ["shop", /商店|商城|珍宝|充值|兑换|坊市|黑市|杂货|战令|通行证|礼包|集市|shop|store|mall/],
  ["forge", /锻造|强化|炼器|打铁|精炼|洗练|镶嵌|合成|铁匠|神兵|forge|craft|enhance/],
  ["skills", /技能|功法|武学|天赋|心法|法术|绝学|秘籍|skill|talent|magic/],
  ["character", /角色|英雄|人物|侠客|伙伴|队伍|编队|图鉴|养成|属性|突破|character|hero|roster/],
  ["dungeon", /副本|秘境|关卡|战役|出征|挑战|爬塔|讨伐|试炼|boss|dungeon|stage|tower/],
  ["quest", /任务|悬赏|委托|日常|周常|活跃|剧情|日志|纪事|quest|mission|bounty/],
  ["worldmap", /地图|世界|沙盘|传送|游历|探索|九霄图|map/],
  ["mail", /邮件|传书|信箱|公告|收件|通知|mail|inbox|notice/],
  ["profile", /档案|名片|个人|资料|成就|称号|头像|profile|card|achievement/],
  ["rank", /排行|天梯|榜单|风云榜|战力榜|rank|leaderboard/],
  ["social", /社交|好友|公会|宗门|帮派|联盟|组队|聊天|social|friend|guild|clan/],
];

/** The kind that a page's name speaks of, or "". A known fallback wins over the name. */
export function inferSubpageKindFromName(label: unknown = "", fallbackKind: unknown = ""): SubpageKind | "" {
  if (isKind(fallbackKind)) return fallbackKind;
  const words = asText(label).toLowerCase();
  return KIND_WORDS.find(([, pattern]) => pattern.test(words))?.[0] ?? "";
}

export function resolveLayoutSubpageKind(layout: unknown): SubpageKind | "" {
  const { subpageKind, screenType, name, genreTag, description } = fieldsOf(layout);
  if (isKind(subpageKind)) return subpageKind;
  if (getLayoutTopCategory(layout) !== "subpage") return "";
  const named = inferSubpageKindFromName([name, genreTag, description].map(asText).join(" "));
  if (named) return named;
  if (screenType === "turn-card-hud") return "battle-turn";
  return screenType === "battle-hud" ? "battle-action" : "";
}
