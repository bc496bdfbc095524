import type { Margins, MessageOptions, Rect, Size } from "./contract.ts";

/** What the layer asks of the page that fills each window. The views are frames in it. */
export interface FrameCalls {
  addView(id: string, options: { readonly throwaway: boolean; readonly allow: string }): unknown;
  open(id: string, address: string): void;
  place(id: string, bounds: Rect | Margins): void;
  /** Settles when the frame has been drawn that way. */
  show(id: string, visible: boolean): Promise<void>;
  raise(id: string): void;
  focus(id: string): void;
  remove(id: string): void;
  /** Hides what lies over a view for the moment of a picture, and answers the view's place. */
  uncover(id: string): Rect;
  cover(): void;
  ask(message: MessageOptions): Promise<number>;
  setTitle(title: string): void;
  /** The part of the screen that windows may use, and how much the window's own frame adds to its content. */
  measure(): { readonly screen: Rect; readonly frame: Size };
}
