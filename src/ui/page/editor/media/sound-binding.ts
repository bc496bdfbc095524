import { reasonText } from "../../../../common/failure-text.ts";
import { background } from "../../../../common/background.ts";
import { fieldsOf } from "../../../../common/fields.ts";
import { cut } from "../../../../common/model/cut.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage, UiSoundBinding, UiWidget } from "../../../contract.ts";
import { normalizeSoundBinding } from "../../../model/ui-model.served.ts";
import type { SoundSource } from "../../answers.ts";
import type { Page } from "../../page.ts";
import { readFileAsDataUrl } from "../../read-file.ts";
import { importFile } from "./effect-binding.ts";
import type { MediaState, SoundSlot } from "./state.ts";

/** Each event with its name in full and in short. */
export const SLOTS: Readonly<Record<SoundSlot, readonly [full: string, short: string]>> = {
  "page-open": ["打开页面时", "打开页面"],
  "page-close": ["关闭页面时", "关闭页面"],
  "widget-click": ["点击部件时", "点击"],
  "widget-hover": ["鼠标悬停时", "悬停"],
};

export const WHOLE_PAGE = "__page__";
export const keyOf = ({ id }: UiWidget): string => `widget:${id}`;

/** What gets the next sound, and when it is heard. */
export interface AudioDialogTarget {
  readonly page: UiPage | undefined;
  readonly widget: UiWidget | undefined;
  readonly slot: SoundSlot;
  readonly targetLabel: string;
  readonly eventFull: string;
  readonly buttonLabel: string;
  readonly current: UiSoundBinding | undefined;
}

export const getAudioDialogTarget = ({ store, openDocument }: Page): AudioDialogTarget =>
  targetOn(openDocument.getActivePage(), store.state);

/** A layer that has gone leaves its page as the target. */
function targetOn(
  page: UiPage | undefined,
  { audioBindTarget, audioBindSlot }: Pick<MediaState, "audioBindTarget" | "audioBindSlot">,
): AudioDialogTarget {
  const widget = page?.widgets.find((one) => keyOf(one) === audioBindTarget);
  const label = (text: string) => cut(text.trim(), 14);
  if (widget) {
    const slot = audioBindSlot === "widget-hover" ? audioBindSlot : "widget-click";
    const [eventFull, eventShort] = SLOTS[slot];
    const name = label(widget.text || widget.name || "未命名部件");
    return {
      page,
      widget,
      slot,
      targetLabel: `部件「${name}」`,
      eventFull,
      buttonLabel: `＋ 设为「${name}·${eventShort}」`,
      current: widget.sounds[slot === "widget-hover" ? "hover" : "click"] ?? undefined,
    };
  }
  const slot = audioBindSlot === "page-close" ? audioBindSlot : "page-open";
  const [eventFull, eventShort] = SLOTS[slot];
  return {
    page,
    widget,
    slot,
    targetLabel: `页面「${label(page?.name || "当前页面")}」`,
    eventFull,
    buttonLabel: `＋ 设为「${eventShort}」音效`,
    current: page?.sounds[slot === "page-close" ? "close" : "open"] ?? undefined,
  };
}

function setSound({ page, widget, slot }: AudioDialogTarget, sound: UiSoundBinding | null): void {
  if (slot === "widget-click" && widget) widget.sounds.click = sound;
  if (slot === "widget-hover" && widget) widget.sounds.hover = sound;
  if (slot === "page-open" && page) page.sounds.open = sound;
  if (slot === "page-close" && page) page.sounds.close = sound;
}

/** For what the dialog shows as the target, or what it showed when an import began. */
export function bindSoundFromPicker(
  page: Page,
  sound: SoundSource,
  target = getAudioDialogTarget(page),
): void {
  const { store, openDocument, editor } = page;
  const { currentProject: project, selectedWidgetId } = store.state;
  const { id, name, url = "", source = "", category, duration, waveform = [] } = sound;
  const kind = sound.kind === "builtin" ? "builtin" : "file";
  const binding = normalizeSoundBinding({ soundId: id, name, url, kind, volume: 0.78, pitch: 1 });
  if (!project || !target.page || !binding) return;
  if (!project.importedSounds.some((known) => fieldsOf(known).id === id))
    project.importedSounds.push({
      id,
      name,
      url,
      kind: binding.kind,
      source,
      category: category || "ui",
      duration,
      waveform,
    });
  setSound(target, binding);
  const { widget } = getAudioDialogTarget(page);
  if (widget && widget === target.widget && widget.id !== selectedWidgetId) editor.selectWidget(widget.id);
  toast(`已设为 ${target.targetLabel}「${target.eventFull}」音效：${name}`, { tone: "good" });
  background("play a sound", editor.soundPlayer.playBinding(binding));
  openDocument.commitEdit();
}

export function clearCurrentAudioBinding(page: Page): void {
  const target = getAudioDialogTarget(page);
  if (!target.page) return;
  setSound(target, null);
  page.openDocument.commitEdit();
  toast(`已清除 ${target.targetLabel} · ${target.eventFull} 的音效`);
}

/** How long a sound plays. One that can't be played would be bound and stay silent. */
async function lengthOf(file: File): Promise<number> {
  const { duration } = await new OfflineAudioContext(1, 1, 44_100)
    .decodeAudioData(await file.arrayBuffer())
    .catch(() => {
      throw new Error("请提供有效的 WAV / OGG / MP3 / FLAC 音频文件");
    });
  return duration;
}

export async function importSound(page: Page, file: File | undefined): Promise<void> {
  const { store, openDocument } = page;
  const { state: chosen } = store;
  const projectId = chosen.currentProject?.id;
  const pageId = openDocument.getActivePage()?.id;
  if (!file || !projectId) return;
  try {
    const duration = await lengthOf(file);
    const { sound } = await importFile<{ sound: SoundSource }>(projectId, "audio", {
      name: file.name.replace(/\.[^.]*$/, ""),
      filename: file.name,
      dataUrl: await readFileAsDataUrl(file),
    });
    const { currentProject } = store.state;
    if (currentProject?.id !== projectId) return; // its file lies with the other project
    const shown = currentProject.pages.find(({ id }) => id === pageId);
    bindSoundFromPicker(page, { ...sound, duration }, targetOn(shown, chosen));
  } catch (error) {
    toast(`导入本地音效失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}
