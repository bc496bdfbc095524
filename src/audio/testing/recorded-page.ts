import type { Browser, Route } from "playwright-core";
import { openClientPage } from "../../common/testing/pages.ts";
import type { Bootstrap } from "../page/answers.ts";
import { LIBRARY } from "./recorded-library.ts";

/** What a request is answered with, or what makes the answer from the request's document. */
export type Answers = Readonly<Record<string, unknown>>;

export const refuse = (error: string, status = 400): unknown => ({ refusal: error, status });

export interface Held {
  /** Resolves once the page has asked. */
  readonly asked: Promise<unknown>;
  answer(value: unknown): Promise<void>;
}

/** The audio workshop's page with a host that the test plays. */
export interface RecordedPage extends Awaited<ReturnType<typeof openClientPage>> {
  /** The documents that were sent to this address, in order. */
  sent(path: string): readonly any[];
  /** Answers from now on. */
  answer(answers: Answers): void;
  /** Keeps the next request to this address waiting. */
  hold(path: string): Held;
}

export interface PageOptions {
  readonly library?: Partial<Bootstrap>;
  readonly answers?: Answers;
  readonly width?: number;
  readonly height?: number;
}

/** A second of silence: enough for a player. */
export function wav(seconds = 1): Buffer {
  const bytes = Math.round(seconds * 8000);
  const file = Buffer.alloc(44 + bytes, 128);
  file.write("RIFF", 0);
  file.writeUInt32LE(36 + bytes, 4);
  file.write("WAVEfmt ", 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(8000, 24);
  file.writeUInt32LE(8000, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write("data", 36);
  file.writeUInt32LE(bytes, 40);
  return file;
}

export async function openRecordedPage(
  browser: Browser,
  { library, answers, ...size }: PageOptions = {},
): Promise<RecordedPage> {
  const bootstrap = { ...LIBRARY, ...library };
  const table: Record<string, unknown> = {
    "/api/bootstrap": bootstrap,
    "/api/bgm": { bgm: bootstrap.bgm },
    "/api/ai/jobs": { jobs: bootstrap.jobs },
    "/api/ai/status": bootstrap.aiStatus,
    "/api/hq/status": bootstrap.hqStatus,
    "/api/cross-ref/catalog": {},
    ...answers,
  };
  const requests: (readonly [path: string, document: unknown])[] = [];
  const page = await openClientPage(browser, {
    document: "audio/page/audio-editor.html",
    ...size,
    answer({ path, body }) {
      const [address = ""] = path.split("?");
      if (address.startsWith("/renders/") || address.startsWith("/samples/"))
        return { type: "audio/wav", body: wav() };
      if (address.startsWith("/tutorial/"))
        return { type: address.endsWith("js") ? "text/javascript" : "text/css", body: "" };
      if (!address.startsWith("/api/")) return undefined;
      const document = parsed(body);
      requests.push([address, document]);
      const found = table[address] ?? refuse("资源不存在", 404);
      return reply(typeof found === "function" ? found(document) : found);
    },
  });
  page.setDefaultTimeout(15_000); // below a test's own, so that it says what it waited for
  await page.waitForSelector(".audio-card, .gallery-empty");
  return Object.assign(page, {
    sent: (path: string) => requests.filter(([address]) => address === path).map(([, document]) => document),
    answer: (more: Answers) => void Object.assign(table, more),
    hold(path: string): Held {
      let release: (value: unknown) => void = () => {};
      const answered = new Promise<unknown>((resolve) => (release = resolve));
      let done: () => void = () => {};
      const finished = new Promise<void>((resolve) => (done = resolve));
      const asked = new Promise<unknown>((resolve) => {
        const answerLater = async (route: Route) => {
          const document = parsed(route.request().postData() ?? undefined);
          requests.push([path, document]);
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
