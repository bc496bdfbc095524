import { cancellation, failedConnection, goOn, refusal, UpdateError } from "./update-error.ts";

export interface TransferOptions {
  readonly fetcher: typeof fetch;
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly signal?: AbortSignal | undefined;
  /** How long a request may bring nothing. */
  readonly idleMs: number;
  /** Looks at the answer's head and tells how many bytes its body may have. */
  readonly onResponse: (response: Response) => Promise<number>;
  readonly onChunk: (chunk: Uint8Array) => Promise<void>;
  /** The heartbeat: how long nothing has come. */
  readonly onTick: (idleMs: number) => void;
}

/** Makes one request and answers how many bytes came. One that brings nothing for a while ends, also when the server
 * doesn't even begin to answer or our own disk is what holds it up. */
export async function transfer(options: TransferOptions): Promise<number> {
  const { fetcher, url, headers, signal, idleMs, onChunk } = options;
  goOn(signal);
  const connection = new AbortController();
  const stall = () =>
    connection.abort(
      new UpdateError("UPDATE_STALLED", `下载连续 ${Math.ceil(idleMs / 1000)} 秒没有收到数据，正在恢复连接`, {
        retryable: true,
      }),
    );
  const cancel = () => connection.abort();
  signal?.addEventListener("abort", cancel, { once: true });
  // A broken connection may never answer, not even to its own end.
  const cut = new Promise<never>((_, reject) => {
    connection.signal.addEventListener("abort", () => reject(connection.signal.reason as Error));
  });
  cut.catch(() => undefined); // mostly nobody waits for it any more
  const answered = <T>(answer: Promise<T>) =>
    Promise.race([cut, answer]).catch((cause: unknown) => {
      throw failedConnection(cause);
    });

  const watchdog = setTimeout(stall, idleMs);
  let latest = performance.now();
  const heartbeat = setInterval(
    () => options.onTick(performance.now() - latest),
    Math.min(1000, Math.max(10, idleMs / 3)),
  );
  let reader: ReadableStreamDefaultReader<Uint8Array> | undefined;
  let received = 0;
  let complete = false;
  try {
    const response = await answered(
      fetcher(url, {
        headers: { "Cache-Control": "no-cache", ...headers },
        signal: connection.signal,
        redirect: "error",
      }),
    );
    const { ok, status } = response;
    if (!ok) throw refusal(status, status === 404 ? "更新包尚未发布" : `更新服务暂时不可用（${status}）`);
    const budget = await options.onResponse(response);
    const tooLarge = () => new UpdateError("UPDATE_SIZE", "更新下载超过签名清单大小");
    if (Number(response.headers.get("content-length")) > budget) throw tooLarge();
    if (!response.body)
      throw new UpdateError("UPDATE_INCOMPLETE", "更新服务未返回下载内容", { retryable: true });
    reader = response.body.getReader();
    watchdog.refresh();
    for (;;) {
      const { done, value } = await answered(reader.read());
      if (done) break;
      watchdog.refresh();
      latest = performance.now();
      received += value.length;
      if (received > budget) throw tooLarge();
      await onChunk(value);
      watchdog.refresh();
    }
    complete = true;
    return received;
  } catch (error) {
    if (signal?.aborted) throw cancellation(signal);
    throw connection.signal.aborted ? connection.signal.reason : error;
  } finally {
    clearTimeout(watchdog);
    clearInterval(heartbeat);
    signal?.removeEventListener("abort", cancel);
    if (!complete) {
      connection.abort(new UpdateError("UPDATE_CLOSED", "下载连接已关闭"));
      reader?.cancel().catch(() => undefined);
    }
  }
}
