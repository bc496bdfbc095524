import { randomUUID } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, isFields, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { HttpError } from "../../common/reply.ts";
import type { UiNineSlice, UiPixelArtConfig, UiProject } from "../contract.ts";
import { normalizePixelArtConfig, normalizeUiProject } from "../model/project.ts";
import { colorOr, finiteOr, oneOf } from "../model/values.ts";
import type { Pixelation, UiAccount, UiTools } from "./contract.ts";
import { probeImageDimensions } from "./image-headers.ts";
import { type ArtTarget, beginPixelArt, type PixelScope, undoPixelArt, widgetsIn } from "./pixel-art.ts";
import { inWorkFolder } from "./work-folder.ts";

/** What the engine measures of its own work. */
const CHECKS = [
  "hardEdge",
  "paletteLocked",
  "singlePixelLine",
  "unifiedScale",
  "perspectiveRule",
  "directionalLight",
] as const;

interface PixelArt {
  readonly url: string;
  readonly nineSlice: UiNineSlice | undefined;
}

interface Drawing {
  /** By what it was made from, as `keyOf` tells. */
  readonly art: ReadonlyMap<string, PixelArt>;
  readonly results: readonly Fields[];
  readonly palette: readonly string[];
}

/** Turns a project's pictures into pixel art, all of them on one grid and in one palette. */
export const pixelationWith = (tools: UiTools): Pixelation => ({
  async pixelate(account, projectId, body) {
    const draft = await posted(account, projectId, body);
    if (draft.scope.pages.length === 0) throw new HttpError(404, "找不到目标页面");
    const settings = settingsOf(body, draft.project.pixelArtConfig);
    const forced = await forcedPalette(account, draft, body, settings);
    const wanted = beginPixelArt(draft.project, draft.scope, settings);
    const { art, results, palette } = await draw(account, tools, projectId, wanted, settings, forced);

    // The engine took its time: what is changed is the document as it is now.
    return account.documents.lockProject(projectId, async () => {
      const { project, scope, scopeName } = await posted(account, projectId, body);
      let nineSliceCount = 0;
      for (const target of beginPixelArt(project, scope, settings)) {
        const made = art.get(keyOf(target, account.assets.resolveLocalAssetPath(target.source)));
        if (!made) continue;
        target.put(made.url, made.nineSlice);
        if (made.nineSlice) nineSliceCount++;
      }
      const { pixelScale } = settings;
      const checks = Object.fromEntries(
        CHECKS.map((check) => [check, results.every((result) => passes(result, check))]),
      );
      const counts = {
        processedAssets: results.length,
        touchedWidgets: widgetsIn(scope).length,
        nineSliceCount,
      };
      const audit = {
        passed: Object.values(checks).every(Boolean),
        checks,
        ...counts,
        pixelScale,
        paletteCount: palette.length,
      };
      if (scopeName === "project") Object.assign(project, { renderStyle: "pixel", pixelScale });
      project.pixelArtConfig = { ...settings, enabled: true, paletteHex: [...palette], audit };
      const stored = await account.documents.saveProject(project);
      return {
        ok: true,
        project: stored,
        paletteHex: palette,
        audit,
        stats: { scope: scopeName, ...counts },
      };
    });
  },

  restore: (account, projectId, body) =>
    account.documents.lockProject(projectId, async () => {
      const { project, scope, scopeName } = await posted(account, projectId, body);
      undoPixelArt(scope);
      const isPixelated = project.pages.some((page) =>
        [page, ...page.widgets].some((each) => each.pixelated),
      );
      if (scopeName === "project" || !isPixelated) {
        project.renderStyle = "smooth";
        project.pixelArtConfig.enabled = false;
      }
      return { ok: true, project: await account.documents.saveProject(project) };
    }),
});

interface Posted {
  /** The document as the page holds it, on the stored one. */
  readonly project: UiProject;
  readonly scope: PixelScope;
  readonly scopeName: "project" | "page" | "widget";
}

async function posted(account: UiAccount, projectId: string, body: Fields): Promise<Posted> {
  const stored = await account.documents.readProject(projectId).catch(() => undefined);
  const project = normalizeUiProject({ ...stored, ...fieldsOf(body["project"]), id: projectId });
  const scopeName = oneOf(body["scope"], ["project", "page", "widget"], "project");
  const pageId = textOf(body["pageId"]) || project.activePageId;
  const pages = project.pages.filter(({ id }) => scopeName === "project" || id === pageId);
  const widgetId = scopeName === "widget" ? textOf(body["widgetId"]) : undefined;
  return { project, scope: { pages, widgetId }, scopeName };
}

/** What the dialog asks for; what it leaves open is as in the document. */
const settingsOf = (body: Fields, stored: UiPixelArtConfig): UiPixelArtConfig =>
  normalizePixelArtConfig({
    pixelScale: body["pixelScale"] ?? stored.pixelScale,
    palettePreset: textOf(body["palettePreset"]) || stored.palettePreset,
    paletteColors: body["paletteColors"] ?? stored.paletteColors,
    lightAngle: finiteOr(body["lightAngle"], stored.lightAngle),
    outlineMode: oneOf(body["outlineMode"], ["none", "adaptive", "solid"], stored.outlineMode),
    outlineColor: colorOr(body["outlineColor"], stored.outlineColor),
    crispBorders: body["crispBorders"],
    crispTypography: body["crispTypography"],
    snapGeometry: body["snapGeometry"],
    syncRefMapPalette: body["syncRefMapPalette"],
  });

