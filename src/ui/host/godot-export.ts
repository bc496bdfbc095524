import { isFields, type Fields } from "../../common/fields.ts";
import type { Reply } from "../../common/reply.ts";
import type { UiProject } from "../contract.ts";
import * as uiModel from "../model/ui-model.served.ts";
import type { MediaBench, OpenEffect, UiAccount } from "./contract.ts";

/** The exporter of the workshop's core. */
interface GodotExporter {
  buildUiGodotZip(
    project: UiProject,
    sources: {
      readonly uiModel: typeof uiModel;
      readonly resolveAsset: (url: unknown) => string | undefined;
      readonly resolveEffect: (id: string) => Promise<OpenEffect | undefined>;
      readonly leaveOut: (name: string) => void;
    },
  ): Uint8Array | Promise<Uint8Array>;
}

/** Short enough for a header, and for a glance. */
const listed = (names: readonly string[]): string =>
  names
    .slice(0, 5)
    .map((name) => `「${name.toWellFormed()}」`)
    .join("") + (names.length > 5 ? `等 ${names.length} 个` : "");

/** Answers a posted interface as a Godot project. */
export async function exportGodot(
  account: UiAccount,
  body: Fields,
  bench: Pick<MediaBench, "coreModule">,
): Promise<Reply> {
  const project = uiModel.normalizeUiProject(isFields(body.project) ? body.project : body);
  // What the other workshops hold may have changed or moved since it was last listed. What they don't tell now is left
  // out, and named.
  await Promise.allSettled([account.sources.listSourceEffects(), account.sources.listSourceAudio()]);
  const exporter = (await bench.coreModule(account, "ui-godot-export")) as GodotExporter; // our own core file
  const leftOut = new Set<string>();
  const zip = await exporter.buildUiGodotZip(project, {
    uiModel,
    resolveAsset: (url) => account.assets.resolveLocalAssetPath(url),
    resolveEffect: (id) => account.sources.openEffect(id),
    leaveOut: (name) => leftOut.add(name),
  });
  const name = encodeURIComponent(`${(project.name || "tovik-ui").toWellFormed()}-godot4.zip`);
  return {
    type: "application/zip",
    headers: {
      "Content-Disposition": `attachment; filename="tovik-ui-godot4.zip"; filename*=UTF-8''${name}`,
      ...(leftOut.size > 0 && { "X-Tovik-Left-Out": encodeURIComponent(listed([...leftOut])) }),
    },
    body: zip,
  };
}
