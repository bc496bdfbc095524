// The desktop without a screen, for tests of features: it remembers what it was told, and the test plays the
// user and the pages.
import { Emitter } from "../common/emitter.ts";
import type {
  App,
  AppHappenings,
  AppPaths,
  ChooseFileOptions,
  Desktop,
  DesktopOptions,
  MainWindow,
  Margins,
  MessageOptions,
  Rect,
  RequestOptions,
  Size,
  Tray,
  TrayItem,
  TrayOptions,
  View,
  ViewHappenings,
  ViewOptions,
  WindowHappenings,
  WindowShape,
  Visible,
} from "./contract.ts";

/**
 * Plays the process for a test: quitting runs the registered work and then notes an exit code,
 * while the test's own process goes on. Relaunches and moved folders are likewise just recorded.
 */
export class MemoryApp extends Emitter<AppHappenings> implements App {
  isPackaged = false;
  version = "1.0.0";
  args: readonly string[] = [];
  paths: AppPaths;
  /** Set by the test when another client holds the place. */
  taken = false;
  readonly relaunched: { readonly executable: string; readonly args: readonly string[] }[] = [];
  /**
   * Stays undefined until exit() is reached, so a test can tell a quit that is still busy from one
   * that is done.
   */
  exitCode: number | undefined;
  readonly #work: (() => unknown)[] = [];
  #quit: Promise<void> | undefined;

  constructor(folder: string) {
    super();
    // These are plain strings built from the folder; nothing is created on disk here.
    this.paths = {
      app: `${folder}/out/app`,
      executable: `${folder}/tovik`,
      documents: `${folder}/Documents`,
      downloads: `${folder}/Downloads`,
      appData: `${folder}/AppData`,
      userData: `${folder}/AppData/tovik-workshop-desktop`,
    };
  }

  moveUserData(folder: string): void {
    // A new object replaces the old one, so paths that somebody read earlier keep their former
    // userData.
    this.paths = { ...this.paths, userData: folder };
  }

  async lock(_data: unknown): Promise<boolean> {
    // True means that the place was free and is now this client's.
    return !this.taken;
  }

  beforeQuit(work: () => unknown): void {
    this.#work.push(work);
  }

  async endSession(): Promise<void> {
    const saving: Promise<unknown>[] = [];
    // Listeners hand in their promises through until(). Those in the list when Promise.all reads
    // it are awaited, and one that rejects makes endSession() reject too.
    this.emit("session-end", { until: (saved) => saving.push(saved) });
    await Promise.all(saving);
  }

  quit(exitCode = 0): Promise<void> {
    // Later calls get the promise of the first and their codes are dropped: after quit(0), a
    // quit(1) runs no work again and leaves 0.
    return (this.#quit ??= this.#finish(exitCode));
  }

  async #finish(exitCode: number): Promise<void> {
    // The work registered last runs first, each piece awaited before the next, so that what was
    // built on something else is taken down before it. If one throws, the rest is skipped and
    // exitCode stays unset.
    for (const work of this.#work.toReversed()) await work();
    await this.exit(exitCode);
  }

  async exit(exitCode: number): Promise<void> {
    // The first code wins: if some work calls exit(2) during quit(0), the closing exit(0) changes
    // nothing.
    this.exitCode ??= exitCode;
  }

  relaunch(executable: string, args: readonly string[]): void {
    this.relaunched.push({ executable, args });
  }
}

/**
 * Holds the window, the views and the tray as plain objects that a test can inspect. Dialogs
 * return at once with what the test queued in answers, or with a default when the queue is empty.
 */
export class MemoryDesktop implements Desktop {
  readonly window: MemoryWindow;
  readonly options: DesktopOptions | undefined;
  /** Every open view, the topmost last; hidden pages and further windows too. */
  readonly views: MemoryView[] = [];
  readonly messages: MessageOptions[] = [];
  tray: MemoryTray | undefined;
  /** What the user does in the dialogs to come; each answer serves once. */
  readonly answers: { message: number[]; folder: (string | undefined)[]; file: (string | undefined)[] } = {
    message: [],
    folder: [],
    file: [],
  };
  /** How often open dialogs were closed. */
  dismissed = 0;
  closed = false;

  constructor(options?: DesktopOptions) {
    this.options = options;
    this.window = new MemoryWindow(options);
  }

  /** The open view of that name. */
  view(name: string): MemoryView {
    // Searching from the end finds the topmost view when several share a name.
    const view = this.views.findLast((each) => each.name === name);
    if (!view) throw new Error(`No view named ${name}`);
    return view;
  }

