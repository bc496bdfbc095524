import type { Browser } from "playwright-core";
import type { AntigravityInstallState } from "../../agents/contract.ts";
import { openRecorded, type Answers, type RecordedPage } from "../../common/testing/recorded.ts";
import type { UpdateState } from "../../update/contract.ts";
import type { HallState, PythonEnvReport, WorkshopEntry } from "../contract.ts";

const LOGIN = { message: "", notice: "", kickedOut: false };

export const openLogin = (browser: Browser, state: object, answers: Answers = {}): Promise<RecordedPage> =>
  openRecorded(
    browser,
    "shell/page/login.html",
    {
      state: { ...LOGIN, ...state },
      captcha: { captchaId: "c1", question: "17 + 5 = ?" },
      forgotPassword: { message: "如果账户存在，找回密码邮件已发送到绑定邮箱，请查收。" },
      ...answers,
    },
    { width: 470, height: 650 },
  );

const WORKSHOPS = [
  [
    "effects",
    "特效工坊",
    "用描述或参考图生成技能特效，调节粒子、流光与辉光，供动作与界面直接引用。",
    true,
    "已开放",
  ],
  ["skeleton", "模板角色工坊", "从模板出发制作角色。", true, "已开放"],
  [
    "action",
    "动作工坊",
    "在时间轴上编排角色技能：动作、特效、受击与配音逐帧对齐，导出 Godot 技能包。",
    true,
    "已开放",
  ],
  ["audio", "音频工坊", "分层制作音效与背景音乐，试听、精修、母带一处完成。", true, "内测中"],
].map(([id, name, description, enabled, displayStatus]) => ({
  id,
  name,
  description,
  enabled,
  displayStatus,
})) as unknown as readonly WorkshopEntry[];

/** A signed-in lobby with four workshops and a connected agent. */
export const LOBBY: HallState = {
  online: true,
  serverLatencyMs: 42,
  user: { id: "u1", username: "linxi", email: "linxi@example.com", roles: ["user"] },
  ready: false,
  selectedSystem: null,
  error: "",
  message: "",
  closeToTray: false,
  systems: WORKSHOPS,
  openSystems: [],
  codex: {
    provider: "codex",
    providerName: "ChatGPT",
    providers: [
      { id: "codex", name: "ChatGPT" },
      { id: "antigravity", name: "Antigravity" },
    ],
    connected: true,
    account: { type: "chatgpt", name: "linxi", email: "linxi@example.com" },
    models: [
      {
        id: "gpt-a",
        name: "Model A",
        efforts: ["low", "medium", "high"],
        defaultEffort: "medium",
        isDefault: true,
      },
      { id: "gpt-b", name: "Model B", efforts: ["medium", "max"], defaultEffort: "max", isDefault: false },
    ],
    model: "gpt-a",
    effort: "high",
    error: "",
    errorCode: "",
  },
  version: "1.0.0",
  profile: "local",
  development: false,
};

export const PYTHON_READY: PythonEnvReport = {
  target: "python",
  checked: true,
  ready: true,
  pythonReady: true,
  packagesReady: true,
  managed: false,
  phase: "done",
  message: "所有环境依赖已就绪。",
  log: "",
  executable: "/usr/bin/python3",
  version: "3.12.8",
  missingPackages: [],
  missing: [],
  items: [
    { id: "python", name: "Python 3.9+ 运行环境", status: "ready", detail: "已安装 Python 3.12.8" },
    { id: "numpy", name: "NumPy 音频计算库", status: "ready", detail: "已安装 v2.1.0" },
    { id: "scipy", name: "SciPy 信号处理库", status: "ready", detail: "已安装 v1.14.1" },
  ],
  canCancel: false,
  prompted: true,
};

export const NO_SCIPY: PythonEnvReport = {
  ...PYTHON_READY,
  ready: false,
  packagesReady: false,
  phase: "missing",
  message: "",
  missingPackages: ["scipy"],
  missing: ["scipy"],
  items: PYTHON_READY.items.map((item) =>
    item.id === "scipy"
      ? { ...item, status: "missing" as const, detail: "未安装（音效滤波、解码与空间混响必需）" }
      : item,
  ),
};

export const ANTIGRAVITY_IDLE: AntigravityInstallState = {
  target: "antigravity",
  phase: "idle",
  message: "",
  log: "",
  executable: "",
  canCancel: false,
};

export const UP_TO_DATE = {
  phase: "up-to-date",
  currentVersion: "1.0.0",
  profile: "local",
  message: "已是最新版本",
  progress: 0,
  canRetryDownload: false,
} satisfies UpdateState;

export const openHall = (
  browser: Browser,
  state: Partial<HallState> = {},
  answers: Answers = {},
  size = { width: 1500, height: 1000 },
): Promise<RecordedPage> =>
  openRecorded(
    browser,
    "shell/hall/template-shell.html",
    {
      state: { ...LOBBY, ...state },
      update: UP_TO_DATE,
      pythonEnv: PYTHON_READY,
      antigravity: ANTIGRAVITY_IDLE,
      directory: {
        systems: LOBBY.systems.map((system) => ({
          ...system,
          directory: `C:\\Users\\linxi\\Documents\\TovikWorkshop\\${system.name}`,
        })),
      },
      ...answers,
    },
    size,
  );
