import type { ChildProcessWithoutNullStreams } from "node:child_process";
import path from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { background } from "../common/background.ts";
import { endProcess, startProcess } from "../common/child-process.ts";
import { deferred, type Deferred } from "../common/deferred.ts";
import { cutLines } from "../common/lines.ts";
import { systemProgram } from "../common/process-tree.ts";
import type { ChooseFileOptions, Tray, TrayItem, TrayOptions } from "./contract.ts";

type Told =
  | { readonly id: number; readonly answer?: unknown; readonly failure?: string }
  | { readonly click: true }
  | { readonly choose: number }
  | { readonly ending: true };

interface HelperOptions {
  /** The process whose window it hides and raises. */
  readonly browser?: number;
  /** Saves what must not be lost. The system, which ends the user's session, waits for it. */
  readonly endSession?: () => Promise<void>;
}

const TITLE = "Tovik工坊";
/** How long the helper may take to come up; without an answer the client does without. */
const PATIENCE = 15_000;

/** A small program that does what the browser can't: tray icon, hidden window, the system's own dialogs, and hearing of the
 * session's end before the browser does. */
export class DesktopHelper {
  readonly #child: ChildProcessWithoutNullStreams;
  readonly #waiting = new Map<number, Deferred<unknown>>();
  readonly #ended = deferred();
  #lastId = 0;
  #gone = false;
  #menu: readonly TrayItem[] = [];
  #click = (): void => {};

  readonly #endSession: HelperOptions["endSession"];

  constructor(command: string, args: readonly string[], { endSession }: HelperOptions = {}) {
    this.#endSession = endSession;
    this.#child = startProcess(command, args);
    const lines = cutLines((line) => this.#take(line));
    this.#child.stdout.setEncoding("utf8").on("data", (text: string) => lines.push(text));
    this.#child.on("error", () => this.#fail());
    this.#child.on("exit", () => this.#fail());
  }

  /** Windows runs it by what it brings itself; other systems have no such helper. */
  static forBrowser(app: string, options: HelperOptions = {}): DesktopHelper | undefined {
    if (process.platform !== "win32") return undefined;
    const script = path.join(app, "desktop-helper.ps1");
    const shell = systemProgram("WindowsPowerShell", "v1.0", "powershell.exe");
    const manner = ["-NoProfile", "-NonInteractive", "-STA", "-ExecutionPolicy", "Bypass"];
    const browser = String(options.browser ?? 0);
    return new DesktopHelper(shell, [...manner, "-File", script, "-Browser", browser], options);
  }

  /** Tells the user why there is no client, in a window of the system's own, and waits until it is closed. */
  static async tell(app: string, text: string): Promise<void> {
    const helper = DesktopHelper.forBrowser(app);
    if (!helper) return;
    await helper.#ask({ do: "message", title: TITLE, text }).catch(() => undefined); // the log has it as well
    await helper.close();
  }

  async addTray(options: TrayOptions): Promise<Tray> {
    const { icon, tooltip, menu } = options;
    this.#click = () => options.click();
    const late = setTimeout(() => this.#fail(), PATIENCE);
    await this.#ask({ do: "tray", icon }).finally(() => clearTimeout(late));
    const tray: Tray = {
      setTooltip: (text) => this.#tell({ do: "tooltip", text }),
      setMenu: (items) => {
        this.#menu = items;
        this.#tell({ do: "menu", items: items.map((item) => (item === "separator" ? item : { ...item })) });
      },
      remove: () => this.#tell({ do: "untray" }),
    };
    tray.setTooltip(tooltip);
    tray.setMenu(menu);
    return tray;
  }

  hide(): Promise<unknown> {
    return this.#ask({ do: "hide" });
  }

  show(): Promise<unknown> {
    return this.#ask({ do: "show" });
  }

  raise(): Promise<unknown> {
    return this.#ask({ do: "raise" });
  }

  async chooseFolder({ title, start }: { title: string; start?: string }): Promise<string | undefined> {
    const chosen = await this.#ask({ do: "folder", title, start });
    return typeof chosen === "string" ? chosen : undefined;
  }

  async chooseFile({ title, start, filter }: ChooseFileOptions): Promise<string | undefined> {
    const pattern = filter?.extensions.map((extension) => `*.${extension}`).join(";");
    const chosen = await this.#ask({
      do: "file",
      title,
      start,
      filter: pattern && `${filter?.name}|${pattern}`,
    });
    return typeof chosen === "string" ? chosen : undefined;
  }

  /** Closes the dialog that is open. */
  dismiss(): void {
    if (!this.#gone) this.#tell({ do: "dismiss" });
  }

  /** It leaves by itself when its input ends, and takes its icon along. */
  async close(): Promise<void> {
    this.#child.stdin.end();
    await Promise.race([this.#ended.promise, delay(1000)]);
    await endProcess(this.#child);
  }

  #ask(request: object): Promise<unknown> {
    const id = ++this.#lastId;
    const answer = deferred<unknown>();
    if (this.#gone) answer.reject(new Error("The desktop helper has ended"));
    else this.#waiting.set(id, answer);
    this.#child.stdin.write(`${JSON.stringify({ id, ...request })}\n`);
    return answer.promise;
  }

  #tell(request: object): void {
    background("Desktop helper", this.#ask(request));
  }

  #take(line: string): void {
    if (!line.startsWith("{")) return; // what PowerShell says of its own accord
    const told = JSON.parse(line) as Told;
    if ("click" in told) return this.#click();
    if ("ending" in told) return background("The session's end", this.#end());
    if ("choose" in told) {
      const item = this.#menu[told.choose];
      if (item && item !== "separator") item.click();
      return;
    }
    const waiting = this.#waiting.get(told.id);
    this.#waiting.delete(told.id);
    if (told.failure === undefined) waiting?.resolve(told.answer);
    else waiting?.reject(new Error(told.failure));
  }

  async #end(): Promise<void> {
    await this.#endSession?.();
    this.#tell({ do: "saved" });
  }

  #fail(): void {
    this.#gone = true;
    this.#ended.resolve();
    for (const { reject } of this.#waiting.values()) reject(new Error("The desktop helper has ended"));
    this.#waiting.clear();
  }
}
