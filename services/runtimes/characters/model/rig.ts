/** A turning point of the body, placed in its parent's space: units, y up, angles in degrees against the clock. */
export interface Bone {
  readonly name: string;
  readonly parent?: string;
  readonly x: number;
  readonly y: number;
  /** While no action says otherwise. */
  readonly scale?: number;
}

/** A picture that moves with a bone. Slots are drawn in their order. */
export interface Slot {
  readonly bone: string;
  readonly image: string;
  /** The picture's middle, from the bone. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly angle?: number;
}

export type Channel = "angle" | "x" | "y" | "scale";

export interface Animation {
  readonly duration: number;
  readonly label: string;
  readonly loop: boolean;
  /** Keys of [seconds, value] by bone and channel. */
  readonly bones: Readonly<Record<string, Readonly<Partial<Record<Channel, Keys>>>>>;
}

export type Keys = readonly (readonly [seconds: number, value: number])[];

/** The document `character.json`. */
export interface Rig {
  readonly version: 1;
  readonly bones: readonly Bone[];
  readonly slots: readonly Slot[];
  readonly animations: Readonly<Record<string, Animation>>;
}

/** A plane's turn, stretch and shift: (x, y) goes to (a·x + c·y + e, b·x + d·y + f). */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const multiply = (m: Matrix, n: Matrix): Matrix => [
  m[0] * n[0] + m[2] * n[1],
  m[1] * n[0] + m[3] * n[1],
  m[0] * n[2] + m[2] * n[3],
  m[1] * n[2] + m[3] * n[3],
  m[0] * n[4] + m[2] * n[5] + m[4],
  m[1] * n[4] + m[3] * n[5] + m[5],
];

export function placed(x: number, y: number, degrees: number, scale = 1): Matrix {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle) * scale, Math.sin(angle) * scale];
  return [cos, sin, -sin, cos, x, y];
}

/** A channel's value between its keys, soft at each of them. */
export function valueAt(keys: Keys | undefined, seconds: number, otherwise: number): number {
  if (!keys || keys.length === 0) return otherwise;
  const next = keys.findIndex(([at]) => at > seconds);
  if (next === 0) return keys[0]![1];
  if (next < 0) return keys[keys.length - 1]![1];
  const [from, first] = keys[next - 1]!;
  const [to, second] = keys[next]!;
  const share = (seconds - from) / (to - from);
  return first + (second - first) * share * share * (3 - 2 * share);
}

/** Where each bone stands at a moment of an action. */
function boneMatrices(rig: Rig, action: string, seconds: number): Map<string, Matrix> {
  const animation = Object.hasOwn(rig.animations, action) ? rig.animations[action] : undefined;
  const matrices = new Map<string, Matrix>();
  for (const bone of rig.bones) {
    const keys = animation?.bones[bone.name];
    const own = placed(
      bone.x + valueAt(keys?.x, seconds, 0),
      bone.y + valueAt(keys?.y, seconds, 0),
      valueAt(keys?.angle, seconds, 0),
      valueAt(keys?.scale, seconds, bone.scale ?? 1),
    );
    const parent = bone.parent === undefined ? undefined : matrices.get(bone.parent);
    matrices.set(bone.name, parent ? multiply(parent, own) : own);
  }
  return matrices;
}

export interface PosedSlot {
  readonly slot: Slot;
  /** Takes the picture's own square, from -1 to 1, to the character's space. */
  readonly matrix: Matrix;
}

/** Every picture of a pose, from back to front. */
export function poseAt(rig: Rig, action: string, seconds: number): PosedSlot[] {
  const bones = boneMatrices(rig, action, seconds);
  return rig.slots.flatMap((slot) => {
    const bone = bones.get(slot.bone);
    if (!bone) return [];
    const own = multiply(bone, placed(slot.x, slot.y, slot.angle ?? 0));
    const [w, h] = [slot.width / 2, slot.height / 2];
    return [{ slot, matrix: [own[0] * w, own[1] * w, own[2] * h, own[3] * h, own[4], own[5]] as const }];
  });
}

/** [left, bottom, right, top] of a pose. */
export function boundsOf(pose: readonly PosedSlot[]): [number, number, number, number] {
  const bounds: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { matrix } of pose) {
    const across = Math.abs(matrix[0]) + Math.abs(matrix[2]);
    const up = Math.abs(matrix[1]) + Math.abs(matrix[3]);
    bounds[0] = Math.min(bounds[0], matrix[4] - across);
    bounds[1] = Math.min(bounds[1], matrix[5] - up);
    bounds[2] = Math.max(bounds[2], matrix[4] + across);
    bounds[3] = Math.max(bounds[3], matrix[5] + up);
  }
  return bounds;
}
