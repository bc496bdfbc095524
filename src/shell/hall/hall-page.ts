import path from "node:path";
import { background } from "../../common/background.ts";
import type { Told } from "../../common/answers.ts";
import { deferred } from "../../common/deferred.ts";
import { TUTORIAL_DIR } from "../../hosting/tutorial-serve.ts";
import type { Desktop, View } from "../../platform/contract.ts";
import { ClientPage, WHOLE_WINDOW } from "../../platform/platform.ts";
import type { NewerPage } from "../../update/contract.ts";
import type { HallMessages } from "../contract.ts";

export interface HallPageOptions {
  readonly desktop: Desktop;
  /** The document that the client came with. */
  readonly file: string;
  readonly newer?: NewerPage | undefined;
  readonly answer: (request: string, argument: unknown) => unknown;
  /** The page has come, at first or anew after a crash. */
  readonly arrange: (view: View) => void;
}

/** How long a newer page may take to ask for its state, once it has loaded. */
const COMES_UP_MS = 10_000;

/** The hall's page. Nobody waits for it: what it misses while it isn't there, it asks for when it comes. */
export class HallPage implements Told<HallMessages> {
  #page: ClientPage | undefined;
  readonly #opened = deferred();
  /** Settles once the page has loaded for the first time. */
  readonly opened = this.#opened.promise;

  get view(): View | undefined {
    return this.#page?.view;
  }

  tell<Name extends keyof HallMessages>(name: Name, value: HallMessages[Name]): void {
    this.view?.push(name, value);
  }

  /** The sign-in page covers the hall, or leaves it. The hall is drawn beneath it and so there at once. */
  cover(covered: boolean): void {
    this.view?.setVisible(covered ? "behind" : true);
    if (!covered) this.view?.focus();
  }

  /** Settles once the hall is there to see. */
  async painted(): Promise<void> {
    await this.#page?.painted();
  }

  /** Resolves once the page has loaded. */
  async open(options: HallPageOptions): Promise<void> {
    if (options.newer) await this.#openNewer(options.newer, options);
    else await this.#load(options);
    this.#opened.resolve();
  }

  /** Opens a newer page than the shipped one, which takes its place when that one doesn't come up: nobody could do
   * anything in an empty window. */
  async #openNewer({ file, giveUp }: NewerPage, options: HallPageOptions): Promise<void> {
    let isUp = false;
    const answer = (request: string, argument: unknown) => {
      isUp ||= request === "state";
      return options.answer(request, argument);
    };
    try {
      await this.#load({ ...options, file, answer });
    } catch (error) {
      console.error("The newer hall:", error);
      return this.#load(options);
    }
    const goBack = async () => {
      console.error("The newer hall doesn't come up:", file);
      await Promise.allSettled([giveUp(), this.#page?.close()]); // at worst it is tried again at the next start
      await this.#load(options);
    };
    setTimeout(() => isUp || background("The shipped hall", goBack()), COMES_UP_MS).unref();
  }

  async #load({ desktop, file, answer, arrange }: HallPageOptions): Promise<void> {
    this.#page = await ClientPage.open({
      desktop,
      name: "hall",
      beneath: true,
      transparent: true, // around its dialogs the workshop stays in sight
      folders: { "/": path.dirname(file), "/tutorial/": TUTORIAL_DIR },
      document: path.basename(file),
      refusal: "非法客户端调用",
      answer,
      arrange(view) {
        view.setBounds(WHOLE_WINDOW);
        arrange(view);
      },
    });
  }
}
