import type { Browser, Route } from "playwright-core";
import { openClientPage } from "./pages.ts";

/** By address, or by method and address, such as "DELETE /api/jobs/1": what a request is answered with, or what makes
 * the answer from the request's document. */
export type Answers = Readonly<Record<string, unknown>>;

export const refuse = (error: string, status = 400): unknown => ({ refusal: error, status });

export interface Held {
  /** Resolves once the page has asked. */
  readonly asked: Promise<unknown>;
  answer(value: unknown): Promise<void>;
}

/** A workshop's page with a host that the test plays. */
export interface RecordedPage extends Awaited<ReturnType<typeof openClientPage>> {
  /** The documents that were sent to this address, or by this method to it, in order. */
  sent(path: string): readonly any[];
  /** Answers from now on. */
  answer(answers: Answers): void;
  /** Keeps the next request to this address waiting. */
  hold(path: string): Held;
}

export interface RecordedHost {
  /** The document in the built client. */
  readonly document: string;
  readonly answers: Answers;
  /** Files that the host serves, by their address. */
  readonly fileAt?: (
    address: string,
  ) => { readonly type: string; readonly body: string | Buffer } | undefined;
  readonly width?: number;
  readonly height?: number;
}

export async function openWithHost(
  browser: Browser,
  { document, answers, fileAt, ...size }: RecordedHost,
): Promise<RecordedPage> {
  const table: Record<string, unknown> = { ...answers };
  const requests: (readonly [method: string, address: string, document: unknown])[] = [];
  const page = await openClientPage(browser, {
    document,
    ...size,
    answer({ method, path, body }) {
      const [address = ""] = path.split("?");
      const file = fileAt?.(address);
      if (file) return file;
      if (address.startsWith("/tutorial/"))
        return { type: address.endsWith("js") ? "text/javascript" : "text/css", body: "" };
      if (!address.startsWith("/api/")) return undefined;
      const document = parsed(body);
      requests.push([method, address, document]);
      const found = table[`${method} ${address}`] ?? table[address] ?? refuse("资源不存在", 404);
      return reply(typeof found === "function" ? found(document) : found);
    },
  });
  page.setDefaultTimeout(30_000); // below a test's own, so that it says what it waited for
  return Object.assign(page, {
    sent: (path: string) =>
      requests
        .filter(([method, address]) => path === address || path === `${method} ${address}`)
        .map(([, , document]) => document),
    answer: (more: Answers) => void Object.assign(table, more),
    hold(path: string): Held {
      let release: (value: unknown) => void = () => {};
      const answered = new Promise<unknown>((resolve) => (release = resolve));
      let done: () => void = () => {};
      const finished = new Promise<void>((resolve) => (done = resolve));
      const asked = new Promise<unknown>((resolve) => {
        const answerLater = async (route: Route) => {
          const request = route.request();
          const document = parsed(request.postData() ?? undefined);
          requests.push([request.method(), path, document]);
          resolve(document);
          const { status = 200, body } = reply(await answered);
          await route.fulfill({ status, contentType: "application/json", body });
          done();
        };
        page.route(`http://localhost${path}`, answerLater, { times: 1 }).catch(() => {}); // the page has closed
      });
      return {
        asked,
        async answer(value) {
          await asked;
          release(value);
          await finished;
        },
      };
    },
  });
}

function parsed(body: string | undefined): unknown {
  try {
    return body === undefined ? undefined : JSON.parse(body);
  } catch {
    return body; // an uploaded file
  }
}

function reply(value: unknown): { status?: number; body: string } {
  const { refusal, status = 400 } = (value ?? {}) as { refusal?: string; status?: number };
  return refusal === undefined
    ? { body: JSON.stringify(value) }
    : { status, body: JSON.stringify({ error: refusal }) };
}
