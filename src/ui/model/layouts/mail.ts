import { button, card, close, iconButton, layoutsOf, primary, slotGrid, title } from "./definition.ts";

export const mailLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "mail" }, [
  {
    id: "layout-mail-portrait-letter-detail",
    name: "竖屏长信笺 + 附件格阅读页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏读信",
    aspectRatio: "9:16",
    description: "信纸占去大半屏，像真的展开一封信；附件排在信纸下方，读完顺手领取并翻到下一封。",
    buildWidgets: (W, H) => [
      iconButton("w_back", [24, 26, 54, 50], "左上返回按钮", "返回", "back"),
      title([92, 24, W - 180, 54], "顶部信件标题与寄信人", "掌门师姐的来信"),
      close([W - 74, 26, 50, 50]),
      card("w_letter_paper", [24, 96, W - 48, 648], "中央信纸正文", "山门大典之邀", "scroll", {
        subtitle:
          "师弟亲启：\n\n三日后山门大典，诸峰弟子齐聚试剑台。\n你远游在外，剑法想必又有精进，\n师父特意为你留了一席。\n\n随信附上盘缠与一柄旧剑，路上用得着。\n\n师姐 手书",
        badge: "3天",
      }),
      slotGrid("w_attach_grid", [24, 764, W - 48, 332], "信纸下方附件格", 4, 1, [
        "gem legendary ×300",
        "sword legendary ×1",
        "crown epic ×1",
        "coin common 5万",
      ]),
      button("w_del_mail", [24, H - 140, 236, 86], "左下删除信件按钮", "删除此信", "close"),
      primary("w_claim_this", [280, H - 140, W - 304, 86], "右下领取并读下一封", "领取并看下一封", "gem", {
        fontSize: 19,
      }),
    ],
  },
]);
