import type { CoreModules } from "./core-modules.ts";
import type { AudioEngines } from "./engines.ts";
import type { Samples } from "./samples.ts";

/** What the libraries and jobs work with; the host makes it once. */
export interface Workbench {
  readonly engines: AudioEngines;
  readonly samples: Samples;
  /** The modules of the account's core bundle; without an owner, of the account served last. */
  core(owner?: string): Promise<CoreModules>;
}
