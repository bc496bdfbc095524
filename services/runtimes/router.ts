import type { IncomingMessage } from "node:http";
import { fieldsOf, type Fields } from "../../src/common/fields.ts";
import { HttpError, type Reply } from "../../src/common/reply.ts";
import { readBodyJSON } from "../../src/common/request-body.ts";

export interface Call {
  /** What stands in the open places of the route. */
  readonly parts: readonly string[];
  readonly query: URLSearchParams;
  readonly request: IncomingMessage;
  /** The fields of the JSON body; none for an empty one. */
  fields(): Promise<Fields>;
}

type Handler = (call: Call) => Promise<Reply | undefined>;

/** Routes by method and path; ":" stands for one segment, "*" for the rest. */
export type Routes = Readonly<Record<string, Handler>>;

const LARGEST_BODY = 24 * 1024 * 1024;

/** Answers a request by the first route that fits it and has something to say. */
export function router(routes: Routes): (request: IncomingMessage) => Promise<Reply> {
  const table = Object.entries(routes).map(([route, handler]) => {
    const [method = "", path = ""] = route.split(" ");
    const pattern = path.replaceAll("*", "(.+)").replaceAll(/:(?=\/|$)/g, "([^/]+)");
    return { method, pattern: new RegExp(`^${pattern}$`), handler };
  });
  return async (request) => {
    const url = new URL(request.url ?? "/", "http://127.0.0.1");
    for (const { method, pattern, handler } of table) {
      const found = request.method === method ? pattern.exec(url.pathname) : null;
      if (!found) continue;
      const reply = await handler({
        parts: found.slice(1).map(decodeURIComponent),
        query: url.searchParams,
        request,
        fields: async () => {
          const empty =
            Number(request.headers["content-length"] ?? 0) === 0 && !request.headers["transfer-encoding"];
          return empty ? {} : fieldsOf(await readBodyJSON(request, LARGEST_BODY, "上传内容过大"));
        },
      });
      if (reply) return reply;
    }
    throw new HttpError(404, "资源不存在");
  };
}
