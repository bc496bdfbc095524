import type { Screenshot, Step, TutorialWorkshop } from "./tutorial-workshop.ts";

/** The workshop with what its cards tell of it. */
export interface PublishedWorkshop extends TutorialWorkshop {
  readonly tags: readonly string[];
  readonly screenshots: readonly Screenshot[];
  readonly featureGroups: readonly {
    readonly title: string;
    readonly badge: string;
    readonly items: readonly { readonly name: string; readonly desc: string }[];
  }[];
}

const named = ({ title, desc }: Step) => ({ name: title, desc });

export const summarized = (workshop: TutorialWorkshop): PublishedWorkshop => ({
  ...workshop,
  tags: workshop.chapters.slice(1, 7).map(({ title }) => title),
  screenshots: workshop.chapters.flatMap(({ shot }) => shot ?? []),
  featureGroups: workshop.chapters.map(({ title, steps, tips }) => ({
    title,
    badge: "使用说明",
    items: steps?.map(named) ?? tips ?? [],
  })),
});
