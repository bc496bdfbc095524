import { setTimeout as pause } from "node:timers/promises";
import type {
  AgentConnection,
  AntigravityInstallState,
  LocalCodexState,
  PythonEnvState,
} from "../../agents/contract.ts";
import { answerOf, type Answers } from "../../common/answers.ts";
import { background } from "../../common/background.ts";
import { exactText, fieldsOf } from "../../common/fields.ts";
import type { TaskRequests } from "../../tasks/contract.ts";
import type { Updater, UpdateState } from "../../update/contract.ts";
import type { ClientState } from "../client-state.ts";
import type { EnterWorkshop, HallRequests, PythonEnvReport } from "../contract.ts";
import type { Settings } from "../settings.ts";
import type { CloseFlow } from "../window/close-flow.ts";
import type { StorageFolders } from "../workshops/storage-folders.ts";
import type { SystemViews } from "../workshops/system-views.ts";
import type { UnsavedEdits } from "../workshops/unsaved-edits.ts";
import type { Workshops } from "../workshops/workshops.ts";

/** A tool that the client can install. */
export interface Installer<State> {
  readonly state: State;
  /** There while an installation runs. */
  readonly running: unknown;
  /** Resolves when the installation has ended, in whatever way. */
  start(): Promise<State>;
  cancel(): State | Promise<State>;
}

export interface HallServices {
  readonly state: ClientState;
  readonly settings: Settings;
  readonly views: SystemViews;
  readonly edits: UnsavedEdits;
  readonly workshops: Workshops;
  readonly storage: StorageFolders;
  readonly closeFlow: CloseFlow;
  readonly setCloseToTray: (on: boolean) => void;
  readonly taskTrayBounds: () => void;
  /** What the hall asks of the tasks, answered. */
  readonly tasks: Answers<TaskRequests>;
  /** Fails when a workshop can't tell. */
  readonly anyBusy: () => Promise<boolean>;
  readonly localCodex: AgentConnection & {
    selectProvider(owner: string, provider: string): Promise<LocalCodexState>;
  };
  readonly pythonEnv: Installer<PythonEnvState> & { check(): Promise<PythonEnvState> };
  readonly pythonReports: {
    buildEnvPayload(status: PythonEnvState): PythonEnvReport;
    syncAudioPythonPath(status: PythonEnvState): void;
  };
  readonly antigravity: Installer<AntigravityInstallState> & {
    /** Opens a console where the user signs in. */
    openLogin(): Promise<unknown>;
  };
  readonly updater: Updater | undefined;
  readonly refreshPages: () => Promise<unknown>;
  /** Only an installed client outside a self-check replaces itself. */
  readonly installsUpdates: boolean;
  readonly signOut: () => Promise<void>;
  readonly quit: () => void;
}

/** Served whether or not somebody is signed in; some check it themselves. */
const FREE: ReadonlySet<string> = new Set([
  "state",
  "overlay",
  "closeToTray",
  "closeDecision",
  "enter",
  "reload",
  "close",
  "lobby",
  "tasks",
  "autoShutdown",
  "taskDetail",
  "taskMedia",
  "operateTask",
  "directory",
  "update",
  "pythonEnv",
] satisfies (keyof HallRequests)[]);

const PAGES_AFTER_DOWNLOAD_MS = 3000;

/** Answers everything that the hall page asks. */
export function shellAction(
  services: HallServices,
): (request: string, argument: unknown) => Promise<unknown> {
  const { state } = services;
  const answers = hallAnswers(services);
  return async (request, argument) => {
    if (!FREE.has(request) && !state.owner) throw new Error("请先登录");
    const answer = answerOf(answers, request);
    if (!answer) throw new Error("无效客户端操作");
    return answer(argument);
  };
}

