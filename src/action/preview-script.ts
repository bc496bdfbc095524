import type { PreviewData } from "./model/preview-data.ts";

export interface PreviewParts {
  readonly data: PreviewData;
  /** The built player of the preview. */
  readonly player: string;
  /** The effects runtime's parameter module, and the module that it draws on, if it has one. */
  readonly parameters: string;
  readonly pixelate?: string | undefined;
}

/** Joins modules into an expression that gives their exports. A page opened from a file can't load modules. Those of
 * the effects runtime keep to what this takes: each import on a line of its own, each export in front of a
 * declaration at the start of a line. */
export function joinModules(texts: readonly string[]): string {
  const names = new Set<string>();
  const body = texts
    .flatMap((text) => text.split(/\r?\n/))
    .filter((line) => !line.startsWith("import "))
    .map((line) => {
      const name = /^export (?:async )?(?:const|let|function\*?|class) (\w+)/.exec(line)?.[1];
      if (name) names.add(name);
      return line.replace(/^export /, "");
    });
  return `(() => {\n${body.join("\n")}\nreturn { ${[...names].join(", ")} };\n})()`;
}

/** The whole script of an exported skill's web preview, in a scope of its own. */
export const previewScript = ({ data, player, parameters, pixelate }: PreviewParts): string =>
  [
    "(() => {",
    `const previewData = ${JSON.stringify(data)};`,
    "const runtimeModules = {",
    "player: { get Player() { return TovikExportPlayer; } },",
    `"effect-parameters": ${joinModules(pixelate === undefined ? [parameters] : [pixelate, parameters])},`,
    "};",
    player,
    "})();\n",
  ].join("\n");
