import { expect, test } from "vitest";
import { formatUiStyleRecipeLabel, renderDirective, resolveUiImageSpec } from "./image-spec.ts";
import { clampDim } from "./resolutions.ts";

test("derives sizes, canvas and the image tool's parameters", () => {
  const custom = (customWidth: unknown, customHeight: unknown) => ({
    aspectRatio: "custom",
    customWidth,
    customHeight,
  });
  for (const [options, size, canvas, tool] of [
    [undefined, "1920×1080", "1280×720", "16:9 2K"],
    [{ aspectRatio: "constructor", imageQuality: "constructor" }, "1920×1080", "1280×720", "16:9 2K"],
    [{ aspectRatio: "19.5:9", imageQuality: "4K" }, "3510×1620", "1560×720", "21:9 4K"],
    [{ aspectRatio: "21:9", imageQuality: "4k" }, "3840×1648", "1678×720", "21:9 4K"],
    [{ aspectRatio: "9:19.5" }, "1080×2340", "720×1560", "9:16 2K"],
    [{ aspectRatio: "1:1" }, "1536×1536", "1024×1024", "1:1 2K"],
    [custom(5000, 100), "4096×512", "5760×720", "21:9 4K"],
    [custom(1000, 1032), "1000×1032", "1024×1024", "1:1 1K"],
    [custom(1600, 900), "1600×904", "1274×720", "16:9 2K"],
    [custom("wide", -5), "1920×1080", "1280×720", "16:9 2K"],
  ] as const) {
    const spec = resolveUiImageSpec(options);
    expect(`${spec.width}×${spec.height}`, JSON.stringify(options)).toBe(size);
    expect(`${spec.canvasWidth}×${spec.canvasHeight}`).toBe(canvas);
    expect(`${spec.ratioParam} ${spec.qualityParam}`).toBe(tool);
  }
  expect(resolveUiImageSpec(custom(1000, 1032))).toMatchObject({ isSquare: true, isPortrait: true });
});

test("says in a prompt which size is wanted", () => {
  const { label, summary, promptDirective } = resolveUiImageSpec({
    aspectRatio: "custom",
    customWidth: 1024,
  });
  expect([label, summary]).toEqual(["1024×1080", "自定义尺寸 · 2K 商用高清（目标 1024×1080 px）"]);
  expect(promptDirective.split("；")).toEqual([
    "目标屏幕适配比例：1024:1080（近似 1:1，竖向自定义分辨率界面）",
    expect.stringMatching(/^目标清晰度与输出像素：2K 商用高清，目标 1024×1080 px（2K 商用级高清.*）$/),
    '如调用生图工具支持参数，请按 aspect_ratio="1:1"、image_size="1K" 生成，严禁改变横竖屏方向。',
  ]);
  expect(resolveUiImageSpec().label).toBe("16:9 横屏 · 2K 超清");
});

test("keeps custom sides to multiples of 8", () => {
  for (const [value, side] of [
    [0, 1920],
    ["abc", 1920],
    [0.4, 1920],
    [0.5, 512],
    [100, 512],
    [5000, 4096],
    [1921, 1920],
    [1924, 1928],
    [4093, 4096],
    ["2000", 2000],
    [[2000], 1920],
  ] as const)
    expect(clampDim(value, 1920), String(value)).toBe(side);
});

test("directs the drawing by kind, material and style", () => {
  expect(renderDirective({ renderStyle: "pixel", pixelScale: 4 })).toContain("颗粒倍率 3x，16-bit 粗像素");
  expect(renderDirective({ renderStyle: "pixel", pixelScale: "2" })).toContain("颗粒倍率 2x，32-bit 细像素");
  const drawn = renderDirective({ artStyle: "guofeng", coloringStyle: "?", surfaceMaterial: "auto" });
  expect(drawn).toMatch(
    /^高清手绘游戏 UI 美术（非像素），赛璐璐清线分色笔触.*；UI 造型提示：古典框线比例.*（注：/,
  );
  expect(renderDirective({ artStyle: "guofeng", surfaceMaterial: "jade-gold" })).toMatch(
    /；UI 表面材质：温润通透(?!.*造型提示)/,
  );

  for (const [recipe, label] of [
    [undefined, "赛璐璐清线"],
    [{ coloringStyle: "auto" }, "高清手绘"],
    [{ renderStyle: "pixel" }, "16-bit 粗像素"],
    [{ artStyleLabel: "国风仙侠", surfaceMaterial: "jade-gold" }, "国风仙侠 · 赛璐璐清线 · 玉石鎏金"],
  ] as const)
    expect(formatUiStyleRecipeLabel(recipe)).toBe(label);
});
