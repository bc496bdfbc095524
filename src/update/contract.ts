/** Which releases a client gets. */
export type Channel = "release" | "local";

export type UpdatePhase =
  | "idle"
  | "checking"
  | "up-to-date"
  | "available"
  | "downloading"
  | "verifying"
  | "cancelling"
  | "ready"
  | "installing"
  | "error";

/** The published state of the client's updates. Each publish merges into the one before. */
export interface UpdateState {
  readonly phase: UpdatePhase;
  readonly currentVersion: string;
  readonly profile: Channel;
  /** The text for the user. */
  readonly message: string;
  /** 0 to 100. */
  readonly progress: number;
  readonly latestVersion?: string | null;
  readonly latestRevision?: number;
  readonly notes?: string;
  readonly publishedAt?: string;
  /** Whether the offer or the download consists of steps between releases. */
  readonly incremental?: boolean;
  readonly downloadBytes?: number;
  readonly requiredBytes?: number;
  readonly availableBytes?: number | undefined;
  readonly storageDirectory?: string;
  readonly totalBytes?: number;
  readonly receivedBytes?: number;
  readonly bytesPerSecond?: number;
  readonly idleSeconds?: number;
  readonly retryAttempt?: number;
  /** The step at work, from 1. */
  readonly stepIndex?: number;
  readonly stepTotal?: number;
  readonly errorCode?: string | null;
  readonly canRetryDownload: boolean;
}

/** What the shell asks of the updater, which lives from the process entry to its end. */
export interface Updater {
  readonly state: UpdateState;
  /** The pending operation, if there is one. */
  readonly operation: Promise<unknown> | undefined;
  /** Receives every published state. */
  onState: ((state: UpdateState) => void) | undefined;
  check(): Promise<UpdateState>;
  download(): Promise<UpdateState>;
  cancelDownload(): UpdateState | Promise<UpdateState>;
  /** Hands over to the install worker; the caller must quit then. `test` runs before and after the preparation, and
   * its failure ends the install. */
  install(test: () => Promise<void>): Promise<unknown>;
}

/** The signed page files of one workshop, which may be newer than the shipped ones. */
export interface WorkshopPageCache {
  cached(): Promise<{ readonly directory: string; readonly revision: number } | undefined>;
  /** What the last successful look-up found, without looking again. */
  cachedDirectory(): string | undefined;
  refresh(): Promise<unknown>;
}

export interface NewerPage {
  /** Its document. */
  readonly file: string;
  /** It doesn't come up: never shows it again. A later one is taken as always. */
  readonly giveUp: () => Promise<void>;
}

/** The page files of the whole client. */
export interface ClientPages {
  /** The hall's page, when there is a newer one than the shipped. */
  readonly hall?: NewerPage | undefined;
  readonly workshops: ReadonlyMap<string, WorkshopPageCache>;
  /** Fetches what is newer still. The hall shows it from the next start on. */
  refresh(): Promise<unknown>;
}

/** Left for this start by the install that brought it about, which waits for an answer. */
export interface StartupReceipt {
  readonly file: string;
  readonly token: string;
}

/** What the process entry asks of the updates, before anything else runs. */
export interface UpdateModule {
  /** Takes the receipt out of the environment; fails when it is malformed. */
  take(environment: Record<string, string | undefined>): StartupReceipt | undefined;
  acknowledge(
    receipt: StartupReceipt,
    running: { readonly version: string; readonly revision: number },
  ): Promise<void>;
  /** `app` is the folder of the built client, `cache` where newer page files are kept. */
  openPages(client: {
    readonly app: string;
    readonly version: string;
    readonly cache: string;
  }): Promise<ClientPages>;
  readonly OnlineUpdate: new (options: {
    readonly root: string;
    readonly profile: Channel;
    readonly currentVersion: string;
    readonly currentRevision: number;
    readonly key: string;
    readonly deltaBaseURL: string;
    /** The client that runs. */
    readonly executable: string;
  }) => EntryUpdater;
}

export interface EntryUpdater extends Updater {
  /** Offers a downloaded update again; never fails. */
  restoreReady(): Promise<void>;
  /** Goes on with an unfinished install. An answer means that the caller must quit. */
  resumeInstallation(): Promise<unknown>;
  /** Names the program to run in place of this one, if any. */
  boot(executable: string): Promise<string | undefined>;
  /** The running release has come up well. */
  markReady(): Promise<void>;
  publish(values: Partial<UpdateState>): unknown;
}
