import { errorCode, errorMessage } from "../common/error-message.ts";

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

const TRY_AGAIN = [408, 429, 500, 502, 503, 504];

/** What becomes of a server's answer that is none. */
export const refusal = (status: number, message: string): UpdateError =>
  new UpdateError(`HTTP_${status}`, message, { retryable: TRY_AGAIN.includes(status) });

/** What becomes of a connection that broke or didn't come about. */
export function failedConnection(cause: unknown): UpdateError {
  const code = errorCode(cause instanceof Error ? cause.cause : undefined) ?? "";
  if (["CERT_NOT_YET_VALID", "CERT_HAS_EXPIRED"].includes(code))
    return new UpdateError(code, "无法连接更新服务器，请检查电脑的日期和时间", { cause });
  return new UpdateError(undefined, errorMessage(cause), { retryable: true, cause });
}

/** Fails when the user has cancelled, with the reason that the cancellation carries. */
export function goOn(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw cancellation(signal);
}

/** The reason that whoever cancelled gave. A signal that was given none has one of its own, which no user reads. */
export const cancellation = ({ reason }: AbortSignal): unknown =>
  reason instanceof Error && !(reason instanceof DOMException)
    ? reason
    : new UpdateError("UPDATE_CANCELLED", "下载已取消，可重新下载");
