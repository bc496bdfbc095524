import type { Page } from "../../page.ts";
import type { BriefScope, PromptRefImage } from "../state.ts";

export interface Recommended {
  readonly screenType?: string;
  readonly stylePresetId?: string;
  readonly pictureKind?: string;
  readonly pixelScale?: number | null;
  readonly coloringStyle?: string;
  readonly surfaceMaterial?: string;
  readonly aspectRatio?: string;
  readonly imageQuality?: string;
  readonly moduleIds?: readonly string[];
  readonly includeLoginPage?: boolean | null;
  readonly loginLayoutId?: string;
  readonly loginPrompt?: string;
  readonly displayMode?: string;
  readonly uiName?: string;
}

/** What the host answers to an analysis. */
export interface PromptAnalysisResult {
  readonly optimizedPrompt: string;
  readonly recommendedParams?: Recommended;
  readonly summary?: string;
  readonly usedReference?: boolean;
  readonly referenceCount?: number;
}

/** A brief with all that belongs to it, as it was when its analysis began. */
export interface Subject {
  readonly hasContent: boolean;
  readonly nothingToAnalyse: string;
  readonly request: object;
  /** Whether the brief still exists: its dialog may have been opened for something else. */
  isWanted(): boolean;
  /** Whether its composer is the one that the user sees. */
  isOnView(): boolean;
  /** The way back to what stands there now. */
  remember(): () => void;
  /** Takes over the new words and what was recommended, and says so. */
  take(answer: PromptAnalysisResult): { readonly summary: string; readonly note: string };
  readonly done: string;
}

export const dataUrlsOf = (images: readonly PromptRefImage[]): readonly string[] =>
  images.map(({ dataUrl }) => dataUrl);

/** Whether a composer still stands for what it stood for at the beginning. */
export function sameOpening(scope: BriefScope, { store }: Page): () => boolean {
  const opening = store.state.openings[scope];
  return () => store.state.openings[scope] === opening;
}
