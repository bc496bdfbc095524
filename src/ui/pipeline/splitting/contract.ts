// What the jobs that have a design split give to the splitting and get from it.
import type { UiDecomposeReview, UiWidget } from "../../contract.ts";
import type { Run } from "../../host/contract.ts";
import type { UiImageSpec } from "../../model/image-spec.ts";

/** A design that is to become the layers of one page. The caller has set the job's step and stage. */
export interface DecomposeRequest {
  readonly run: Run;
  readonly conceptDiskPath: string;
  /** The address of the same picture; stands in for the page's background when nothing better is found. */
  readonly conceptImageUrl: string;
  /** The parameters of a job or the fields of a project, with the choices that `resolveDecomposeOptions` reads. */
  readonly params: object;
  readonly spec: Pick<UiImageSpec, "width" | "height" | "canvasWidth" | "canvasHeight">;
  /** "主界面" by default. */
  readonly targetPageName?: string | undefined;
  /** Where in the job's folder the agent works; "decompose" by default. It is emptied first, unless a stopped run of the
   * same split has left its work. */
  readonly subDirName?: string | undefined;
  readonly isSubpage?: boolean | undefined;
  readonly isLoginPage?: boolean | undefined;
  /** The main page's design, which the other pages follow. */
  readonly mainConceptDiskPath?: string | undefined;
  /** One line about what the page is for. */
  readonly subpageHint?: string | undefined;
  readonly onProgress?: ((progress: DecomposeProgress) => void) | undefined;
  /** What the user reads behind the reason when the agent has listed no layers: what is left, and what can be done. */
  readonly advice: string;
}

export type DecomposeProgress =
  | { readonly phase: "analyze" }
  | { readonly phase: "extract"; readonly done: number; readonly total: number }
  | { readonly phase: "review" | "fix"; readonly round: number; readonly fixRounds: number }
  | {
      readonly phase: "reviewed";
      readonly passed: boolean;
      readonly score: number;
      readonly fixRounds: number;
    };

/** A layer that leads to a page of its own. */
export interface SubpageSeed {
  readonly widget: UiWidget;
  readonly moduleId: string;
  readonly subpageTitle: string;
}

/** The layers of a page as they were built from the agent's files. */
export interface BuiltLayers {
  readonly widgets: readonly UiWidget[];
  readonly subpageSeeds: readonly SubpageSeed[];
  /** The design itself when there is no clean background. */
  readonly cleanBackgroundUrl: string;
  /** The agent gave no background of its own, though one may have been made. */
  readonly aiCleanBgMissing: boolean;
  readonly fallbackCropCount: number;
  /** Empty when the agent gave none. */
  readonly panelFrameUrl: string;
  readonly theme: Readonly<Record<string, unknown>>;
}

export interface UiDecomposeResult extends BuiltLayers {
  /** Null unless the user wanted a review. */
  readonly review: UiDecomposeReview | null;
}
