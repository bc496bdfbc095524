// What a review found wrong with a page's layers, and what becomes of them.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, numberOf, textOf } from "../../../../src/common/fields.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import type { Entry, Manifest } from "./manifest.ts";

interface Feedback {
  readonly wordArt: boolean;
  readonly issues: readonly { readonly widgetId: string; readonly problem: string }[];
  readonly missing: readonly Pick<Entry, "name" | "layerRole" | "parentId" | "box">[];
  readonly isGroundBad: boolean;
}

export async function readFeedback(folder: string): Promise<Feedback> {
  const told = fieldsOf(parseJson(await readFile(path.join(folder, "REVIEW_FEEDBACK.json"), "utf8")));
  return {
    wordArt: told.textRenderMode === "image",
    issues: listOf(told.issues).map((issue) => {
      const { widgetId, problem } = fieldsOf(issue);
      return { widgetId: textOf(widgetId), problem: textOf(problem) };
    }),
    missing: listOf(told.missing).map((element) => {
      const { name, layerRole, parentId, box } = fieldsOf(element);
      const [x = 0.4, y = 0.4, w = 0.2, h = 0.2] = listOf(box).map((value) => numberOf(value));
      return {
        name: textOf(name),
        layerRole: textOf(layerRole),
        parentId: textOf(parentId),
        box: [x, y, w, h],
      };
    }),
    isGroundBad: fieldsOf(told.background).ok === false,
  };
}

/** Whether a file shows something that was found wrong. */
export const isToMend = (file: string, { issues, isGroundBad }: Feedback): boolean =>
  path.basename(file) === "clean_bg.png"
    ? isGroundBad || issues.some(({ widgetId }) => widgetId === "")
    : issues.some(({ widgetId }) => path.parse(file).name === widgetId);

/** The list with its mistakes mended and what it left out; all other entries stay as they are. */
export function revised(manifest: Manifest, { issues, missing }: Feedback): Manifest {
  const isSquare = (id: string) =>
    issues.some(({ widgetId, problem }) => widgetId === id && /未抠图|矩形/.test(problem));
  const widgets = manifest.widgets.map((entry) =>
    isSquare(entry.id) ? { ...entry, layerRole: "plate" } : entry,
  );
  const added = missing.map((element, i): Entry => {
    const isText = element.layerRole === "text" || element.layerRole === "wordart";
    return {
      ...element,
      id: `w_added_${widgets.length + i + 1}`,
      moduleId: "",
      type: isText ? "text-label" : "image",
      text: isText ? element.name : "",
      textMode: isText ? (element.layerRole === "text" ? "text" : "image") : "none",
      partFile: "", // cut out of the design by the workshop
      zIndex: widgets.length + i + 1,
    };
  });
  return { ...manifest, widgets: [...widgets, ...added] };
}
