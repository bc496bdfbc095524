import {
  button,
  card,
  column,
  layoutsOf,
  primary,
  resourceBar,
  tabBar,
  title,
  toggleRow,
} from "./definition.ts";

export const socialLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "social" }, [
  {
    id: "layout-social-guild-hall",
    name: "宗门大殿：左宗门名帖 + 右成员名册",
    controlMode: "kb-mouse",
    genreTag: "公会管理",
    aspectRatio: "16:9",
    description: "左边一张宗门名帖讲清是谁家，右边名册管人，四项宗门事务沿底边排成一行，领地战压在最右。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上宗门标题", "青云宗 · 议事大殿"),
      resourceBar("w_res", [W - 460, 22, 428, 44], "右上贡献与资金栏", "贡献 4,280|资金 92万|成员 86", {
        moduleId: "currency-bar",
      }),
      card("w_guild_info", [32, 92, 384, H - 212], "左栏宗门名帖", "宗门 Lv.9 · 全服第 6", "shield", {
        iconScale: 1.35,
        subtitle: "今晚八点领地战，各峰准时集合。\n新弟子可到藏书阁领取入门功法。",
        badge: "招新",
      }),
      tabBar("w_tabs", [444, 92, W - 476, 44], "右栏名册页签", "成员 在线 32|入宗申请|宗门日志|外交"),
      ...column(
        152,
        86,
        [
          ["凌霄 · 在线", "传音 · 赠礼 · 邀请组队", "掌门"],
          ["墨白 · 在线", "传音 · 赠礼 · 邀请组队", "长老"],
          ["青衫 · 秘境中", "传音 · 观战", "精英"],
          ["小满 · 2 小时前", "传音 · 赠礼", "弟子"],
        ],
        ([member, actions, role], y, i) =>
          toggleRow(`w_mem_${i + 1}`, [444, y, W - 476, 74], `右栏成员 ${i + 1}`, member, {
            subtitle: actions,
            badge: role,
          }),
      ),
      button("w_act_1", [32, H - 98, 260, 64], "底部每日祈福按钮", "每日祈福", "heart", {
        moduleId: "mail-notice",
      }),
      button("w_act_2", [312, H - 98, 260, 64], "底部藏书阁按钮", "藏书阁", "scroll", {
        moduleId: "btn-skills",
      }),
      button("w_act_3", [592, H - 98, 260, 64], "底部贡献商店按钮", "贡献商店", "gem", {
        moduleId: "btn-shop",
      }),
      primary("w_act_4", [872, H - 98, W - 904, 64], "右下领地战按钮", "宗门领地战", "sword", {
        moduleId: "btn-dungeon",
      }),
    ],
  },
]);
