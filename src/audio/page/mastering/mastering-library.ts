/*
 * Fills the dialog that offers stored music and sounds for loading into the mastering desk. Both
 * lists go through the same row builder, which differs only in the type tag and the detail line,
 * and a click hands type and id to the mastering unit. Sounds marked as deleted are skipped.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { dialogView } from "../../../common/page/dialog-view.ts";
import { categoryName } from "../library/library-lists.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";
import { MST_LIBRARY } from "./mastering.ts";

/** Everything of the library that the console can load. */
export function masteringLibraryView(state: PageState, { mastering }: Units): TemplateResult {
  const { bgm, sounds } = state;
  // The type travels with the id so that loadFromLibrary is told which of the two lists the id
  // belongs to.
  const row = (
    type: "bgm" | "sound",
    id: string,
    name: string,
    line: string,
  ) => html`<div class="row pick-row">
    <div class="grow">
      <strong class="cut" title=${name}>${name}</strong>
      <span class="note cut">${line}</span>
    </div>
    <button class="btn small" @click=${() => mastering.loadFromLibrary(type, id)}>载入模板台</button>
  </div>`;
  // Rows are keyed by id, so a row's elements follow its item when the list changes; ids must be
  // unique within each list. An item without analysis shows a length of 0.
  return dialogView({
    id: MST_LIBRARY,
    title: "从作品库载入到模板精修台",
    body: html`
      <p class="note">选中的音乐或音效会进入模板处理链，进行均衡、压缩、立体声展宽与 A/B 对比，原作品保持不变。</p>
      <div id="mst-lib-list" class="list">
        ${repeat(
          bgm,
          ({ id }) => id,
          ({ id, name, bpm, key, analysis }) =>
            row("bgm", id, name, `BGM · ${bpm} BPM · ${key} · ${(analysis?.durationSec ?? 0).toFixed(1)}s`),
        )}
        ${repeat(
          sounds.filter(({ deleted }) => !deleted),
          ({ id }) => id,
          ({ id, name, category, analysis }) =>
            row(
              "sound",
              id,
              name,
              `音效 · ${categoryName(state, category)} · ${(analysis?.durationSec ?? 0).toFixed(2)}s`,
            ),
        )}
        ${bgm.length + sounds.length === 0 ? html`<p class="note">作品库还是空的。</p>` : nothing}
      </div>
    `,
  });
}
