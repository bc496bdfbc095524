import { expect, test, vi } from "vitest";
import { invokeSystemShutdown } from "./system-shutdown.ts";

test("Windows' own program powers off, not one of its name that lies where the client stands", () => {
  const start = vi.fn();
  invokeSystemShutdown({ platform: "win32", start });
  expect(start.mock.calls[0]?.[0]).toMatch(/^C:\\Windows\\System32\\shutdown\.exe$/i);
});
