// What a right click offers on the timeline.
import type { Casting } from "../casting.ts";
import { refOfEvent, type Editor, type TrackRef } from "../editor.ts";
import type { GroupRow, ObjectRow, TimelineClip } from "./timeline-rows.ts";
import type { TrackCommands } from "./track-commands.ts";
import type { MenuEntry } from "./track-menu.ts";

interface MenuParts {
  readonly editor: Editor;
  readonly casting: Casting;
  readonly commands: TrackCommands;
}

type Entries = (MenuEntry | false)[];

const allLocked = (events: readonly { readonly locked?: boolean }[]) => events.every((event) => event.locked);
const allHidden = (events: readonly { readonly hidden?: boolean }[]) => events.every((event) => event.hidden);

const paste = ({ casting }: MenuParts): MenuEntry | false =>
  casting.hasClipboard && { label: "粘贴到当前帧 (Ctrl+V)", run: casting.pasteTimelineItem };

const lock = ({ editor, commands }: MenuParts, ref: TrackRef): MenuEntry => ({
  label: editor.trackObject(ref)?.locked ? "解锁轨道" : "锁定轨道",
  run: () => commands.toggleTrackLock(ref),
});

const remove = ({ editor, commands }: MenuParts, ref: TrackRef, label = "删除轨道"): MenuEntry => ({
  label,
  run: () => commands.deleteTrack(ref),
  disabled: Boolean(editor.trackObject(ref)?.locked),
});

export function groupMenu(parts: MenuParts, { type, label, events, expanded }: GroupRow): Entries {
  const { casting, commands } = parts;
  const toggle = {
    label: expanded ? "收起显示全部轨道" : `展开「${label}」轨道`,
    run: () => commands.toggleTrackGroup(type),
  };
  const [only] = events;
  if (!only) return [toggle, paste(parts)];
  if (events.length === 1) {
    const ref = refOfEvent(only);
    return [
      toggle,
      { label: only.hidden ? "显示轨道" : "隐藏轨道", run: () => commands.toggleTrackHidden(ref, label) },
      { label: "复制 (Ctrl+C)", run: () => casting.copyTimelineItem(ref) },
      paste(parts),
      lock(parts, ref),
      remove(parts, ref),
    ];
  }
  return [
    toggle,
    {
      label: `${allHidden(events) ? "显示全部" : "隐藏全部"}${label}`,
      run: () => commands.toggleTrackRowHidden(type, events, label),
    },
    paste(parts),
    {
      label: `${allLocked(events) ? "解锁全部" : "锁定全部"}${label}`,
      run: () => commands.toggleTrackRowLock(events),
    },
    {
      label: `删除全部${label} (${events.length} 个)`,
      run: () => commands.deleteTrackRow(events),
      disabled: allLocked(events),
    },
  ];
}

const removeRow = ({ commands }: MenuParts, { events }: ObjectRow): MenuEntry => ({
  label: `删除整行 (${events.length} 个)`,
  run: () => commands.deleteTrackRow(events),
  disabled: allLocked(events),
});

export function rowMenu(parts: MenuParts, row: ObjectRow): Entries {
  const { editor, casting, commands } = parts;
  const { ref, label, events } = row;
  const several = events.length > 1;
  const hidden = several ? allHidden(events) : editor.trackObject(ref)?.hidden;
  const [first] = events;
  return [
    several && first
      ? {
          label: hidden ? "显示整行" : "隐藏整行",
          run: () => commands.toggleTrackRowHidden(first.type, events, label),
        }
      : { label: hidden ? "显示轨道" : "隐藏轨道", run: () => commands.toggleTrackHidden(ref, label) },
    events.length > 0 && {
      label: several ? "复制当前片段 (Ctrl+C)" : "复制 (Ctrl+C)",
      run: () => casting.copyTimelineItem(ref),
    },
    events.length > 0 && paste(parts),
    several
      ? { label: allLocked(events) ? "解锁整行" : "锁定整行", run: () => commands.toggleTrackRowLock(events) }
      : lock(parts, ref),
    several ? removeRow(parts, row) : ref.type !== "dummy" && remove(parts, ref),
  ];
}

export function clipMenu(parts: MenuParts, row: ObjectRow | GroupRow, clip: TimelineClip): Entries {
  const { casting, commands } = parts;
  const { ref, item } = clip;
  const several = row.events.length > 1;
  return [
    {
      label: item.hidden ? "显示此片段" : "隐藏此片段",
      run: () => commands.toggleTrackHidden(ref, clip.title ?? clip.text),
    },
    { label: "复制 (Ctrl+C)", run: () => casting.copyTimelineItem(ref) },
    paste(parts),
    row.kind === "group" && {
      label: `展开「${row.label}」轨道`,
      run: () => commands.toggleTrackGroup(row.type),
    },
    lock(parts, ref),
    remove(parts, ref, several ? "删除此片段" : "删除轨道"),
    row.kind === "object" && several && removeRow(parts, row),
  ];
}
