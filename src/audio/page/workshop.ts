import type { Audition } from "./audition.ts";
import type { CreateDialog } from "./create-dialog.ts";
import type { DeleteJobDialog } from "./delete-job-dialog.ts";
import type { InfoDialog } from "./info-dialog.ts";
import type { Jobs } from "./jobs.ts";
import type { Library } from "./library.ts";
import type { MasteringConsole } from "./mastering.ts";
import type { MusicDialog } from "./music-dialog.ts";
import type { Studio } from "./studio.ts";
import type { TaxonomyDialog } from "./taxonomy-dialog.ts";

/** Everything that the page is made of. Views reach from here what their buttons open. */
export interface Workshop {
  readonly library: Library;
  readonly jobs: Jobs;
  readonly audition: Audition;
  readonly create: CreateDialog;
  readonly studio: Studio;
  readonly info: InfoDialog;
  readonly taxonomy: TaxonomyDialog;
  readonly music: MusicDialog;
  readonly mastering: MasteringConsole;
  readonly deletion: DeleteJobDialog;
}
