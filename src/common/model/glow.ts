// How an effect glows, by the numbers that its user sets.

export interface BloomSettings {
  readonly enabled: boolean;
  readonly intensity: number;
  /** Lightness from 0 to 1 above which pixels glow. */
  readonly threshold: number;
  /** Like `spread`, measured on a canvas 1100 units wide. */
  readonly radius: number;
  readonly spread?: unknown;
  /** "#rrggbb" tints the glow. */
  readonly color?: unknown;
}

export const glows = (bloom: BloomSettings | undefined): bloom is BloomSettings =>
  bloom !== undefined && bloom.enabled && bloom.intensity > 0 && bloom.threshold < 1;

/** The blurred copies that make a halo, as [blur, opacity], for a working width in pixels. */
export function haloPasses(bloom: BloomSettings, width: number): [blur: number, alpha: number][] {
  const radius = (bloom.radius * width) / 1100;
  const spread = typeof bloom.spread === "number" ? Math.max(0, (bloom.spread * width) / 1100) : 0;
  const alpha = (share: number) => Math.min(1, share * bloom.intensity);
  return [
    ...(spread > 0
      ? ([
          [radius + 2.1 * spread, alpha(0.24)],
          [1.45 * radius + 1.15 * spread, alpha(0.36)],
        ] satisfies [number, number][])
      : []),
    [1.45 * radius + 0.4 * spread, alpha(0.45)],
    [0.48 * radius, alpha(0.76)],
  ];
}
