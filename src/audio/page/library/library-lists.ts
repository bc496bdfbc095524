import { withoutRetried } from "../../../common/model/retried.ts";
import type { ListedBgm, ListedSound, SampleEntry } from "../../contract.ts";
import type { AudioJob } from "../answers.ts";
import type { PageState, View } from "../state.ts";
import { eachOnce } from "../tags.ts";

export const isActiveJob = ({ status }: Pick<AudioJob, "status">): boolean =>
  status === "queued" || status === "starting" || status === "running";

/** Whether it ended without what it was for. */
export const isUnfinishedJob = ({ status }: Pick<AudioJob, "status">): boolean =>
  status === "failed" || status === "interrupted" || status === "cancelled";

/** The jobs that lists show. */
export const currentJobs = ({ jobs }: Pick<PageState, "jobs">): readonly AudioJob[] =>
  withoutRetried(jobs, (job) => !isUnfinishedJob(job));

/** The running jobs that will put a new sound into the library. */
export const creationJobs = ({ jobs }: PageState): PageState["jobs"] =>
  jobs.filter((job) => isActiveJob(job) && job.kind !== "bgm" && job.mode !== "refine");

/** Which sounds a view shows before any filter. */
const IN_VIEW: Readonly<Partial<Record<View, (sound: ListedSound) => unknown>>> = {
  sounds: ({ deleted, archived }) => !deleted && !archived,
  favorites: ({ favorite, deleted }) => favorite && !deleted,
  archived: ({ archived, deleted }) => archived && !deleted,
  trash: ({ deleted }) => deleted,
};

export const categoryName = ({ categories }: Pick<PageState, "categories">, id = ""): string =>
  categories.find((category) => category.id === id)?.name || id || "其他";

const byName = new Intl.Collator("zh-CN");

interface Listed {
  readonly name: string;
  readonly updatedAt: number;
  readonly analysis?: { readonly durationSec: number } | null;
}

const orders = (sort: PageState["sort"]) =>
  ({
    updated: (one: Listed, other: Listed) => other.updatedAt - one.updatedAt,
    name: (one: Listed, other: Listed) => byName.compare(one.name, other.name),
    duration: (one: Listed, other: Listed) =>
      (one.analysis?.durationSec ?? 0) - (other.analysis?.durationSec ?? 0),
  })[sort];

const wanted = (search: string) => search.trim().toLowerCase();
const holds = (search: string, texts: readonly (string | undefined)[]) =>
  texts.join(" ").toLowerCase().includes(search);

export function visibleSounds(state: PageState): readonly ListedSound[] {
  const { view, category, tag } = state;
  const search = wanted(state.search);
  const belongs = IN_VIEW[view] ?? (() => true);
  return state.sounds
    .filter(
      (sound) =>
        belongs(sound) &&
        (category === "all" || sound.category === category) &&
        (!tag || sound.tags?.includes(tag)) &&
        (!search ||
          holds(search, [
            sound.name,
            sound.description,
            categoryName(state, sound.category),
            ...(sound.tags ?? []),
          ])),
    )
    .sort(orders(state.sort));
}

export function visibleBgm(state: PageState): readonly ListedBgm[] {
  const { category, tag, sort } = state;
  const search = wanted(state.search);
  const order = orders(sort);
  return state.bgm
    .filter(
      (piece) =>
        (category === "all" || piece.category === category) &&
        (!tag || piece.tags?.includes(tag)) &&
        (!search ||
          holds(search, [piece.name, piece.summary, piece.category, piece.key, ...(piece.tags ?? [])])),
    )
    .sort(
      (one, other) =>
        (sort === "updated" ? Number(other.favorite ?? false) - Number(one.favorite ?? false) : 0) ||
        order(one, other),
    );
}

/** In the host's order: the user's own first, the newest at the head. */
export function visibleSamples(
  samples: readonly SampleEntry[],
  category: string,
  searched: string,
): readonly SampleEntry[] {
  const search = wanted(searched);
  return samples.filter(
    (sample) =>
      (category === "all" || sample.category === category) &&
      (!search || holds(search, [sample.name, sample.originalName, sample.packLabel, ...sample.tags])),
  );
}

export type Counts = Readonly<Partial<Record<View, number>>>;

export function sidebarCounts(state: PageState): Counts {
  const { sounds, bgm, samples } = state;
  const jobs = currentJobs(state);
  const count = (view: View) => sounds.filter((sound) => IN_VIEW[view]?.(sound)).length;
  const active = jobs.filter(isActiveJob).length;
  const troubled = jobs.filter(({ status }) => status === "failed" || status === "interrupted").length;
  return {
    sounds: count("sounds"),
    bgm: bgm.length,
    samples: samples.length,
    favorites: count("favorites"),
    tasks: active || troubled || jobs.length,
    archived: count("archived"),
    trash: count("trash"),
  };
}

/** What the filter bars offer in the current view. */
export interface Filters {
  readonly categories: readonly { readonly id: string; readonly label: string }[];
  readonly tags: readonly string[];
}

export function offeredFilters(state: PageState): Filters {
  const { view, bgm, sounds, categories, tags } = state;
  if (view === "tasks" || view === "mastering") return { categories: [], tags: [] };
  if (view === "bgm") {
    const styles = new Set(bgm.flatMap((piece) => piece.category || []));
    return {
      categories: [{ id: "all", label: "全部风格" }, ...[...styles].map((id) => ({ id, label: id }))],
      tags: [...new Set(bgm.flatMap((piece) => piece.tags ?? []))],
    };
  }
  return {
    categories: categories.map(({ id, name }) => ({ id, label: id === "all" ? "全部" : name })),
    tags: view === "samples" ? [] : eachOnce([...tags, ...sounds.flatMap((sound) => sound.tags ?? [])]),
  };
}