  async addView(options: ViewOptions): Promise<MemoryView> {
    // The view gets this very array, not a copy, since it moves itself within it on raise() and
    // takes itself out on close().
    const view = new MemoryView(options, this.views);
    // Index 0 is the bottom: with [a, b] open, a view c beneath them gives [c, a, b].
    if (options.beneath) this.views.unshift(view);
    else this.views.push(view);
    return view;
  }

  addHiddenPage(options: ViewOptions): Promise<MemoryView> {
    // Nothing sets it apart from other views but that it starts, as they all do, with visible
    // false.
    return this.addView(options);
  }

  async openWindow(options: ViewOptions & { title: string; size: Size }): Promise<MemoryView> {
    const view = await this.addView(options);
    // A further window has no object of its own; its title and size can be read from the view's
    // options.
    view.setVisible(true);
    return view;
  }

  async showMessage(message: MessageOptions): Promise<number> {
    this.messages.push(message);
    // With ?? a queued 0, the first button, counts as an answer. Without an answer or a cancel
    // index the last button is taken: 2 of three buttons.
    return this.answers.message.shift() ?? message.cancel ?? message.buttons.length - 1;
  }

  async chooseFolder(_options: { title: string; start?: string }): Promise<string | undefined> {
    // An empty queue gives undefined, just as a queued undefined does.
    return this.answers.folder.shift();
  }

  async chooseFile(_options: ChooseFileOptions): Promise<string | undefined> {
    return this.answers.file.shift();
  }

  dismissDialogs(): void {
    this.dismissed++;
  }

  async addTray(options: TrayOptions): Promise<MemoryTray> {
    const tray = new MemoryTray(options);
    // The tray doesn't know the desktop, so this hook is what clears the field when remove() is
    // called.
    tray.onRemove = () => (this.tray = undefined);
    return (this.tray = tray);
  }

  async close(): Promise<void> {
    this.closed = true;
    // Each close() splices its view out of the same array at once. Without the copy, mapping [a,
    // b, c] would close a, then find c at index 1 and pass over b.
    await Promise.all(this.views.slice().map((view) => view.close()));
  }
}

/**
 * The main window as mere fields; its methods change them and emit the events that listeners wait
 * for.
 */
class MemoryWindow extends Emitter<WindowHappenings> implements MainWindow {
  title: string;
  shape: WindowShape;
  size: Size;
  state: MainWindow["state"] = "normal";
  hidden = false;
  focused = 0;

  constructor(options?: DesktopOptions) {
    super();
    this.title = options?.title ?? "";
    this.shape = options?.shape ?? {
      width: 1500,
      height: 1000,
      minimum: { width: 1100, height: 700 },
      resizable: true,
    };
    this.size = { width: this.shape.width, height: this.shape.height };
  }

  setTitle(title: string): void {
    this.title = title;
  }

  setShape(shape: WindowShape): void {
    this.shape = shape;
    // This emits "resize" even if the new shape has the old size.
    this.resize(shape.width, shape.height);
  }

  /** The user drags the window's edge. */
  resize(width: number, height: number): void {
    // The numbers are taken as given: neither the shape's minimum nor resizable is consulted.
    this.size = { width, height };
    this.emit("resize", this.size);
  }

  show(): void {
    this.hidden = false;
  }

  hide(): void {
    // Hiding touches this flag alone; state stays as it is and no event is sent.
    this.hidden = true;
  }

  minimize(): void {
    this.#enter("minimized");
  }

  restore(): void {
    this.#enter("normal");
  }

  focus(): void {
    this.focused++;
    this.emit("focus", undefined);
  }

  async screenshot(): Promise<Uint8Array> {
    return new Uint8Array();
  }

  #enter(state: MainWindow["state"]): void {
    // Restoring a window that is already normal is silent, so "state" stands for a real change.
    if (this.state === state) return;
    this.state = state;
    this.emit("state", state);
  }
}

/**
 * A view whose page is played by the functions in its page field. It records what the program
 * sends and runs, and keeps its own place in the desktop's stack.
 */
export class MemoryView extends Emitter<ViewHappenings> implements View {
  readonly options: ViewOptions;
  readonly name: string;
  alive = true;
  /**
   * Empty until the first load has succeeded; push() relies on that.
   */
  address = "";
  bounds: Rect | Margins = { x: 0, y: 0, width: 0, height: 0 };
  visible = false;
  muted = false;
  reloads = 0;
  readonly pushed: { readonly message: string; readonly value: unknown }[] = [];
  readonly ran: { readonly source: string; readonly args: readonly unknown[] }[] = [];
  readonly css: string[] = [];
  /** The page and the server of this view, as the test wants them. */
  readonly page: {
    load: (address: string) => unknown;
    run: (source: string, args: readonly unknown[]) => unknown;
    fetch: (address: string, options?: RequestOptions) => Response | Promise<Response>;
  } = {
    load: () => undefined,
    run: () => undefined,
    fetch: () => new Response(null, { status: 404 }),
  };
  readonly #stack: MemoryView[];

