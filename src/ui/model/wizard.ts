import { fieldsOf } from "../../common/fields.ts";
import type { UiProject, UiWidgetAction } from "../contract.ts";
import { ART_STYLE_BY_ID, ART_STYLES } from "./art-styles.ts";
import { builtinEffect } from "./effects.ts";
import { resolveUiImageSpec, type UiImageSpec } from "./image-spec.ts";
import { buildLoginPageScaffold } from "./login-page.ts";
import { normalizePage } from "./page.ts";
import { normalizeUiProject } from "./project.ts";
import { UI_SCREEN_TYPE_BY_ID, UI_SCREEN_TYPES, type UiScreenType } from "./screens.ts";
import { builtinSound } from "./sounds.ts";
import { buildSubpageForModule, SAMPLE_ITEMS } from "./subpage.ts";
import { asNumber, asText, round } from "./values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "./widget-modules.ts";

/** What the creation wizard asks. Everything has a default. */
export interface UiWizardChoices {
  readonly name?: string;
  readonly screenType?: string;
  readonly artStyle?: string;
  readonly artStyleLabel?: string;
  readonly renderStyle?: string;
  readonly coloringStyle?: string;
  readonly pixelScale?: number | string;
  readonly aspectRatio?: string;
  readonly imageQuality?: string;
  readonly customWidth?: number;
  readonly customHeight?: number;
  readonly enforceExactSize?: boolean;
  /** Module ids; without any, those that go with the screen type. */
  readonly selectedModules?: readonly string[] | null;
  readonly createSubpages?: boolean;
  readonly subpageDisplayMode?: string;
  readonly addReturnButton?: boolean;
  readonly includeLoginPage?: boolean;
  readonly loginLayout?: unknown;
  readonly loginLayoutId?: string;
  readonly loginPrompt?: string;
  /** A map of the map workshop, whose art the design follows. */
  readonly referenceMap?: unknown;
  readonly referenceImageUrl?: string;
  readonly stylePrompt?: string;
  readonly prompt?: string;
}

type Draft = Readonly<Record<string, unknown>>;

/** A complete project without any AI work: a main page of samples, its linked sub-pages, maybe a login page. */
export function buildUiProjectFromWizard(choices: UiWizardChoices = {}): UiProject {
  const { selectedModules, loginLayout, createSubpages = true, addReturnButton = true } = choices;
  const name = asText(choices.name);
  const screenType = asText(choices.screenType) || "main-hud";
  const screen = UI_SCREEN_TYPE_BY_ID.get(screenType) ?? UI_SCREEN_TYPES[0];
  const art = ART_STYLE_BY_ID.get(asText(choices.artStyle)) ?? ART_STYLES[1];
  const spec = resolveUiImageSpec(choices);
  const { canvasWidth, canvasHeight } = spec;
  const displayMode = choices.subpageDisplayMode === "replace" ? "replace" : "modal";
  const chosen = [...new Set(selectedModules?.length ? selectedModules : screen.defaultModules)];
  const map = fieldsOf(choices.referenceMap);
  const mapName = asText(map.name);

  const subpages = new Map(
    chosen
      .filter((id) => createSubpages && UI_WIDGET_MODULE_BY_ID.get(id)?.supportsSubpage)
      .map((id) => [
        id,
        buildSubpageForModule(id, { canvasWidth, canvasHeight, displayMode, addReturnButton }),
      ]),
  );
  const subpageId = (moduleId: string) => subpages.get(moduleId)?.id ?? "";
  const actionOf = (moduleId: string): UiWidgetAction => ({
    type: subpages.has(moduleId) ? (displayMode === "replace" ? "replace_page" : "open_page") : "none",
    targetPageId: subpageId(moduleId),
    mode: displayMode,
    transition: "scale-fade",
  });

  const widgets = mainPageWidgets({ name, mapName, screenType, screen, spec, chosen, actionOf });
  const mainPage = normalizePage(
    {
      id: "page_main",
      name: screen.defaultTitle,
      kind: screenType,
      role: "root",
      displayMode: "root",
      widgets: widgets.map((widget, i) => ({ zIndex: 10 + i, ...widget })),
      sounds: { open: builtinSound("builtin-sfx-open-scroll", 0.5) },
    },
    0,
    spec,
  );

  const projectName = (name || (mapName ? `${mapName} · ${screen.name}` : screen.name)).trim().slice(0, 80);
  const loginPage =
    choices.includeLoginPage && screenType !== "title-screen"
      ? buildLoginPageScaffold({
          canvasWidth,
          canvasHeight,
          gameTitle: name || mapName || projectName,
          loginLayout,
          noticeSubpageId: subpageId("mail-notice"),
          settingsSubpageId: subpageId("btn-settings"),
        })
      : undefined;
  const pages = [...(loginPage ? [loginPage] : []), mainPage, ...subpages.values()];

  return normalizeUiProject({
    name: projectName,
    screenType,
    artStyle: art?.id,
    artStyleLabel: choices.artStyleLabel || art?.name,
    renderStyle: choices.renderStyle,
    coloringStyle: choices.coloringStyle,
    pixelScale: asNumber(choices.pixelScale) === 2 ? 2 : 3,
    aspectRatio: spec.aspectRatio,
    imageQuality: spec.imageQuality,
    customWidth: spec.width,
    customHeight: spec.height,
    canvasWidth,
    canvasHeight,
    enforceExactSize: spec.enforceExactSize,
    referenceMapId: map.id,
    referenceMapKey: map.key,
    referenceMapName: mapName,
    referenceMapImageUrl: map.previewUrl,
    showReferenceMapBackdrop: Boolean(map.previewUrl),
    syncMapArt: Boolean(choices.referenceMap),
    referenceImageUrl: choices.referenceImageUrl || map.previewUrl,
    stylePrompt: choices.stylePrompt || map.stylePrompt,
    description: choices.prompt || `${art?.name}风格 · ${screen.name} · ${pages.length} 个界面`,
    selectedModules: chosen,
    autoCreateSubpages: Boolean(createSubpages),
    subpageDisplayMode: displayMode,
    includeLoginPage: Boolean(loginPage),
    loginLayoutId: loginPage ? asText(fieldsOf(loginLayout).id) || choices.loginLayoutId : "free",
    loginPrompt: loginPage ? choices.loginPrompt : "",
    activePageId: "page_main",
    pages,
  });
}

