import type { PreviewData } from "./model/preview-data.ts";

/** A file that the script carries, read when its turn comes. */
export interface EmbeddedSource {
  readonly key: string;
  readonly type: string;
  readonly read: () => Promise<Buffer>;
}

export interface PreviewParts {
  readonly data: Omit<PreviewData, "files">;
  readonly files?: readonly EmbeddedSource[];
  /** The built player of the preview. */
  readonly player: string;
  /** The effects runtime's modules that paint atlas effects, each after what it imports. */
  readonly painting: readonly string[];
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

/** How much is written in base64 at once: a multiple of three, so that the pieces join. */
const slice = 3 * 1024 * 1024;

/** The script of an exported skill's web preview, in a scope of its own. It can be larger than what fits in memory, so
 * it comes in pieces. */
export async function* previewScript(parts: PreviewParts): AsyncGenerator<string> {
  const { data, files = [], player, painting } = parts;
  yield `(() => {\nconst previewData = ${JSON.stringify({ ...data, files: {} })};\n`;
  for (const { key, type, read } of files) {
    yield `previewData.files[${JSON.stringify(key)}] = { type: ${JSON.stringify(type)}, data: "`;
    const bytes = await read();
    for (let at = 0; at < bytes.length; at += slice) yield bytes.toString("base64", at, at + slice);
    yield '" };\n';
  }
  yield `const runtimeModules = {
player: { get Player() { return TovikExportPlayer; } },
"effect-parameters": ${joinModules(painting)},
};
${player}
})();
`;
}
