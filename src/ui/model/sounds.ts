/** Built-in sounds have the shape of the audio workshop's items, with which they share the picker. */
const sound = (id: string, name: string, duration: number, synth: string) =>
  ({ id, name, category: "ui", source: "内置 UI 音效", duration, kind: "builtin", synth }) as const;

export const BUILTIN_UI_SOUNDS = [
  sound("builtin-sfx-click-jade", "清脆玉磬点击", 0.22, "jade_click"),
  sound("builtin-sfx-hover-soft", "轻柔悬停微音", 0.12, "soft_hover"),
  sound("builtin-sfx-open-scroll", "卷轴/弹窗展开", 0.34, "modal_open"),
  sound("builtin-sfx-close-soft", "页面收起关闭", 0.24, "modal_close"),
  sound("builtin-sfx-tab-switch", "清脆页签切换", 0.16, "tab_tick"),
  sound("builtin-sfx-confirm-chime", "确认 / 领奖叮铃", 0.45, "reward_chime"),
  sound("builtin-sfx-cyber-beep", "科幻全息确认", 0.2, "cyber_beep"),
  sound("builtin-sfx-wood-tap", "温润木质轻敲", 0.18, "wood_tap"),
] as const;
