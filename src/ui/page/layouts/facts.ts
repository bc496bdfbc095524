/*
 * Derives from a layout the values that lists filter, order and search by, and remembers them for
 * as long as the layout object lives. factsOf answers from the cache and turns to readFacts on a
 * miss; isPortrait and ownFirst work on the results.
 */
import type { UiLayoutCategory, UiProject } from "../../contract.ts";
import {
  getLayoutOrientation,
  getLayoutTopCategory,
  LAYOUT_CONTROL_MODE_BY_ID,
  LAYOUT_TOP_CATEGORY_BY_ID,
  resolveLayoutSubpageKind,
  SUBPAGE_LAYOUT_KIND_BY_ID,
  UI_SCREEN_TYPE_BY_ID,
} from "../../model/ui-model.served.ts";

/** What lists of layouts sort and search by. */
export interface LayoutFacts {
  readonly layout: UiProject;
  readonly category: UiLayoutCategory;
  /** Empty unless it is a layout of sub-pages. */
  readonly kind: string;
  readonly orientation: "landscape" | "portrait";
  readonly isOwn: boolean;
  /** What the picker searches, in lower case. */
  readonly words: string;
  /** What the library searches. */
  readonly allWords: string;
}

/**
 * Keyed by object identity: a layout that is replaced by a new object is read afresh, while one
 * changed in place would keep its old facts.
 */
const known = new WeakMap<UiProject, LayoutFacts>();

/**
 * The same layout object gives the same facts object, which the views need where they compare
 * facts by identity.
 */
export function factsOf(layout: UiProject): LayoutFacts {
  let facts = known.get(layout);
  if (!facts) known.set(layout, (facts = readFacts(layout)));
  return facts;
}

function readFacts(layout: UiProject): LayoutFacts {
  const category = getLayoutTopCategory(layout);
  const kind = resolveLayoutSubpageKind(layout);
  const orientation = getLayoutOrientation(layout);
  const { name, genreTag, controlMode, screenType, aspectRatio, description } = layout;
  const rest = [
    SUBPAGE_LAYOUT_KIND_BY_ID.get(kind)?.name,
    LAYOUT_CONTROL_MODE_BY_ID.get(controlMode)?.name,
    UI_SCREEN_TYPE_BY_ID.get(screenType)?.name,
    orientation === "portrait" ? "竖屏模板 竖版" : "横屏模板 横版",
    aspectRatio,
    description,
  ];
  // Missing and empty parts go first, so an unknown control mode doesn't put "undefined" among the
  // words.
  const joined = (words: readonly (string | undefined)[]) => words.filter(Boolean).join(" ").toLowerCase();
  return {
    layout,
    category,
    kind,
    orientation,
    isOwn: !layout.isBuiltinLayout,
    words: joined([name, genreTag, ...rest]),
    allWords: joined([
      name,
      genreTag,
      LAYOUT_TOP_CATEGORY_BY_ID.get(category)?.name,
      ...rest,
      ...layout.pages.map((page) => page.name),
    ]),
  };
}

export const isPortrait = ({ orientation }: LayoutFacts): boolean => orientation === "portrait";

/** The account's own layouts stand before the built-in ones. */
export const ownFirst = (found: readonly LayoutFacts[]): readonly LayoutFacts[] => [
  ...found.filter(({ isOwn }) => isOwn),
  ...found.filter(({ isOwn }) => !isOwn),
];
