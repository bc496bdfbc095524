import { readFile } from "node:fs/promises";
import path from "node:path";
import { contentType } from "../common/content-type.ts";
import type { PageFolders } from "./contract.ts";
import type { Session } from "./devtools.ts";
import { fulfil, refuse, type PageSource, type Paused } from "./page-source.ts";

const STRICT = "default-src 'self'; img-src 'self' data: blob:; base-uri 'none'; form-action 'none'";

/** The client's own pages, read from disk. They have an address that no network knows, so that they are a secure
 * place with an origin of their own, and reach nothing but their files. */
export class ClientFiles implements PageSource {
  readonly origin: string;
  readonly #folders: readonly (readonly [prefix: string, folder: string])[];
  readonly #policy: string;

  constructor(name: string, { folders, policy = STRICT }: PageFolders) {
    this.origin = `https://tovik-${name}.invalid`;
    this.#folders = Object.entries(folders).sort(([a], [b]) => b.length - a.length);
    this.#policy = policy;
  }

  arm(session: Session, target: "page" | "worker"): Promise<unknown> {
    // A worker's requests pause on its page's session.
    return target === "page"
      ? session.send("Fetch.enable", { patterns: [{ urlPattern: "*" }] })
      : Promise.resolve();
  }

  async decide(session: Session, paused: Paused): Promise<unknown> {
    const { url } = paused.request;
    if (/^(data|blob):/.test(url))
      return session.send("Fetch.continueRequest", { requestId: paused.requestId });
    const { origin, pathname } = new URL(url);
    if (origin !== this.origin) return refuse(session, paused);
    const file = this.#locate(pathname);
    const body = file && (await readFile(file).catch(() => undefined));
    if (!file || !body) return fulfil(session, paused, { status: 404, headers: {}, body: "" });
    const headers = {
      "Content-Type": contentType(file),
      "Cache-Control": "no-store",
      "Content-Security-Policy": this.#policy,
      "X-Content-Type-Options": "nosniff",
    };
    return fulfil(session, paused, { headers, body });
  }

  #locate(pathname: string): string | undefined {
    const [prefix, folder] = this.#folders.find(([start]) => pathname.startsWith(start)) ?? [];
    if (prefix === undefined || folder === undefined) return undefined;
    if (pathname === prefix) return folder; // a single file
    let wanted: string;
    try {
      wanted = decodeURIComponent(pathname.slice(prefix.length));
    } catch {
      return undefined;
    }
    // One plain name after another: neither "..", nor a drive, nor a separator of another system.
    const segments = wanted.split("/");
    if (segments.some((segment) => !/^[^\\:\0]+$/.test(segment) || /^\.+$/.test(segment))) return undefined;
    return path.join(folder, ...segments);
  }
}
