import type { UiHistoryEntry } from "../../contract.ts";
import { now } from "../../model/values.ts";

type Picture = Pick<UiHistoryEntry, "url" | "prompt">;

/** A history in which a new picture comes first, and after it the one that it replaces, unless that is known. */
export function withNewPicture(
  history: readonly UiHistoryEntry[] | undefined,
  idPrefix: string,
  most: number,
  replaced: Picture,
  drawn: Picture,
): UiHistoryEntry[] {
  const earlier = history ?? [];
  const createdAt = now();
  const id = `${idPrefix}-${Date.parse(createdAt)}`;
  const isKnown = !replaced.url || earlier.some(({ url }) => url === replaced.url);
  return [
    { id: `${id}-new`, ...drawn, createdAt },
    ...(isKnown ? [] : [{ id: `${id}-old`, ...replaced, createdAt }]),
    ...earlier,
  ].slice(0, most);
}
