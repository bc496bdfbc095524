import type { PageHost } from "./contract.ts";
import type { Session } from "./devtools.ts";
import { refuse, type PageSource, type Paused } from "./page-source.ts";

/** No block list sees web sockets, so the documents and workers themselves are told to stay at home. */
const STAY = "connect-src 'self' blob: data:";

/** Pages that a host serves over HTTP. With a header, the browser adds it to every request by itself and refuses
 * all other origins, so that it can't leak; only documents are held back for a closer look, since looking at every
 * request would make large uploads fail. */
export class HostPages implements PageSource {
  readonly origin: string;
  readonly #header: PageHost["header"];

  constructor({ origin, header }: PageHost) {
    this.origin = new URL(origin).origin;
    this.#header = header;
  }

  async arm(session: Session, target: "page" | "worker"): Promise<unknown> {
    return Promise.all([
      this.#header && this.#lock(session, this.#header),
      target === "page" &&
        session.send("Fetch.enable", {
          patterns: [
            { urlPattern: "*", resourceType: "Document" },
            ...(this.#header // the scripts of workers
              ? [{ urlPattern: "*", resourceType: "Other", requestStage: "Response" } as const]
              : []),
          ],
        }),
    ]);
  }

  #lock(session: Session, { name, value }: { name: string; value: string }): Promise<unknown> {
    const own = [this.origin, this.origin.replace(/^http/, "ws")];
    return Promise.all([
      session.send("Network.enable", {
        maxTotalBufferSize: 0,
        maxResourceBufferSize: 0,
        maxPostDataSize: 0,
      }),
      session.send("Network.setBlockedURLs", {
        urlPatterns: [
          ...own.map((origin) => ({ urlPattern: `${origin}/*`, block: false })),
          { urlPattern: "*://*:*/*", block: true },
        ],
      }),
      session.send("Network.setExtraHTTPHeaders", { headers: { [name]: value } }),
    ]);
  }

  async decide(session: Session, paused: Paused): Promise<unknown> {
    const { requestId, request } = paused;
    if (paused.responseErrorReason) return session.send("Fetch.continueResponse", { requestId });
    if (paused.responseStatusCode !== undefined) return this.#decideResponse(session, paused);
    // A foreign document in a frame of the page would share its session, and so the header.
    if (!request.url.startsWith("blob:") && new URL(request.url).origin !== this.origin)
      return refuse(session, paused);
    if (!this.#header) return session.send("Fetch.continueRequest", { requestId });
    const { name, value } = this.#header;
    const others = Object.entries(request.headers)
      .filter(([each]) => each.toLowerCase() !== name.toLowerCase())
      .map(([each, text]) => ({ name: each, value: text }));
    return session.send("Fetch.continueRequest", {
      requestId,
      headers: [...others, { name, value }],
      interceptResponse: true,
    });
  }

  async #decideResponse(session: Session, paused: Paused): Promise<unknown> {
    const { requestId, responseStatusCode: status = 200, responseHeaders = [] } = paused;
    const find = (name: string) =>
      responseHeaders.find((each) => each.name.toLowerCase() === name)?.value ?? "";
    const added = [{ name: "Content-Security-Policy", value: STAY }];
    if (paused.resourceType !== "Document")
      return session.send("Fetch.continueResponse", {
        requestId,
        responseCode: status,
        responseHeaders: [...responseHeaders, ...added],
      });
    const shown =
      find("content-type").includes("html") && !find("content-disposition").startsWith("attachment");
    if (!shown || (status >= 300 && status < 400))
      return session.send("Fetch.continueResponse", { requestId });
    // Only a document that is answered anew takes over a changed policy. Its host rightly forbids everybody to
    // frame it; here it stands in the client's own window.
    const kept = responseHeaders
      .filter(({ name }) => !/^(content-length|content-encoding|x-frame-options)$/i.test(name))
      .map(({ name, value }) =>
        /^content-security-policy$/i.test(name)
          ? { name, value: value.replace(/frame-ancestors[^;,]*;?/gi, "") }
          : { name, value },
      );
    const { body, base64Encoded } = await session.send("Fetch.getResponseBody", { requestId });
    return session.send("Fetch.fulfillRequest", {
      requestId,
      responseCode: status,
      // Without an agent cluster of its own, all hosts of this machine would share one renderer.
      responseHeaders: [...kept, ...added, { name: "Origin-Agent-Cluster", value: "?1" }],
      body: base64Encoded ? body : Buffer.from(body).toString("base64"),
    });
  }
}
