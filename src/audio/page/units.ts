import { Audition, Players } from "./audition.ts";
import { BgmDialog } from "./create/bgm-dialog.ts";
import { CreateDialog } from "./create/create-dialog.ts";
import { HighQuality } from "./create/high-quality.ts";
import { DeleteJobDialog } from "./jobs/delete-job-dialog.ts";
import { Jobs } from "./jobs/jobs.ts";
import { InfoDialog } from "./library/info-dialog.ts";
import { Library } from "./library/library.ts";
import { TaxonomyDialog } from "./library/taxonomy-dialog.ts";
import { Mastering } from "./mastering/mastering.ts";
import type { PageStore } from "./store.ts";
import { LayerPickers } from "./studio/layer-pickers.ts";
import { Studio } from "./studio/studio.ts";

/** What the user can do in the page. All of it works on the one state of the store. */
export interface Units {
  readonly store: PageStore;
  readonly players: Players;
  readonly audition: Audition;
  readonly library: Library;
  readonly jobs: Jobs;
  readonly deletion: DeleteJobDialog;
  readonly studio: Studio;
  readonly pickers: LayerPickers;
  readonly info: InfoDialog;
  readonly taxonomy: TaxonomyDialog;
  readonly hq: HighQuality;
  readonly create: CreateDialog;
  readonly music: BgmDialog;
  readonly mastering: Mastering;
}

export function makeUnits(store: PageStore): Units {
  const players = new Players(store);
  const jobs = new Jobs(store, () => library.reloadQuietly());
  const hq = new HighQuality(store, jobs);
  const library: Library = new Library(store, {
    expectJobs: () => jobs.expectJobs(),
    announce: (completed) => jobs.announce(completed),
    takeHqStatus: (status) => hq.takeHqStatus(status),
  });
  const studio = new Studio(store, library, jobs, players);
  const create = new CreateDialog(store, library, jobs, studio, hq);
  return {
    store,
    players,
    jobs,
    hq,
    library,
    studio,
    create,
    audition: new Audition(store, players),
    deletion: new DeleteJobDialog(store, jobs, library),
    pickers: new LayerPickers(store, studio),
    info: new InfoDialog(store, library),
    taxonomy: new TaxonomyDialog(store, library),
    music: new BgmDialog(store, library, jobs, hq, create),
    mastering: new Mastering(store, library, players),
  };
}
