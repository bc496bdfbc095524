import { expect, test } from "vitest";
import { parseOptimizedUiPromptOutput } from "./optimized-prompt.ts";

const parse = (reply: unknown) => {
  const { optimizedPrompt, recommendedParams, summary } = parseOptimizedUiPromptOutput(
    typeof reply === "object" ? JSON.stringify(reply) : reply,
  );
  return [optimizedPrompt, recommendedParams, summary] as const;
};

test.for([
  ["plain words with a label", "优化后的提示词： 云海\n仙山", ["云海 仙山", {}, ""]],
  ["JSON without a prompt", '{"prompt": ""}', ['{"prompt": ""}', {}, ""]],
  ["nothing", "", ["", {}, ""]],
] as const)("%s", ([, reply, answer]) => {
  expect(parse(reply)).toEqual(answer);
});

test("JSON is found among words, in a fence first", () => {
  const reply = '分析 {如下}：\n```JSON\n{"prompt": "云海\\n仙山", "displayMode": "modal"}\n```\n完成 {}';
  expect(parse(reply)).toMatchObject(["云海 仙山", { displayMode: "modal" }, ""]);
  expect(parse('好的 {"optimizedPrompt": "云海", "summary": " 青绿 "} 。')).toMatchObject([
    "云海",
    {},
    "青绿",
  ]);
});

test("only what the catalogues know is recommended", () => {
  const modules = ["btn-shop", "none", ...Array.from({ length: 20 }, () => "btn-quest")];
  const [, known] = parse({
    optimizedPrompt: "云海",
    recommendedParams: {
      screenType: "main-hud",
      stylePresetId: "constructor",
      pictureKind: "smooth",
      pixelScale: "2",
      coloringStyle: "auto",
      surfaceMaterial: "auto",
      aspectRatio: "custom",
      imageQuality: "2k",
      moduleIds: modules,
      includeLoginPage: "true",
      loginLayoutId: " free ",
      displayMode: "window",
      uiName: 7,
    },
  });
  expect(known).toEqual({
    screenType: "main-hud",
    stylePresetId: "",
    pictureKind: "smooth",
    pixelScale: 2,
    coloringStyle: "",
    surfaceMaterial: "auto",
    aspectRatio: "",
    imageQuality: "2k",
    moduleIds: ["btn-shop", ...Array.from({ length: 13 }, () => "btn-quest")],
    includeLoginPage: null,
    loginLayoutId: "free",
    loginPrompt: "",
    displayMode: "",
    uiName: "",
  });
});
