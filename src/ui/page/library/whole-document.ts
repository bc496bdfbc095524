import { isFields } from "../../../common/fields.ts";
import type { UiProject } from "../../contract.ts";
import { normalizeUiProject } from "../../model/ui-model.served.ts";

const SAMPLE = normalizeUiProject({ pages: [{ widgets: [{}] }] });

/** Whether a value has the members of a sample, each of its kind. */
function isLike(value: unknown, sample: unknown): boolean {
  if (sample === null || sample === undefined) return true;
  if (Array.isArray(sample))
    return Array.isArray(value) && (sample.length === 0 || value.every((one) => isLike(one, sample[0])));
  if (!isFields(sample)) return typeof value === typeof sample;
  if (!isFields(value)) return false;
  for (const name in sample) if (!isLike(value[name], sample[name])) return false;
  return true;
}

/** The document with all that is read of it: one that an old or damaged file holds would else take the whole library
 * from view. The host makes the many built-in layouts itself. */
export const wholeDocument = (project: UiProject): UiProject =>
  project.isBuiltinLayout || isLike(project, SAMPLE) ? project : normalizeUiProject(project);
