import type { RunningWork } from "../hosting/running-work.ts";
import type { CoreModules } from "./core-modules.ts";
import type { AudioEngines } from "./engines.ts";
import type { Samples } from "./library/samples.ts";

/** What the libraries and jobs work with; the host makes it once. */
export interface Workbench {
  readonly engines: AudioEngines;
  readonly samples: Samples;
  /** What the host lets finish before it stops: saves, and checks for what every account has, which mostly find all of
   * it there. Only what they render makes the host busy. */
  readonly unfinished: RunningWork;
  /** The modules of the account's core bundle; without an owner, of the account served last. */
  core(owner?: string): Promise<CoreModules>;
}
