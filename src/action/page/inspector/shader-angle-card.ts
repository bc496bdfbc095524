// From where a shader effect is seen. Every movement shows at once; one undo step stands for a whole drag or entry.
import { html, nothing, type TemplateResult } from "lit-html";
import { endEditing, fieldValue } from "../../../common/page/field-value.ts";
import type { EffectEvent, HitEvent, ShaderAngle } from "../../contract.ts";
import {
  clamp,
  defaultShaderAngle,
  normalizeShaderAngle,
  shaderViewPresets,
  thousandth,
} from "../../model/action-model.served.ts";
import { isShaderEffectAsset } from "../assets/asset-library.ts";
import { arrowOf, propCard, spinButtons } from "../fields.ts";
import type { Units } from "../units.ts";

const axes = [
  { id: "x", letter: "X", label: "俯仰", limit: 85 },
  { id: "y", letter: "Y", label: "偏航", limit: 180 },
  { id: "z", letter: "Z", label: "滚转", limit: 180 },
] as const;

const presets = [
  { id: "side", name: "侧视" },
  { id: "action", name: "斜视" },
  { id: "iso", name: "等距" },
  { id: "top", name: "顶视" },
] as const;

type Viewed = EffectEvent | HitEvent;

/** A number that is typed to its end. */
const typed = (text: string): number => (text === "" || text.endsWith(".") ? Number.NaN : Number(text));

/** Whether the drag or entry that goes on has its undo step. */
let recorded = false;

/** Nothing for effects that are not shaders. */
export function shaderAngleCard(units: Units, event: Viewed): unknown {
  const { editor, stage } = units;
  const isShaderEvent =
    isShaderEffectAsset(editor.assets.get(event.asset)) || stage.effects.get(event.asset)?.isShader;
  if (!event.asset || !isShaderEvent) return nothing;
  const rows = axes.map((axis) => axisView(units, event, axis));
  const reset = () => {
    if (event.shaderAngle) change(units, event, undefined, true);
  };
  return propCard(
    "3D 角度 (Shader)",
    { text: "XYZ", tone: "violet" },
    html`${rows}
      <div class="segmented wide">
        ${presets.map(
          ({ id, name }) =>
            html`<button @click=${() => change(units, event, shaderViewPresets[id], true)}>
              ${name}
            </button>`,
        )}
      </div>
      <button
        class="btn small quiet"
        title="恢复为该 Shader 特效的默认 3D 视角"
        ?disabled=${!event.shaderAngle}
        @click=${reset}
      >
        重置
      </button>`,
  );
}

function defaultAngleForEvent({ editor, stage }: Units, event: Viewed): ShaderAngle {
  const asset = editor.assets.get(event.asset);
  const preset = asset?.kind === "effect" ? asset.shaderDefaultView : undefined;
  return stage.effects.get(event.asset)?.shader?.defaultAngle ?? defaultShaderAngle(preset);
}

const shownAngle = (units: Units, event: Viewed): ShaderAngle =>
  normalizeShaderAngle(event.shaderAngle) ?? defaultAngleForEvent(units, event);

function change(
  { editor, transport }: Units,
  event: Viewed,
  angle: Readonly<ShaderAngle> | undefined,
  record: boolean,
): void {
  transport.pause();
  if (record) editor.recordHistory();
  const next = normalizeShaderAngle(angle);
  if (next) event.shaderAngle = next;
  else delete event.shaderAngle;
  editor.markDirty();
  transport.draw();
}

function axisView(
  units: Units,
  event: Viewed,
  { id, letter, label, limit }: (typeof axes)[number],
): TemplateResult {
  const value = shownAngle(units, event)[id];
  const shown = String(thousandth(value));
  const set = (wanted: number, record: boolean) =>
    change(
      units,
      event,
      { ...shownAngle(units, event), [id]: clamp(thousandth(wanted), -limit, limit) },
      record,
    );
  // A drag or an entry goes on until the box says that it has changed.
  const follow = (input: Event) => {
    const wanted = typed((input.currentTarget as HTMLInputElement).value);
    if (!Number.isFinite(wanted)) return;
    set(wanted, !recorded);
    recorded = true;
  };
  const finish = (changed: Event) => {
    const box = changed.currentTarget as HTMLInputElement;
    const wanted = typed(box.value);
    if (Number.isFinite(wanted)) set(wanted, !recorded);
    else box.value = String(thousandth(shownAngle(units, event)[id]));
    recorded = false;
  };
  const leave = () => {
    recorded = false;
  };
  const spin = (box: HTMLInputElement, direction: number) => {
    const at = document.activeElement === box ? typed(box.value) : Number.NaN;
    endEditing(box);
    set((Number.isFinite(at) ? at : shownAngle(units, event)[id]) + direction, true);
  };
  const arrow = (key: KeyboardEvent) => {
    const box = key.currentTarget as HTMLInputElement;
    if (key.key === "Enter") box.blur();
    if (arrowOf(key) === 0) return;
    key.preventDefault();
    spin(box, arrowOf(key));
  };
  return html`<div class="axis">
    <span class="note">${letter} ${label}</span>
    <input
      class="slider both"
      type="range"
      min=${-limit}
      max=${limit}
      step="0.1"
      aria-label=${`Shader ${letter} 轴${label}角度`}
      @input=${follow}
      @change=${finish}
      ${fieldValue(shown)}
    />
    <span class="unit">
      <input
        class="input"
        type="number"
        step="any"
        min=${-limit}
        max=${limit}
        aria-label=${`Shader ${letter} 轴${label}数值`}
        @input=${follow}
        @change=${finish}
        @blur=${leave}
        @keydown=${arrow}
        ${fieldValue(shown)}
      />
      ${spinButtons("1°", spin, `${letter} 轴`)}
    </span>
  </div>`;
}
