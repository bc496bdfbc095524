/*
 * Sends fetchSmall to a local server that answers badly in one way per case, and checks the
 * message, the code or the retryable flag of the error that comes out. The last test replaces the
 * global fetch instead, since a certificate failure is easier to make up than to provoke.
 */
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { fetchSmall } from "./small-request.ts";

/**
 * Cases with this limit must fail because of the answer itself; those about a server that stalls
 * use 50 ms.
 */
const NEVER = 60_000;

const endless: RequestListener = (_, response) => {
  // Each write starts the next from its callback, until that is handed an error because the
  // connection has gone. At 1000 bytes a time, the 101st passes the limit of 100,000.
  const more = (ended?: Error | null) => ended || response.write("x".repeat(1000), more);
  more();
};

test.for<[what: string, answer: RequestListener, timeoutMs: number, failure: object]>([
  ["more and more", endless, NEVER, { message: "too large", retryable: false }],
  ["the beginning alone", (_, response) => response.write("{"), 50, { retryable: true }],
  ["nothing at all", () => {}, 50, { retryable: true }],
  [
    "it elsewhere",
    (_, response) => response.writeHead(302, { Location: "/" }).end(),
    NEVER,
    { retryable: true },
  ],
  ["that it is busy", (_, response) => response.writeHead(503).end(), NEVER, { retryable: true }],
  ["that it has nothing", (_, response) => response.writeHead(404).end(), NEVER, { code: "HTTP_404" }],
])("ends where a server sends %s", async ([, answer, timeoutMs, failure]) => {
  const server = createServer(answer).listen(0, "127.0.0.1");
  onTestFinished(() => {
    server.close();
    // close alone would wait for the answers that are still open.
    server.closeAllConnections();
  });
  await once(server, "listening");
  const request = fetchSmall(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, {
    timeoutMs,
    atMost: 100_000,
    tooLarge: "too large",
    refused: (status) => `status ${status}`,
  });
  await expect(request).rejects.toMatchObject(failure);
});

test("a wrong clock is called by its name, and not asked again", async () => {
  // The code sits on the cause and not on the TypeError around it, which is how Node's fetch
  // reports a failed connection.
  const cause = Object.assign(new Error("certificate is not yet valid"), { code: "CERT_NOT_YET_VALID" });
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("fetch failed", { cause })));
  onTestFinished(() => void vi.unstubAllGlobals());
  const request = { timeoutMs: NEVER, atMost: 1, tooLarge: "", refused: () => "" };
  await expect(fetchSmall("https://127.0.0.1/", request)).rejects.toMatchObject({
    message: "无法连接更新服务器，请检查电脑的日期和时间",
    retryable: false,
  });
});
