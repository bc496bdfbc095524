import places from "../screenshots/places.json";
import type { Chapter, Screenshot, Step, TutorialWorkshop } from "./tutorial-workshop.ts";

/** A screenshot with its markers: `x` and `y` are percent of the picture, from its top left corner. */
export interface MarkedScreenshot extends Omit<Screenshot, "callouts"> {
  readonly callouts: readonly {
    readonly n: number;
    readonly x: number;
    readonly y: number;
    readonly text: string;
  }[];
}

export interface PublishedChapter extends Omit<Chapter, "shot"> {
  readonly shot?: MarkedScreenshot;
}

/** A workshop's tutorial as the dialog reads it, with what cards tell of it. */
export interface PublishedWorkshop extends Omit<TutorialWorkshop, "chapters"> {
  readonly chapters: readonly PublishedChapter[];
  readonly tags: readonly string[];
  readonly screenshots: readonly MarkedScreenshot[];
  readonly featureGroups: readonly {
    readonly title: string;
    readonly badge: string;
    readonly items: readonly { readonly name: string; readonly desc: string }[];
  }[];
}

export function published(workshop: TutorialWorkshop): PublishedWorkshop {
  const chapters = workshop.chapters.map(({ shot, ...chapter }) => ({
    ...chapter,
    ...(shot && { shot: withMarkers(shot) }),
  }));
  return {
    ...workshop,
    chapters,
    tags: chapters.slice(1, 7).map(({ title }) => title),
    screenshots: chapters.flatMap(({ shot }) => shot ?? []),
    featureGroups: chapters.map(({ title, steps, tips }) => ({
      title,
      badge: "使用说明",
      items: steps?.map(named) ?? tips ?? [],
    })),
  };
}

const named = ({ title, desc }: Step) => ({ name: title, desc });

function withMarkers(shot: Screenshot): MarkedScreenshot {
  const measured: Readonly<Record<string, readonly (readonly number[])[]>> = places;
  const callouts = shot.callouts.map((text, at) => {
    const [x = 0, y = 0] = measured[shot.file]?.[at] ?? [];
    return { n: at + 1, x, y, text };
  });
  return { ...shot, callouts };
}
