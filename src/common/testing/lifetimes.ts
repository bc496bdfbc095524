import { afterAll, beforeEach, expect } from "vitest";
import { openLifetimes } from "../lifetime.ts";

// Whatever tests start, they end: a lifetime left open is a leak in the code or in the test. These checks stand first, so
// that they run last, after every other clean-up.
const expectNone = () => expect(openLifetimes(), "lifetimes left open").toBe(0);

beforeEach(({ onTestFinished }) => {
  if (openLifetimes() === 0) onTestFinished(expectNone); // else the file's tests share what is open
});
afterAll(expectNone);
