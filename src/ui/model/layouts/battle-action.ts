import { _iconDockCol, bossBar, iconButton, joystick, layoutsOf, lifeBar } from "./definition.ts";

export const battleActionLayouts = layoutsOf({ screenType: "battle-hud", subpageKind: "battle-action" }, [
  {
    id: "layout-battle-portrait-arpg-boss",
    name: "竖屏单手首领战 + 左侧三人换位列",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏动作首领",
    aspectRatio: "9:19.5",
    description:
      "首领血条与破防槽横贯顶部，三名队员沿左侧排成换位列，拇指区里摇杆居中，闪避和必杀分列两旁，中段整片留给招式。",
    buildWidgets: (W, H) => [
      bossBar("w_boss", [24, 46, W - 104, 62], "顶部首领血条", "九尾玄狐 ×12", "破防 68%"),
      iconButton("w_pause", [W - 70, 48, 48, 56], "右上暂停按钮", "暂停", "gear", {
        moduleId: "btn-settings",
      }),
      ..._iconDockCol(
        [
          ["btn-character", "剑仙", "hero"],
          ["btn-skills", "雷法", "bolt"],
          ["btn-inventory", "灵医", "heart"],
        ],
        20,
        132,
        68,
        76,
        12,
      ),
      lifeBar([64, H - 356, W - 128, 52], "下方生命与觉醒条", "生命 24,800 / 28,500", "觉醒 85%"),
      iconButton("w_dodge", [36, H - 256, 108, 112], "左下闪避键", "闪避", "compass"),
      joystick([Math.round(W / 2 - 92), H - 276, 184, 184], "底部中央移动摇杆"),
      iconButton("w_ult", [W - 144, H - 256, 108, 112], "右下必杀键", "必杀", "crown", {
        variant: "primary",
        iconScale: 1.25,
      }),
    ],
  },
]);
