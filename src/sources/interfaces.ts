// The projects of the UI workshop, as others describe them.
import path from "node:path";
import { fieldsOf, firstText, listOf, textOf, type Fields } from "../common/fields.ts";
import { ordinary } from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import { latestFirst, namesOf, plainFiles, Projects } from "./documents.ts";
import { addressOf, fileAt, firstExisting, CROSS_ID_RE, isPicture } from "./pictures.ts";

/**
 * `addresses` is left out because `list` uses it up in finding `picture`. The other fields follow
 * what `interfaceOf` returns, so a field added there reaches the listing by itself.
 */
export type InterfaceRecord = Omit<ReturnType<typeof interfaceOf>, "addresses"> & {
  /** The file of its picture, if it has one. */
  readonly picture: string | undefined;
};

export class InterfaceSource {
  readonly #projects = new Projects(interfaceOf);

  /** Lists the projects, the latest first. */
  async list({ uiRoot }: WorkshopSources): Promise<readonly InterfaceRecord[]> {
    // An unset root and one that `ordinary` rejects both end in an empty list, not in an error.
    const root = uiRoot && (await ordinary(uiRoot).catch(() => undefined));
    if (!root) return [];
    const assets = path.join(root, "assets");
    const projects = await this.#projects.list(root);
    return latestFirst(
      await Promise.all(
        projects.map(async ({ addresses, ...project }) => {
          // `/api/ui-assets/p1/a.png` becomes `p1/a.png` under `assets`; other forms, and names
          // that `fileAt` refuses, add nothing. The order of `addresses` is kept, so the project's
          // own concept image is tried before those of its pages.
          const named = addresses.flatMap((address) => {
            const [, name] = /^\/api\/ui-assets\/(.+)$/.exec(address) ?? [];
            return (name && fileAt(assets, name)) || [];
          });
          // The `screens` folder is read only when no named file exists. The id becomes part of
          // that path, so it is tested first: `..` or an id with a slash fails.
          const picture =
            (await firstExisting(named)) ??
            (CROSS_ID_RE.test(project.id)
              ? await screenOf(path.join(assets, project.id, "screens"))
              : undefined);
          return { ...project, picture };
        }),
      ),
    );
  }
}

async function screenOf(folder: string): Promise<string | undefined> {
  const pictures = (await plainFiles(folder)).filter(isPicture);
  // Of `a.png` and `Concept2.png` this takes the second. An empty folder gives undefined.
  const name = pictures.find((each) => /^concept/i.test(each)) ?? pictures[0];
  return name && path.join(folder, name);
}

/** What a listing keeps of a project, whose pages may be megabytes. */
function interfaceOf(project: Fields) {
  const pages = listOf(project.pages).map(fieldsOf);
  // At most 4 × 16 = 64 widgets are looked at, while `pageCount` still counts every page.
  const widgets = pages.slice(0, 4).flatMap((page) => listOf(page.widgets).slice(0, 16));
  return {
    id: textOf(project.id),
    name: firstText(project.name, project.id),
    screenType: textOf(project.screenType),
    layoutName: textOf(project.layoutName),
    artStyle: firstText(project.artStyle, "guofeng"),
    artStyleLabel: textOf(project.artStyleLabel),
    surfaceMaterial: textOf(project.surfaceMaterial),
    description: firstText(project.description, project.stylePrompt),
    pageCount: pages.length,
    widgets: namesOf(widgets, 16, ({ label, name, kind }) => firstText(label, name, kind)),
    updatedAt: firstText(project.updatedAt, project.createdAt),
    addresses: [
      project.conceptImageUrl,
      ...pages.map((page) => page.conceptImageUrl),
      ...pages.map((page) => page.backgroundUrl),
      project.referenceImageUrl,
    ]
      .map(addressOf)
      .filter(Boolean),
  };
}
