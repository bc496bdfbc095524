// The desktop as the client sees it: one window with views, dialogs, a tray icon, and the life of the process.
// Methods that answer nothing take effect in the order they are called and report a failure by themselves.

/** Tells what happens to an object; the answer ends the subscription. */
export interface Events<Happenings> {
  on<Name extends keyof Happenings>(name: Name, listener: (detail: Happenings[Name]) => void): () => void;
}

// ---- the process

export interface App extends Events<AppHappenings> {
  /** True only in an installed client. */
  readonly isPackaged: boolean;
  readonly version: string;
  /** What follows the program on the command line. */
  readonly args: readonly string[];
  readonly paths: AppPaths;
  /** Keeps this run's own data, and its place as the one running client, apart from those of others. */
  moveUserData(folder: string): void;
  /** Takes the place of the one running client. False: another one runs; it has got `data` and comes forward. */
  lock(data: unknown): Promise<boolean>;
  /** Work that has to end before the client does, the newest first. Every quit waits for it, once. */
  beforeQuit(work: () => unknown): void;
  /** Tells of the end of the user's session, and resolves when what must not be lost is saved or takes too long. */
  endSession(): Promise<void>;
  /** Asks to end the client. Further requests join the first. */
  quit(exitCode?: number): Promise<void>;
  /** Ends the client without waiting for anybody's work. */
  exit(exitCode: number): Promise<void>;
  /** Starts another program in the client's place; the caller quits. */
  relaunch(executable: string, args: readonly string[]): void;
}

export interface AppHappenings {
  /** Another start met this client; detail is what it gave to `lock`. */
  readonly "second-start": unknown;
  /** The system ends the user's session, and the client with it. It waits some seconds for what `until` is given. */
  readonly "session-end": { readonly until: (saved: Promise<unknown>) => void };
}

export interface AppPaths {
  /** Holds the client's own modules and shipped files. */
  readonly app: string;
  readonly executable: string;
  readonly documents: string;
  readonly downloads: string;
  /** Roaming application data of all programs. */
  readonly appData: string;
  /** This client's own folder in it. */
  readonly userData: string;
}

// ---- the desktop

export interface DesktopOptions {
  readonly title: string;
  /** A PNG file, for the window and the task bar. */
  readonly icon?: string;
  /** Shown until the first view has painted. */
  readonly background: string;
  /** Keeps cookies and caches. */
  readonly profile: string;
  readonly downloads: string;
  readonly shape: WindowShape;
  /** Draws without showing anything, as always where there is no display. */
  readonly offScreen?: boolean;
}

export interface Desktop {
  readonly window: MainWindow;
  /** A view in the main window, hidden and without a page until told otherwise. */
  addView(options: ViewOptions): Promise<View>;
  /** A page that is never shown. It keeps its cookies and storage over restarts, unless they are thrown away. */
  addHiddenPage(options: ViewOptions): Promise<View>;
  /** A further window that holds one view; closing either closes both. */
  openWindow(options: ViewOptions & { readonly title: string; readonly size: Size }): Promise<View>;
  /** Answers the place of the chosen button in the list. */
  showMessage(message: MessageOptions): Promise<number>;
  /** Lets the user choose or create a folder. */
  chooseFolder(options: { readonly title: string; readonly start?: string }): Promise<string | undefined>;
  chooseFile(options: ChooseFileOptions): Promise<string | undefined>;
  /** Closes every dialog that waits for an answer, as the user would. */
  dismissDialogs(): void;
  /** Nothing where the system has no place for such icons. */
  addTray(options: TrayOptions): Promise<Tray | undefined>;
  /** Closes every window and ends the browser. */
  close(): Promise<void>;
}

export interface MessageOptions {
  readonly kind: "info" | "question" | "warning";
  readonly title: string;
  readonly message: string;
  readonly detail?: string;
  readonly buttons: readonly string[];
  /** The button that Enter presses; the first by default. */
  readonly standard?: number;
  /** What closing the box answers; the last button by default. */
  readonly cancel?: number;
}

export interface ChooseFileOptions {
  readonly title: string;
  readonly start?: string;
  /** For example { name: "Godot 程序", extensions: ["exe"] }. */
  readonly filter?: { readonly name: string; readonly extensions: readonly string[] };
}

// ---- the main window

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Rect extends Size {
  readonly x: number;
  readonly y: number;
}

export interface WindowShape extends Size {
  /** Sizes of the content, in device-independent pixels. */
  readonly minimum: Size;
  readonly resizable: boolean;
}

export interface MainWindow extends Events<WindowHappenings> {
  readonly title: string;
  /** The size of the content, as last reported. */
  readonly size: Size;
  readonly state: "normal" | "minimized" | "maximized" | "fullscreen";
  /** True between `hide` and `show`. */
  readonly hidden: boolean;
  setTitle(title: string): void;
  /** Gives the window another size, for example that of the login page, and centres it. */
  setShape(shape: WindowShape): void;
  show(): void;
  /** Out of sight; only minimised where no tray icon could bring the window back. */
  hide(): void;
  minimize(): void;
  restore(): void;
  focus(): void;
  /** A PNG of all that the window shows. */
  screenshot(): Promise<Uint8Array>;
}

