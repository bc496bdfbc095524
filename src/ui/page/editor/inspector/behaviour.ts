/*
 * Draws the inspector groups for what a widget does when it is pointed at or clicked: the page it
 * leads to, its effects and its sounds. Changes to the action and the removal of an effect go
 * through mutateSel to the selected widget, while adding effects and choosing sounds is left to
 * the media dialogs. soundRow serves widgets and pages alike and tells them apart by the slot.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { background } from "../../../../common/background.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiProject, UiSoundBinding, UiWidget } from "../../../contract.ts";
import { EFFECT_TRIGGERS, nameNow } from "../media/effect-binding.ts";
import type { SoundSlot } from "../media/state.ts";
import type { Page } from "../../page.ts";
import { unseenSign } from "../../signs.ts";
import { choices, selectField, type Choice } from "./fields.ts";
import { mutateSel } from "./selected.ts";

// What happens when a player points at the layer or presses it.

const ACTIONS: readonly Choice[] = [
  { id: "none", name: "无跳转动作" },
  { id: "open_page", name: "打开子页面（弹窗叠加）" },
  { id: "replace_page", name: "切换至目标页面" },
  { id: "close_page", name: "关闭当前弹窗 / 返回父页" },
  { id: "back", name: "返回上一页" },
];
/**
 * The ids are what action.transition holds. The first one is also what actionGroup shows for an
 * action without a transition.
 */
export const TRANSITIONS: readonly Choice[] = [
  { id: "scale-fade", name: "弹润缩放淡入" },
  { id: "slide-right", name: "右侧滑入" },
  { id: "slide-up", name: "底部上浮" },
  { id: "fade", name: "柔和淡入" },
  { id: "none", name: "无动画" },
];

/**
 * Decides both whether the target fields are drawn and whether a target page is kept when the type
 * changes.
 */
const opensPage = (type: string) => type === "open_page" || type === "replace_page";

export function actionGroup(page: Page, { pages }: UiProject, { action }: UiWidget): TemplateResult {
  // Merges the change into a new action object, so the fields not named stay: a new transition
  // leaves the target page alone.
  const change = (changed: Partial<UiWidget["action"]>) =>
    mutateSel(page, (widget) => (widget.action = { ...widget.action, ...changed }));
  // The empty id stands for no target chosen and matches the "" that a change of type can write.
  const targets = [
    { id: "", name: "— 选择目标页面 —" },
    ...pages.map(({ id, name, role }) => ({
      id,
      name: `${name}${role === "subpage" ? "（子页）" : "（主界面）"}`,
    })),
  ];
  // Going from open_page to replace_page keeps the target. Going to "back" clears it, so that no
  // hidden reference to a page stays behind; when the type does open a page, the spread of false
  // adds nothing.
  return html`<details class="group" open>
    <summary>级联跳转动作</summary>
    ${selectField("insp-action-type", "点击触发动作", choices(ACTIONS, action.type), (type) =>
      change({ type: type as UiWidget["action"]["type"], ...(!opensPage(type) && { targetPageId: "" }) }),
    )}
    ${
      opensPage(action.type)
        ? html`${selectField(
            "insp-action-target",
            "目标子页面",
            choices(targets, action.targetPageId),
            (targetPageId) => change({ targetPageId }),
          )}
          ${selectField(
            "insp-action-transition",
            "过场动画",
            choices(TRANSITIONS, action.transition || "scale-fade"),
            (transition) => change({ transition }),
          )}`
        : nothing
    }
    <button id="insp-quick-subpage-btn" class="btn small" @click=${() => page.tools.openCreateSubpageDialog()}>
      ${glyph("＋", "plus")} 新建并级联子页
    </button>
  </details>`;
}

