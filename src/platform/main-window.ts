import type { Protocol } from "devtools-protocol";
import { background } from "../common/background.ts";
import { Emitter } from "../common/emitter.ts";
import type { MainWindow, Size, WindowHappenings, WindowShape } from "./contract.ts";
import { unlessGone, type Session } from "./devtools.ts";
import type { FrameWindow } from "./frame-window.ts";

/** How long a window's edge must rest before a size that is too small is mended. */
const REST = 250;

/** What the system can do to a window that the browser can't. */
export interface Hiding {
  hide(): Promise<unknown>;
  show(): Promise<unknown>;
  /** Brings the window before those of other programs, which the browser may not do by itself. */
  raise(): Promise<unknown>;
}

/** The client's one window as a window: size, states, and the user's wish to close it. */
export class FramedMainWindow extends Emitter<WindowHappenings> implements MainWindow {
  readonly #root: Session;
  readonly frame: FrameWindow;
  readonly #windowId: number;
  #title: string;
  #shape: WindowShape;
  #state: MainWindow["state"] = "normal";
  #hidden = false;
  #rest: NodeJS.Timeout | undefined;
  /** New shapes that the window doesn't have yet. */
  #shaping = 0;
  /** Set while a tray icon can bring a hidden window back. */
  hiding: Hiding | undefined;

  constructor(root: Session, frame: FrameWindow, windowId: number, title: string, shape: WindowShape) {
    super();
    this.#root = root;
    this.frame = frame;
    this.#windowId = windowId;
    this.#title = title;
    this.#shape = shape;
    frame.onFocus = () => this.emit("focus", undefined);
    frame.onResize = () => {
      this.emit("resize", this.size);
      this.#mendLater();
      unlessGone("window: state", this.#readState());
    };
    frame.onVisibility = () => unlessGone("window: state", this.#readState());
    frame.page.onClose = () => this.emit("close-request", undefined);
  }

  get title(): string {
    return this.#title;
  }

  get size(): Size {
    return this.frame.size;
  }

  get state(): MainWindow["state"] {
    return this.#state;
  }

  get hidden(): boolean {
    return this.#hidden;
  }

  setTitle(title: string): void {
    this.#title = title;
    this.frame.call("setTitle", title);
  }

  setShape(shape: WindowShape): void {
    this.#shape = shape;
    this.#shaping++;
    unlessGone(
      "window: shape",
      this.#resize(shape, true).finally(() => this.#shaping--),
    );
  }

  show(): void {
    if (!this.#hidden) return;
    this.#hidden = false;
    const { hiding } = this;
    if (hiding) hiding.show().catch(() => this.restore());
    else this.restore();
  }

  hide(): void {
    if (this.#hidden) return;
    this.#hidden = true;
    const { hiding } = this;
    if (hiding) hiding.hide().catch(() => this.minimize());
    else this.minimize();
  }

  minimize(): void {
    unlessGone("window: minimize", this.#setBounds({ windowState: "minimized" }));
  }

  restore(): void {
    unlessGone("window: restore", this.#setBounds({ windowState: "normal" }));
  }

  focus(): void {
    unlessGone("window: focus", this.frame.page.session.send("Page.bringToFront"));
    if (this.hiding) background("window: raise", this.hiding.raise());
  }

  screenshot(): Promise<Uint8Array> {
    return this.frame.screenshot();
  }

  #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    return this.#root.send("Browser.setWindowBounds", { windowId: this.#windowId, bounds });
  }

  async #readState(): Promise<void> {
    const { bounds } = await this.#root.send("Browser.getWindowBounds", { windowId: this.#windowId });
    const state = bounds.windowState ?? "normal";
    if (state === this.#state) return;
    this.#state = state;
    if (state !== "minimized") this.#hidden = false; // the user brought it back from the task bar
    this.emit("state", state);
  }

  async #resize(size: Size, centred: boolean): Promise<void> {
    if (this.#state !== "normal") await this.#setBounds({ windowState: "normal" });
    await this.frame.setSize(this.#windowId, size, centred);
  }

  /** The browser knows no smallest size, so one that is too small is mended when the user lets go. */
  #mendLater(): void {
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => unlessGone("window: size", this.#mend()), REST);
    this.#rest.unref();
  }

  /** Asks the window itself for its size: what was last reported may be from before a new shape. */
  async #mend(): Promise<void> {
    const shape = this.#shape;
    const size = await this.frame.measure(this.#windowId);
    if (shape !== this.#shape || this.#shaping || this.#state !== "normal") return;
    const fit = shape.resizable
      ? {
          width: Math.max(size.width, shape.minimum.width),
          height: Math.max(size.height, shape.minimum.height),
        }
      : shape;
    if (fit.width !== size.width || fit.height !== size.height) await this.#resize(fit, false);
  }
}
