// The bar below the timeline: how fast a clip plays, how much of it is kept, how fast the character's keyframes run.
import { html, nothing, type TemplateResult } from "lit-html";
import {
  clamp,
  clipRange,
  maxTimelineFrames,
  speedRange,
  trimClip,
} from "../../model/action-model.served.ts";
import { isEvent, type Editor } from "../editor.ts";
import { numberField } from "../fields.ts";
import { mostFrames } from "../inspector/inspector.ts";
import type { Units } from "../units.ts";

export function clipBarView({ editor }: Units): TemplateResult {
  const parts = [clipPart(editor), transformPart(editor)].filter((part) => part !== undefined);
  return html`<div class="clip-settings" id="timeline-clip-settings" ?hidden=${parts.length === 0}>${parts}</div>`;
}

function clipPart(editor: Editor): unknown {
  const { character, clipSelection, project } = editor;
  const object = editor.trackObject(clipSelection);
  const item =
    object && (isEvent(object) || object === character)
      ? (object as NonNullable<typeof character>)
      : undefined;
  if (!item || item.locked) return undefined;
  const event = object && isEvent(object) ? object : undefined;
  const duration = editor.durationFor(event ?? item);
  if (duration <= 0) return undefined;
  const { fps } = project;
  const isHit = event?.type === "hit";
  const start = event ? event.frame : item.start;
  const name =
    (event ? event.name : item.name) || editor.actionDisplayName(character?.action ?? "") || "特效";
  const range = clipRange(item, duration, fps);
  const most = mostFrames(range, start);

  const setSpeed = (speed: number) => {
    const offset = editor.frame - start;
    editor.update(() => {
      const former = item.speed || 1;
      item.speed = speed;
      if (!event) return;
      // The same moment of the source stays under the playhead.
      const last = clipRange(item, duration, fps).length - 1;
      editor.frame = start + clamp(Math.round((offset * former) / speed), 0, last);
    });
    editor.notice(`${name} · ${speed}×`);
  };
  const setLength = (length: number) => {
    const end = start + length;
    const { trimOut } = trimClip(item, start, duration, fps, maxTimelineFrames, "end", end);
    editor.update(() => (item.trimOut = trimOut));
    editor.notice(`${name} · 范围第 ${start}–${end - 1} 帧（共 ${length} 帧）`);
  };
  return html`<strong class="cut" title=${name}>${name}</strong>
    ${numberField({
      label: isHit ? "受击特效速度" : "片段速度",
      value: item.speed ?? 1,
      ...speedRange,
      step: 0.1,
      unit: "×",
      commit: setSpeed,
    })}
    ${
      isHit
        ? nothing
        : numberField({
            label: "截取长度",
            value: Math.min(range.length, most),
            min: 1,
            max: most,
            unit: "帧",
            commit: setLength,
          })
    }`;
}

function transformPart(editor: Editor): unknown {
  const { character, project } = editor;
  const selected = editor.keySelection ?? editor.selection;
  if (!character || character.locked || selected?.type !== "character" || project.keyframes.length === 0)
    return undefined;
  return numberField({
    label: "变换速度",
    value: project.keyframeSpeed,
    ...speedRange,
    step: 0.1,
    unit: "×",
    commit: (speed) => editor.update(() => (project.keyframeSpeed = speed)),
  });
}