export function effectsGroup(page: Page, widget: UiWidget): TemplateResult {
  const { openDocument, editor, media, store } = page;
  // The row order must stay that of widget.effects, because play and remove find their effect by
  // the row's index. The name is looked up through nameNow, with the name kept in the binding
  // handed along.
  const effects = widget.effects.map(({ effectId, name, trigger }) => ({
    name: nameNow(store.state, effectId, name),
    trigger,
  }));
  // The selection is read at the click, not at the draw. With no stage nothing is played.
  const play = (index: number) => {
    const selected = openDocument.getSelectedWidget();
    editor.stage?.triggerPreviewEffect(selected, selected?.effects[index]);
  };
  // Gives the widget a new array without the one entry: removing index 1 from three effects leaves
  // the first and the third.
  const remove = (index: number) => mutateSel(page, (one) => (one.effects = one.effects.toSpliced(index, 1)));
  return html`<details class="group" open>
    <summary>
      挂载特效
      <button
        id="insp-add-effect-btn"
        class="btn small push"
        @click=${(event: Event) => {
          event.preventDefault(); // the group stays open
          media.openEffectsDialog();
        }}
      >
        ${glyph("✨", "spark")} 添加特效
      </button>
    </summary>
    <div id="insp-effects-list" class="stack">
      ${effects.map(
        ({ name, trigger }, index): TemplateResult =>
          html`<div class="row fx">
            ${glyph("✨ ", "spark")}<span class="cut grow" title=${name}>${name}</span
            ><span class="note">(${EFFECT_TRIGGERS[trigger]})</span>
            <button class="icon-btn small" title="预览特效" aria-label="预览特效" @click=${() => play(index)}>
              ${glyph("▶", "play")}
            </button>
            <button class="icon-btn small" title="移除特效" aria-label="移除特效" @click=${() => remove(index)}>
              ${glyph("✕", "close")}
            </button>
          </div>`,
      )}
      ${
        effects.length === 0
          ? html`<p class="note">暂未挂载特效，点「${unseenSign("✨")}添加特效」可导入特效工坊或内置 UI 特效。</p>`
          : nothing
      }
    </div>
  </details>`;
}

/**
 * What one row needs to show a sound, play it and have it replaced.
 */
export interface SoundRow {
  readonly label: string;
  /**
   * Has the form owner-event. soundRow splits it for the button ids and passes it whole to the
   * audio dialog.
   */
  readonly slot: SoundSlot;
  /**
   * Null when the owner has no sound of its own; the row then says that it follows the global
   * default.
   */
  readonly bound: UiSoundBinding | null;
  /** What is heard without a sound of its own. */
  readonly otherwise: UiSoundBinding;
}

/** A sound that belongs to a layer or a page. */
export function soundRow(
  { editor, media, store }: Page,
  { label, slot, bound, otherwise }: SoundRow,
): TemplateResult {
  // "widget-hover" gives owner "widget" and event "hover", and so ids such as
  // "insp-play-hover-sfx". With owner "page" they begin with "page" instead, so rows for both can
  // stand in one document without clashing.
  const [owner, event] = slot.split("-");
  const id = (verb: string) => `${owner === "page" ? "page" : "insp"}-${verb}-${event}-sfx`;
  // The button plays what would really be heard, so without a bound sound it plays the fallback.
  const listen = () => background("play a sound", editor.soundPlayer.playBinding(bound ?? otherwise));
  // Stays null without a binding, which leaves the tooltip empty and brings up the default text.
  const name = bound && nameNow(store.state, bound.soundId, bound.name);
  return html`<div class="row fx">
    <span class="note">${label}</span
    ><span class="cut grow" title=${name ?? ""}>${name ?? "跟随全局默认"}</span>
    <button
      id=${id("play")}
      class="icon-btn small"
      title=${`试听${label}音效`}
      aria-label=${`试听${label}音效`}
      @click=${listen}
    >
      ${glyph("▶", "play")}
    </button>
    <button id=${id("set")} class="btn small quiet" @click=${() => media.openAudioDialog(slot)}>更换</button>
  </div>`;
}

/**
 * Both rows fall back to the project's global sound for the same event. The button below them
 * opens the dialog for the click sound, the same slot as in the second row.
 */
export function soundsGroup(page: Page, { globalSounds }: UiProject, { sounds }: UiWidget): TemplateResult {
  return html`<details class="group">
    <summary>互动音效</summary>
    ${soundRow(page, {
      label: "悬停",
      slot: "widget-hover",
      bound: sounds.hover,
      otherwise: globalSounds.hover,
    })}
    ${soundRow(page, {
      label: "点击",
      slot: "widget-click",
      bound: sounds.click,
      otherwise: globalSounds.click,
    })}
    <button id="insp-pick-sound-btn" class="btn small" @click=${() => page.media.openAudioDialog("widget-click")}>
      ${glyph("🔊", "volume")} 选择音效
    </button>
  </details>`;
}
