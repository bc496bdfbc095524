import type { PythonEnvState } from "../../agents/contract.ts";
import type { ClientState } from "../client-state.ts";
import type { PythonEnvReport } from "../contract.ts";

export interface PythonReportsOptions {
  readonly installer: { readonly state: PythonEnvState; check(): Promise<PythonEnvState> };
  readonly settings: {
    readonly values: { readonly pythonPath?: string | undefined; readonly pythonEnvPrompted: boolean };
    change(values: { readonly pythonPath?: string; readonly pythonEnvPrompted?: boolean }): void;
  };
  readonly state: ClientState;
  readonly push: (report: PythonEnvReport) => void;
  /** Hands the interpreter to the hosts that run Python. */
  readonly usePython: (executable: string) => void;
}

type Opening = Pick<PythonEnvReport, "autoOpen" | "firstTime">;

/** Tells the hall about the Python environment, and the hosts which interpreter to run. */
export class PythonReports {
  readonly #options: PythonReportsOptions;
  #checkedFor: string | undefined;

  constructor(options: PythonReportsOptions) {
    this.#options = options;
  }

  /** What the hall gets to read. */
  buildEnvPayload(status: PythonEnvState, opening: Opening = {}): PythonEnvReport {
    return { ...status, prompted: this.#options.settings.values.pythonEnvPrompted, ...opening };
  }

  pushEnvState(status: PythonEnvState, opening?: Opening): void {
    this.syncAudioPythonPath(status);
    this.#options.push(this.buildEnvPayload(status, opening));
  }

  /** Puts a ready interpreter to use, and remembers the managed one for the next start. */
  syncAudioPythonPath({ ready, executable, managed }: PythonEnvState): void {
    const { settings, usePython } = this.#options;
    if (!ready || !executable) return;
    usePython(executable);
    if (managed && settings.values.pythonPath !== executable) settings.change({ pythonPath: executable });
  }

  /** The look at the environment that follows a sign-in. It offers the installation by itself once, ever. */
  async runPostLoginEnvCheck(userId: string): Promise<void> {
    const { installer, settings, state } = this.#options;
    if (this.#checkedFor === userId && installer.state.checked)
      return this.pushEnvState(installer.state, { autoOpen: false });
    this.#checkedFor = userId;
    const status = await installer.check().catch(() => undefined);
    if (!status || state.owner !== userId || status.ready) return;
    const firstTime = !settings.values.pythonEnvPrompted;
    if (firstTime) settings.change({ pythonEnvPrompted: true });
    this.pushEnvState(status, { autoOpen: firstTime, firstTime });
  }

  /** The next sign-in looks again, even of the same account. */
  forget(): void {
    this.#checkedFor = undefined;
  }
}
