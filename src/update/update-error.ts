/** A failure of an update, with the text for the user. */
export class UpdateError extends Error {
  readonly code: string | undefined;
  /** Whether the same request may well succeed in a moment. */
  readonly retryable: boolean;

  constructor(
    code: string | undefined,
    message: string,
    { retryable = false, cause = undefined as unknown } = {},
  ) {
    super(message, { cause });
    this.code = code;
    this.retryable = retryable;
  }
}

/** Fails when the user has cancelled, with the reason that the cancellation carries. */
export function goOn(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw cancellation(signal);
}

export const cancellation = (signal: AbortSignal): unknown =>
  signal.reason instanceof UpdateError
    ? signal.reason
    : new UpdateError("UPDATE_CANCELLED", "下载已取消，可重新下载");
