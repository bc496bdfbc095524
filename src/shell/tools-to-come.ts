import type { AntigravityInstallState, PythonEnvState } from "../agents/contract.ts";

/** Stands where the installers will be: nothing is installed, and nothing can be. */
export class PythonEnvInstaller {
  readonly running = undefined;
  readonly state: PythonEnvState = {
    target: "python",
    checked: false,
    ready: false,
    pythonReady: false,
    packagesReady: false,
    managed: false,
    phase: "idle",
    message: "正在等待环境依赖检测…",
    log: "",
    executable: "",
    version: "",
    missingPackages: ["numpy", "scipy"],
    missing: ["Python 3.9+", "numpy", "scipy"],
    items: [],
    canCancel: false,
  };
  constructor(_options: {
    dataDir: string;
    getSavedPath: () => string;
    onState: (s: PythonEnvState) => void;
  }) {}
  check = async (): Promise<PythonEnvState> => this.state;
  start = async (): Promise<PythonEnvState> => this.state;
  cancel = (): PythonEnvState => this.state;
}

export class AntigravityInstaller {
  readonly running = undefined;
  readonly state: AntigravityInstallState = {
    target: "antigravity",
    phase: "idle",
    message: "",
    log: "",
    executable: "",
    canCancel: false,
  };
  constructor(_options: { onState: (s: AntigravityInstallState) => void }) {}
  start = async (): Promise<AntigravityInstallState> => this.state;
  cancel = (): AntigravityInstallState => this.state;
  openLogin = async (): Promise<unknown> => this.state;
}
