/*
 * Holds the page's state and offers shortcuts for changing its two nested parts.
 */
import type { FrameLoop } from "../../common/page/frame-loop.ts";
import { Store } from "../../common/page/store.ts";
import { INITIAL_STATE, type HqState, type MasteringState, type PageState } from "./state.ts";

export class PageStore extends Store<PageState> {
  constructor(frames: FrameLoop) {
    super(frames, INITIAL_STATE);
  }

  /**
   * The spread keeps the other members of mst, which a bare change would drop.
   */
  setMastering(change: Partial<MasteringState>): void {
    this.set({ mst: { ...this.state.mst, ...change } });
  }

  setHq(change: Partial<HqState>): void {
    this.set({ hq: { ...this.state.hq, ...change } });
  }
}
