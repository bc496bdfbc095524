import {
  button,
  close,
  column,
  layoutsOf,
  primary,
  primaryIf,
  progressBar,
  title,
  toggleRow,
} from "./definition.ts";

export const settingsLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "settings" }, [
  {
    id: "layout-settings-sidebar-list",
    name: "左侧分类栏 + 右侧选项列表设置页",
    controlMode: "kb-mouse",
    genreTag: "端游设置",
    aspectRatio: "16:9",
    description:
      "左栏五个大类常驻，右栏一行一个选项，音量用长条直接拖动；恢复、换号和保存沿底边排开，保存在最右。",
    buildWidgets: (W, H) => [
      title([36, 20, 260, 54], "左上设置标题", "系统设置"),
      close([W - 84, 22, 50, 50]),
      ...column(
        96,
        78,
        [
          ["画面显示", "spark"],
          ["声音音量", "heart"],
          ["操作按键", "gear"],
          ["消息推送", "mail"],
          ["账号安全", "avatar"],
        ],
        ([category, icon], y, i) =>
          button(
            `w_scat_${i + 1}`,
            [36, y, 236, 64],
            `左栏分类 ${category}`,
            category,
            icon,
            primaryIf(i === 0),
          ),
      ),
      toggleRow("w_opt_1", [300, 96, W - 336, 86], "右栏画质预设", "画质预设", {
        subtitle: "当前：高画质，适合大多数电脑",
        badge: "高",
      }),
      progressBar("w_opt_2", [300, 196, W - 336, 82], "右栏音乐音量滑条", "音乐音量 70%", {
        subtitle: "拖动调节，松手生效",
      }),
      progressBar("w_opt_3", [300, 292, W - 336, 82], "右栏音效音量滑条", "音效音量 85%", {
        subtitle: "包含技能与界面音效",
      }),
      toggleRow("w_opt_4", [300, 388, W - 336, 86], "右栏高帧率开关", "高帧率模式", {
        subtitle: "最高 120 帧，耗电会增加",
        badge: "开启",
      }),
      toggleRow("w_opt_5", [300, 488, W - 336, 86], "右栏震屏与伤害数字开关", "震屏与伤害数字", {
        subtitle: "关掉后画面更安静",
        badge: "开启",
      }),
      button("w_reset", [300, H - 96, 220, 60], "底部恢复默认按钮", "恢复默认", "gear"),
      button("w_logout", [540, H - 96, 236, 60], "底部切换账号按钮", "切换账号", "avatar"),
      primary("w_save", [W - 296, H - 96, 260, 60], "右下保存按钮", "应用并保存", "spark"),
    ],
  },
]);
