// The projects of the map workshop, whose look other works may follow.
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { fieldsOf, firstText, isFields, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import { clamp } from "../common/model/numbers.ts";
import { ordinary } from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import type { MapFacts } from "./contract.ts";
import { latestFirst, namesOf, plainFiles, Projects } from "./documents.ts";
import { addressOf, fileAt, firstExisting, CROSS_ID_RE, isPicture } from "./pictures.ts";

export interface MapRecord extends MapFacts {
  /** The file of its picture, if it has one. */
  readonly picture: string | undefined;
}

export class MapSource {
  readonly #projects = new Projects(mapOf);

  /** Lists the maps, the latest first. */
  async list({ mapRoot, devMapTemplatesDir }: WorkshopSources): Promise<readonly MapRecord[]> {
    // Without a usable root there are no maps, even when `devMapTemplatesDir` is set.
    const root = mapRoot && (await ordinary(mapRoot).catch(() => undefined));
    if (!root) return [];
    // The order matters: `firstExisting` stops at its first hit, so a template in the development
    // folder hides one of the same name in `server-templates`.
    const templates = [
      ...(devMapTemplatesDir ? [devMapTemplatesDir] : []),
      path.join(root, "server-templates"),
    ];
    const maps = await this.#projects.list(root);
    return latestFirst(
      await Promise.all(
        maps.map(async ({ addresses, template, ...map }) => {
          const assets = path.join(root, "assets", map.id);
          // Three sources are tried in turn, each only when the one before found nothing: the
          // recorded addresses, the map's own folder, then its template. A map without a template
          // has an empty `template`, which fails the pattern and skips the last step. There, one
          // folder is tried with all its names before the next, so `chunks/base.png` in the first
          // folder beats `preview.png` in the second.
          const picture =
            (await firstExisting(addresses.flatMap((one) => placesOf(one, { root, templates, assets })))) ??
            (CROSS_ID_RE.test(map.id) ? await anyPicture(assets) : undefined) ??
            (CROSS_ID_RE.test(template)
              ? await firstExisting(
                  templates.flatMap((folder) =>
                    TEMPLATE_PICTURES.map((name) => path.join(folder, template, name)),
                  ),
                )
              : undefined);
          return { ...map, picture };
        }),
      ),
    );
  }
}

/**
 * Best first, since the first existing file is taken; whole previews come before single chunks.
 */
const TEMPLATE_PICTURES = [
  "preview.png",
  "preview.webp",
  "preview.jpg",
  "chunks/chunk_0_0.png",
  "chunks/base.png",
];

interface MapFolders {
  readonly root: string;
  /** Where templates may lie. */
  readonly templates: readonly string[];
  /** The map's own files. */
  readonly assets: string;
}

/** The addresses under which maps keep their pictures, with the folders that they stand for. */
const ADDRESSES: readonly (readonly [RegExp, (folders: MapFolders) => readonly string[]])[] = [
  [/^\/(?:api\/)?(?:map-)?assets\/(.+)$/, ({ root }) => [path.join(root, "assets")]],
  [
    /^\/api\/(?:dev-template-studio\/|server-)?templates\/([^/]+)\/(?:file|assets)\/(.+)$/,
    ({ templates }) => templates,
  ],
  [/^\/api\/themes\/(.+)$/, ({ root }) => [path.join(root, "themes")]],
  [/^\/builtin-assets\/(.+)$/, () => [path.join(appFolder, "map-assets")]],
  [/^(?!https?:)(.+)$/, ({ assets }) => [assets]],
];

/**
 * An address may fit several forms, and each adds its candidates in the order of the table.
 * `/assets/m1/a.png` gives `assets/m1/a.png` under the root and then, by the last form, the same
 * path below the map's own folder. One that begins with `https:` fits none and gives an empty
 * list.
 */
const placesOf = (address: string, folders: MapFolders): readonly string[] =>
  ADDRESSES.flatMap(([form, foldersOf]) => {
    // The parts are the pattern's groups. `/api/templates/t1/file/preview.png` yields `t1` and
    // `preview.png`, joined to every template folder; the other forms yield one part.
    const [, ...parts] = form.exec(address) ?? [];
    return parts.length > 0 ? foldersOf(folders).flatMap((folder) => fileAt(folder, ...parts) ?? []) : [];
  });

async function anyPicture(folder: string): Promise<string | undefined> {
  // The order of `plainFiles` decides, not that of the prefixes. A picture such as `tiles.png` is
  // passed over, even if it is the only one.
  const name = (await plainFiles(folder)).find(
    (each) => isPicture(each) && /^(concept|chunk|base|preview)/i.test(each),
  );
  return name && path.join(folder, name);
}

/** A scale of pixels, from 1 to 8. */
const scaleOf = (value: unknown, otherwise: number) => clamp(Math.round(numberOf(value) || otherwise), 1, 8);

/** What a listing keeps of a project; its chunks and props may be many. */
function mapOf(project: Fields) {
  // The first chunk alone is consulted, for the image size and one address. If the project gives
  // no width and the chunk says 2048, the width is 2048; if neither has one, it is 1920.
  const [chunk] = listOf(project.chunks).map(fieldsOf);
  // An array in `props` wins even when it is empty; `objects` counts only when `props` is no
  // array.
  const props = Array.isArray(project.props) ? project.props : listOf(project.objects);
  const spec = project.pixelSpec;
  const facts: MapFacts = {
    id: textOf(project.id),
    name: firstText(project.name, project.id),
    artStyle: firstText(project.artStyle, "guofeng"),
    artStyleLabel: textOf(project.artStyleLabel),
    renderStyle: project.renderStyle === "pixel" ? "pixel" : "smooth",
    coloringStyle: firstText(project.coloringStyle, "cel"),
    surfaceMaterial: firstText(project.surfaceMaterial, "auto"),
    pixelScale: scaleOf(project.pixelScale, 3),
    pixelSpec: isFields(spec) ? pixelSpecOf(spec, project.pixelScale) : null,
    aspectRatio: firstText(project.imageAspectRatio, "16:9"),
    imageQuality: firstText(project.imageQuality, "2k"),
    imageWidth: numberOf(project.imageWidth) || numberOf(chunk?.width) || 1920,
    imageHeight: numberOf(project.imageHeight) || numberOf(chunk?.height) || 1080,
    projection: firstText(project.projection, "iso-2.5d"),
    mapMode: firstText(project.mapMode, "fullimage"),
    stylePrompt: firstText(project.stylePrompt, project.description),
    description: firstText(project.description, project.stylePrompt),
    props: namesOf(props.slice(0, 20), 20, ({ name, label, category }) => firstText(name, label, category)),
    updatedAt: firstText(project.updatedAt, project.createdAt),
  };
  // `template` and `addresses` serve the search for a picture, and `list` takes them out again
  // before a record leaves.
  return {
    ...facts,
    template: textOf(project.serverTemplateId),
    addresses: [project.conceptImageUrl, chunk?.imageUrl, project.referenceImageUrl]
      .map(addressOf)
      .filter(Boolean),
  };
}

/**
 * A spec without a scale of its own takes the map's, so a map scale of 12 ends as 8 in both
 * places. When neither is given, the spec gets 2 although the map itself gets 3.
 */
const pixelSpecOf = (spec: Fields, mapScale: unknown): MapFacts["pixelSpec"] => ({
  enabled: Boolean(spec.enabled),
  pixelScale: scaleOf(spec.pixelScale || mapScale, 2),
  palettePreset: firstText(spec.palettePreset, "video-classic-32"),
  paletteHex: listOf(spec.paletteHex).slice(0, 64).map(textOf),
  lightAngle: numberOf(spec.lightAngle, -45),
});
