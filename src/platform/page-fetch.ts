/*
 * Turns a fetch that runs inside a page into an ordinary Response for the caller. An object held
 * in the page carries the abort controller and, after OPEN, the body's reader, which READ takes up
 * again at each pull of the stream. One Lifetime governs the release of that object: it ends when
 * the body is used up, on failure, on cancelling, or at once for a status without a body.
 */
import type { RequestOptions } from "./contract.ts";
import { Lifetime } from "../common/lifetime.ts";
import type { Page } from "./page.ts";

interface Head {
  readonly status: number;
  readonly headers: readonly (readonly [string, string])[];
}

/**
 * The redirect setting and signal follow the spread, so the caller's options can't replace them.
 */
const OPEN = `async function (address, options) {
  const { signal } = this.controller;
  const response = await fetch(address, { ...options, redirect: "error", signal });
  this.reader = response.body?.getReader();
  return { status: response.status, headers: [...response.headers] };
}`;

// About a megabyte at a time, as text that the pipe can carry.
const READ = `async function () {
  const parts = [];
  let size = 0;
  while (this.reader && size < 1 << 20) {
    const { done, value } = await this.reader.read();
    if (done) break;
    parts.push(value);
    size += value.length;
  }
  if (size === 0) return "";
  const file = new FileReader();
  await new Promise((resolve, reject) => {
    file.onload = resolve;
    file.onerror = () => reject(file.error);
    file.readAsDataURL(new Blob(parts));
  });
  return file.result.slice(file.result.indexOf(",") + 1);
}`;

/** A request that the page makes and the main process reads, so that cookies, proxies and certificates are the
 * browser's. The body comes piece by piece, as it is read. */
export async function fetchInPage(
  page: Page,
  address: string,
  { signal, ...options }: RequestOptions = {},
): Promise<Response> {
  signal?.throwIfAborted();
  const request = await page.hold("() => ({ controller: new AbortController() })");
  const end = new Lifetime();
  end.defer(() => request.release());
  const cancel = () => {
    request.run("function () { this.controller.abort(); }").catch(() => undefined); // the page may be gone
    end[Symbol.dispose]();
  };
  // The listener goes once end.signal aborts, so a long-lived signal doesn't gather listeners.
  signal?.addEventListener("abort", cancel, { once: true, signal: end.signal });
  const ask = async (functionSource: string, ...args: unknown[]) => {
    try {
      return await request.run(functionSource, ...args);
    } catch (error) {
      end[Symbol.dispose]();
      // If the caller aborted, they get their own reason rather than the page's error.
      signal?.throwIfAborted();
      throw error;
    }
  };
  const { status, headers } = (await ask(
    OPEN,
    new URL(address, `${page.source.origin}/`).href,
    options,
  )) as Head;
  const body = new ReadableStream<Uint8Array>({
    async pull(stream) {
      const data = (await ask(READ)) as string;
      // An empty string is how READ reports the end of the body.
      if (data) return stream.enqueue(Buffer.from(data, "base64"));
      end[Symbol.dispose]();
      stream.close();
    },
    cancel,
  });
  // The Response constructor throws if one of these comes with a body.
  const noBody = status === 204 || status === 205 || status === 304;
  if (noBody) end[Symbol.dispose]();
  return new Response(noBody ? null : body, {
    status,
    headers: headers.map(([name, value]) => [name, value]),
  });
}