export interface WindowHappenings {
  /** The user wants to close the window. It stays; whoever listens hides it or quits. */
  readonly "close-request": undefined;
  readonly resize: Size;
  /** Minimised, restored, maximised or full screen. */
  readonly state: MainWindow["state"];
  readonly focus: undefined;
}

// ---- views

export interface ViewOptions {
  /** Names the view in messages, and a client page's address: letters, digits and "-". */
  readonly name: string;
  readonly source: PageFolders | PageHost;
  /** Storage and cookies of its own that end with the view. */
  readonly throwaway?: boolean;
  readonly transparent?: boolean;
  /** Lies under all other views, older ones too. */
  readonly beneath?: boolean;
  /** What the page may do without asking; everything else is refused. */
  readonly permissions?: readonly Permission[];
  readonly bridge?: BridgeOptions;
}

export type Permission = "clipboard-read";

/** A page of the client itself, read from disk. The longest matching path wins, for example
 * { "/": "…/app/shell/page", "/tutorial/": "…/app/tutorial" }. No other page reaches these files. */
export interface PageFolders {
  readonly folders: Readonly<Record<string, string>>;
  /** Content security policy; a strict one by default. */
  readonly policy?: string;
}

/** A page served over HTTP. The view never leaves this origin, and only requests to it carry the header. */
export interface PageHost {
  readonly origin: string;
  readonly header?: { readonly name: string; readonly value: string };
}

export interface BridgeOptions {
  /** The global object that the page finds, a `PageBridge`. */
  readonly name: string;
  /** What a caller other than the page itself gets to read. */
  readonly refusal: string;
  /** Answers a request of the page, or fails with the text for the user. */
  answer(request: string, args: readonly unknown[]): unknown;
}

/** The page's side of a bridge. Absent and undefined values arrive as null. */
export interface PageBridge {
  /** A failure arrives as an Error with the same message, and `code` and `status` where it had them. */
  request(request: string, ...args: unknown[]): Promise<unknown>;
  on(push: string, listener: (value: never) => void): () => void;
}

/** Behind: still drawn, beneath all other views and out of reach, and to its own page as good as hidden. */
export type Visible = boolean | "behind";

export interface View extends Events<ViewHappenings> {
  readonly name: string;
  /** False once the view was closed or its page crashed. */
  readonly alive: boolean;
  /** The address of the page that is shown; empty before the first one. */
  readonly address: string;
  /** Loads an address of the view's own origin, such as "hall.html" or "/?view=tasks", and waits until it has
   * loaded. A page that can't be reached fails with the browser's word for it, such as ERR_CONNECTION_REFUSED. */
  load(address: string): Promise<void>;
  /** Loads the same page anew, past the cache. */
  reload(): Promise<void>;
  /** A place in the window's content, or distances from its edges, which then hold while the window is resized. */
  setBounds(bounds: Rect | Margins): void;
  setVisible(visible: Visible): void;
  setMuted(muted: boolean): void;
  /** Puts the view above all others. */
  raise(): void;
  focus(): void;
  /** Sends a message to the page's side of the bridge; dropped while there is no page. */
  push(message: string, value: unknown): void;
  /** Calls a function in the page, given as its source, such as "(id) => document.getElementById(id).click()",
   * and answers what it returns. Arguments travel as data. */
  run(functionSource: string, ...args: unknown[]): Promise<unknown>;
  /** Adds style rules to the page shown now. */
  insertCss(rules: string): Promise<void>;
  /** A PNG of this view alone. */
  screenshot(): Promise<Uint8Array>;
  /** A request that the view's page makes, with its cookies, and that the main process reads. A redirect fails. */
  fetch(address: string, options?: RequestOptions): Promise<Response>;
  close(): Promise<void>;
}

export interface RequestOptions {
  readonly method?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string;
  readonly cache?: "default" | "no-store";
  readonly signal?: AbortSignal;
}

export interface Margins {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

export interface ViewHappenings {
  /** The document is there; its pictures may not be. */
  readonly ready: undefined;
  /** The page has loaded, the first time or again. */
  readonly load: undefined;
  /** The page asked for a new window. It gets none. */
  readonly popup: { readonly address: string };
  /** The page's process ended by itself; the view is gone. */
  readonly crash: undefined;
  /** The view was closed or its page crashed. */
  readonly gone: undefined;
}

// ---- the tray icon

export interface TrayOptions {
  readonly icon: string;
  readonly tooltip: string;
  readonly menu: readonly TrayItem[];
  click(): void;
}

export interface Tray {
  setTooltip(text: string): void;
  setMenu(menu: readonly TrayItem[]): void;
  remove(): void;
}

/** A line between entries, or an entry; one with `checked` is a check box. */
export type TrayItem = "separator" | { readonly label: string; readonly checked?: boolean; click(): void };
