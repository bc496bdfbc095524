import type { Weapon } from "./look.ts";
import type { Animation, Channel, Keys } from "./rig.ts";

/** Keys as "seconds value, …", by bone; "bone.y" and the like name another channel than the angle. */
type Motion = Readonly<Record<string, string>>;

/** How the body stands when it does nothing, with the weapon held ready. */
const READY: Readonly<Record<Weapon, Readonly<Record<string, number>>>> = {
  none: { "near-arm": -14, "near-hand": 26, "far-arm": 22, "far-hand": 34 },
  sword: { "near-arm": -24, "near-hand": 62, weapon: -84, "far-arm": 20, "far-hand": 40 },
  dagger: { "near-arm": -20, "near-hand": 78, weapon: -70, "far-arm": 24, "far-hand": 60 },
  axe: { "near-arm": -26, "near-hand": 58, weapon: -76, "far-arm": 26, "far-hand": 46 },
  spear: { "near-arm": 50, "near-hand": 38, weapon: -98, "far-arm": 30, "far-hand": 40 },
  staff: { "near-arm": 50, "near-hand": 38, weapon: -98, "far-arm": 18, "far-hand": 30 },
  bow: { "near-arm": 30, "near-hand": 30, weapon: -56, "far-arm": 20, "far-hand": 30 },
};

/** The strike of each weapon between two ready poses, and how long it takes. */
const STRIKES: Readonly<Record<Weapon, Motion & { readonly long: string }>> = {
  none: { long: "0.6", "near-arm": ".2 -70, .32 84", "near-hand": ".2 110, .32 6" },
  sword: {
    long: "0.8",
    "near-arm": ".24 168, .38 40, .5 26",
    "near-hand": ".24 40, .38 20",
    weapon: ".24 -20, .38 -150, .5 -160",
  },
  axe: {
    long: "0.95",
    "near-arm": ".32 176, .46 30, .62 20",
    "near-hand": ".32 36, .46 16",
    weapon: ".32 -10, .46 -140, .62 -150",
  },
  dagger: {
    long: "0.5",
    "near-arm": ".14 -60, .24 88, .34 80",
    "near-hand": ".14 130, .24 4",
    weapon: ".24 -176, .34 -176",
  },
  spear: {
    long: "0.8",
    "near-arm": ".26 -56, .38 76, .52 70",
    "near-hand": ".26 120, .38 10",
    weapon: ".26 -154, .38 -176, .52 -170",
  },
  staff: {
    long: "0.95",
    "near-arm": ".3 130, .46 74, .62 70",
    "near-hand": ".3 30, .46 16",
    weapon: ".3 -150, .46 -128, .62 -124",
  },
  bow: {
    long: "0.85",
    "near-arm": ".26 86, .56 88",
    "near-hand": ".26 4, .56 2",
    weapon: ".26 -90, .56 -92",
  },
};

const STAND: Motion = { "near-leg": "0 -8", "near-foot": "0 -4", "far-leg": "0 10", "far-foot": "0 -8" };

interface ActionRow {
  readonly label: string;
  readonly long: number;
  readonly loop?: boolean;
  readonly motion: Motion;
}