/** The colours that the art must have: those asked for, the reference map's, or those of the art around it. */
async function forcedPalette(
  account: UiAccount,
  { project, scopeName }: Posted,
  body: Fields,
  { syncRefMapPalette }: UiPixelArtConfig,
): Promise<readonly string[]> {
  const asked = listOf(body["paletteHex"])
    .map((colour) => colorOr(colour, ""))
    .filter(Boolean);
  if (asked.length > 0) return asked;
  const { referenceMapId, referenceMapKey, pixelArtConfig } = project;
  if (syncRefMapPalette && referenceMapId) {
    const { maps } = await account.sources.listSourceMaps().catch(() => ({ maps: [] }));
    const map = maps.find(({ id, key }) => id === referenceMapId || key === referenceMapKey);
    const colours = map?.pixelSpec?.paletteHex ?? [];
    if (colours.length > 0) return colours;
  }
  return scopeName === "project" ? [] : pixelArtConfig.paletteHex;
}

/** Tells pictures apart that need pixel art of their own. */
const keyOf = ({ mode, outline, room }: ArtTarget, file: string | undefined): string =>
  JSON.stringify([mode, outline, room?.map(Math.round), file]);

interface Item {
  readonly id: string;
  readonly key: string;
  readonly src: string;
  readonly target: ArtTarget;
}

/** Has the engine draw all targets whose picture is there, in one run, and stores what it made. */
async function draw(
  account: UiAccount,
  tools: UiTools,
  projectId: string,
  targets: readonly ArtTarget[],
  settings: UiPixelArtConfig,
  forced: readonly string[],
): Promise<Drawing> {
  const items = new Map<string, Item>();
  for (const target of targets) {
    const src = account.assets.resolveLocalAssetPath(target.source);
    const key = keyOf(target, src);
    if (src && !items.has(key) && (await fileExists(src)))
      items.set(key, { id: `item_${items.size}`, key, src, target });
  }
  if (items.size === 0) return { art: new Map(), results: [], palette: forced };

  return inWorkFolder(path.join(account.root, "jobs/.upx-"), async (folder) => {
    const list = [...items.values()];
    const outputOf = ({ id }: Item) => path.join(folder, `${id}.png`);
    const sources = await inDesignSize(account, tools, folder, list);
    const spec = path.join(folder, "ui_batch_spec.json");
    const { pixelScale, palettePreset, paletteColors, lightAngle, outlineColor } = settings;
    const batch = {
      pixelScale,
      palettePreset,
      ...(forced.length > 0 && { paletteHex: forced }),
      colors: paletteColors,
      lightAngle,
      outlineColor,
      items: list.map((item, index) => ({
        id: item.id,
        src: sources[index],
        dst: outputOf(item),
        mode: item.target.mode,
        outline: item.target.outline,
        iso2to1: false,
        preserveExactCanvas: true,
      })),
    };
    await writeFile(spec, JSON.stringify(batch, null, 2));
    const answer = fieldsOf(await tools.pixel(account, ["batch", spec]));
    const results = listOf(answer["results"]).map(fieldsOf);

    const art = new Map<string, PixelArt>();
    for (const [index, item] of list.entries()) {
      if (!(await fileExists(outputOf(item)))) continue;
      const stem =
        path
          .parse(item.src)
          .name.replaceAll(/[^\w-]+/g, "_")
          .slice(0, 36) || `ui_${index}`;
      const name = `px_${item.target.mode}_${stem}_s${pixelScale}_${randomUUID().slice(0, 5)}.png`;
      const bytes = await readFile(outputOf(item));
      const { url } = await account.assets.saveProjectFile(projectId, `pixel/${name}`, bytes);
      const margins = results.find(({ id }) => id === item.id)?.["nineSlice"];
      const nineSlice = item.target.mode === "ui-frame" && isFields(margins) ? slice(margins) : undefined;
      art.set(item.key, { url, nineSlice });
    }
    const used = listOf(answer["paletteHex"]).map(textOf);
    return { art, results, palette: used.length > 0 ? used : forced };
  });
}

/** Brings the pictures to the size that they are shown in: in a larger one the pixels would come out finer than those
 * around it. Answers the files to go on with. */
async function inDesignSize(
  account: UiAccount,
  tools: UiTools,
  folder: string,
  items: readonly Item[],
): Promise<readonly string[]> {
  const calls = await Promise.all(
    items.map(async ({ id, src, target: { room } }) => {
      const { width, height } = probeImageDimensions(await readFile(src));
      if (!room || !width || !height) return undefined;
      const scale = Math.min(room[0] / width, room[1] / height);
      const [w, h] = [width, height].map((side) => Math.max(1, Math.round(side * scale)));
      if (w === width && h === height) return undefined;
      return ["fit", src, path.join(folder, `fit_${id}.png`), "--width", `${w}`, "--height", `${h}`];
    }),
  );
  const wanted = calls.filter((call) => call !== undefined);
  const answers = wanted.length > 0 ? await tools.images(account, wanted) : [];
  const fitted = new Map(wanted.map((call, index) => [call, "answer" in (answers[index] ?? {})]));
  return items.map(({ src }, index) => {
    const call = calls[index];
    return (call && fitted.get(call) && call[2]) || src;
  });
}

const slice = ({ left, right, top, bottom }: Fields): UiNineSlice => ({
  enabled: true,
  left: numberOf(left),
  right: numberOf(right),
  top: numberOf(top),
  bottom: numberOf(bottom),
});

function passes({ audit }: Fields, check: string): boolean {
  const found = fieldsOf(fieldsOf(audit)["checks"])[check];
  return (isFields(found) ? found["passed"] : found) !== false;
}
