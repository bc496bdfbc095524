import { _iconDockCol, button, iconButton, layoutsOf, primary, title } from "./definition.ts";

export const loginLayouts = layoutsOf({ screenType: "title-screen" }, [
  {
    id: "layout-title-mobile-server-login",
    name: "手游选服条 + 右侧工具列一键登录页",
    controlMode: "touch-landscape",
    genreTag: "手游选服登录",
    aspectRatio: "19.5:9",
    description:
      "标题居中压在主视觉上方，选服条和进入按钮叠在底部中央，账号、公告与设置收进右侧工具列，左上角放适龄提示。",
    buildWidgets: (W, H) => [
      iconButton("w_age", [48, 24, 68, 74], "左上适龄提示", "16+", "shield"),
      title([Math.round(W / 2 - 250), 48, 500, 86], "顶部游戏标题", "云海问剑录", {
        subtitle: "一剑一人一江湖",
      }),
      ..._iconDockCol(
        [
          ["player-avatar", "账号", "avatar"],
          ["mail-notice", "公告", "mail"],
          ["btn-settings", "设置", "gear"],
        ],
        W - 118,
        86,
        66,
        74,
        14,
      ),
      button(
        "w_server",
        [Math.round(W / 2 - 210), H - 178, 420, 50],
        "底部选服条",
        "推荐 · 青云一区（点此换区）",
        "compass",
        { moduleId: "btn-worldmap" },
      ),
      primary(
        "w_enter",
        [Math.round(W / 2 - 170), H - 112, 340, 66],
        "底部进入游戏按钮",
        "进入游戏",
        "spark",
      ),
    ],
  },
]);
