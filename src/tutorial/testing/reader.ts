import type { Locator, Page } from "playwright-core";
import type { TutorialWorkshop } from "../page/lessons/tutorial-workshop.ts";

/** Somebody who knows a workshop only from its lessons: finds what they name, by the whole of its name. */
export class Reader {
  readonly page: Page;
  readonly #lessons: string;

  constructor(page: Page, workshop: TutorialWorkshop) {
    this.page = page;
    this.#lessons = JSON.stringify(workshop);
  }

  /** Signs, counts and keys may stand around a button's name. */
  button(name: string, within = this.#inReach()): Locator {
    const label = new RegExp(String.raw`^[^\p{L}]*${this.#said(`「${name}」`, name)}[^\p{L}]*N?$`, "u");
    return within.getByRole("button", { name: label }).filter({ visible: true }).first();
  }

  press(name: string, within?: Locator): Promise<void> {
    return this.button(name, within).click();
  }

  /** A list's choices count as part of its label. */
  field(name: string): Locator {
    return this.#inReach()
      .getByLabel(new RegExp(`^\\s*${this.#said(`「${name}」`, name)}`))
      .first();
  }

  write(field: string, text: string): Promise<void> {
    return this.field(field).fill(this.#said(`\`${text}\``, text));
  }

  choose(field: string, option: string): Promise<unknown> {
    return this.field(field).selectOption(this.#said(`「${option}」`, option));
  }

  /** The dialog on top, which has the focus, or the page where there is none. */
  #inReach(): Locator {
    const dialog = "dialog:modal:focus-within";
    return this.page.locator(`:is(${dialog}, body:not(:has(${dialog})))`).last();
  }

  /** A name's own quotation marks are others inside a sentence. */
  #said(marked: string, name: string): string {
    if (!this.#lessons.includes(marked)) throw new Error(`No lesson speaks of ${marked}`);
    return name.replaceAll("『", "「").replaceAll("』", "」");
  }
}
