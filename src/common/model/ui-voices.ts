// The built-in sounds of interfaces, which the canvas plays and an exported project brings along.

/** Begins and lasts in seconds, glides from one frequency to the other, and swells up to a level. */
export type Tone = readonly [
  delay: number,
  length: number,
  wave: "sine" | "triangle" | "square" | "sawtooth",
  from: number,
  to: number,
  peak: number,
];

const JADE: readonly Tone[] = [
  [0, 0.14, "sine", 920, 1380, 0.8],
  [0.03, 0.17, "triangle", 1380, 1320, 0.45],
];

const VOICES: ReadonlyMap<string, readonly Tone[]> = new Map(
  Object.entries<readonly Tone[]>({
    "builtin-sfx-click-jade": JADE,
    "builtin-sfx-hover-soft": [[0, 0.075, "sine", 760, 940, 0.55]],
    "builtin-sfx-open-scroll": [
      [0, 0.16, "triangle", 420, 680, 0.7],
      [0.055, 0.22, "sine", 660, 990, 0.6],
    ],
    "builtin-sfx-close-soft": [
      [0, 0.15, "triangle", 640, 380, 0.7],
      [0.04, 0.16, "sine", 440, 280, 0.45],
    ],
    "builtin-sfx-tab-switch": [
      [0, 0.06, "triangle", 880, 1120, 0.65],
      [0.03, 0.08, "sine", 1320, 1200, 0.4],
    ],
    "builtin-sfx-confirm-chime": [
      [0, 0.2, "sine", 660, 660, 0.75],
      [0.06, 0.26, "sine", 880, 880, 0.75],
      [0.12, 0.32, "triangle", 1320, 1340, 0.65],
    ],
    "builtin-sfx-cyber-beep": [
      [0, 0.06, "sawtooth", 1180, 1640, 0.42],
      [0.055, 0.1, "square", 1640, 1480, 0.3],
    ],
    "builtin-sfx-wood-tap": [
      [0, 0.08, "triangle", 340, 190, 0.9],
      [0, 0.045, "sine", 680, 420, 0.45],
    ],
  }),
);

const CLICK = "builtin-sfx-click-jade";

/** The id of a built-in sound; the click's for any other. */
export const voiceIdOf = (soundId: string): string => (VOICES.has(soundId) ? soundId : CLICK);

/** The tones of a built-in sound; a click for an id that is none. */
export const voiceOf = (soundId: string): readonly Tone[] => VOICES.get(soundId) ?? JADE;