function hallAnswers(services: HallServices): Answers<HallRequests> {
  const { state, views, workshops, storage, tasks, anyBusy, localCodex } = services;
  /** The signed-in account, while no work is under way. */
  const idleOwner = async (refusal: string): Promise<string> => {
    if (await anyBusy()) throw new Error(refusal);
    if (!state.owner) throw new Error("请先登录");
    return state.owner;
  };
  const agentOwner = () => idleOwner("制作中不能更改连接或模型");

  return {
    state: () => state.notify(),
    overlay(open) {
      views.overlayOpen = open === true;
      services.taskTrayBounds();
      return {};
    },
    closeToTray(on) {
      services.setCloseToTray(on === true);
      return state.hallState();
    },
    closeDecision(value) {
      const { decision, closeToTray } = fieldsOf(value);
      services.closeFlow.decide({
        ...((decision === "tray" || decision === "quit") && { decision }),
        ...(typeof closeToTray === "boolean" && { closeToTray }),
      });
      return { ok: true };
    },

    async enter(wanted) {
      await workshops.enter(enterRequest(wanted));
      return null;
    },
    reload: (id) => workshops.reload(exactText(id)),
    close: (id) => workshops.close(exactText(id)),
    async lobby() {
      await workshops.lobby();
      return {};
    },

    ...tasks,

    directory(request) {
      const { method, system, directory } = fieldsOf(request);
      return storage.chooseDirectory(exactText(method) ?? "", exactText(system) ?? "", directory);
    },
    update: (method) => updateAnswer(services, exactText(method)),
    pythonEnv: (method) => pythonEnvAnswer(services, exactText(method) ?? "status"),

    reconnectAgent: async () => localCodex.refresh(await agentOwner(), true),
    selectProvider: async (provider) =>
      localCodex.selectProvider(await agentOwner(), exactText(provider) ?? ""),
    async selectModel(choice) {
      const { model, effort } = fieldsOf(choice);
      return localCodex.select(await agentOwner(), {
        model: exactText(model) ?? "",
        effort: exactText(effort) ?? "",
      });
    },
    antigravity: (method) => antigravityAnswer(services, exactText(method) ?? "status", idleOwner),
    async signOut() {
      if (!(await services.edits.mayGo())) return {};
      await idleOwner("制作中，请结束当前任务后再退出登录");
      await services.signOut();
      return {};
    },
  };
}

function enterRequest(value: unknown): EnterWorkshop {
  const { system, page, mapId, jobId, kind } = fieldsOf(value);
  return {
    ...(typeof system === "string" && { system }),
    ...((page === "tasks" || page === "map-editor") && { page }),
    ...(typeof mapId === "string" && { mapId }),
    ...(typeof jobId === "string" && { jobId }),
    ...(typeof kind === "string" && { kind }),
  };
}

async function updateAnswer(services: HallServices, method: string | undefined): Promise<UpdateState> {
  const { updater, refreshPages, anyBusy, installsUpdates, edits, quit } = services;
  if (!updater) throw new Error("当前无法检查更新");
  switch (method) {
    case "status":
      return updater.state;
    case "check":
      background("Refreshing pages", refreshPages());
      return updater.check();
    case "download": {
      const pages = refreshPages().catch(() => {});
      const result = await updater.download();
      if (result.phase === "ready")
        await Promise.race([pages, pause(PAGES_AFTER_DOWNLOAD_MS, undefined, { ref: false })]);
      return result;
    }
    case "cancel":
      return updater.cancelDownload();
    case "install":
      if (!installsUpdates) throw new Error("测试运行不能安装更新");
      if (!(await edits.mayGo())) return updater.state;
      await updater.install(async () => {
        if (await anyBusy()) throw new Error("制作中不能重启更新");
      });
      quit();
      return updater.state;
    default:
      throw new Error("无效更新操作");
  }
}

async function pythonEnvAnswer(services: HallServices, method: string): Promise<PythonEnvReport> {
  const { pythonEnv, pythonReports, state, settings, anyBusy } = services;
  const report = (status: PythonEnvState) => pythonReports.buildEnvPayload(status);
  if (method === "status") return report(pythonEnv.state);
  if (!state.owner) throw new Error("请先登录");
  switch (method) {
    case "check":
      return report(await pythonEnv.check());
    case "cancel":
      return report(await pythonEnv.cancel());
    case "dismiss":
      if (!settings.values.pythonEnvPrompted) settings.change({ pythonEnvPrompted: true });
      return report(pythonEnv.state);
    case "start":
      if (await anyBusy()) throw new Error("制作中不能安装环境依赖");
      if (!pythonEnv.running)
        background(
          "Installing the Python environment",
          pythonEnv.start().then((status) => pythonReports.syncAudioPythonPath(status)),
        );
      return report(pythonEnv.state);
    default:
      throw new Error("无效环境检测操作");
  }
}

async function antigravityAnswer(
  { antigravity, localCodex, state, anyBusy }: HallServices,
  method: string,
  idleOwner: (refusal: string) => Promise<string>,
): Promise<AntigravityInstallState> {
  switch (method) {
    case "status":
      return antigravity.state;
    case "cancel":
      return antigravity.cancel();
    case "login":
      await antigravity.openLogin();
      return antigravity.state;
    case "start": {
      const owner = await idleOwner("制作中不能安装 Antigravity CLI");
      const install = async () => {
        const { phase } = await antigravity.start();
        if (phase !== "done" || state.owner !== owner || (await anyBusy())) return; // work would lose its agent
        await localCodex.refresh(owner, true, "antigravity");
      };
      if (!antigravity.running) background("Installing the Antigravity CLI", install());
      return antigravity.state;
    }
    default:
      throw new Error("无效安装操作");
  }
}
