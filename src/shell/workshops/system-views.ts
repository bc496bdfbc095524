import { background } from "../../common/background.ts";
import type { WorkshopAddress } from "../../hosting/contract.ts";
import type { Desktop, View, Visible } from "../../platform/contract.ts";

/** The hall's top bar and status bar stay visible around a workshop. */
const BAND = { top: 60, right: 0, bottom: 56, left: 0 };
const TOKEN_HEADER = "X-Tovik-Client-Token";

/** What a workshop's page lacks or has twice when it runs inside the client. */
const STYLES: Readonly<Record<string, string>> = {
  effects: `
    .settings-card:has(form) form,
    .generator-panel .form-row:has(select[data-client-model]) { display: none !important; }
    .settings-card:has(form)::after {
      content: "模型、推理强度与重连请使用客户端底部状态栏";
      display: block;
    }`,
  skeleton: ".parallel-task-tray { display: none !important; }",
};

/** What the user reads of a workshop's page that crashed. */
export const PAGE_LOST = "工坊页面意外关闭，请点击“重新载入”";

interface OpenSystem {
  readonly view: View;
  /** The host's address that the page was loaded from. */
  readonly url: string;
  readonly owner: string;
}

export interface SystemViewsOptions {
  readonly desktop: Desktop;
  readonly enabledSystemIds: readonly string[];
  /** Whether the selected workshop has its page. */
  readonly ready: () => boolean;
  /** Gives the hall the keyboard. */
  readonly focusHall: () => void;
  /** A workshop's page crashed; `shown` when it was the one on screen. */
  readonly crashed: (shown: boolean) => void;
}

/** The workshops' pages in the main window: at most one for each, one on screen, the others hidden and silent. */
export class SystemViews {
  readonly #options: SystemViewsOptions;
  readonly #systemViews = new Map<string, OpenSystem>();
  readonly #extraWindows = new Set<View>();
  #current: View | undefined;
  #overlayOpen = false;

  constructor(options: SystemViewsOptions) {
    this.#options = options;
  }

  get openSystems(): string[] {
    return [...this.#systemViews.keys()];
  }

  get overlayOpen(): boolean {
    return this.#overlayOpen;
  }

  /** A dialog of the hall is open. Views lie above the hall, so the current one goes behind it meanwhile. */
  set overlayOpen(open: boolean) {
    this.#overlayOpen = open;
    this.showCurrent();
  }

  /** The workshop's live page. */
  find(id: string): View | undefined {
    const open = this.#systemViews.get(id);
    return open?.view.alive ? open.view : undefined;
  }

  /** The same, when it belongs to this account and this start of the host. */
  fitting(id: string, owner: string | undefined, url: string | null | undefined): View | undefined {
    const open = this.#systemViews.get(id);
    return open && open.owner === owner && open.url === url ? this.find(id) : undefined;
  }

  /** Makes the workshop's view, hidden and without its page. */
  async create(id: string, { url, token }: WorkshopAddress, owner: string): Promise<View> {
    const { desktop } = this.#options;
    const source = { origin: new URL(url).origin, header: { name: TOKEN_HEADER, value: token } };
    const view = await desktop.addView({
      name: id,
      source,
      throwaway: true,
      permissions: id === "effects" ? ["clipboard-read"] : [],
    });
    this.#systemViews.set(id, { view, url, owner });
    view.setBounds(BAND);
    view.on("ready", () => this.#tellSystems(view));
    view.on("load", () => {
      this.#tellSystems(view);
      const style = STYLES[id];
      if (style) background(`Styling ${id}`, view.insertCss(style));
    });
    view.on("crash", () => {
      const shown = this.#current === view;
      this.closeSystemView(id);
      this.#options.crashed(shown);
    });
    if (id === "skeleton")
      view.on("popup", ({ address }) => {
        if (URL.canParse(address) && new URL(address).origin === source.origin)
          background("Opening a preview", this.#openPreview(address, view, source));
      });
    this.#current = view;
    return view;
  }

  async #openPreview(
    address: string,
    opener: View,
    source: { origin: string; header: { name: string; value: string } },
  ): Promise<void> {
    const preview = await this.#options.desktop.openWindow({
      name: "preview",
      title: "模板组合预览",
      size: { width: 1250, height: 850 },
      source,
      throwaway: true,
    });
    if (!opener.alive) return preview.close(); // signed out meanwhile
    this.#extraWindows.add(preview);
    preview.on("gone", () => this.#extraWindows.delete(preview));
    await preview.load(address);
  }

  /** Brings a workshop's page on screen, in place of any other. */
  show(view: View): void {
    view.setMuted(false);
    this.hideAllViews(view);
    this.#current = view;
    this.#showCurrent(this.#overlayOpen ? "behind" : true);
  }

  /** Shows or hides the current page as the hall's state asks. */
  showCurrent(): void {
    this.#showCurrent(this.#options.ready() && (this.#overlayOpen ? "behind" : true));
  }

  /** The keyboard goes along: a hidden page has none, and the hall would not hear Escape. */
  #showCurrent(visible: Visible): void {
    this.#current?.setVisible(visible);
    if (visible === true && this.#current) this.#current.focus();
    else this.#options.focusHall();
  }

  hideAllViews(kept?: View): void {
    for (const { view } of this.#systemViews.values()) {
      if (view === kept || !view.alive) continue;
      view.setVisible(false);
      view.setMuted(true);
    }
    if (this.#current !== kept) this.#current = undefined;
    if (!kept) this.#options.focusHall();
  }

  closeSystemView(id: string): void {
    const open = this.#systemViews.get(id);
    if (!open) return;
    this.#systemViews.delete(id);
    if (this.#current === open.view) {
      this.#current = undefined;
      this.#options.focusHall();
    }
    background(`Closing ${id}`, open.view.close());
  }

  /** Closes every workshop's page and every preview. */
  clearPage(): void {
    for (const preview of this.#extraWindows) background("Closing a preview", preview.close());
    this.#extraWindows.clear();
    for (const id of this.openSystems) this.closeSystemView(id);
  }

  /** Lays the pages out anew after the window has changed its state. */
  applyBounds(): void {
    for (const { view } of this.#systemViews.values()) if (view.alive) view.setBounds(BAND);
  }

  /** Tells every open workshop which others there are. */
  syncWorkshopTutorialSystems(): void {
    for (const { view } of this.#systemViews.values()) this.#tellSystems(view);
  }

  #tellSystems(view: View): void {
    if (!view.alive) return;
    view
      .run("(ids) => { globalThis.__tovikEnabledSystemIds = ids; }", this.#options.enabledSystemIds)
      .catch(ignorePage);
  }

  /** Has a workshop's page read its lists again after one of its tasks has ended or was operated from outside it, and with
   * it those pages that show what the others make. */
  syncBackgroundSystemView(id: string): void {
    for (const each of new Set([id, "action", "ui"]))
      this.find(each)
        ?.run(
          each === "skeleton"
            ? `() => {
                if (typeof globalThis.workshopRefresh === "function") globalThis.workshopRefresh();
                else (document.querySelector("[data-library-refresh]") ?? document.getElementById("refresh"))?.click();
              }`
            : '() => void globalThis.dispatchEvent(new Event("focus"))',
        )
        .catch(ignorePage);
  }
}

/** The page went away or has no such thing; nobody waits for it. */
const ignorePage = (): void => {};
