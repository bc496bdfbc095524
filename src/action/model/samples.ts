import type { HitImpact } from "../../common/model/skill-hit.ts";
import type {
  ActionEvent,
  ActionPose,
  ActionProject,
  AudioEvent,
  EffectEvent,
  HitEvent,
  SceneId,
} from "../contract.ts";
import { starterAssets } from "./catalog.ts";
import { newHitImpact } from "./hits.ts";
import { newProject } from "./normalize.ts";
import { defaultShadow, elementPose } from "./pose.ts";

interface Sample {
  readonly id: string;
  readonly name: string;
  readonly category: string;
  readonly tags: readonly string[];
  readonly scene: SceneId;
  readonly frames: number;
  readonly dummy: { readonly x: number; readonly hp: number };
  readonly role: { readonly id: string; readonly action: string; readonly start: number; readonly x: number };
  /** The key that plays the role's action. */
  readonly key: string;
  readonly events: readonly ActionEvent[];
}

const slash = (
  id: string,
  actor: string,
  frame: number,
  x: number,
  y: number,
  pose: Partial<ActionPose> = {},
) =>
  ({
    id,
    type: "effect",
    asset: "demo-slash",
    name: "琥珀剑光",
    frame,
    ...elementPose(x, y),
    ...pose,
    anchor: "actor",
    actor,
  }) satisfies EffectEvent;

const spark = (
  id: string,
  frame: number,
  x: number,
  y: number,
  damage: number,
  impact: Partial<HitImpact> = {},
  pose: Partial<ActionPose> = {},
) =>
  ({
    id,
    type: "hit",
    asset: "demo-spark",
    name: "碎光迸发",
    frame,
    ...elementPose(x, y),
    ...pose,
    damage,
    impact: { ...newHitImpact, ...impact },
  }) satisfies HitEvent;

function sound(id: string, asset: string, frame: number, volume: number, pan: number): AudioEvent {
  const found = starterAssets.find((one) => one.kind === "audio" && one.id === asset);
  if (found?.kind !== "audio") throw new Error(`No sample sound ${asset}`);
  return {
    id,
    type: "audio",
    asset,
    name: found.name,
    frame,
    volume,
    pan,
    muted: false,
    sourceDuration: found.duration,
  };
}

const buildSample = ({ dummy, role, key, events, tags, ...head }: Sample): ActionProject => ({
  ...newProject(head.name),
  ...head,
  tags: [...tags],
  dummy: { ...elementPose(dummy.x, 424), hp: dummy.hp },
  characters: [
    {
      ...elementPose(role.x, 424),
      id: role.id,
      asset: "demo-fighter",
      name: "示例剑客",
      action: role.action,
      start: role.start,
      shadow: defaultShadow(true),
    },
  ],
  characterLibrary: ["demo-fighter"],
  effectLibrary: ["demo-slash", "demo-spark"],
  audioLibrary: events.filter((event) => event.type === "audio").map((event) => event.asset),
  bindings: [{ asset: "demo-fighter", key, action: role.action }],
  events: [...events],
});

export const demoProject = (): ActionProject =>
  buildSample({
    id: "sample",
    name: "木桩连击示例",
    category: "连招",
    tags: ["基础示例"],
    scene: "bamboo",
    frames: 72,
    dummy: { x: 710, hp: 500 },
    role: { id: "example-role", action: "横斩", start: 0, x: 296 },
    key: "A",
    events: [slash("example-slash", "example-role", 9, 110, -84), spark("example-hit", 14, 0, -86, 120)],
  });

const demoBladeDubbedProject = (): ActionProject =>
  buildSample({
    id: "sample-blade",
    name: "琥珀横斩 · 完整配音示例",
    category: "连招",
    tags: ["刀剑", "配音示例"],
    scene: "bamboo",
    frames: 72,
    dummy: { x: 710, hp: 500 },
    role: { id: "blade-role", action: "横斩", start: 0, x: 296 },
    key: "A",
    events: [
      slash("blade-slash", "blade-role", 9, 110, -84),
      spark("blade-hit", 14, 0, -86, 120),
      sound("blade-audio-step", "demo-sfx-step", 0, 0.85, -0.2),
      sound("blade-audio-slash", "demo-sfx-slash", 8, 1, -0.05),
      sound("blade-audio-hit", "demo-sfx-hit", 14, 1.05, 0.18),
    ],
  });

export const demoThunderProject = (): ActionProject =>
  buildSample({
    id: "sample-thunder",
    name: "奔雷上挑 · 雷电配音示例",
    category: "技能",
    tags: ["雷电", "配音示例"],
    scene: "cliff",
    frames: 78,
    dummy: { x: 700, hp: 600 },
    role: { id: "thunder-role", action: "上挑", start: 6, x: 320 },
    key: "S",
    events: [
      slash("thunder-slash", "thunder-role", 14, 96, -116, { rotation: -42, color: "#9be4ff" }),
      spark(
        "thunder-hit",
        18,
        0,
        -102,
        180,
        { stop: 3, shake: 10, shakePower: 13 },
        { scale: 1.35, color: "#a8e6ff" },
      ),
      sound("thunder-audio-charge", "demo-sfx-charge", 0, 0.88, -0.15),
      sound("thunder-audio-slash", "demo-sfx-slash", 12, 0.95, 0),
      sound("thunder-audio-boom", "demo-sfx-thunder", 18, 1.1, 0.2),
    ],
  });

export const demoFrostProject = (): ActionProject =>
  buildSample({
    id: "sample-frost",
    name: "寒渊双斩 · 冰晶配音示例",
    category: "技能",
    tags: ["寒冰", "配音示例"],
    scene: "moon",
    frames: 80,
    dummy: { x: 706, hp: 500 },
    role: { id: "frost-role", action: "横斩", start: 2, x: 308 },
    key: "D",
    events: [
      slash("frost-slash", "frost-role", 10, 108, -82, { color: "#9ce7ff" }),
      spark("frost-hit-1", 14, -8, -94, 95, { flash: 4 }, { color: "#bfefff" }),
      spark("frost-hit-2", 23, 12, -78, 145, { stop: 2, shake: 9 }, { scale: 1.25, color: "#7cd8ff" }),
      sound("frost-audio-step", "demo-sfx-step", 0, 0.8, -0.25),
      sound("frost-audio-slash", "demo-sfx-slash", 9, 0.95, 0),
      sound("frost-audio-frost", "demo-sfx-frost", 14, 1.05, 0.15),
      sound("frost-audio-hit", "demo-sfx-hit", 23, 0.95, 0.22),
    ],
  });

/** The samples that the action list offers, in its order; new objects at every call. */
export const demoProjects = (): ActionProject[] => [
  demoBladeDubbedProject(),
  demoThunderProject(),
  demoFrostProject(),
  demoProject(),
];
