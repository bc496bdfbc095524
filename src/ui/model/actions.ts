import type { UiWidgetAction } from "../contract.ts";

export const TRANSITION_TYPES = [
  { id: "scale-fade", name: "弹润缩放淡入" },
  { id: "slide-right", name: "右侧滑入" },
  { id: "slide-up", name: "底部上浮" },
  { id: "fade", name: "柔和淡入淡出" },
  { id: "none", name: "无动画瞬切" },
] as const;

export const CASCADE_ACTION_TYPES = [
  { id: "none", name: "无跳转动作" },
  { id: "open_page", name: "打开子页面（弹窗/级联）" },
  { id: "replace_page", name: "切换至目标页面" },
  { id: "close_page", name: "关闭当前弹窗 / 返回父页" },
  { id: "back", name: "返回上一页" },
] as const satisfies readonly { id: UiWidgetAction["type"]; name: string }[];
