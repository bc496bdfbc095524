import { unlessGone, type DevTools, type Session } from "./devtools.ts";
import type { Page } from "./page.ts";
import type { Paused } from "./page-source.ts";

const AUTO_ATTACH = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };

/** Makes everything that runs in the browser obey the rules of the page it belongs to, before it runs. */
export class Targets {
  readonly #devtools: DevTools;
  readonly #pages = new Map<string, Page>();

  constructor(devtools: DevTools) {
    this.#devtools = devtools;
  }

  /** From now on the frame of that id is the page's. */
  add(frameId: string, page: Page): void {
    this.#pages.set(frameId, page);
  }

  remove(frameId: string): void {
    this.#pages.delete(frameId);
  }

  /** The browser has gone, and every page with it. */
  end(): void {
    for (const page of this.#pages.values()) page.end();
  }

  /** Takes a page's own target, which still waits. */
  async take(session: Session, frameId: string, page: Page): Promise<void> {
    await Promise.all([this.#arm(session, page, "page"), page.attach(session, frameId)]);
    // What it waited with may take a while; nobody has to wait for that.
    unlessGone(`${page.name}: start`, session.send("Runtime.runIfWaitingForDebugger"));
  }

  /** Takes a worker that several pages may share. */
  async takeShared(session: Session, address: string): Promise<void> {
    const owner = [...this.#pages.values()].find(({ source }) => address.startsWith(`${source.origin}/`));
    if (owner) await this.#arm(session, owner, "worker");
    await session.send("Runtime.runIfWaitingForDebugger");
  }

  /** Notes when what was attached to a session has gone, as when the user closes a window. */
  followEnds(session: Session): void {
    session.on("Target.detachedFromTarget", ({ sessionId, targetId }) => {
      this.#devtools.forget(sessionId);
      const page = targetId ? this.#pages.get(targetId) : undefined;
      if (page?.isOn(sessionId)) page.end();
    });
  }

  async #arm(session: Session, owner: Page, kind: "page" | "worker"): Promise<void> {
    session.on("Fetch.requestPaused", (paused) =>
      unlessGone(`${owner.name}: ${paused.request.url}`, this.#decide(session, paused, owner)),
    );
    session.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      const child = this.#devtools.session(sessionId);
      const page = this.#pages.get(targetInfo.targetId);
      const taken = page
        ? this.take(child, targetInfo.targetId, page)
        : this.#arm(child, owner, targetInfo.type === "iframe" ? "page" : "worker").then(() =>
            child.send("Runtime.runIfWaitingForDebugger"),
          );
      unlessGone(`${owner.name}: ${targetInfo.type}`, taken);
    });
    this.followEnds(session);
    await Promise.all([owner.source.arm(session, kind), session.send("Target.setAutoAttach", AUTO_ATTACH)]);
  }

  /** The first request of a frame waits on its parent's session, the later ones on its own. */
  #decide(session: Session, paused: Paused, owner: Page): Promise<unknown> {
    return (this.#pages.get(paused.frameId) ?? owner).decide(session, paused);
  }
}
