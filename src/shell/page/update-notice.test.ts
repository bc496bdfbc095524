import { expect, onTestFinished, test, vi } from "vitest";
import type { UpdatePhase } from "../../update/contract.ts";
import { clientNotes, create } from "./update-notice.served.ts";

test("announces each new version once, and keeps saying that there is one", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const toast = { hidden: true, textContent: "" };
  const notice = create({ toast: toast as HTMLElement });
  const tell = (phase: UpdatePhase, latestVersion?: string, latestRevision?: number) => {
    toast.hidden = true;
    const offered = notice.update({
      phase,
      ...(latestVersion && { latestVersion }),
      latestRevision: latestRevision ?? 1,
    });
    return [offered, !toast.hidden];
  };
  expect(tell("error")).toEqual([false, false]);
  expect(tell("available", "1.0.1")).toEqual([true, true]);
  for (const phase of ["available", "checking", "error", "downloading", "ready"] as const)
    expect(tell(phase, "1.0.1"), phase).toEqual([true, false]);
  expect(tell("available", "1.0.1", 2)).toEqual([true, true]);
  for (const phase of ["installing", "up-to-date", "idle", "checking"] as const)
    expect(tell(phase, "1.0.1"), phase).toEqual([false, false]);

  for (let patch = 2; patch <= 32; patch++) tell("available", `1.0.${patch}`);
  expect(tell("available", "1.0.1", 2), "one of the last 32").toEqual([true, false]);
  tell("available", "1.0.33");
  expect(tell("available", "1.0.1", 2), "long ago").toEqual([true, true]);
  vi.advanceTimersByTime(5999);
  expect(toast.hidden).toBe(false);
  vi.advanceTimersByTime(1);
  expect(toast.hidden).toBe(true);
});

test("shows users the notes that are for them", () => {
  const notesOf = (notes: string, latestVersion = "1.0.0") => clientNotes({ notes, latestVersion });
  expect(notesOf(" \n")).toBe("");
  expect(notesOf("新增 A\r\n\r\n后台配置\n\n修正 csrf\n\n后台任务更快\n部署\n")).toBe(
    "新增 A\n\n后台任务更快",
  );
  expect(notesOf("anything", "0.7.12")).toMatch(/^角色导出与使用体验优化\n\n- /);
});
