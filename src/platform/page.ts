import type { Protocol } from "devtools-protocol";
import { randomBytes } from "node:crypto";
import { Emitter } from "../common/emitter.ts";
import { deferred } from "../common/deferred.ts";
import { failureText } from "../common/failure-text.ts";
import type { BridgeOptions, ViewHappenings } from "./contract.ts";
import { Refused, unlessGone, type Session } from "./devtools.ts";
import type { GuestFailure, GuestMessage, GuestOptions, GuestRequest } from "./guest-options.ts";
import { refuse, type PageSource, type Paused } from "./page-source.ts";

export interface PageOptions {
  readonly name: string;
  readonly source: PageSource;
  /** The built script that runs before the page's own ones. */
  readonly guest: string;
  readonly bridge?: BridgeOptions | undefined;
  /** Views appear when they are told to. */
  readonly visible?: boolean;
  /** The page of a view can't leave its document; only `load` brings another. */
  readonly fixed?: boolean;
}

interface PageHappenings extends ViewHappenings {
  /** No document is on its way any more. */
  readonly idle: undefined;
  /** The page, or a frame in it, got or lost the keyboard. */
  readonly focus: boolean;
}

/** An object in a page. */
export interface Held {
  readonly objectId: string;
  run(functionSource: string, ...args: unknown[]): Promise<unknown>;
  /** Lets go of it: until then the page keeps it. */
  release(): void;
}

/** How long a page may be busy before a reload ends what it does. */
const PATIENCE_MS = 1000;

interface Context {
  readonly origin: string;
  readonly frameId: string;
  readonly isDefault: boolean;
}

/** One page and all that passes between it and the client. */
export class Page extends Emitter<PageHappenings> {
  readonly name: string;
  readonly source: PageSource;
  readonly #options: PageOptions;
  readonly #guest: GuestOptions;
  readonly #contexts = new Map<number, Context>();
  /** Settles when the first document is there, or never comes. */
  readonly #first = deferred();
  #session: Session | undefined;
  #frameId = "";
  #address = "";
  #wanted = "";
  /** The loads under way and done, as the browser numbers them. */
  #loading = "";
  #loaded = "";
  #turn = 0;
  #muted = false;
  #visible: boolean;
  #gone = false;
  /** A document is on its way, or the first one still to come. */
  loading = true;
  /** Opens the first document from outside: it brings the session of its own that loads the others. */
  begin: ((address: string) => void) | undefined;
  /** What a load has to wait for. */
  beforeLoad = (): Promise<unknown> => Promise.resolve();
  /** Keeps the page when its window is being closed. */
  onClose: (() => void) | undefined;

  constructor(options: PageOptions) {
    super();
    this.name = options.name;
    this.source = options.source;
    this.#options = options;
    this.#visible = options.visible ?? false;
    const secret = () => `_${randomBytes(12).toString("hex")}`;
    const bridge = options.bridge?.name ?? null;
    this.#guest = { origin: this.source.origin, outlet: secret(), inlet: secret(), bridge };
  }

  get alive(): boolean {
    return !this.#gone;
  }

  get address(): string {
    return this.#address;
  }