interface MainPage {
  readonly name: string;
  readonly mapName: string;
  readonly screenType: string;
  readonly screen: UiScreenType;
  readonly spec: UiImageSpec;
  readonly chosen: readonly string[];
  readonly actionOf: (moduleId: string) => UiWidgetAction;
}

const hover = builtinSound("builtin-sfx-hover-soft", 0.45);
const jadeClick = (volume: number, pitch = 1) => builtinSound("builtin-sfx-click-jade", volume, pitch);
const openSound = (volume: number) => builtinSound("builtin-sfx-open-scroll", volume);

/** The safe area of the screen, in canvas units. */
function marginsOf({ safeInset, canvasWidth, canvasHeight, width, height }: UiImageSpec) {
  const across = (inset: number) => round(((inset || 24) * canvasWidth) / Math.max(1, width));
  const down = (inset: number) => round(((inset || 24) * canvasHeight) / Math.max(1, height));
  return {
    left: Math.max(16, across(safeInset.left)),
    top: Math.max(14, down(safeInset.top)),
    right: Math.max(16, across(safeInset.right)),
    bottom: Math.max(16, down(safeInset.bottom)),
  };
}

/** A group for each chosen module, from back to front. Their order doesn't follow the order of choice. */
function mainPageWidgets(page: MainPage): Draft[] {
  const { name, mapName, screenType, screen, spec, chosen, actionOf } = page;
  const { canvasWidth: W, canvasHeight: H, isPortrait } = spec;
  const { left, top, right, bottom } = marginsOf(spec);
  const inner = W - left - right;
  const pick = (portrait: number, landscape: number) => (isPortrait ? portrait : landscape);
  const has = (moduleId: string) => chosen.includes(moduleId);
  const isTitleScreen = screenType === "title-screen";

  const groups: Readonly<Record<string, () => readonly Draft[]>> = {
    "player-avatar": () => [
      {
        id: "w_avatar",
        type: "avatar",
        name: "玩家头像与等级",
        text: "青衫剑客",
        subtitle: "Lv.60 · 战力 18.6万",
        badge: "60",
        iconKey: "avatar",
        x: left,
        y: top,
        w: pick(248, 264),
        h: 74,
        sounds: { hover, click: jadeClick(0.72) },
      },
    ],
    "hp-mp-bar": () => [
      {
        id: "w_hp_mp",
        type: "progress-bar",
        name: "生命 / 灵力条",
        text: "HP 8420 / 10000",
        subtitle: "MP 3600 / 4200",
        x: left,
        y: top + (has("player-avatar") ? 84 : 8),
        w: pick(250, 284),
        h: 54,
        props: { hp: 0.84, mp: 0.76 },
      },
    ],
    "title-banner": () => {
      // An upright page has both in one line: across all of it, the title would lie under the currencies.
      const isBesideCurrencies = isPortrait && has("currency-bar") && !has("player-avatar") && !isTitleScreen;
      const upright = inner - (isBesideCurrencies ? 360 + 12 : 0);
      const w = isPortrait ? upright : Math.min(480, round(W * 0.4));
      return [
        {
          id: "w_title",
          type: "title-banner",
          name: "界面主标题",
          text: name || screen.defaultTitle,
          subtitle: isTitleScreen ? "T O V I K   U I   S T U D I O" : "双击可直接修改界面标题文字",
          iconKey: "crown",
          x: isBesideCurrencies ? left : round((W - w) / 2),
          y: isTitleScreen ? round(H * 0.16) : top + 4,
          w,
          h: isTitleScreen ? 96 : 62,
          fontSize: isTitleScreen ? 38 : 26,
          anchor: "top-center",
          effects: [builtinEffect("builtin-fx-sparkle", "#ffe599")],
        },
      ];
    },
    "currency-bar": () => {
      const w = pick(Math.min(360, inner), 340);
      const items = [
        { label: "金币", val: "128,400", icon: "coin" },
        { label: "灵石", val: "6,850", icon: "gem" },
        { label: "体力", val: "120/160", icon: "bolt" },
      ];
      return [
        {
          id: "w_currency",
          type: "resource-bar",
          name: "货币与体力栏",
          text: items.map(({ val }) => val).join("|"),
          iconKey: "coin",
          x: Math.max(left, W - right - (!isPortrait && has("minimap-widget") ? 154 : 0) - w),
          y: top + (isPortrait && has("player-avatar") ? 84 : 8),
          w,
          h: 44,
          anchor: "top-right",
          props: { items },
          sounds: { click: jadeClick(0.7, 1.05) },
        },
      ];
    },
    "minimap-widget": () => [
      {
        id: "w_minimap",
        type: "minimap",
        name: "小地图雷达",
        text: mapName || "翠竹溪村",
        subtitle: "X:128  Y:64",
        iconKey: "compass",
        x: W - right - 142,
        y: top,
        w: 142,
        h: 142,
        anchor: "top-right",
        sounds: { click: openSound(0.7) },
      },
    ],
    "mail-notice": () => [
      {
        id: "w_mail",
        type: "icon-button",
        name: "邮件与公告",
        text: "邮件",
        badge: "3",
        iconKey: "mail",
        x: Math.max(left, W - right - (has("minimap-widget") ? 142 + 74 : 68)),
        y: top + (!isPortrait && has("currency-bar") ? 60 : 8),
        w: 62,
        h: 66,
        anchor: "top-right",
        sounds: { hover, click: jadeClick(0.72) },
      },
    ],
    "boss-bar": () => {
      const w = isPortrait ? inner - 20 : Math.min(520, round(W * 0.44));
      return [
        {
          id: "w_boss",
          type: "progress-bar",
          name: "Boss 血条横幅",
          text: "妖王 · 九尾玄狐",
          subtitle: "×12 管血 · 狂暴阶段",
          iconKey: "skull",
          variant: "boss",
          x: round((W - w) / 2),
          y: top + (isPortrait && has("player-avatar") ? 172 : 14), // not over the player
          w,
          h: 60,
          anchor: "top-center",
          props: { hp: 0.68, mp: 0.45 },
        },
      ];
    },
    "quest-tracker": () => [
      {
        id: "w_quest_tracker",
        type: "quest-tracker",
        name: "任务追踪栏",
        text: "主线 · 寻访竹林隐士",
        subtitle: "前往青石桥东侧与长老对话 (1/2)",
        iconKey: "flag",
        x: left,
        y: isPortrait ? top + 160 : round(H * 0.3),
        w: pick(250, 254),
        h: 102,
        anchor: "middle-left",
        action: actionOf("btn-quest"),
      },
    ],
    "chat-box": () => [
      {
        id: "w_chat",
        type: "chat-box",
        name: "聊天频道框",
        text: "[世界] 剑客阿笑：翠竹秘境组队来奶妈！\n[宗门] 掌门师姐：今晚八点宗门会武开启",
        iconKey: "chat",
        x: left,
        y: H - bottom - pick(194, 112),
        w: pick(inner, 330),
        h: 96,
        anchor: "bottom-left",
      },
    ],
    joystick: () => [
      {
        id: "w_joystick",
        type: "joystick",
        name: "虚拟摇杆",
        text: "移动",
        iconKey: "dpad",
        x: left + 22,
        y: H - bottom - 156,
        w: 136,
        h: 136,
        anchor: "bottom-left",
      },
    ],
    "skill-bar": () => {
      const w = pick(290, 340);
      return [
        {
          id: "w_skills",
          type: "skill-bar",
          name: "技能快捷键栏",
          text: "普攻|流云斩|御剑诀|九天雷|大招",
          iconKey: "bolt",
          x: W - right - w,
          y: H - bottom - 146,
          w,
          h: 132,
          anchor: "bottom-right",
          props: {
            skills: [
              { name: "流云斩", key: "Q", iconKey: "sword", cd: "" },
              { name: "御剑诀", key: "E", iconKey: "spark", cd: "3s" },
              { name: "雷霆破", key: "R", iconKey: "bolt", cd: "" },
              { name: "护体盾", key: "F", iconKey: "shield", cd: "8s" },
            ],
          },
          sounds: { click: jadeClick(0.78, 1.08) },
        },
      ];
    },
    "start-menu": () =>
      [
        { id: "w_start_play", text: "开始冒险", iconKey: "play", variant: "primary" },
        { id: "w_start_continue", text: "继续旅程", iconKey: "scroll" },
        { id: "w_start_server", text: "区服 · 青云一区", iconKey: "compass" },
      ].map((button, i) => ({
        ...button,
        type: "button",
        name: button.text,
        x: round((W - 264) / 2),
        y: round(H * 0.56) + 62 * i,
        w: 264,
        h: 50,
        fontSize: 18,
        anchor: "center",
        sounds: { hover, click: builtinSound("builtin-sfx-confirm-chime", 0.8) },
        effects: i === 0 ? [builtinEffect("builtin-fx-shimmer")] : [],
      })),
    "inventory-panel": () => [
      {
        id: "w_inv_panel",
        type: "slot-grid",
        name: "背包道具网格",
        x: left,
        y: top + 88,
        w: inner,
        h: Math.max(260, H - top - bottom - 96),
        props: { cols: pick(4, 6), rows: 4, items: SAMPLE_ITEMS.slice(0, 4) },
      },
    ],
    "shop-panel": () => {
      const columns = pick(2, 3);
      const w = Math.floor((inner - 16 * (columns - 1)) / columns);
      const offers = [
        ["绝版时装匣", "star"],
        ["传说神兵箱", "sword"],
        ["月卡特权", "gem"],
      ];
      return offers.map(([offer, iconKey], i) => ({
        id: `w_shop_card_${i}`,
        type: "card",
        name: offer,
        text: offer,
        subtitle: "限时特惠 · 双击可改文字",
        badge: i === 0 ? "推荐" : "热卖",
        iconKey,
        x: left + (i % columns) * (w + 16),
        y: top + 96 + Math.floor(i / columns) * 210,
        w,
        h: 192,
      }));
    },
  };
  const modules = Object.entries(groups).filter(([moduleId]) => has(moduleId));
  return [
    ...modules.flatMap(([moduleId, build]) =>
      build().map((widget) => ({ moduleId, action: actionOf(moduleId), ...widget })),
    ),
    ...dock(page),
  ];
}

