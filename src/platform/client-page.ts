import { setTimeout as pause } from "node:timers/promises";
import { background } from "../common/background.ts";
import type { Desktop, View, ViewOptions } from "./contract.ts";
import { PAINTED } from "./painted.ts";

export interface ClientPageOptions extends Pick<ViewOptions, "name" | "transparent" | "beneath"> {
  readonly desktop: Pick<Desktop, "addView">;
  /** Folders of the built client, by the path under which the page finds them. */
  readonly folders: Readonly<Record<string, string>>;
  readonly document: string;
  /** What anybody but the page itself gets to read. */
  readonly refusal: string;
  readonly answer: (request: string, argument: unknown) => unknown;
  /** Gives the page its place, each time that it has loaded. */
  readonly arrange: (view: View) => void;
}

/** A page that crashes this soon after it came may do so for ever, and gets a pause. */
const SHORT_LIFE_MS = 5000;
const BREATH_MS = 1000;

/** One of the client's own pages in the window. Should it crash, it comes again. */
export class ClientPage {
  readonly #options: ClientPageOptions;
  #view: View | undefined;
  #closed = false;

  private constructor(options: ClientPageOptions) {
    this.#options = options;
  }

  /** Resolves once the page has loaded. Where memory runs short it may crash meanwhile, and is loaded once more. */
  static async open(options: ClientPageOptions): Promise<ClientPage> {
    const page = new ClientPage(options);
    await page.#open().catch(() => page.#open());
    return page;
  }

  /** Absent while the page comes again. */
  get view(): View | undefined {
    return this.#view;
  }

  /** Settles once the page has painted what it was told, or after a while: a minimised window draws nothing. */
  async painted(): Promise<void> {
    const painting = this.#view?.run(PAINTED).catch(() => undefined); // it may go away meanwhile
    await Promise.race([painting, pause(BREATH_MS, undefined, { ref: false })]);
  }

  async #open(): Promise<void> {
    const { desktop, folders, document, refusal, answer, arrange, ...options } = this.#options;
    const view = await desktop.addView({
      ...options,
      source: { folders },
      bridge: { name: "tovik", refusal, answer: (request, [argument]) => answer(request, argument) },
    });
    try {
      await view.load(document);
    } catch (error) {
      await view.close();
      throw error;
    }
    if (this.#closed) return view.close();
    const loadedAt = performance.now();
    view.on("crash", () => {
      this.#view = undefined;
      const life = performance.now() - loadedAt;
      background(`Opening the page ${options.name} again`, this.#openAgain(life));
    });
    this.#view = view;
    arrange(view);
  }

  async #openAgain(life: number): Promise<void> {
    if (life < SHORT_LIFE_MS) await pause(BREATH_MS, undefined, { ref: false });
    if (!this.#closed) await this.#open();
  }

  async close(): Promise<void> {
    this.#closed = true;
    await this.#view?.close();
  }
}

export const WHOLE_WINDOW = { top: 0, right: 0, bottom: 0, left: 0 };