/** "+" keys are added to the ready pose; the others stand for themselves. */
const ACTIONS: Readonly<Record<string, ActionRow>> = {
  idle: {
    label: "待机",
    long: 1.6,
    loop: true,
    motion: {
      ...STAND,
      "hips.y": "0 0, .8 -2.4, 1.6 0",
      torso: "0 -2, .8 .5, 1.6 -2",
      head: "0 1, .8 -2, 1.6 1",
      cape: "0 -3, .8 3, 1.6 -3",
      "near-arm": "+0 0, .8 5, 1.6 0",
      "far-arm": "+0 0, .8 -5, 1.6 0",
    },
  },
  run: {
    label: "奔跑",
    long: 0.6,
    loop: true,
    motion: {
      "hips.y": "0 -2, .15 5, .3 -2, .45 5, .6 -2",
      torso: "0 -13",
      head: "0 8",
      cape: "0 -46, .15 -56, .3 -46, .45 -56, .6 -46",
      "near-arm": "0 -46, .3 34, .6 -46",
      "near-hand": "0 58",
      weapon: "0 -92, .3 -172, .6 -92",
      "far-arm": "0 56, .3 -40, .6 56",
      "far-hand": "0 62",
      "near-leg": "0 46, .3 -44, .6 46",
      "near-foot": "0 -18, .15 -22, .3 -58, .45 -86, .6 -18",
      "far-leg": "0 -44, .3 46, .6 -44",
      "far-foot": "0 -58, .15 -86, .3 -18, .45 -22, .6 -58",
    },
  },
  skill: {
    label: "技能释放",
    long: 1.4,
    motion: {
      "hips.y": "0 0, .35 -12, .6 16, 1 14, 1.4 0",
      torso: "0 -2, .35 -14, .6 10, 1 10, 1.4 -2",
      head: "0 0, .35 -8, .6 12, 1 10, 1.4 0",
      cape: "0 -3, .35 4, .6 -58, 1 -50, 1.4 -3",
      "near-arm": ".35 -40, .6 158, 1 152",
      "near-hand": ".35 70, .6 10, 1 14",
      weapon: ".6 -168, 1 -166",
      "far-arm": ".6 130, 1 126",
      "near-leg": "0 -8, .35 26, .6 -20, 1.4 -8",
      "near-foot": "0 -4, .35 -60, .6 -34, 1.4 -4",
      "far-leg": "0 10, .35 40, .6 18, 1.4 10",
      "far-foot": "0 -8, .35 -64, .6 -44, 1.4 -8",
    },
  },
  hit: {
    label: "受击",
    long: 0.5,
    motion: {
      ...STAND,
      "root.x": "0 0, .1 -16, .5 0",
      torso: "0 -2, .1 22, .5 -2",
      head: "0 0, .1 18, .5 0",
      "far-arm": ".1 84",
      "near-leg": "0 -8, .1 18, .5 -8",
      "far-leg": "0 10, .1 28, .5 10",
    },
  },
  jump: {
    label: "跳跃",
    long: 0.9,
    motion: {
      "hips.y": "0 0, .16 -18, .45 74, .74 -14, .9 0",
      torso: "0 -2, .16 -16, .45 -4, .74 -14, .9 -2",
      cape: "0 -3, .3 8, .6 -70, .9 -3",
      "far-arm": ".16 -30, .45 110",
      "near-leg": "0 -8, .16 40, .45 34, .74 34, .9 -8",
      "near-foot": "0 -4, .16 -78, .45 -70, .74 -66, .9 -4",
      "far-leg": "0 10, .16 48, .45 6, .74 42, .9 10",
      "far-foot": "0 -8, .16 -80, .45 -40, .74 -68, .9 -8",
    },
  },
  victory: {
    label: "胜利",
    long: 1.6,
    loop: true,
    motion: {
      ...STAND,
      "hips.y": "0 0, .4 6, .8 0, 1.2 6, 1.6 0",
      head: "0 4, .8 10, 1.6 4",
      cape: "0 -6, .8 -16, 1.6 -6",
      "near-arm": "0 150, .8 166, 1.6 150",
      "near-hand": "0 14, .8 4, 1.6 14",
      weapon: "0 -166",
      "far-arm": "0 -34",
      "far-hand": "0 92",
    },
  },
  defeat: {
    label: "倒下",
    long: 1.1,
    motion: {
      root: "0 0, .3 12, .75 84, .85 80, 1.1 82",
      "root.x": "0 0, .8 30, 1.1 32",
      "root.y": "0 0, .75 22, 1.1 22",
      torso: "0 -2, .3 16, 1.1 4",
      head: "0 0, .3 16, 1.1 -6",
      "near-arm": "0 0, .75 96, 1.1 84",
      "far-arm": "0 20, .75 120, 1.1 100",
      "near-leg": "0 -8, .75 16, 1.1 8",
      "near-foot": "0 -4, .75 -40, 1.1 -20",
      "far-leg": "0 10, .75 26, 1.1 18",
      "far-foot": "0 -8, .75 -50, 1.1 -30",
    },
  },
};

const attackRow = (weapon: Weapon): ActionRow => {
  const { long: seconds, ...strike } = STRIKES[weapon];
  const long = Number(seconds);
  const at = (share: number) => (long * share).toFixed(3);
  return {
    label: "普通攻击",
    long,
    motion: {
      ...STAND,
      "root.x": `0 0, ${at(0.3)} -6, ${at(0.48)} 22, ${at(0.64)} 20, ${long} 0`,
      torso: `0 -2, ${at(0.3)} 12, ${at(0.48)} -18, ${at(0.64)} -16, ${long} -2`,
      head: `0 1, ${at(0.48)} 10, ${long} 1`,
      cape: `0 -3, ${at(0.5)} -34, ${long} -3`,
      "far-arm": `${at(0.48)} -46`,
      "near-leg": `0 -8, ${at(0.48)} -36, ${long} -8`,
      "far-leg": `0 10, ${at(0.48)} 40, ${long} 10`,
      "far-foot": `0 -8, ${at(0.48)} -30, ${long} -8`,
      ...strike,
    },
  };
};

/** Every figure's actions. The weapon decides how it stands and strikes. */
export function actionsFor(weapon: Weapon): Readonly<Record<string, Animation>> {
  const ready = READY[weapon];
  const { idle, run, ...others } = ACTIONS;
  const rows = { idle, run, attack: attackRow(weapon), ...others };
  return Object.fromEntries(
    Object.entries(rows).flatMap(([name, row]) => (row ? [[name, animate(row, ready)]] : [])),
  );
}

function animate(
  { label, long, loop = false, motion }: ActionRow,
  ready: Readonly<Record<string, number>>,
): Animation {
  const bones: Record<string, Partial<Record<Channel, Keys>>> = {};
  for (const [bone, angle] of Object.entries(ready)) bones[bone] = { angle: [[0, angle]] };
  for (const [place, text] of Object.entries(motion)) {
    const [bone = "", channel = "angle"] = place.split(".");
    const rest = channel === "angle" ? (ready[bone] ?? 0) : 0;
    bones[bone] = { ...bones[bone], [channel]: readKeys(text, rest, long) };
  }
  return { label, duration: long, loop, bones };
}

/** Keys that don't begin at 0 lead from the ready pose and back to it. */
function readKeys(text: string, rest: number, long: number): Keys {
  const added = text.startsWith("+");
  const keys = text
    .replace("+", "")
    .split(",")
    .map((pair) => pair.trim().split(" ").map(Number) as [number, number])
    .map(([at, value]) => [at, value + (added ? rest : 0)] as const);
  return keys[0]?.[0] === 0 ? keys : [[0, rest], ...keys, [long, rest]];
}
