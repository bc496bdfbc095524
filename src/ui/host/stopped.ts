export const STOPPED = "UI 工坊已关闭";

/** For what must not begin, or not be taken for a result, once the host has stopped. */
export function refuseStopped({ signal }: { readonly signal: AbortSignal }): void {
  if (signal.aborted) throw new Error(STOPPED);
}