/** Entries to functions: bottom right, or in the middle of a portrait page; at the top when skills are below. */
function dock({ spec, chosen, actionOf }: MainPage): Draft[] {
  const { canvasWidth: W, canvasHeight: H, isPortrait } = spec;
  const { left, top, right, bottom } = marginsOf(spec);
  const entries = chosen.filter((id) => id.startsWith("btn-"));
  const [w, h, gap, most] = isPortrait ? [64, 72, 10, 5] : [72, 78, 12, 8];
  const perRow = Math.min(most, entries.length);
  const rowW = perRow * w + (perRow - 1) * gap;
  const startX = isPortrait ? round((W - rowW) / 2) : Math.max(left, W - right - rowW);
  const startY = chosen.includes("skill-bar") ? top + 88 : H - bottom - h - 4;
  return entries.flatMap((id, i): Draft[] => {
    const module = UI_WIDGET_MODULE_BY_ID.get(id);
    if (!module) return [];
    const label = module.name.replace(/入口$|\/.*/, "").trim();
    const action = actionOf(id);
    return [
      {
        id: `w_${id.replaceAll("-", "_")}`,
        moduleId: id,
        type: "icon-button",
        name: module.name,
        text: label,
        badge: id === "btn-quest" ? "!" : id === "btn-gacha" ? "UP" : "",
        iconKey: module.iconKey,
        iconPrompt: `${label}游戏功能图标，${module.desc}`,
        x: startX + (i % perRow) * (w + gap),
        y: startY - Math.floor(i / perRow) * (h + 10),
        w,
        h,
        anchor: "bottom-right",
        action,
        sounds: { hover, click: action.type === "none" ? jadeClick(0.72) : openSound(0.72) },
        effects: id === "btn-gacha" || id === "btn-shop" ? [builtinEffect("builtin-fx-aura", "#ffe599")] : [],
      },
    ];
  });
}
