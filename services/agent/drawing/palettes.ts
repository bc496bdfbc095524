// The colours of an interface: those of its material, tinted by the world that it lies on.
import { lookOf, type Palette } from "./parts/looks.ts";
import type { Material } from "./parts/plates.ts";
import { worldOf, type Genre } from "./scene.ts";
import { brightness, channels, darker, lighter, mix } from "./scenery/colour.ts";

const OWN: Readonly<Record<Material, Palette>> = {
  gilded: { ground: "#31564f", panel: "#16231f", accent: "#e4be73", text: "#f5efe0" },
  brushed: { ground: "#d9d5c8", panel: "#f2efe6", accent: "#b8352b", text: "#26221f" },
  candy: { ground: "#6ec3f0", panel: "#fff3d8", accent: "#ff9f1c", text: "#3b2416" },
  iron: { ground: "#221a28", panel: "#1c1622", accent: "#b3323f", text: "#ebe2d4", line: "#b08d57" },
  neon: { ground: "#131838", panel: "#0e1530", accent: "#00f5d4", text: "#e6fbff", second: "#ff2a85" },
  pixels: { ground: "#7fb069", panel: "#f0dcb4", accent: "#e08e36", text: "#3c2516", line: "#7c4d2b" },
  royal: { ground: "#3b5b8c", panel: "#1f2d3e", accent: "#d9a441", text: "#f2f4f8" },
  silver: { ground: "#0f1a2b", panel: "#111b2a", accent: "#8fd0f0", text: "#e8f1fa" },
  inked: { ground: "#3a86ff", panel: "#2b1d33", accent: "#ffbe0b", text: "#ffffff" },
  brass: { ground: "#5a3b22", panel: "#2c2017", accent: "#d99a4a", text: "#f5e7d3" },
  holo: { ground: "#102236", panel: "#0f2033", accent: "#4cc9f0", text: "#e6f6ff", second: "#f77f00" },
  wood: { ground: "#b8de7a", panel: "#fdf0d2", accent: "#ef9f3f", text: "#4a2f1c" },
  flat: { ground: "#cfe3dd", panel: "#ffffff", accent: "#2f9e92", text: "#2a3433" },
};

/** From grey, 0, to pure colour, 1. */
function vividness(colour: string): number {
  const [most, least] = [Math.max(...channels(colour)), Math.min(...channels(colour))];
  return (most - least) / 255;
}

/** On the wheel of colours, 0 to 6. */
function hue(colour: string): number {
  const [red, green, blue] = channels(colour);
  const [most, least] = [Math.max(red, green, blue), Math.min(red, green, blue)];
  const span = most - least || 1;
  if (most === red) return ((green - blue) / span + 6) % 6;
  return most === green ? (blue - red) / span + 2 : (red - green) / span + 4;
}

/** `swatch` are colours that the user chose with a style; its most vivid one stands out. */
export function paletteOf(style: string, genre: Genre, swatch: readonly string[] = []): Palette {
  const own = OWN[lookOf(style).material];
  const [ground, accent] = worldOf(genre).colours;
  const light = brightness(own.panel) > 0.55;
  const [chosen] = swatch.toSorted((a, b) => vividness(b) - vividness(a));
  const tint = light ? lighter(ground, 0.78) : darker(ground, 0.62);
  const near = Math.abs(((hue(accent) - hue(own.accent) + 9) % 6) - 3) < 0.8;
  return {
    ...own,
    ground: mix(own.ground, ground, 0.6),
    panel: mix(own.panel, tint, light ? 0.35 : 0.55),
    // Two colours that lie far apart would mix to mud.
    accent:
      chosen && vividness(chosen) > 0.35
        ? mix(own.accent, chosen, 0.7)
        : near
          ? mix(own.accent, accent, 0.5)
          : own.accent,
    second: own.second ?? (near ? undefined : accent),
  };
}
