import { afterEach, beforeEach, expect } from "vitest";
import { openLifetimes } from "../lifetime.ts";

// Whatever a test starts, it ends: a lifetime left open is a leak in the code or in the test.
let before = 0;
beforeEach(() => {
  before = openLifetimes();
});
afterEach(() => {
  expect(openLifetimes(), "lifetimes left open by this test").toBeLessThanOrEqual(before);
});
