/**
 * One notification of the agent, or one request of it. Its members come from an outside program:
 * read them with `turnParams` of agents.ts.
 */
export interface AgentEvent {
  readonly method: string;
  readonly params: Readonly<Record<string, unknown>>;
  /** Present only on a request of the agent, which waits for a reply through `send`. */
  readonly id?: number | string;
}

/** The answer of one call, an outside program's too. */
export type AgentResult = Readonly<Record<string, unknown>>;

/** The one interface behind which every agent program stands. */
export interface AgentBridge {
  /** Connects, or connects again, and tells who is signed in. */
  account(): Promise<AgentAccount>;
  /** One call by its app-server name; it starts nothing and fails when not connected. */
  rpc(method: string, params: Readonly<Record<string, unknown>>): Promise<AgentResult>;
  /** Writes a raw message: the reply to a request of the agent. */
  send(message: AgentReply): void;
  /** Ends the connection and fails everything that waits with `error`. */
  close(error?: Error): void;
}

export type AgentReply = { readonly id: number | string } & (
  | { readonly result: unknown }
  | { readonly error: { readonly code: number; readonly message: string } }
);

/** Makes a bridge whose agent starts in `directory`. */
export type AgentBridgeFactory = (directory: string, event: (event: AgentEvent) => void) => AgentBridge;

export interface AgentAccount {
  readonly type: string;
  readonly name: string;
  readonly email?: string;
  readonly planType?: string | null;
  readonly credentialSource?: string | null;
  readonly requiresOpenaiAuth?: boolean;
}

export type AgentProvider = "codex" | "antigravity";

export interface AgentModel {
  readonly id: string;
  readonly name: string;
  readonly efforts: readonly string[];
  readonly defaultEffort: string | undefined;
  readonly isDefault: boolean;
}

/** The published state of the agent connection: a fresh object on every change. */
export interface LocalCodexState {
  readonly provider: AgentProvider;
  readonly providerName: string;
  readonly providers: readonly { readonly id: AgentProvider; readonly name: string }[];
  readonly connected: boolean;
  readonly authenticated: boolean;
  readonly account: AgentAccount | null;
  readonly models: readonly AgentModel[];
  readonly model: string | null;
  readonly effort: string | null;
  readonly reconnecting?: boolean;
  /** 1 or 2, only while a connection is tried again. */
  readonly retryAttempt?: number;
  /** The text for the user, empty when there is nothing to say. */
  readonly error: string;
  /** For example `ANTIGRAVITY_CLI_MISSING` or `ANTIGRAVITY_AUTH_REQUIRED`. */
  readonly errorCode: string;
}

/** What a workshop host needs of the agent connection. */
export interface AgentConnection {
  readonly state: LocalCodexState;
  readonly bridge: AgentBridge | undefined;
  readonly owner: string | null;
  refresh(owner: string, reconnect?: boolean, provider?: string): Promise<LocalCodexState>;
  select(owner: string, choice: AgentChoice): Promise<LocalCodexState>;
}

export interface AgentChoice {
  readonly provider?: string;
  readonly model: string;
  readonly effort: string;
}

/** The user's agent, ready to work. */
export interface ReadyAgent {
  readonly bridge: AgentBridge;
  /** As the user knows it. */
  readonly name: string;
  readonly model: string;
  readonly effort: string | null;
}

export type TurnInput =
  | { readonly type: "text"; readonly text: string }
  /** Left out when there is no such file. */
  | { readonly type: "localImage"; readonly path: string };

/** One turn that a host has the agent take. */
export interface TurnWish {
  readonly agent: ReadyAgent;
  /** Where the agent stands. */
  readonly folder: string;
  /** Whether it may write in its folder and use the network. */
  readonly sandbox: "read-only" | "workspace-write";
  readonly input: readonly TurnInput[];
  /** What the agent is told ahead of all input. */
  readonly instructions?: string;
  /** Ends the agent's work, whatever state it is in. */
  readonly signal?: AbortSignal;
  /** After so long the agent is stopped, and the turn ends as "late" with what it has made. */
  readonly limitMs?: number;
  /** The agent has opened a thread and gets its input now. */
  readonly onThread?: () => void;
  readonly onEvent?: (event: AgentEvent, params: TurnParams) => void;
  /** The turn has ended for its host. `left` resolves once the agent has been told, and has answered. */
  readonly onLeave?: (left: Promise<void>) => void;
}

export interface TurnEnd {
  readonly threadId: string;
  /** "completed", "failed" or "interrupted" by the agent's word, or "late". */
  readonly status: string;
  /** The last message, with the answer that it may only close, or what has come of a message that was not finished. */
  readonly text: string;
  /** The agent's own words on a failure; else empty. */
  readonly error: string;
  /** Pictures that the agent has made: files, and data in base64. */
  readonly savedImagePaths: readonly string[];
  readonly imageResults: readonly string[];
}

/** The members of a turn's events that hosts read, checked; what had another form is absent. */
export interface TurnParams {
  readonly threadId: string | undefined;
  readonly turnId: string | undefined;
  readonly turn: AgentTurn | undefined;
  readonly item: AgentItem | undefined;
  readonly itemId: string | undefined;
  readonly delta: string | undefined;
  readonly error: AgentTurnError | undefined;
  readonly willRetry: boolean | undefined;
  /** Of `bridge/…` events. */
  readonly message: string | undefined;
}

export interface AgentTurn {
  readonly id: string;
  /** "completed", "failed" or "interrupted" once it has ended. */
  readonly status: string | undefined;
  readonly error: AgentTurnError | undefined;
}

export interface AgentTurnError {
  readonly message: string;
  readonly codexErrorInfo: unknown;
  readonly additionalDetails: unknown;
}

/** One step of a turn; `type` tells which of the other members it has. */
export interface AgentItem {
  readonly id: string;
  readonly type: string;
  readonly text: string | undefined;
  readonly tool: string | undefined;
  readonly command: string | undefined;
  readonly changes: readonly { readonly path: string }[] | undefined;
  readonly savedPath: string | undefined;
  readonly result: string | undefined;
  readonly status: string | undefined;
}

export type PythonPhase =
  | "idle"
  | "checking"
  | "done"
  | "missing"
  | "installing"
  | "verifying"
  | "error"
  | "cancelled";

export interface PythonPackages {
  /** The module's version, "ok" when it names none, null when it can't be imported. */
  readonly numpy: string | null;
  readonly scipy: string | null;
}

export interface PythonEnvItem {
  readonly id: "python" | "numpy" | "scipy";
  readonly name: string;
  readonly status: "ready" | "missing";
  readonly detail: string;
}

/** The published state of the Python environment; every receiver gets a copy. */
export interface PythonEnvState {
  readonly target: "python";
  readonly checked: boolean;
  readonly ready: boolean;
  readonly pythonReady: boolean;
  readonly packagesReady: boolean;
  readonly managed: boolean;
  readonly phase: PythonPhase;
  readonly message: string;
  readonly log: string;
  readonly executable: string;
  readonly version: string;
  readonly packages?: PythonPackages;
  readonly missingPackages: readonly string[];
  readonly missing: readonly string[];
  readonly items: readonly PythonEnvItem[];
  readonly canCancel: boolean;
}

/** The published state of the Antigravity installer; every receiver gets a copy. */
export interface AntigravityInstallState {
  readonly target: "antigravity";
  readonly phase: "idle" | "checking" | "installing" | "verifying" | "done" | "error" | "cancelled";
  readonly message: string;
  readonly log: string;
  readonly executable: string;
  readonly canCancel: boolean;
}
