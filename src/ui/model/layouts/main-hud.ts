import {
  _iconDockRow,
  avatar,
  chatBox,
  iconButton,
  layoutsOf,
  minimap,
  progressBar,
  questTracker,
  resourceBar,
} from "./definition.ts";

export const mainHudLayouts = layoutsOf({ screenType: "main-hud" }, [
  {
    id: "layout-builtin-guofeng-hud",
    name: "四角环绕 MMORPG 端游主城",
    controlMode: "kb-mouse",
    genreTag: "端游MMO主城",
    aspectRatio: "16:9",
    description:
      "身份与状态在左上，资源与小地图在右上，任务和聊天沿左侧排开，六个功能入口收在右下角，中央整片留给场景。",
    buildWidgets: (W, H) => [
      avatar("w_avatar", [24, 20, 264, 74], "左上玩家头像与战力", "青衫剑客", {
        moduleId: "player-avatar",
        subtitle: "Lv.60 · 战力 18.6万",
      }),
      progressBar("w_hpmp", [24, 102, 264, 52], "左上生命与灵力条", "生命 8420 / 10000", {
        moduleId: "hp-mp-bar",
        subtitle: "灵力 3600 / 4200",
      }),
      resourceBar("w_res", [Math.round(W * 0.42), 20, 360, 44], "顶部三种货币栏", "128,400|6,850|120/160", {
        moduleId: "currency-bar",
      }),
      iconButton("w_mail", [W - 270, 20, 62, 70], "右上邮件入口", "邮件", "mail", {
        moduleId: "mail-notice",
      }),
      iconButton("w_set", [W - 200, 20, 62, 70], "右上系统设置入口", "设置", "gear", {
        moduleId: "btn-settings",
      }),
      minimap("w_mini", [W - 130, 20, 108, 118], "右上小地图", "青石镇 128,64", {
        moduleId: "minimap-widget",
      }),
      questTracker("w_quest", [24, 184, 256, 118], "左侧任务追踪", "主线 · 竹林寻隐", "scroll", {
        moduleId: "quest-tracker",
        subtitle: "拜访青石桥东的长老 0/1",
      }),
      chatBox(
        "w_chat",
        [24, H - 154, 332, 130],
        "左下聊天频道",
        "[世界] 秘境三缺一，来位医师\n[宗门] 今晚八点山门集合",
        { moduleId: "chat-box" },
      ),
      ..._iconDockRow(
        [
          ["btn-character", "角色", "hero"],
          ["btn-inventory", "背包", "bag"],
          ["btn-skills", "功法", "bolt"],
          ["btn-quest", "任务", "scroll"],
          ["btn-dungeon", "秘境", "compass"],
          ["btn-shop", "商城", "gem"],
        ],
        W - 510,
        H - 102,
        74,
        80,
        10,
      ),
    ],
  },
]);
