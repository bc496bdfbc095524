// What the hall gives to the sections that other features draw in it, such as the task queue. A section has one
// function that takes a `Hall`, subscribes to what it needs and adds its own dialogs to the document; hall.ts calls
// it once when the page starts.
import type { Bridge } from "../../common/page/bridge.ts";
import type { HallMessages, HallRequests, HallState } from "../contract.ts";
import type { WorkshopIcon } from "./workshop-icon.ts";

type HallBridge = Bridge<HallRequests, HallMessages>;

export interface Hall {
  /** Asks the main process; a failure is the caller's alone. */
  readonly request: HallBridge["request"];
  /** The same for what the user has asked for: a failure shows as the hall's notice, and is thrown as well. */
  readonly action: HallBridge["request"];
  readonly on: HallBridge["on"];
  /** The last one received; undefined before the first. */
  readonly state: HallState | undefined;
  /** Tells of every new state. */
  readonly watch: (listener: (state: HallState) => void) => void;
  /** Opens a dialog of the page, above everything or in the place of another. Workshop views hide while any dialog
   * is open; one that closes needs no further call. */
  readonly dialog: (dialog: HTMLDialogElement, instead?: HTMLDialogElement) => Promise<void>;
  /** Shows a passing message at the top of the window; an empty one takes it away. */
  readonly notice: (text: string) => void;
  /** A workshop's colour and symbol. */
  readonly iconFor: (system: { readonly id: string; readonly name: string }) => WorkshopIcon;
}
