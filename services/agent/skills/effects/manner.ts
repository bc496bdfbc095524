import type { PartRecipe } from "../../../runtimes/effects/model/recipe.ts";

export type TimedPart = Partial<PartRecipe> & Pick<PartRecipe, "kind" | "start" | "duration">;

/** How an effect is, apart from what it is: "慢慢", "远处的", "一朵接一朵". */
const PACES: readonly (readonly [words: RegExp, pace: number])[] = [
  [/急促|快速|迅速|飞快|急速|瞬间|\b(?:quick|fast|rapid)/i, 0.7],
  [/慢慢|缓慢|缓缓|徐徐|\bslow/i, 1.5],
];
const SIZES: readonly (readonly [words: RegExp, size: number])[] = [
  [/远处|远方|小小|微小|细小|小型|\b(?:tiny|small|little|distant)\b/i, 0.6],
  [/巨大|超大|巨型|大型|\b(?:huge|giant|massive)\b/i, 1.25],
];
const AGAIN = /一[朵个次道团颗]接一|接连|接二连三|一连串|此起彼伏|one after (?:another|the other)/i;
/** Where one comes after the other: place and share of its time. */
const PLACES = [
  [-0.36, -0.12, 0],
  [0.34, -0.3, 0.45],
  [0.04, 0.18, 0.9],
] as const;

const of = (table: readonly (readonly [RegExp, number])[], wish: string): number =>
  table.find(([words]) => words.test(wish))?.[1] ?? 1;

/** How long it takes in the wish's manner, as a share of its own time. */
export const paceIn = (wish: string): number => of(PACES, wish);

/** The parts as large, and as often, as the wish says. */
export function inManner(parts: readonly TimedPart[], wish: string, most: number): readonly TimedPart[] {
  const size = of(SIZES, wish);
  const sized = parts.map((part) => scaled(part, size));
  if (!AGAIN.test(wish)) return sized;
  const once = sized.slice(0, Math.max(1, Math.floor(most / PLACES.length)));
  const long = Math.max(...once.map(({ start, duration }) => start + duration));
  return PLACES.flatMap(([x, y, late]) =>
    once.map((part) => {
      const small = scaled(part, 0.6);
      return { ...small, x: (small.x ?? 0) + x, y: (small.y ?? 0) + y, start: part.start + late * long };
    }),
  );
}

function scaled(part: TimedPart, by: number): TimedPart {
  if (by === 1) return part;
  const { size = 0.7, width = 0.18, x = 0, y = 0 } = part;
  const room = 1 - Math.max(Math.abs(x), Math.abs(y)) * Math.min(1, by);
  return {
    ...part,
    size: Math.min(size * by, Math.max(size, room)), // what reaches beyond the canvas is cut off
    width: width * by,
    x: x * Math.min(1, by),
    y: y * Math.min(1, by),
  };
}
