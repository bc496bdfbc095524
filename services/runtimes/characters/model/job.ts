export type JobState =
  | "generating"
  | "editing"
  | "preview_pending"
  | "confirmed"
  | "failed"
  | "interrupted"
  | "cancelled";

export type GenerationStep =
  | "prepare"
  | "reference"
  | "art"
  | "parts"
  | "self_check"
  | "files"
  | "motion"
  | "seal"
  | "preview";

/** One character, from the wish to the confirmed figure: the document `job.json`. */
export interface CharacterJob {
  readonly id: string;
  readonly name: string;
  readonly notes: string;
  readonly templateId: string;
  state: JobState;
  stage: string;
  generationProgress: { step: GenerationStep };
  /** What the figure is played from, with digests. */
  files?: Readonly<Record<string, string>>;
  /** The same once the user has approved the look. */
  confirmedFiles?: Readonly<Record<string, string>>;
  review?: "user_confirmed";
  error?: string;
  /** The job that this one takes over. */
  readonly recoverySource?: string;
  /** Seconds. */
  readonly createdAt: number;
  updatedAt: string;
  confirmedAt?: string;
}

/** Whether it ended without a character, and can be gone on with. */
export const isUnfinished = ({ state }: CharacterJob): boolean =>
  state === "failed" || state === "interrupted" || state === "cancelled";
