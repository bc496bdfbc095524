export interface FrameLoop {
  /** Asks for one more frame. */
  invalidate(): void;
  /** Runs the frame that was asked for at once, for whoever needs what it draws. */
  now(): void;
}

/** Runs the steps of a page, such as state, then elements, then canvases, once in each frame that was asked for.
 * A step that fails does not stop the others. */
export function frameLoop(steps: readonly (() => void)[]): FrameLoop {
  let queued = 0;
  const frame = () => {
    queued = 0;
    for (const step of steps)
      try {
        step();
      } catch (error) {
        reportError(error);
      }
  };
  return {
    invalidate: () => void (queued ||= requestAnimationFrame(frame)),
    now() {
      if (!queued) return;
      cancelAnimationFrame(queued);
      frame();
    },
  };
}
