// Makes pictures of SVG, in a process of its own: a fault in the renderer ends the process that it runs in.
import { createRequire } from "node:module";
import { runProcess } from "../../../src/common/run-process.ts";

/** Runs alone in its process, so it uses nothing from around it. Reads a list of documents and writes a line with a
 * PNG for each. */
function renderer(Resvg: typeof import("@resvg/resvg-js").Resvg): void {
  const pieces: Buffer[] = [];
  process.stdin
    .on("data", (piece: Buffer) => pieces.push(piece))
    .on("end", () => {
      for (const svg of JSON.parse(Buffer.concat(pieces).toString()) as string[]) {
        const font = { loadSystemFonts: true, defaultFontFamily: "Noto Sans CJK SC" };
        process.stdout.write(`${new Resvg(svg, { font }).render().asPng().toString("base64")}\n`);
      }
    });
}

/** Draws SVG documents as PNG files, each in its own size. */
export async function render(documents: readonly string[]): Promise<Buffer[]> {
  const library = createRequire(import.meta.url).resolve("@resvg/resvg-js");
  const program = `(${renderer.toString()})(require(process.argv[1]).Resvg)`;
  const run = await runProcess(process.execPath, ["-e", program, library], {
    input: JSON.stringify(documents),
  });
  const pictures = run.stdout.split("\n").slice(0, -1);
  if (pictures.length < documents.length)
    throw new Error(`画面渲染失败：${run.stderr.trim().slice(-200) || run.ended}`);
  return pictures.map((picture) => Buffer.from(picture, "base64"));
}
