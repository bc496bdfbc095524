import path from "node:path";
import {
  Antigravity,
  AntigravityInstaller,
  Codex,
  LocalCodex,
  PythonEnvInstaller,
} from "../agents/agents.ts";
import { background } from "../common/background.ts";
import { PythonReports } from "./hall/python-reports.ts";
import type { Ground } from "./open-ground.ts";

/** The user's agent, and the tools that the client installs. */
export interface Agents {
  readonly localCodex: LocalCodex;
  readonly antigravity: AntigravityInstaller;
  readonly pythonEnv: PythonEnvInstaller;
  readonly pythonReports: PythonReports;
}

export function openAgents(ground: Ground): Agents {
  const { app, paths, life, data, settings, hosts, state, hall, happenings, selfCheck } = ground;
  const localCodex = new LocalCodex(
    path.join(data, "codex-connection"),
    selfCheck?.agents ?? {
      codex: (directory, event) =>
        new Codex(directory, event, { onRequest: (request) => hosts.table.effects?.event(request) ?? false }),
      antigravity: (directory, event) => new Antigravity(directory, event),
    },
    {
      onEvent: (event) => hosts.event(event),
      onState({ reconnecting }) {
        state.notify();
        if (!reconnecting) happenings.emit("agentSettled", undefined);
      },
    },
  );
  state.include(() => ({ codex: localCodex.state }));
  const antigravity = new AntigravityInstaller({ onState: (status) => hall.tell("antigravity", status) });
  const pythonEnv = new PythonEnvInstaller({
    dataDir: data,
    getSavedPath: () => settings.values.pythonPath ?? "",
    onState: (status) => pythonReports.pushEnvState(status),
  });
  const pythonReports = new PythonReports({
    installer: pythonEnv,
    settings,
    state,
    push: (report) => hall.tell("pythonEnv", report),
    usePython: (executable) => hosts.usePython(executable),
  });

  happenings.on("signedIn", ({ id }) => {
    background("Agent", localCodex.refresh(id));
    if (!paths.smoke) background("Python environment", pythonReports.runPostLoginEnvCheck(id));
  });
  happenings.on("ending", () => {
    pythonReports.forget();
    pythonEnv.cancel();
  });
  happenings.on("ended", () => localCodex.close());
  life.defer(() => {
    antigravity.cancel();
    pythonEnv.cancel();
  });
  app.beforeQuit(() => localCodex.close());
  return { localCodex, antigravity, pythonEnv, pythonReports };
}
