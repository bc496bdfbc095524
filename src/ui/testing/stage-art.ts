// Artwork for documents that are drawn in pictures and measurements, in place of what the AI would make.

const svg = (width: number, height: number, content: string) => ({
  type: "image/svg+xml",
  body: `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`,
});

const fade = (id: string, ...colors: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${colors
    .map((color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`)
    .join("")}</linearGradient>`;

/** Hills behind hills, paler the farther they are. */
function hills(width: number, height: number): string {
  const colors = ["#7f9fa3", "#557d80", "#355a5c", "#1f3c3d", "#122727"];
  const ridge = (layer: number) => {
    const base = height * (0.42 + 0.13 * layer);
    const points = Array.from({ length: 61 }, (_, i) => {
      const x = (i / 60) * width;
      const wave = Math.sin(x / (170 + 40 * layer) + 2.1 * layer) + 0.45 * Math.sin(x / 61 + 5 * layer);
      return `${x.toFixed(0)},${(base - wave * height * 0.07).toFixed(0)}`;
    });
    return `<polygon points="0,${height} ${points.join(" ")} ${width},${height}" fill="${colors[layer]}"/>`;
  };
  return colors.map((_, layer) => ridge(layer)).join("");
}

const scenery = (width: number, height: number) =>
  svg(
    width,
    height,
    `${fade("sky", "#20475a", "#6f9ea0", "#f2d9a0", "#e8a872")}
    <rect width="100%" height="100%" fill="url(#sky)"/>
    <circle cx="${0.72 * width}" cy="${0.3 * height}" r="${0.07 * height}" fill="#fff3cf"/>
    ${hills(width, height)}`,
  );

/** A plate with ornaments in its corners, twice as large as it is shown. */
const plate = svg(
  400,
  160,
  `${fade("body", "#34594c", "#16302a")}${fade("gold", "#f7dfa2", "#a9772f")}
  <path d="M24 6H376a18 18 0 0 0 18 18V136a18 18 0 0 0 -18 18H24a18 18 0 0 0 -18 -18V24a18 18 0 0 0 18 -18Z"
    fill="url(#body)" stroke="url(#gold)" stroke-width="7"/>
  <path d="M36 20H364M36 140H364M20 36V124M380 36V124" stroke="#e4be73" stroke-opacity=".5" stroke-width="2"/>
  ${[
    [24, 24],
    [376, 24],
    [24, 136],
    [376, 136],
  ]
    .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="7" fill="url(#gold)"/>`)
    .join("")}`,
);

const pictures: Readonly<Record<string, ReturnType<typeof svg>>> = {
  "/art/wide.svg": scenery(1280, 720),
  "/art/tall.svg": scenery(720, 1280),
  "/art/plate.svg": plate,
};

/** A picture of one colour. */
export const plain = (color: string) => `/art/plain/${color}.svg`;

/** The answer to a request for a picture, as the host would give it. */
export function artFor(path: string) {
  const color = /^\/art\/plain\/(\w+)\.svg$/.exec(path)?.[1];
  return color ? svg(40, 40, `<rect width="40" height="40" fill="#${color}"/>`) : pictures[path];
}
