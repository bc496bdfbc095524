import type { Margins, Rect, Visible } from "./contract.ts";
import { unlessGone } from "./devtools.ts";
import type { FrameWindow } from "./frame-window.ts";
import type { Page } from "./page.ts";
import type { Place } from "./view.ts";

/** A view's frame in a window. */
export class FramePlace implements Place {
  readonly #window: FrameWindow;
  readonly #id: string;
  readonly #page: Page;
  #wanted: Visible = false;
  #shown: Visible = false;
  #settled: Promise<unknown> = Promise.resolve();

  constructor(window: FrameWindow, id: string, page: Page) {
    this.#window = window;
    this.#id = id;
    this.#page = page;
    // A frame that appears while its document changes may stay blank for good: the browser tells the old document
    // to draw, and not the new one. So a load waits for the frame, and the frame for a load under way.
    page.beforeLoad = () => this.#settled;
    page.on("idle", () => this.#apply());
  }

  get visible(): boolean {
    return this.#shown === true && this.#page.alive;
  }

  setBounds(bounds: Rect | Margins): void {
    this.#window.call("place", this.#id, bounds);
  }

  setVisible(visible: Visible): void {
    this.#wanted = visible;
    if (!visible || !this.#page.loading) this.#apply();
  }

  #apply(): void {
    const visible = this.#wanted;
    if (this.#shown === visible || !this.#page.alive) return;
    this.#shown = visible;
    if (visible !== true) this.#page.setVisible(false);
    this.#settled = this.#window.request("show", this.#id, visible);
    // A page that hears of it can count on being drawn, and so on taking the keyboard.
    const told = this.#settled.then(() => this.#page.setVisible(this.#shown === true));
    unlessGone(`${this.#page.name}: show`, told);
  }

  raise(): void {
    this.#window.call("raise", this.#id);
  }

  focus(): void {
    this.#window.call("focus", this.#id);
  }

  async screenshot(): Promise<Uint8Array> {
    const part = await this.#window.request("uncover", this.#id);
    try {
      return await this.#window.screenshot(part);
    } finally {
      this.#window.call("cover");
    }
  }

  leave(stored: string | undefined): Promise<void> {
    return this.#window.removeView(this.#id, stored);
  }
}
