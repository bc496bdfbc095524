import { fieldsOf, textOf } from "../../common/fields.ts";
import { clamp } from "../../common/model/numbers.ts";
import type { UiProject, UiSoundBinding } from "../contract.ts";
import { byId } from "./by-id.ts";
import { asText, finiteOr } from "./values.ts";

/** Built-in sounds have the shape of the audio workshop's items, with which they share the picker. */
const sound = <const Id extends string>(id: Id, name: string, duration: number, synth: string) =>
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

type BuiltinSoundId = (typeof BUILTIN_UI_SOUNDS)[number]["id"];

const BUILTIN_SOUND_BY_ID = byId(BUILTIN_UI_SOUNDS);

/** Binds a built-in sound, under its own name unless told otherwise. */
export const builtinSound = (
  soundId: BuiltinSoundId,
  volume: number,
  pitch = 1,
  name = "",
): UiSoundBinding => ({
  soundId,
  name: name || (BUILTIN_SOUND_BY_ID.get(soundId)?.name ?? ""),
  url: "",
  kind: "builtin",
  volume,
  pitch,
});

/** A slot's sound, or null for an empty slot. */
export function normalizeSoundBinding(value: unknown): UiSoundBinding | null {
  const { soundId, name, url, kind, volume, pitch } = fieldsOf(value);
  const id = asText(soundId).slice(0, 120);
  const address = textOf(url);
  if (id === "" && address === "") return null;
  return {
    soundId: id,
    name: asText(name).slice(0, 80),
    url: address,
    kind: kind === "file" || (kind !== "builtin" && address !== "") ? "file" : "builtin",
    volume: clamp(finiteOr(volume, 0.72), 0, 1),
    pitch: clamp(finiteOr(pitch, 1), 0.5, 2),
  };
}

/** The slots of a widget or page, each with its binding or null. */
export const normalizeSounds = <Slot extends string>(
  value: unknown,
  slots: readonly Slot[],
): Record<Slot, UiSoundBinding | null> => {
  const sounds = fieldsOf(value);
  return Object.fromEntries(slots.map((slot) => [slot, normalizeSoundBinding(sounds[slot])])) as Record<
    Slot,
    UiSoundBinding | null
  >;
};

type ProjectSlot = keyof UiProject["globalSounds"];

/** What a project plays where nothing else is bound. */
export const projectSounds = (): UiProject["globalSounds"] => ({
  hover: builtinSound("builtin-sfx-hover-soft", 0.45),
  click: builtinSound("builtin-sfx-click-jade", 0.72),
  open: builtinSound("builtin-sfx-open-scroll", 0.65),
  close: builtinSound("builtin-sfx-close-soft", 0.6),
});

/** Four slots with nothing but a click. */
export const createDefaultSoundBindings = (): Record<ProjectSlot, UiSoundBinding | null> => ({
  hover: null,
  click: builtinSound("builtin-sfx-click-jade", 0.72),
  open: null,
  close: null,
});
