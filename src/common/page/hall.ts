import type { Bridge, Requests } from "./bridge.ts";

/** What the hall gives to a section that another feature draws in it, such as the task queue. The section names the
 * requests and messages that it uses. It has one function that takes a `Hall`, subscribes to what it needs and adds its
 * own dialogs to the document; the hall calls it once when the page starts. */
export interface Hall<Asked extends Requests<Asked>, Told> {
  /** Asks the main process; a failure is the caller's alone. */
  readonly request: Bridge<Asked, Told>["request"];
  /** The same for what the user has asked for: a failure shows as the hall's notice, and is thrown as well. */
  readonly action: Bridge<Asked, Told>["request"];
  readonly on: Bridge<Asked, Told>["on"];
  /** The last one received; undefined before the first. */
  readonly current: { readonly user: object | null } | undefined;
  /** Tells of every new state. */
  readonly watch: (listener: () => void) => void;
  /** Opens a dialog of the page, above everything or in the place of another. Workshop views hide while any dialog
   * is open; one that closes needs no further call. */
  readonly dialog: (dialog: HTMLDialogElement, instead?: HTMLDialogElement) => Promise<void>;
  /** Shows a passing message at the top of the window; an empty one takes it away. */
  readonly showNotice: (text: string) => void;
  /** A workshop's colour and symbol. */
  readonly systemIconFor: (system: { readonly id: string; readonly name: string }) => {
    readonly tone: string;
    readonly icon: string;
  };
}
