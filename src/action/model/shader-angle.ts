import { entryOf } from "../../common/fields.ts";
import { clamp, thousandth } from "../../common/model/numbers.ts";
import type { ShaderAngle, ShaderView } from "../contract.ts";
import { wrapRotation } from "./numbers.ts";

export const shaderViewPresets: Readonly<Record<ShaderView, Readonly<ShaderAngle>>> = Object.freeze({
  side: { x: 3.5, y: 0, z: 0 },
  action: { x: 20, y: 34, z: 0 },
  iso: { x: 42, y: 45, z: 0 },
  top: { x: 88, y: 0, z: 0 },
});

/** Older effects name their view by its turn. */
const BY_TURN: Readonly<Record<string, ShaderView>> = {
  "0": "side",
  "30": "action",
  "45": "iso",
  "90": "top",
};

export function normalizeShaderAngle(value: unknown): ShaderAngle | null {
  if (typeof value !== "object" || value === null) return null;
  const { x, y, z } = value as Record<string, unknown>;
  return {
    x: Number.isFinite(x) ? clamp(thousandth(x as number), -85, 85) : shaderViewPresets.action.x,
    y: Number.isFinite(y) ? wrapRotation(y as number) : shaderViewPresets.action.y,
    z: Number.isFinite(z) ? wrapRotation(z as number) : shaderViewPresets.action.z,
  };
}

export function defaultShaderAngle(preset: unknown = "action"): ShaderAngle {
  const name = String(preset);
  return { ...(entryOf(shaderViewPresets, entryOf(BY_TURN, name) ?? name) ?? shaderViewPresets.action) };
}
