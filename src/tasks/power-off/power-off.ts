import type { AutoShutdownState, TaskSnapshot } from "../contract.ts";
import type { TaskSnapshots } from "../task-snapshots.ts";
import type { AutoShutdownController } from "./auto-shutdown.ts";

export interface PowerOffOptions {
  readonly shutdown: AutoShutdownController;
  readonly tasks: TaskSnapshots;
  readonly owner: () => string | undefined;
  readonly collect: (owner: string) => Promise<TaskSnapshot>;
  /** Never fails. */
  readonly busy: () => Promise<boolean>;
}

/** Answers what the hall, the task tray and the tray icon ask of the power-off after the last task. */
export async function handleAutoShutdownAction(
  { shutdown, tasks, owner, collect, busy }: PowerOffOptions,
  { action, enabled }: { readonly action: string; readonly enabled?: boolean | undefined },
): Promise<AutoShutdownState> {
  const account = owner();
  if (!account) throw new Error("请先登录");
  if (action === "status") return shutdown.state;
  if (action === "cancel" || (action === "set" && !enabled)) return shutdown.cancel();
  if (action === "shutdownNow") return shutdown.triggerShutdownNow();
  if (action !== "set") throw new Error("无效自动关机操作");
  const snapshot = await collect(account);
  const work = { running: snapshot.running, queued: snapshot.queuedCount, busy: await busy() };
  if (account !== owner()) throw new Error("请先登录"); // the power-off belongs to the account that asked
  await shutdown.setEnabled(true, work);
  tasks.take(snapshot);
  return shutdown.state;
}
