// The cards and drafts of the action workshop, as others describe them.
import { readdir } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, firstText, isFields, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import { sha256 } from "../common/sha256.ts";
import { ordinary } from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import { Documents } from "./documents.ts";

type Digest = ReturnType<typeof skillOf>;

export type SkillRecord = Digest["skill"] & {
  readonly id: string;
  /** A card of the action list, or a project that has none. */
  readonly kind: "card" | "draft";
};

export class SkillSource {
  readonly #documents = new Documents(skillOf);

  /** Lists the cards that are on the action list, then the drafts that have none. */
  async list({ actionRoot }: WorkshopSources): Promise<readonly SkillRecord[]> {
    const root = actionRoot && (await ordinary(actionRoot).catch(() => undefined));
    if (!root) return [];
    const removed = new Set(await readdir(path.join(root, "archived-action-cards")).catch(() => []));
    const [cards, projects] = await Promise.all([
      this.#documents.all(path.join(root, "skills")),
      this.#documents.all(path.join(root, "projects")),
    ]);
    const records: SkillRecord[] = [];
    const shown = new Set<string>();
    for (const [id, { skill, projectId }] of cards) {
      shown.add(projectId || id);
      if (!removed.has(id)) records.push({ ...skill, id, kind: "card" });
    }
    for (const [id, stored] of projects) {
      // A copy that was left beside a project is one of its own.
      const project = stored.projectId === id ? stored : { ...stored, projectId: id, skillCardId: "" };
      const { skill } = project;
      if (stored.projectId && !shown.has(id) && !cardIdsOf(project).some((card) => removed.has(card)))
        records.push({ ...skill, id, kind: "draft" });
    }
    return records;
  }
}

/** The cards under which the action workshop may have removed a draft: its own, else those derived from it. */
function cardIdsOf({ projectId, skillCardId, role }: Digest): readonly string[] {
  if (skillCardId) return [skillCardId];
  const derived = (...parts: readonly string[]) => sha256(JSON.stringify(parts)).slice(0, 32);
  return [derived(projectId), derived(projectId, ...role)];
}

/** What a listing keeps of a card, which holds its project, or of a project. */
function skillOf(document: Fields) {
  const project = isFields(document.project) ? document.project : document;
  const role = fieldsOf(listOf(project.characters)[0]);
  const events = listOf(project.events).map(fieldsOf);
  const [frames, fps] = [numberOf(project.frames), numberOf(project.fps)];
  const skill = {
    name: firstText(document.name, project.name),
    category: firstText(document.category, project.category),
    tags: listOf(document.tags).map(textOf).slice(0, 8),
    actionName: firstText(role.action, document.action),
    characterName: textOf(role.name),
    effects: events
      .filter(({ type }) => type !== "audio")
      .map(({ name, assetName, asset, type }) => firstText(name, assetName, asset, type))
      .filter(Boolean)
      .slice(0, 10),
    audioCount: events.filter(({ type }) => type === "audio").length,
    damageCount: events.filter(({ type }) => type === "hit").length,
    /** Seconds. */
    duration: frames > 0 && fps > 0 ? Number((frames / fps).toFixed(2)) : 0,
    /** A data URL, or empty. */
    preview: textOf(document.preview),
    updatedAt: textOf(document.updatedAt),
  };
  return {
    skill,
    projectId: textOf(project.id),
    skillCardId: textOf(document.skillCardId),
    role: [textOf(role.asset), textOf(role.action)],
  };
}
