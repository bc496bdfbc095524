import { vi } from "vitest";

/** Repeats a check until it holds. Tests run side by side on busy machines, so the wait is long. */
export const eventually = <T>(check: () => T | Promise<T>): Promise<T> =>
  vi.waitFor(check, { timeout: 30_000 });
