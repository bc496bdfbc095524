import { expect, test } from "vitest";
import { Store } from "./store.ts";

test("a frame is asked for when the state changes, also deep inside a document", () => {
  let frames = 0;
  const document = { name: "old" };
  const store = new Store(
    { invalidate: () => frames++, now: () => {} },
    { busy: new Set<string>(), errors: {}, document, dirty: false },
  );
  const drawn = store.state;
  store.set({ dirty: false, document });
  expect([store.state, frames]).toEqual([drawn, 0]);

  document.name = "new";
  store.touch();
  expect(frames).toBe(1);
  expect(store.state).not.toBe(drawn); // or a page that compares would draw nothing
  expect(store.state.document).toBe(document);
});
