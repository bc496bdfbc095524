import { mkdir, readFile } from "node:fs/promises";
import path from "node:path";
import { background } from "../common/background.ts";
import { errorCode, errorMessage, missingIs } from "../common/error-message.ts";
import { reasonText } from "../common/failure-text.ts";
import { KeyLock } from "../common/key-lock.ts";
import { exactText, fieldsOf, firstText, isFields, listOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { save } from "../common/save.ts";
import { Antigravity } from "./antigravity.ts";
import { Codex } from "./codex.ts";
import { connectWithRetry, type RetryOptions } from "./connect-with-retry.ts";
import type {
  AgentBridge,
  AgentBridgeFactory,
  AgentChoice,
  AgentConnection,
  AgentEvent,
  AgentModel,
  AgentProvider,
  LocalCodexState,
} from "./contract.ts";
import { turnParams } from "./turn-params.ts";

/** The agents that the client knows, in the order in which they are offered. */
const PROVIDERS: readonly { readonly id: AgentProvider; readonly name: string }[] = [
  { id: "codex", name: "ChatGPT" },
  { id: "antigravity", name: "Antigravity" },
];

export type BridgeFactories = Partial<Record<AgentProvider, AgentBridgeFactory>>;

export interface LocalCodexOptions extends Pick<RetryOptions, "wait" | "delays"> {
  readonly onEvent?: (event: AgentEvent) => void;
  readonly onState?: (state: LocalCodexState, owner: string | null) => void;
  readonly onRetry?: (state: LocalCodexState) => void;
  /** More factories beside a single one. */
  readonly factories?: BridgeFactories;
}

interface Choice {
  readonly model: string | undefined;
  readonly effort: string | undefined;
}

const REAL: BridgeFactories = {
  codex: (directory, event) => new Codex(directory, event),
  antigravity: (directory, event) => new Antigravity(directory, event),
};

/** An agent that ends again within this time is left alone. */
const STEADY_MS = 60_000;

const unsupported = () => new Error("不支持的 AI 引擎");
const sessionEnded = () => new Error("客户端连接会话已结束");

/** The client's one connection to the user's own AI agent, with the models and the choice that belong to it. */
export class LocalCodex implements AgentConnection {
  readonly providers: LocalCodexState["providers"];
  readonly #directory: string;
  readonly #factories: BridgeFactories;
  readonly #options: LocalCodexOptions;
  #provider: AgentProvider;
  #bridge: AgentBridge | undefined;
  #bridgeProvider: AgentProvider | undefined;
  /** What `models.json` holds: each account's own choice. */
  #preferences = new Map<string, Fields>();
  /** Raised by every `close`: what began before it may change nothing any more. */
  #epoch = 0;
  /** One change of the connection at a time, in the order asked for. */
  readonly #queue = new KeyLock<"connection">();
  #owner: string | null = null;
  /** When the agent last ended by itself. */
  #lostAt = -Infinity;
  #state: LocalCodexState;

  constructor(
    directory: string,
    factories: BridgeFactories | AgentBridgeFactory = REAL,
    options: LocalCodexOptions = {},
  ) {
    this.#directory = directory;
    this.#factories =
      typeof factories === "function" ? { codex: factories, ...options.factories } : factories;
    this.#options = options;
    const offered = PROVIDERS.filter(({ id }) => this.#factories[id]);
    this.providers = offered.length > 0 ? offered : PROVIDERS.slice(0, 1);
    this.#provider = this.providers[0]?.id ?? "codex";
    this.#state = this.#emptyState({});
  }

  get state(): LocalCodexState {
    return this.#state;
  }

  get bridge(): AgentBridge | undefined {
    return this.#bridge;
  }

  get models(): readonly AgentModel[] {
    return this.#state.models;
  }

  get owner(): string | null {
    return this.#owner;
  }

  /** Connects the owner's agent or looks whether it still stands. A failure is in the state that this answers. */
  refresh(owner: string, reconnect = false, provider?: string): Promise<LocalCodexState> {
    const epoch = this.#epoch;
    return this.#queue.run("connection", () => this.#refreshQueued(owner, epoch, reconnect, provider));
  }

  /** Keeps the provider as the owner's choice and connects to it. */
  async selectProvider(owner: string, provider: string): Promise<LocalCodexState> {
    const known = this.#known(provider);
    const epoch = this.#epoch;
    return this.#queue.run("connection", async () => {
      this.#check(epoch);
      await this.#loadPreferences();
      await this.#keep(owner, { ...this.#preferences.get(owner), provider: known });
      this.#check(epoch);
      return this.#refreshQueued(owner, epoch, true, known);
    });
  }

  /** Keeps model and effort as the owner's choice. Another provider than the current one is connected instead. */
  async select(owner: string, { provider, model, effort }: AgentChoice): Promise<LocalCodexState> {
    if (provider && provider !== this.#provider) return this.selectProvider(owner, provider);
    const epoch = this.#epoch;
    return this.#queue.run("connection", async () => {
      this.#check(epoch);
      const name = this.#providerName();
      if (!this.#state.connected) throw new Error(`请先连接本机 ${name}`);
      if (!this.models.some((each) => each.id === model && each.efforts.includes(effort)))
        throw new Error(`该模型或推理强度不受本机 ${name} 支持`);
      const old = this.#preferences.get(owner);
      const providers = fieldsOf(old?.providers);
      await this.#keep(owner, {
        ...old,
        provider: this.#provider,
        model,
        effort,
        providers: { ...providers, [this.#provider]: { model, effort } },
      });
      this.#check(epoch);
      return this.#publish({ ...this.#state, model, effort });
    });
  }

  /** Ends the connection at once: at sign-out, quit and power-off. */
  close(): void {
    this.#epoch++;
    this.#disconnectBridge();
    this.#owner = null;
    this.#publish(this.#emptyState({ reconnecting: false }));
  }

  #check(epoch: number): void {
    if (epoch !== this.#epoch) throw sessionEnded();
  }

  #known(provider: string): AgentProvider {
    const found = PROVIDERS.find(({ id }) => id === provider && this.#factories[id]);
    if (!found) throw unsupported();
    return found.id;
  }

  #providerName(): string {
    return PROVIDERS.find(({ id }) => id === this.#provider)?.name ?? this.#provider;
  }

  get #identity(): Pick<LocalCodexState, "provider" | "providerName" | "providers"> {
    return { provider: this.#provider, providerName: this.#providerName(), providers: this.providers };
  }

  #emptyState(occasion: Partial<LocalCodexState>): LocalCodexState {
    return {
      ...this.#identity,
      connected: false,
      authenticated: false,
      account: null,
      models: [],
      model: null,
      effort: null,
      error: "",
      errorCode: "",
      ...occasion,
    };
  }

  #publish(state: LocalCodexState): LocalCodexState {
    this.#state = state;
    this.#options.onState?.(state, this.#owner);
    return state;
  }

  async #refreshQueued(
    owner: string,
    epoch: number,
    reconnect: boolean,
    requested?: string,
  ): Promise<LocalCodexState> {
    if (epoch !== this.#epoch) return this.#state;
    this.#owner = owner;
    await this.#loadPreferences().catch(() => {}); // the previous ones serve until the models are listed
    if (epoch !== this.#epoch) return this.#state;
    const saved = this.#preferences.get(owner)?.provider;
    const target = requested
      ? this.#known(requested)
      : (this.providers.find(({ id }) => id === saved && this.#factories[id])?.id ?? this.#provider);
    const switching = target !== this.#provider || (this.#bridge && this.#bridgeProvider !== target);
    this.#provider = target;
    if (reconnect || switching) {
      this.#leaveBridge();
      this.#publish(this.#emptyState({ reconnecting: true }));
    }
    try {
      return await connectWithRetry(() => this.#refreshOnce(owner, epoch, target), {
        ...this.#options,
        onRetry: ({ attempt, error }) => {
          if (epoch !== this.#epoch) return;
          const now = { ...this.#identity, connected: false, reconnecting: true };
          const state = this.#publish({ ...this.#state, ...now, retryAttempt: attempt, error });
          this.#options.onRetry?.(state);
        },
      });
    } catch (error) {
      if (epoch !== this.#epoch) return this.#state;
      return this.#publish(
        this.#emptyState({
          reconnecting: false,
          error: errorMessage(error),
          errorCode: errorCode(error) ?? "",
        }),
      );
    }
  }

  async #refreshOnce(owner: string, epoch: number, provider: AgentProvider): Promise<LocalCodexState> {
    this.#check(epoch);
    const factory = this.#factories[provider];
    if (!factory) throw unsupported();
    let bridge: AgentBridge;
    try {
      await mkdir(this.#directory, { recursive: true });
      this.#check(epoch);
      bridge = this.#heldBridge(provider, factory);
      const account = await bridge.account();
      this.#check(epoch);
      this.#state = {
        ...this.#state,
        ...this.#identity,
        connected: true,
        authenticated: true,
        account,
      };
    } catch (error) {
      if (epoch === this.#epoch) this.#leaveBridge();
      throw error;
    }
    const { account } = this.#state;
    const connected = { connected: true, authenticated: true, account, reconnecting: false };
    try {
      const models = await listModels(bridge);
      this.#check(epoch);
      if (models.length === 0) throw new Error("当前服务未返回可用的图像输入模型，请检查服务配置后重连");
      const configured = await readConfig(bridge);
      await this.#loadPreferences();
      this.#check(epoch);
      if (!this.#state.connected) throw new Error(this.#state.error);
      const choice = choose(models, this.#preferenceFor(owner, provider), configured);
      return this.#publish(this.#emptyState({ ...connected, models, ...choice }));
    } catch (error) {
      if (epoch !== this.#epoch || !this.#state.connected) throw error;
      return this.#publish(this.#emptyState({ ...connected, error: `模型列表未加载：${reasonText(error)}` }));
    }
  }

  #heldBridge(provider: AgentProvider, factory: AgentBridgeFactory): AgentBridge {
    if (this.#bridge && this.#bridgeProvider === provider) return this.#bridge;
    this.#disconnectBridge();
    const bridge = factory(this.#directory, (event) => {
      if (this.#bridge !== bridge) return;
      if (event.method === "bridge/disconnected") this.#lost(turnParams(event).message);
      this.#options.onEvent?.(event);
    });
    this.#bridge = bridge;
    this.#bridgeProvider = provider;
    return bridge;
  }

  /** The agent has ended by itself. It is started again at once, unless it has only just been: then it would go on ending.
   * Hosts hear of the end after that, since they begin their next jobs as soon as those at work have failed. */
  #lost(reason: string | undefined): void {
    const error = reason || `${this.#providerName()} 连接已断开，请重连`;
    const now = performance.now();
    const owner = this.#state.connected && now - this.#lostAt > STEADY_MS ? this.#owner : null;
    this.#lostAt = now;
    this.#publish(this.#emptyState({ reconnecting: owner !== null, error }));
    if (owner !== null) background("Connecting the agent again", this.refresh(owner));
  }

  /** Ends a connection for the next one. A turn may still run on it, whose host would wait for its end for ever. */
  #leaveBridge(): void {
    const { connected, providerName } = this.#state;
    this.#disconnectBridge();
    if (!connected) return;
    const message = `${providerName} 连接已断开，请重连`;
    this.#options.onEvent?.({ method: "bridge/disconnected", params: { message } });
  }

  // Forgotten first, so that nobody hears of the end that was wanted.
  #disconnectBridge(): void {
    const bridge = this.#bridge;
    this.#bridge = undefined;
    this.#bridgeProvider = undefined;
    bridge?.close();
  }

  get #file(): string {
    return path.join(this.#directory, "models.json");
  }

  async #loadPreferences(): Promise<void> {
    const found = parseJson(await readFile(this.#file, "utf8").catch(missingIs("{}")));
    this.#preferences = new Map(
      Object.entries(fieldsOf(found)).flatMap(([owner, entry]) => (isFields(entry) ? [[owner, entry]] : [])),
    );
  }

  async #keep(owner: string, entry: Fields): Promise<void> {
    this.#preferences.set(owner, entry);
    await save(this.#file, Object.fromEntries(this.#preferences));
  }

  #preferenceFor(owner: string, provider: AgentProvider): Choice | undefined {
    const entry = this.#preferences.get(owner);
    const own = fieldsOf(entry?.providers)[provider];
    const last = (entry?.provider ?? "codex") === provider ? entry : undefined;
    const choice = isFields(own) ? own : last;
    return choice && { model: exactText(choice.model), effort: exactText(choice.effort) };
  }
}

/** Every model that takes pictures and names an effort, whatever number of pages the agent lists them on. */
async function listModels(bridge: AgentBridge): Promise<AgentModel[]> {
  const entries: unknown[] = [];
  const seen = new Set<string>();
  for (let cursor: string | undefined; ;) {
    const page = await bridge.rpc("model/list", {
      limit: 100,
      includeHidden: false,
      ...(cursor && { cursor }),
    });
    entries.push(...listOf(page.data));
    cursor = exactText(page.nextCursor);
    if (!cursor || entries.length >= 500) break;
    if (seen.has(cursor)) throw new Error("模型列表分页异常，请重连");
    seen.add(cursor);
  }
  return entries.filter(isFields).flatMap((entry) => modelOf(entry) ?? []);
}

function modelOf(entry: Fields): AgentModel | undefined {
  const modalities = entry.inputModalities;
  if (entry.hidden || (Array.isArray(modalities) && !modalities.includes("image"))) return;
  const efforts = listOf(entry.supportedReasoningEfforts).flatMap(
    (each) => exactText(fieldsOf(each).reasoningEffort) || [],
  );
  const id = firstText(entry.model, entry.id);
  if (!id || efforts.length === 0) return;
  return {
    id,
    name: exactText(entry.displayName) || id,
    efforts,
    defaultEffort: exactText(entry.defaultReasoningEffort),
    isDefault: entry.isDefault === true,
  };
}

async function readConfig(bridge: AgentBridge): Promise<Choice | undefined> {
  const { config } = await bridge
    .rpc("config/read", { includeLayers: false })
    .catch(() => ({ config: null }));
  if (!isFields(config)) return;
  return { model: exactText(config.model), effort: exactText(config.model_reasoning_effort) };
}

/** The user's own choice before the agent's, the agent's before the list's. */
function choose(
  models: readonly AgentModel[],
  preferred: Choice | undefined,
  configured: Choice | undefined,
): Pick<LocalCodexState, "model" | "effort"> {
  const named = (choice: Choice | undefined) => models.find(({ id }) => id === choice?.model);
  const model =
    named(preferred) ?? named(configured) ?? models.find(({ isDefault }) => isDefault) ?? models[0];
  if (!model) return { model: null, effort: null };
  const wish = [preferred, configured].find((choice) => choice?.model === model.id)?.effort;
  const effort = [wish, model.defaultEffort].find((each) => each && model.efforts.includes(each));
  return { model: model.id, effort: effort ?? model.efforts[0] ?? null };
}