  constructor(options: ViewOptions, stack: MemoryView[]) {
    super();
    this.options = options;
    this.name = options.name;
    this.#stack = stack;
  }

  /** What the page itself asks over its bridge; values travel as JSON, as they do in the real one. */
  async request(request: string, ...args: unknown[]): Promise<unknown> {
    // Without a bridge the answer is undefined, which reaches the page as null. An error thrown by
    // the bridge rejects the request.
    const answer = await this.options.bridge?.answer(request, args.map(throughJson));
    return throughJson(answer);
  }

  async load(address: string): Promise<void> {
    // This comes first so that a load that throws leaves the address alone and sends neither
    // event.
    await this.page.load(address);
    const { source } = this.options;
    const origin = "origin" in source ? source.origin : `https://${this.name}.invalid`;
    this.address = new URL(address, `${origin}/`).href;
    this.emit("ready", undefined);
    this.emit("load", undefined);
  }

  async reload(): Promise<void> {
    this.reloads++;
    // The address is complete by now and resolves to itself, so page.load sees the full form here,
    // even if the first load was given a short one.
    await this.load(this.address);
  }

  setBounds(bounds: Rect | Margins): void {
    this.bounds = bounds;
  }

  setVisible(visible: Visible): void {
    // Visible allows more than true and false; whatever isn't exactly true counts as not visible.
    this.visible = visible === true;
  }

  setMuted(muted: boolean): void {
    this.muted = muted;
  }

  raise(): void {
    // Leaving first keeps the view from standing in the stack twice.
    this.#leave();
    this.#stack.push(this);
  }

  focus(): void {}

  push(message: string, value: unknown): void {
    // Messages before the first load or after closing are dropped. The JSON copy keeps later
    // changes to the value out of the record.
    if (this.alive && this.address) this.pushed.push({ message, value: throughJson(value) });
  }

  async run(functionSource: string, ...args: unknown[]): Promise<unknown> {
    if (!this.alive) throw new Error(`${this.name} is closed`);
    // Unlike pushed values, the arguments are kept as the same objects. They are noted before the
    // page's function runs, so a run that throws is on record too.
    this.ran.push({ source: functionSource, args });
    return this.page.run(functionSource, args);
  }

  async insertCss(rules: string): Promise<void> {
    this.css.push(rules);
  }

  async screenshot(): Promise<Uint8Array> {
    return new Uint8Array();
  }

  async fetch(address: string, options?: RequestOptions): Promise<Response> {
    return this.page.fetch(address, options);
  }

  async close(): Promise<void> {
    // A second close() does nothing, so "gone" is sent once.
    if (!this.alive) return;
    this.#leave();
    this.alive = false;
    this.emit("gone", undefined);
  }

  /** The page's process ends by itself. */
  async crash(): Promise<void> {
    // Listeners hear "gone" before "crash", and by then the view has left the stack.
    await this.close();
    this.emit("crash", undefined);
  }

  #leave(): void {
    const place = this.#stack.indexOf(this);
    // The check matters: with -1, splice would remove the topmost view instead.
    if (place >= 0) this.#stack.splice(place, 1);
  }
}

class MemoryTray implements Tray {
  tooltip: string;
  menu: readonly TrayItem[];
  readonly click: () => void;
  onRemove = (): void => {};

  constructor(options: TrayOptions) {
    this.tooltip = options.tooltip;
    this.menu = options.menu;
    // Looks up click on the options at each call, and so keeps them as its receiver.
    this.click = () => options.click();
  }

  /** The user chooses an entry of the menu. */
  choose(label: string): void {
    // Separators are bare strings without a label. Of several entries with the same label the
    // first is chosen.
    const item = this.menu.find((each) => each !== "separator" && each.label === label);
    if (!item || item === "separator") throw new Error(`No entry ${label}`);
    item.click();
  }

  setTooltip(text: string): void {
    this.tooltip = text;
  }

  setMenu(menu: readonly TrayItem[]): void {
    this.menu = menu;
  }

  remove(): void {
    this.onRemove();
  }
}

/**
 * JSON has no undefined, and parsing it would throw, so it becomes null. Inside objects, undefined
 * fields vanish and dates turn into strings.
 */
const throughJson = (value: unknown): unknown => JSON.parse(JSON.stringify(value ?? null));
