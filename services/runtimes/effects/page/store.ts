import { withItsTries, withoutRetried } from "../../../../src/common/model/retried.ts";
import { api } from "../../../../src/common/page/host.ts";
import { tellNotices } from "../../page/tell-notices.ts";
import { isActive, isUnfinished, type EffectJob, type OwnEffect } from "../model/studio-record.ts";

export type View = "shared" | "mine" | "favourites" | "tasks" | "trash";

export interface SharedEffect {
  readonly id: string;
  readonly name: string;
  readonly description?: string;
  readonly category: string;
  readonly duration: number;
  readonly loop?: boolean;
  readonly parameters?: unknown;
  readonly runtimeType?: string;
  readonly catalogPreview?: { readonly key?: string; readonly path?: string };
}

export const posterOf = ({ id, catalogPreview }: SharedEffect): string =>
  `/shared/${id}/${catalogPreview?.path ?? "catalog-poster.png"}?r=${catalogPreview?.key ?? "1"}`;

interface Bootstrap {
  readonly token: string;
  readonly connection: {
    readonly connected: boolean;
    readonly providerName: string;
    readonly model: string | null;
  };
  readonly settings: { readonly categories: readonly { readonly id: string; readonly name: string }[] };
  readonly effects: readonly OwnEffect[];
  readonly jobs: readonly EffectJob[];
  readonly notices: readonly string[];
}

/** What the page knows and shows. Every change goes to the server first and is read back from it. */
export class Store {
  view: View = "shared";
  category = "all";
  search = "";
  shared: readonly SharedEffect[] = [];
  sharedError = "";
  bootstrap: Bootstrap | undefined;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  async load(): Promise<void> {
    this.bootstrap = await api<Bootstrap>("/api/bootstrap");
    tellNotices(this.bootstrap.notices);
    this.#changed();
  }

  async loadShared(): Promise<void> {
    try {
      this.shared = (await api<{ effects: SharedEffect[] }>("/api/library")).effects;
      this.sharedError = "";
    } catch (error) {
      this.sharedError = error instanceof Error ? error.message : "共享特效库读取失败";
    }
    this.#changed();
  }

  async send<T>(method: "POST" | "DELETE", url: string, value?: unknown): Promise<T> {
    const answer = await api<T>(url, {
      method,
      headers: { "X-Studio-Token": this.bootstrap?.token ?? "" },
      ...(method === "POST" && { body: JSON.stringify(value ?? {}) }),
    });
    await this.load();
    return answer;
  }

  show(change: Partial<Pick<Store, "view" | "category" | "search">>): void {
    Object.assign(this, change);
    this.#changed();
  }

  get jobs(): readonly EffectJob[] {
    return withoutRetried(this.bootstrap?.jobs ?? [], (job) => !isUnfinished(job));
  }

  async removeJob(job: EffectJob): Promise<void> {
    for (const { id } of withItsTries(job, this.bootstrap?.jobs ?? [], isUnfinished))
      await this.send("DELETE", `/api/jobs/${id}?deleteFiles=true`);
  }

  get running(): boolean {
    return this.jobs.some(isActive);
  }

  /** The user's own effects of a view. */
  own(view: View): readonly OwnEffect[] {
    const effects = this.bootstrap?.effects ?? [];
    if (view === "trash") return effects.filter((effect) => effect.deleted);
    const kept = effects.filter((effect) => !effect.deleted);
    return view === "favourites" ? kept.filter((effect) => effect.favourite) : kept;
  }

  /** Leaves what fits the chosen category and the search. */
  filter<T extends { readonly name: string; readonly category: string }>(
    effects: readonly T[],
  ): readonly T[] {
    const wanted = this.search.trim().toLowerCase();
    return effects.filter(
      (effect) =>
        (this.category === "all" || effect.category === this.category) &&
        effect.name.toLowerCase().includes(wanted),
    );
  }
}
