import { withItsTries, withoutRetried } from "../../../../src/common/model/retried.ts";
import { api } from "../../../../src/common/page/host.ts";
import { tellNotices } from "../../page/tell-notices.ts";
import { isUnfinished, type CharacterJob } from "../model/job.ts";

export const PAGES = [
  { id: "templates", name: "模板库", icon: "layers" },
  { id: "characters", name: "生成角色库", icon: "ws-skeleton" },
  { id: "favourites", name: "我的收藏", icon: "heart" },
  { id: "tasks", name: "制作任务", icon: "queue" },
  { id: "archived", name: "已归档", icon: "archive" },
  { id: "trash", name: "回收站", icon: "trash" },
] as const;

export type PageId = (typeof PAGES)[number]["id"];

interface Shelves {
  readonly favourite: boolean;
  readonly archived: boolean;
  readonly trashed: boolean;
}

export interface Template extends Shelves {
  readonly id: string;
  readonly name: string;
  readonly category: string;
}

export type Role = CharacterJob & Shelves;

/** A card of any page: a template or a character of the user's own. */
export type Item =
  | { readonly kind: "templates"; readonly entry: Template }
  | { readonly kind: "jobs"; readonly entry: Role };

const token = document.querySelector<HTMLMetaElement>("meta[name=workshop-token]")?.content ?? "";

/** What the page knows and shows. Every change goes to the server first and is read back from it. */
export class Store {
  page: PageId = "templates";
  category = "全部";
  search = "";
  templates: readonly Template[] = [];
  #allJobs: readonly Role[] = [];
  /** The template on the stage, by id. */
  chosen: string | undefined;
  loading = true;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  show(change: Partial<Pick<Store, "page" | "category" | "search" | "chosen">>): void {
    Object.assign(this, change);
    this.#changed();
  }

  async load(): Promise<void> {
    const { templates, jobs, notices } = await api<{
      templates: Template[];
      jobs: Role[];
      notices: string[];
    }>("/api/library");
    tellNotices(notices);
    this.#allJobs = jobs;
    Object.assign(this, { templates, loading: false });
    this.#changed();
  }

  async send<T>(url: string, value: unknown = {}): Promise<T> {
    const answer = await api<T>(url, {
      method: "POST",
      headers: { "X-Workshop-Token": token },
      body: JSON.stringify(value),
    });
    await this.load();
    return answer;
  }

  get jobs(): readonly Role[] {
    return withoutRetried(this.#allJobs, (job) => !isUnfinished(job));
  }

  async removeJob(job: Role): Promise<void> {
    for (const { id } of withItsTries(job, this.#allJobs, isUnfinished))
      await this.send(`/api/jobs/${id}/delete`, { deleteFiles: true });
  }

  get running(): boolean {
    return this.jobs.some((job) => job.state === "generating");
  }

  get items(): readonly Item[] {
    return [
      ...this.templates.map((entry): Item => ({ kind: "templates", entry })),
      ...this.jobs.map((entry): Item => ({ kind: "jobs", entry })),
    ];
  }

  /** What belongs on a page; archived and deleted things are on their own pages alone. */
  on(page: PageId): readonly Item[] {
    return this.items.filter(({ kind, entry }) => {
      if (entry.trashed) return page === "trash";
      if (entry.archived) return page === "archived";
      if (page === "favourites") return entry.favourite;
      if (page === "templates") return kind === "templates";
      if (page === "characters") return kind === "jobs" && (entry as Role).state === "confirmed";
      return page === "tasks" && kind === "jobs";
    });
  }

  matches({ entry }: Item): boolean {
    return entry.name.toLowerCase().includes(this.search.trim().toLowerCase());
  }
}
