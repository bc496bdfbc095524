import path from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { deferred } from "../common/deferred.ts";
import { ClientFiles } from "./client-files.ts";
import type { Rect, Size, ViewOptions } from "./contract.ts";
import { ifThere, unlessGone, type Session } from "./devtools.ts";
import { listFolder, makeFolder } from "./folder-list.ts";
import type { FrameCalls } from "./frame-calls.ts";
import { FramePlace } from "./frame-place.ts";
import { Page } from "./page.ts";
import { PAINTED } from "./painted.ts";
import type { Targets } from "./targets.ts";
import { openPage, PageView } from "./view.ts";

/** What all windows of the running browser share. */
export interface WindowBase {
  readonly root: Session;
  readonly targets: Targets;
  /** The built client. */
  readonly app: string;
  readonly icon: string | undefined;
  readonly guest: string;
}

const FRAME = {
  origin: "https://tovik-frame.invalid",
  policy: "default-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data:; frame-src *",
};

/** The keyboard may be nowhere for a moment on its way from one page of the window to another. */
const BETWEEN_PAGES_MS = 1000;

/** A window of the browser. One page of ours fills it and holds the views, each in a frame and a process of its
 * own. */
export class FrameWindow {
  readonly page: Page;
  readonly targetId: string;
  readonly #base: WindowBase;
  readonly #views = new Map<string, { frameId: string; page: Page; place: FramePlace }>();
  size: Size = { width: 0, height: 0 };
  onResize = (): void => {};
  onFocus = (): void => {};
  onVisibility = (): void => {};
  readonly #up = deferred();
  #focused: Page | undefined;
  #leftAt = -Infinity;
  #lastView = 0;

  private constructor(base: WindowBase, targetId: string) {
    this.#base = base;
    this.targetId = targetId;
    this.page = new Page({
      name: "frame",
      guest: base.guest,
      fixed: true,
      visible: true,
      source: new ClientFiles("frame", {
        folders: {
          "/": path.join(base.app, "platform/page"),
          ...(base.icon && { "/icon.png": base.icon }),
        },
        policy: FRAME.policy,
      }),
      bridge: {
        name: "layer",
        refusal: "refused",
        answer: (request, args) => {
          if (request === "resize") return this.#resized(args);
          if (request === "visibility") return this.onVisibility();
          // Only for the client's own file dialogs, which the user sees.
          if (request === "list") return listFolder(String(args[0]), args[1] as readonly string[]);
          if (request === "makeFolder") return makeFolder(String(args[0]), String(args[1]));
          throw new Error(`Unknown request ${request}`);
        },
      },
    });
  }

  static readonly origin = FRAME.origin;

