import { setTimeout as pause } from "node:timers/promises";
import type { View } from "../../platform/contract.ts";

/** A page as somebody at the client uses it: what is meant is named by its selector. */
export class CheckedPage {
  readonly #page: { readonly view: View | undefined };

  constructor(page: { readonly view: View | undefined }) {
    this.#page = page;
  }

  get #view(): View {
    const { view } = this.#page;
    if (!view) throw new Error("The page has crashed");
    return view;
  }

  /** Calls a function in the page, given as its source. */
  async run<T>(source: string, ...args: unknown[]): Promise<T> {
    return (await this.#view.run(source, ...args)) as T;
  }

  /** Does something with the first element that matches; without one it fails. */
  async #with<T>(selector: string, source: string, ...args: unknown[]): Promise<T> {
    return this.run<T>(
      `(selector, ...args) => {
        const element = document.querySelector(selector);
        if (!element) throw new Error("No element " + selector);
        return (${source})(element, ...args);
      }`,
      selector,
      ...args,
    );
  }

  click(selector: string): Promise<void> {
    return this.#with(selector, "(element) => void element.click()");
  }

  press(selector: string, key: string): Promise<void> {
    return this.#with(
      selector,
      `(element, key) => void element.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }))`,
      key,
    );
  }

  type(selector: string, text: string): Promise<void> {
    return this.#with(
      selector,
      `(field, text) => {
        field.value = text;
        field.dispatchEvent(new Event("input", { bubbles: true }));
      }`,
      text,
    );
  }

  value(selector: string): Promise<string> {
    return this.#with(selector, "(field) => field.value");
  }

  text(selector: string): Promise<string> {
    return this.#with(selector, "(element) => element.textContent.trim()");
  }

  texts(selector: string): Promise<string[]> {
    return this.run(
      "(selector) => [...document.querySelectorAll(selector)].map((each) => each.textContent.trim())",
      selector,
    );
  }

  count(selector: string): Promise<number> {
    return this.run("(selector) => document.querySelectorAll(selector).length", selector);
  }

  async has(selector: string): Promise<boolean> {
    return (await this.count(selector)) > 0;
  }

  /** Whether a matching element can be seen. */
  shows(selector: string): Promise<boolean> {
    return this.run(
      "(selector) => [...document.querySelectorAll(selector)].some((each) => each.checkVisibility())",
      selector,
    );
  }

  /** A PNG of the page. The browser may not be ready to draw one for a moment. */
  async screenshot(): Promise<Uint8Array> {
    for (let tries = 1; ; tries++)
      try {
        return await this.#view.screenshot();
      } catch (error) {
        if (tries === 3 || !String(error).includes("UnknownVizError")) throw error;
        await pause(400);
      }
  }

  frames(count: number): Promise<void> {
    return this.run(
      `async (count) => {
        while (count-- > 0) await new Promise(requestAnimationFrame);
      }`,
      count,
    );
  }

  /** Scrolls a dialog's body to its end. Answers whether there was anything to scroll, and whether the heading and its
   * button stayed where they were. */
  scrollDialog(dialog: string): Promise<{ readonly scrolled: boolean; readonly headingStayed: boolean }> {
    return this.#with(
      dialog,
      `async (dialog) => {
        const heading = dialog.querySelector(".dialog-heading");
        const body = dialog.querySelector(".dialog-body");
        const top = (element) => element.getBoundingClientRect().top;
        await Promise.all(dialog.getAnimations().map((each) => each.finished)); // it comes in from below
        const before = top(heading);
        body.scrollTop = body.scrollHeight;
        for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
        const stayed = Math.abs(top(heading) - before) < 1 && dialog.scrollTop === 0;
        return {
          scrolled: body.scrollTop > 0,
          headingStayed: stayed && top(heading.querySelector("button")) >= top(dialog),
        };
      }`,
    );
  }
}
