import type { UiEffectBinding } from "../contract.ts";

/** Built-in effects have the shape of the effects workshop's items, with which they share the picker. */
const effect = <const Id extends string>(
  id: Id,
  name: string,
  category: "ui-glow" | "ui-particle" | "ui-burst",
  trigger: UiEffectBinding["trigger"],
  duration: number,
  color: string,
  desc: string,
) =>
  ({ id, name, category, source: "内置 UI 特效", kind: "builtin", trigger, duration, color, desc }) as const;

export const BUILTIN_UI_EFFECTS = [
  effect(
    "builtin-fx-shimmer",
    "鎏金扫光流光",
    "ui-glow",
    "always",
    1.8,
    "#ffe599",
    "斜向高光扫过按钮或标题，适合充值/主按钮/稀有卡片",
  ),
  effect(
    "builtin-fx-sparkle",
    "星辉流萤粒子",
    "ui-particle",
    "always",
    2.2,
    "#8be9ff",
    "柔和闪烁星点环绕漂浮，适合头像框/徽标/稀缺道具",
  ),
  effect(
    "builtin-fx-aura",
    "能量呼吸光环",
    "ui-glow",
    "always",
    2.0,
    "#76c8e8",
    "外圈柔和呼吸脉冲光环，适合焦点按钮与激活技能槽",
  ),
  effect(
    "builtin-fx-click-burst",
    "点击灵光爆发",
    "ui-burst",
    "click",
    0.65,
    "#ffd166",
    "点击瞬间向外迸发星芒与扩散涟漪，增强按键反馈",
  ),
  effect(
    "builtin-fx-hover-ring",
    "悬停霓虹描边光",
    "ui-glow",
    "hover",
    1.4,
    "#c9eb86",
    "鼠标悬停时边缘流光巡游，提示当前可交互高亮",
  ),
  effect(
    "builtin-fx-levelup",
    "入场荣耀金芒",
    "ui-burst",
    "open",
    1.2,
    "#ffcf66",
    "打开子页面或结算弹窗时绽放射线与升腾金粉",
  ),
] as const;

type EffectId = (typeof BUILTIN_UI_EFFECTS)[number]["id"];

/** Binds a built-in effect as it comes, or in another colour. */
export function builtinEffect(effectId: EffectId, color?: string): Partial<UiEffectBinding> {
  const effect = BUILTIN_UI_EFFECTS.find(({ id }) => id === effectId);
  return {
    effectId,
    name: effect?.name ?? "",
    kind: "builtin",
    trigger: effect?.trigger ?? "always",
    color: color ?? effect?.color ?? "",
  };
}
