import { ClientFiles } from "./client-files.ts";
import type {
  Margins,
  Rect,
  RequestOptions,
  View,
  ViewHappenings,
  ViewOptions,
  Visible,
} from "./contract.ts";
import { unlessGone } from "./devtools.ts";
import { HostPages } from "./host-pages.ts";
import { Page } from "./page.ts";
import { fetchInPage } from "./page-fetch.ts";

/** Where a view's page is drawn: in a window, or nowhere. */
export interface Place {
  setBounds(bounds: Rect | Margins): void;
  setVisible(visible: Visible): void;
  raise(): void;
  focus(): void;
  screenshot(): Promise<Uint8Array>;
  /** Takes the page off, and throws away what it stored under that key. */
  leave(stored: string | undefined): Promise<unknown>;
}

export function openPage(options: ViewOptions, guest: string): Page {
  const { name, source, bridge } = options;
  if ("folders" in source)
    return new Page({ name, guest, bridge, source: new ClientFiles(name, source), fixed: true });
  return new Page({ name, guest, bridge, source: new HostPages(source) });
}

/** A page and its place. */
export class PageView implements View {
  readonly page: Page;
  readonly #place: Place;
  readonly #throwaway: boolean;
  #closing: Promise<void> | undefined;

  constructor(page: Page, place: Place, options: ViewOptions) {
    this.page = page;
    this.#place = place;
    this.#throwaway = options.throwaway ?? false;
    // A page that crashed must not stay in the way of those that work.
    page.on("gone", () => unlessGone(`${page.name}: close`, this.close()));
  }

  get name(): string {
    return this.page.name;
  }

  get alive(): boolean {
    return this.page.alive;
  }

  get address(): string {
    return this.page.address;
  }

  on<Name extends keyof ViewHappenings>(
    name: Name,
    listener: (detail: ViewHappenings[Name]) => void,
  ): () => void {
    return this.page.on(name, listener);
  }

  load(address: string): Promise<void> {
    return this.page.load(address);
  }

  reload(): Promise<void> {
    return this.page.reload();
  }

  setBounds(bounds: Rect | Margins): void {
    this.#place.setBounds(bounds);
  }

  setVisible(visible: Visible): void {
    this.#place.setVisible(visible);
  }

  setMuted(muted: boolean): void {
    this.page.setMuted(muted);
  }

  raise(): void {
    this.#place.raise();
  }

  focus(): void {
    this.#place.focus();
  }

  push(message: string, value: unknown): void {
    this.page.push(message, value);
  }

  run(functionSource: string, ...args: unknown[]): Promise<unknown> {
    return this.page.run(functionSource, ...args);
  }

  async insertCss(rules: string): Promise<void> {
    await this.run(
      `(rules) => {
        const sheet = new CSSStyleSheet();
        sheet.replaceSync(rules);
        document.adoptedStyleSheets.push(sheet);
      }`,
      rules,
    );
  }

  screenshot(): Promise<Uint8Array> {
    return this.#place.screenshot();
  }

  fetch(address: string, options?: RequestOptions): Promise<Response> {
    return fetchInPage(this.page, address, options);
  }

  close(): Promise<void> {
    return (this.#closing ??= this.#close());
  }

  async #close(): Promise<void> {
    const stored = this.#throwaway && this.alive ? await this.page.storageKey() : undefined;
    this.page.end();
    await this.#place.leave(stored);
  }
}
