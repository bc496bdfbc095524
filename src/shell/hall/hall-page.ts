import path from "node:path";
import type { Told } from "../../common/answers.ts";
import { deferred } from "../../common/deferred.ts";
import { TUTORIAL_DIR } from "../../hosting/tutorial-serve.ts";
import type { Desktop, View } from "../../platform/contract.ts";
import { ClientPage, WHOLE_WINDOW } from "../../platform/platform.ts";
import type { HallMessages } from "../contract.ts";

export interface HallPageOptions {
  readonly desktop: Desktop;
  /** The page's document. */
  readonly file: string;
  readonly answer: (request: string, argument: unknown) => unknown;
  /** The page has come, at first or anew after a crash. */
  readonly arrange: (view: View) => void;
}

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
  async open({ desktop, file, answer, arrange }: HallPageOptions): Promise<void> {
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
    this.#opened.resolve();
  }
}
