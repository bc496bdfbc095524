type Colors = readonly [top: string, bottom: string];

/** How the preview of an art style looks: its palette, its frames, what lies behind them, and its font. */
export interface StylePresetSpec {
  readonly sky: readonly [top: string, middle: string, bottom: string];
  /** The hill behind and the one before it. */
  readonly hill1: string;
  readonly hill2: string;
  readonly accentGlow: string;
  readonly frameType:
    | "glass"
    | "scroll"
    | "bubble"
    | "gothic"
    | "cyber"
    | "pixel-wood"
    | "parchment"
    | "filigree"
    | "comic"
    | "brass"
    | "scifi";
  readonly plaqueFill: Colors;
  readonly plaqueBorder: string;
  readonly plaqueInner: string;
  readonly btnFill: Colors;
  readonly btnText: string;
  readonly titleText: string;
  readonly titleStroke: string;
  readonly font: string;
  readonly motifs:
    | "stars"
    | "ink-mountains"
    | "sunny-hills"
    | "gothic-moon"
    | "neon-skyline"
    | "cozy-village"
    | "watercolor-wash"
    | "cavern-lantern"
    | "comic-burst"
    | "gears"
    | "hex-grid";
}

/** By art style. */
export const STYLE_PRESET_SPECS = {
  custom: {
    sky: ["#162632", "#264653", "#0d1820"],
    hill1: "#1d3644",
    hill2: "#132530",
    accentGlow: "#76c8e8",
    frameType: "glass",
    plaqueFill: ["#1b313d", "#0f1d26"],
    plaqueBorder: "#76c8e8",
    plaqueInner: "#c9eb86",
    btnFill: ["#76c8e8", "#3c8eb0"],
    btnText: "#071419",
    titleText: "#ecfbff",
    titleStroke: "#07141b",
    font: '"Microsoft YaHei UI", sans-serif',
    motifs: "stars",
  },
  guofeng: {
    sky: ["#1d3436", "#335a57", "#132221"],
    hill1: "#23403c",
    hill2: "#162926",
    accentGlow: "#e8c474",
    frameType: "scroll",
    plaqueFill: ["#2f2219", "#1b130e"],
    plaqueBorder: "#d8b268",
    plaqueInner: "#f4dc9e",
    btnFill: ["#c9483b", "#86231a"],
    btnText: "#fff3d6",
    titleText: "#ffe8b0",
    titleStroke: "#2b1608",
    font: "KaiTi, STKaiti, SimSun, serif",
    motifs: "ink-mountains",
  },
  cartoon: {
    sky: ["#4fc3f7", "#8be0ff", "#dff7ff"],
    hill1: "#65c466",
    hill2: "#43a047",
    accentGlow: "#ffcf4d",
    frameType: "bubble",
    plaqueFill: ["#fff6de", "#ffe2a8"],
    plaqueBorder: "#c96f1d",
    plaqueInner: "#ffffff",
    btnFill: ["#ffba26", "#f07c13"],
    btnText: "#471f04",
    titleText: "#7c3608",
    titleStroke: "#ffffff",
    font: 'YouYuan, "Microsoft YaHei UI", sans-serif',
    motifs: "sunny-hills",
  },
  "dark-fantasy": {
    sky: ["#140d1b", "#2b1833", "#0b0810"],
    hill1: "#1d1226",
    hill2: "#100a16",
    accentGlow: "#c9384a",
    frameType: "gothic",
    plaqueFill: ["#251c2c", "#130e18"],
    plaqueBorder: "#9b7b4c",
    plaqueInner: "#d8b473",
    btnFill: ["#9e2438", "#59101e"],
    btnText: "#f7e7cf",
    titleText: "#f2d39c",
    titleStroke: "#12070d",
    font: "Georgia, SimSun, serif",
    motifs: "gothic-moon",
  },
  "cyber-pixel": {
    sky: ["#09071a", "#1b1140", "#060512"],
    hill1: "#141a3d",
    hill2: "#0b0f26",
    accentGlow: "#00f5d4",
    frameType: "cyber",
    plaqueFill: ["#12183a", "#090c20"],
    plaqueBorder: "#00f5d4",
    plaqueInner: "#ff2a85",
    btnFill: ["#ff2a85", "#a61458"],
    btnText: "#ffffff",
    titleText: "#6fffe9",
    titleStroke: "#070a1c",
    font: "Consolas, monospace",
    motifs: "neon-skyline",
  },
  "pixel-cozy": {
    sky: ["#69b7e8", "#9fd6f5", "#e4f4d8"],
    hill1: "#75b855",
    hill2: "#4d8a3c",
    accentGlow: "#ffe07d",
    frameType: "pixel-wood",
    plaqueFill: ["#7a4f30", "#54331d"],
    plaqueBorder: "#f0cc8b",
    plaqueInner: "#361f10",
    btnFill: ["#e8a43c", "#b56e18"],
    btnText: "#fff9e6",
    titleText: "#fff3c4",
    titleStroke: "#382010",
    font: 'Consolas, "Microsoft YaHei UI", monospace',
    motifs: "cozy-village",
  },
  "western-fantasy": {
    sky: ["#d8e9f0", "#ebd9e8", "#f5ede0"],
    hill1: "#95bfa8",
    hill2: "#6d998c",
    accentGlow: "#d4a373",
    frameType: "parchment",
    plaqueFill: ["#fbf6ea", "#efe4cf"],
    plaqueBorder: "#b68f5c",
    plaqueInner: "#e3cba3",
    btnFill: ["#79a993", "#52806c"],
    btnText: "#fffdf7",
    titleText: "#493828",
    titleStroke: "#ffffff",
    font: "FangSong, KaiTi, Georgia, serif",
    motifs: "watercolor-wash",
  },
  metroidvania: {
    sky: ["#0c171d", "#19323d", "#081014"],
    hill1: "#14262e",
    hill2: "#0b161b",
    accentGlow: "#f2b866",
    frameType: "filigree",
    plaqueFill: ["#16262e", "#0d171c"],
    plaqueBorder: "#c2ced4",
    plaqueInner: "#f2b866",
    btnFill: ["#d99848", "#8f5920"],
    btnText: "#140c05",
    titleText: "#edf3f5",
    titleStroke: "#070e12",
    font: "Georgia, FangSong, serif",
    motifs: "cavern-lantern",
  },
  "comic-action": {
    sky: ["#ffcf33", "#ff8c2b", "#e63946"],
    hill1: "#1d3557",
    hill2: "#111d30",
    accentGlow: "#ffe600",
    frameType: "comic",
    plaqueFill: ["#fff6d6", "#ffd60a"],
    plaqueBorder: "#111111",
    plaqueInner: "#e63946",
    btnFill: ["#e63946", "#c1121f"],
    btnText: "#ffffff",
    titleText: "#111111",
    titleStroke: "#ffffff",
    font: "Impact, SimHei, sans-serif",
    motifs: "comic-burst",
  },
  steampunk: {
    sky: ["#261a12", "#47301e", "#170f0a"],
    hill1: "#382417",
    hill2: "#22160e",
    accentGlow: "#f0b254",
    frameType: "brass",
    plaqueFill: ["#40291b", "#26170e"],
    plaqueBorder: "#d99b43",
    plaqueInner: "#8a5926",
    btnFill: ["#c98632", "#824b13"],
    btnText: "#fff3d6",
    titleText: "#ffdc96",
    titleStroke: "#241206",
    font: "Georgia, SimSun, serif",
    motifs: "gears",
  },
  scifi: {
    sky: ["#050c17", "#0e223d", "#040912"],
    hill1: "#0c2038",
    hill2: "#071324",
    accentGlow: "#4cc9f0",
    frameType: "scifi",
    plaqueFill: ["#0f2540", "#091628"],
    plaqueBorder: "#4cc9f0",
    plaqueInner: "#90e0ef",
    btnFill: ["#00b4d8", "#0077b6"],
    btnText: "#04121f",
    titleText: "#caf0f8",
    titleStroke: "#04101d",
    font: '"Segoe UI", "Microsoft YaHei UI", sans-serif',
    motifs: "hex-grid",
  },
} as const satisfies Readonly<Record<string, StylePresetSpec>>;