  get session(): Session {
    if (!this.#session || this.#gone) throw new Refused(`${this.name} has no page`);
    return this.#session;
  }

  isOn(sessionId: string): boolean {
    return this.#session?.id === sessionId;
  }

  /** Takes the page's own target, which waits until this is done. */
  async attach(session: Session, frameId: string): Promise<void> {
    this.#session = session;
    this.#frameId = frameId;
    session.on("Page.frameNavigated", ({ frame }) => {
      if (frame.id !== frameId) return;
      this.#loading = frame.loaderId;
      this.#first.resolve();
      this.#address = frame.unreachableUrl ? "" : frame.url + (frame.urlFragment ?? "");
    });
    session.on("Page.navigatedWithinDocument", ({ frameId: moved, url }) => {
      if (moved === frameId) this.#address = url;
    });
    session.on("Page.domContentEventFired", () => {
      if (!this.#address) return;
      this.#endLoading();
      this.emit("ready", undefined);
    });
    session.on("Page.loadEventFired", () => {
      this.#loaded = this.#loading;
      if (this.#address) this.emit("load", undefined);
    });
    session.on("Page.windowOpen", ({ url }) => this.emit("popup", { address: url }));
    session.on("Page.javascriptDialogOpening", ({ type }) => {
      if (type !== "beforeunload") return;
      const accept = !this.onClose; // the client decides when a page goes
      unlessGone(`${this.name}: dialog`, session.send("Page.handleJavaScriptDialog", { accept }));
      this.onClose?.();
    });
    session.on("Inspector.targetCrashed", () => {
      this.end();
      session.end();
      this.emit("crash", undefined);
    });
    session.on("Runtime.executionContextCreated", ({ context }) => {
      const { frameId: frame, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
      this.#contexts.set(context.id, { origin: context.origin, frameId: frame, isDefault });
      if (context.id === this.#ownContext()) this.#tellState();
    });
    session.on("Runtime.executionContextDestroyed", ({ executionContextId }) =>
      this.#contexts.delete(executionContextId),
    );
    session.on("Runtime.executionContextsCleared", () => this.#contexts.clear());
    session.on("Runtime.bindingCalled", ({ name, executionContextId, payload }) => {
      if (name === this.#guest.outlet)
        unlessGone(`${this.name}: answer`, this.#answer(executionContextId, payload));
    });
    const source = `((guestOptions) => {${this.#options.guest}\n})(${JSON.stringify(this.#guest)})`;
    await Promise.all([
      session.send("Page.enable"),
      session.send("Runtime.enable"),
      session.send("Runtime.addBinding", { name: this.#guest.outlet }),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source }),
    ]);
  }

  /** Decides about a request of the page that was held back. */
  decide(session: Session, paused: Paused): Promise<unknown> {
    const { url } = paused.request;
    const elsewhere = paused.frameId === this.#frameId && paused.resourceType === "Document";
    if (this.#options.fixed && elsewhere && withoutQuery(url) !== withoutQuery(this.#wanted))
      return refuse(session, paused);
    return this.source.decide(session, paused);
  }

  async load(address: string): Promise<void> {
    const turn = await this.#beginLoading();
    this.#wanted = new URL(address, `${this.source.origin}/`).href;
    const { errorText, loaderId } = await this.#open(this.#wanted);
    if (errorText) {
      this.#address = ""; // the browser's own words stand there now
      this.#endLoading();
      throw new Error(errorText.replace("net::", ""));
    }
    if (loaderId) return this.#untilLoaded(() => this.#loaded === loaderId || this.#turn !== turn);
    this.#endLoading(); // another place on the same page
  }

  async #open(url: string): Promise<{ errorText?: string; loaderId?: string }> {
    if (this.begin && !this.#loading) {
      this.begin(url);
      await this.#first.promise;
      if (this.#address) return { loaderId: this.#loading };
    }
    return this.session.send("Page.navigate", { url }); // says why it can't be reached
  }

  async reload(): Promise<void> {
    const before = this.#loaded;
    await this.#beginLoading();
    this.#wanted = this.#address;
    const { session } = this;
    // A page that is caught in a script of its own hears nothing until that is ended.
    const caught = setTimeout(() => {
      unlessGone(`${this.name}: ending its script`, session.send("Runtime.terminateExecution"));
    }, PATIENCE_MS);
    try {
      await session.send("Network.setCacheDisabled", { cacheDisabled: true });
      // Refused when another document comes just then, which is as new.
      await session.send("Runtime.evaluate", { expression: "location.reload()" }).catch(() => undefined);
      clearTimeout(caught);
      await this.#untilLoaded(() => this.#loaded !== before);
    } finally {
      clearTimeout(caught);
      if (!this.#gone) await session.send("Network.setCacheDisabled", { cacheDisabled: false });
    }
  }

  /** A load that a newer one overtakes ends together with that. */
  async #beginLoading(): Promise<number> {
    const turn = ++this.#turn;
    this.loading = true;
    await this.beforeLoad();
    return turn;
  }

  #endLoading(): void {
    this.loading = false;
    this.emit("idle", undefined);
  }

  #untilLoaded(done: () => boolean): Promise<void> {
    if (done()) return Promise.resolve();
    return new Promise((resolve, reject) => {
      const ends = [
        this.session.on("Page.loadEventFired", () => done() && settle(resolve)),
        this.on("gone", () => settle(() => reject(new Error(`${this.name} was closed while loading`)))),
      ];
      const settle = (act: () => void) => {
        for (const end of ends) end();
        act();
      };
    });
  }

  async run(functionSource: string, ...args: unknown[]): Promise<unknown> {
    const { value } = await this.#call(this.#requireContext(), functionSource, args);
    return value as unknown;
  }

  /** Keeps the object that a function of the page answers, and calls further functions on it as `this`. */
  async hold(functionSource: string, ...args: unknown[]): Promise<Held> {
    const { session } = this;
    const { objectId } = await this.#call(this.#requireContext(), functionSource, args, false);
    if (!objectId) throw new Error(`${this.name}: nothing to hold`);
    const run = async (source: string, ...own: unknown[]) =>
      (await this.#call({ objectId }, source, own)).value as unknown;
    return { objectId, run, release: () => release(session, objectId) };
  }

  async #call(
    on: { executionContextId: number } | { objectId: string },
    functionDeclaration: string,
    args: readonly unknown[],
    returnByValue = true,
  ): Promise<Protocol.Runtime.RemoteObject> {
    const { session } = this;
    const { result, exceptionDetails } = await session.send("Runtime.callFunctionOn", {
      ...on,
      functionDeclaration,
      arguments: args.map((value) => ({ value })),
      awaitPromise: true,
      returnByValue,
    });
    if (!exceptionDetails) return result;
    const { text, exception } = exceptionDetails;
    if (exception?.objectId) release(session, exception.objectId);
    // "Error: what happened", then the stack
    const message = exception?.description?.split("\n    at ")[0]?.replace(/^\w*Error: /, "");
    throw new Error(message ?? String(exception?.value ?? text));
  }

  #requireContext(): { executionContextId: number } {
    const executionContextId = this.#ownContext();
    if (executionContextId === undefined) throw new Refused(`${this.name} has no page`);
    return { executionContextId };
  }

  /** What the browser files the page's storage under. */
  async storageKey(): Promise<string | undefined> {
    const found = await this.session
      .send("Storage.getStorageKey", { frameId: this.#frameId })
      .catch(() => undefined);
    return found?.storageKey;
  }

  push(message: string, value: unknown): void {
    this.#tell({ push: message, value: value ?? null });
  }

  setMuted(muted: boolean): void {
    this.#muted = muted;
    this.#tell({ muted });
  }

  setVisible(visible: boolean): void {
    if (this.#visible === visible) return;
    this.#visible = visible;
    this.#tell({ visible });
  }

  /** The page is no more. */
  end(): void {
    if (this.#gone) return;
    this.#gone = true;
    this.#contexts.clear();
    this.#first.resolve();
    this.emit("gone", undefined);
  }

  /** A new document starts heard and seen. */
  #tellState(): void {
    if (this.#muted) this.#tell({ muted: true });
    if (!this.#visible) this.#tell({ visible: false });
  }

  #isOwn({ origin, frameId, isDefault }: Context): boolean {
    return isDefault && frameId === this.#frameId && origin === this.source.origin;
  }

  #ownContext(): number | undefined {
    for (const [id, context] of this.#contexts) if (this.#isOwn(context)) return id;
    return undefined;
  }

  /** Answers a call over the bridge. Who calls is what the browser says of the calling context, whatever the message
   * says. */
  async #answer(caller: number, payload: string): Promise<void> {
    const { bridge } = this.#options;
    const context = this.#contexts.get(caller);
    let call: GuestRequest | { readonly focus: boolean };
    try {
      call = JSON.parse(payload) as typeof call;
    } catch {
      return; // not our script's words
    }
    if ("focus" in call) return this.emit("focus", call.focus);
    try {
      if (!bridge || !context || !this.#isOwn(context) || !this.#address) throw new Error(bridge?.refusal);
      const value = await bridge.answer(String(call.request), Array.isArray(call.args) ? call.args : []);
      this.#tell({ answer: call.id, value: value ?? null }, caller);
    } catch (error) {
      this.#tell({ answer: call.id, failure: describe(error) }, caller);
    }
  }

  #tell(message: GuestMessage, context = this.#ownContext()): void {
    if (context === undefined || this.#gone) return;
    this.session
      .send("Runtime.callFunctionOn", {
        functionDeclaration: "function (inlet, message) { globalThis[inlet]?.(message); }",
        executionContextId: context,
        arguments: [{ value: this.#guest.inlet }, { value: message }],
        silent: true,
      })
      .catch(() => undefined); // the document went away meanwhile, and what was meant for it with it
  }
}

/** The browser keeps what it has told of until then. */
const release = (session: Session, objectId: string): void =>
  unlessGone("release", session.send("Runtime.releaseObject", { objectId }));

const withoutQuery = (address: string): string => address.replace(/[?#].*$/s, "");

function describe(error: unknown): GuestFailure {
  const message = failureText(error);
  if (!(error instanceof Error)) return { message };
  const { code, status } = error as Error & { code?: unknown; status?: unknown };
  return {
    message,
    ...(typeof code === "string" && { code }),
    ...(typeof status === "number" && { status }),
  };
}