  /** Turns a new window of the browser, which still waits, into one of the client's. */
  static async open(
    base: WindowBase,
    session: Session,
    targetId: string,
    title: string,
  ): Promise<FrameWindow> {
    const window = new FrameWindow(base, targetId);
    base.targets.add(targetId, window.page);
    window.#follow(window.page);
    await base.targets.take(session, targetId, window.page);
    // Its script reports the window's size first of all; pictures may come later.
    await Promise.race([window.#up.promise, window.page.load("frame.html")]);
    window.call("setTitle", title);
    // A browser asks before it closes only those pages that the user has touched.
    await window.page.session.send("Runtime.evaluate", { expression: "0", userGesture: true });
    return window;
  }

  /** Calls a function of the window's page. */
  request<Name extends keyof FrameCalls>(
    name: Name,
    ...args: Parameters<FrameCalls[Name]>
  ): Promise<Awaited<ReturnType<FrameCalls[Name]>>> {
    // The page implements the same table of types.
    return this.page.run("(name, args) => frame[name](...args)", name, args) as never;
  }

  /** The same where there is nothing to answer. Calls take effect in their order. */
  call<Name extends keyof FrameCalls>(name: Name, ...args: Parameters<FrameCalls[Name]>): void {
    if (this.page.alive) unlessGone(`window: ${name}`, this.request(name, ...args));
  }

  async addView(options: ViewOptions): Promise<PageView> {
    const { targets, guest } = this.#base;
    const id = `view-${++this.#lastView}`;
    const page = openPage(options, guest);
    const allow = ["autoplay", ...(options.permissions ?? [])].join("; ");
    const element = await this.page.hold("(id, options) => frame.addView(id, options)", id, {
      throwaway: options.throwaway ?? false,
      transparent: options.transparent ?? false,
      beneath: options.beneath ?? false,
      allow,
    });
    const { node } = await this.page.session.send("DOM.describeNode", { objectId: element.objectId });
    element.release();
    const frameId = node.frameId ?? "";
    const place = new FramePlace(this, id, page);
    targets.add(frameId, page);
    this.#views.set(id, { frameId, page, place });
    this.#follow(page);
    // All frames of a window share one history: a way back would lead out of the page, or change another view.
    page.on("load", () => unlessGone("history", this.page.session.send("Page.resetNavigationHistory")));
    page.begin = (address) => this.call("open", id, address);
    return new PageView(page, place, options);
  }

  async removeView(id: string, stored: string | undefined): Promise<void> {
    const view = this.#views.get(id);
    this.#views.delete(id);
    if (view) this.#base.targets.remove(view.frameId);
    await ifThere(this.#discard(id, stored));
  }

  async #discard(id: string, storageKey: string | undefined): Promise<void> {
    await this.request("remove", id);
    // Not the cookies: such views have none, and those of other pages on this machine don't look at the port.
    if (storageKey)
      await this.page.session.send("Storage.clearDataForStorageKey", {
        storageKey,
        storageTypes: "local_storage,indexeddb,cache_storage,file_systems,service_workers,storage_buckets",
      });
  }

  /** Draws the window, or a part of it, once all that is visible has been painted. */
  async screenshot(part?: Rect): Promise<Uint8Array> {
    const shown = [...this.#views.values()].filter(({ place }) => place.visible);
    const all = Promise.allSettled(shown.map(({ page }) => page.run(PAINTED)));
    await Promise.race([all.then(() => this.page.run(PAINTED)), delay(1000)]); // a busy page is drawn as it stands
    const { data } = await this.page.session.send("Page.captureScreenshot", {
      format: "png",
      ...(part && { clip: { ...part, scale: 1 } }),
    });
    return Buffer.from(data, "base64");
  }

  /** Gives the content a size, for which the frame that the system draws around it is measured first. */
  async setSize(windowId: number, size: Size, centred = true): Promise<void> {
    const { frame, screen } = await this.request("measure");
    const width = Math.min(screen.width, size.width + frame.width);
    const height = Math.min(screen.height, size.height + frame.height);
    const middle = {
      left: Math.round(screen.x + (screen.width - width) / 2),
      top: Math.round(screen.y + (screen.height - height) / 2),
    };
    const bounds = { width, height, ...(centred && middle) };
    await this.#base.root.send("Browser.setWindowBounds", { windowId, bounds });
  }

  /** The size of the content by the browser's own account. */
  async measure(windowId: number): Promise<Size> {
    const { frame } = await this.request("measure");
    const { bounds } = await this.#base.root.send("Browser.getWindowBounds", { windowId });
    return { width: (bounds.width ?? 0) - frame.width, height: (bounds.height ?? 0) - frame.height };
  }

  /** Notes which page has the keyboard: the browser tells it of each page, not of the window. */
  #follow(page: Page): void {
    page.on("focus", (focused) => {
      if (focused) {
        const wasAway = !this.#focused && performance.now() - this.#leftAt > BETWEEN_PAGES_MS;
        this.#focused = page;
        if (wasAway) this.onFocus();
      } else if (this.#focused === page) {
        this.#focused = undefined;
        this.#leftAt = performance.now();
      }
    });
  }

  #resized([width, height]: readonly unknown[]): void {
    this.#up.resolve();
    this.size = { width: Number(width), height: Number(height) };
    this.onResize();
  }
}
