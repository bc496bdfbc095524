import { expect, test } from "vitest";
import { buildAgyModels, parseAgyModelsOutput, prettifyModelName } from "./antigravity-models.ts";

type Row = readonly [id: string, name: string, efforts: string, preferred: string, isDefault: boolean];

const rows = (output: string): readonly Row[] | undefined =>
  parseAgyModelsOutput(output)?.map((model) => [
    model.id,
    model.displayName,
    model.supportedReasoningEfforts.map((each) => each.reasoningEffort).join(" "),
    model.defaultReasoningEffort,
    model.isDefault,
  ]);

for (const [name, output, expected] of [
  ["nothing", " \u001b[0m\n", undefined],
  ["words without a model", "Sign-up is open\n", undefined],
  [
    "JSON after a greeting",
    `Hello!\n[{"modelId":"gemini-4-neon","default":true},{"id":"rm -rf; x"},{"id":"x-low"},{"id":"x-MAX"}]`,
    [
      ["gemini-4-neon", "Gemini 4 Neon", "low medium high xhigh", "high", true],
      ["x", "X", "low max", "low", false],
    ],
  ],
  [
    "an object with efforts in several forms",
    JSON.stringify({
      models: [
        {
          id: "a",
          label: "A one (high)",
          efforts: ["MAX", { effort: "low" }],
          defaultReasoningEffort: "Low",
        },
        { alias: "orchestrator" },
        { id: "b", thinkingLevels: "low, high" },
      ],
    }),
    [
      ["a", "A one", "low max", "low", false],
      ["orchestrator", "Orchestrator", "high", "high", false],
      ["b", "B", "low high", "low", false],
    ],
  ],
  [
    "a table for people",
    [
      "\u001b[1mAvailable models\u001b[0m",
      "ID              NAME",
      "──────────────────",
      "• gemini-4-neon-low",
      "• gemini-4-neon-high ✓",
      "gpt-oss-120b    GPT OSS    medium",
      "claude-opus-5-5 | Opus | new",
      "Tip: run gemini-4-carbon",
    ].join("\r\n"),
    [
      ["gemini-4-neon", "Gemini 4 Neon", "low high", "high", true],
      ["gpt-oss-120b", "GPT OSS", "medium", "medium", false],
      ["claude-opus-5-5", "Opus", "low medium high", "high", false],
    ],
  ],
] as const)
  test(`a listing with ${name} is understood`, () => expect(rows(output)).toEqual(expected));

test("the user's own default model comes first, also one that isn't listed", () => {
  const listed = parseAgyModelsOutput(`["",{"id":"a"},{"id":"b","default":true}]`);
  const defaults = (own: string) =>
    buildAgyModels(own, listed).map((model) => `${model.id}${model.isDefault ? "*" : ""}`);
  expect(defaults("")).toEqual(["a", "b*"]);
  expect(defaults("a")).toEqual(["a*", "b"]);
  expect(defaults("gemini-4-carbon")).toEqual(["gemini-4-carbon*", "a", "b"]);
  expect(buildAgyModels("", undefined)[0]?.id).toBe("gemini-4-neon");
});

test("names are written as people write them", () => {
  expect(prettifyModelName("gpt-oss-120b")).toBe("GPT OSS 120B");
  expect(prettifyModelName("claude-opus-5.5")).toBe("Claude Opus 5.5");
  expect(prettifyModelName("Orchestrator (auto)")).toBe("Orchestrator (auto)");
});
