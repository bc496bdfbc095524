// The workshop's prompts, for tests of those who read them. What a test doesn't name is as in a new project.
import type { Fields } from "../../common/fields.ts";
import type { UiWidget } from "../contract.ts";
import { resolveUiImageSpec, type UiImageSpec } from "../model/image-spec.ts";
import { normalizeUiProject } from "../model/project.ts";
import { analysisPrompt, type Scope } from "../pipeline/analysis-prompts.ts";
import type { UiSubpagePlanItem } from "../pipeline/concept/concept-job.ts";
import { designPrompt } from "../pipeline/concept/design-prompt.ts";
import { conceptParams } from "../pipeline/concept/params.ts";
import { subpagePrompt } from "../pipeline/concept/subpage-prompt.ts";
import type { EditorRequest } from "../pipeline/editor/editor-job.ts";
import { type ElementWish, iconPrompt, wordArtPrompt } from "../pipeline/editor/element-prompts.ts";
import { partEdit, partPrompt } from "../pipeline/editor/part-edits.ts";
import { screenPrompt } from "../pipeline/editor/screen-prompt.ts";
import { screenRequest } from "../pipeline/editor/screen-request.ts";
import { splitWidgetPrompt } from "../pipeline/editor/split-widget-prompt.ts";
import type { DecomposeRequest } from "../pipeline/splitting/contract.ts";
import { continuationPrompt, decomposePrompt } from "../pipeline/splitting/decompose-prompt.ts";
import { inspectorPrompt, repairPrompt } from "../pipeline/splitting/review-prompts.ts";

/**
 * The project may be raw fields here, because `element` normalizes it before a prompt is made.
 */
type Wish = Omit<ElementWish, "project"> & { readonly project: Fields };
type Size = Pick<UiImageSpec, "width" | "height">;

/**
 * The ratio is named as custom so that the size goes in as width and height of its own. Without a
 * size it is 1920 by 1080.
 */
const specOf = ({ width, height }: Size = { width: 1920, height: 1080 }): UiImageSpec =>
  resolveUiImageSpec({ aspectRatio: "custom", customWidth: width, customHeight: height });

/**
 * The art style stands before the spread, so a wish with its own `artStyle` replaces "guofeng",
 * while a wish without one keeps it. Layouts and a login page can't be asked for through the wish,
 * as they are fixed in the second argument.
 */
const paramsOf = (wish: Fields, spec: UiImageSpec) =>
  conceptParams(
    { artStyle: "guofeng", ...wish },
    { layout: undefined, loginLayout: undefined, wantsLoginPage: false },
    spec,
  );

/** `wish` is what the wizard posts. */
export const design = (wish: Fields, size?: Size, layout: Fields | null = null): string =>
  designPrompt(paramsOf(wish, specOf(size)), layout, specOf(size));

/** A page of the game that the wizard's `wish` began. */
export const subpage = (page: Partial<UiSubpagePlanItem>, wish: Fields = {}, size?: Size): string =>
  subpagePrompt(page as UiSubpagePlanItem, paramsOf(wish, specOf(size)), specOf(size), {
    width: 1280,
    height: 720,
  });

/** `wish` is what the editor posts. */
export const screen = (project: Fields, wish: Fields = {}, size?: Size): string =>
  screenPrompt(
    screenRequest({ project: normalizeUiProject(project), body: wish } as EditorRequest),
    specOf(size),
    undefined,
  );

/**
 * The casts hide that the request holds just `spec` and `params`. If the prompt comes to read
 * another field, it finds undefined at run time and the compiler doesn't complain, so that field
 * must be added here.
 */
export const split = (textRenderMode: "text" | "image", size?: Size): string =>
  decomposePrompt(
    { spec: specOf(size), params: { textRenderMode } } as Partial<DecomposeRequest> as DecomposeRequest,
    "python",
  );

/**
 * Takes no arguments: its text changes only when the prompt's own code does, or the example part
 * given here.
 */
export const continuation = (): string =>
  continuationPrompt({ hasBackground: false, parts: ["parts/w_1.png（玩家头像）"] }, "python");

export const review = (): string => inspectorPrompt("主界面", 1, "image", 0);

/**
 * Speaks of the same page as `review`, so that both texts can be read as belonging to one screen.
 */
export const repair = (): string =>
  repairPrompt({ page: "主界面", score: 70, round: 1, most: 2, textRenderMode: "image", python: "python" });

/**
 * The order matters: the wish is spread over the empty texts, but the project comes after it and
 * is therefore normalized in every case, even when none is given. With `{ subject: "sword" }`,
 * `wish` and `styleHint` stay empty. A field that is passed as undefined still overwrites its
 * empty text.
 */
const element = ({ project, ...wish }: Partial<Wish>): ElementWish => ({
  subject: "",
  wish: "",
  styleHint: "",
  ...wish,
  project: normalizeUiProject(project),
});

export const icon = (wish: Partial<Wish>): string => iconPrompt(element(wish));

export const wordArt = (wish: Partial<Wish>): string => wordArtPrompt(element(wish));

/**
 * `mode` is the key by which `partEdit` finds the edit; the wish is the user's additional text and
 * may stay empty.
 */
export const edit = (mode: string, wish = ""): string =>
  partPrompt(normalizeUiProject({}), "任务面板", partEdit(mode), wish);

/**
 * The cast lets a widget through that has nothing but its size, 300 by 60. Any other field the
 * prompt might read would be undefined.
 */
export const splitWidget = (wish = ""): string =>
  splitWidgetPrompt({ w: 300, h: 60 } as UiWidget, "体力栏", wish, "python");

/**
 * The scope comes second, so a test that names only its wish gets the analysis of the main screen.
 */
export const analysis = (wish: Fields, scope: Scope = "main"): string => analysisPrompt(scope, wish, 0);
