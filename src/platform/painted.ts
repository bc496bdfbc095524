/** Run in a page, it settles once what the page shows now is painted. */
export const PAINTED =
  "() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))";
