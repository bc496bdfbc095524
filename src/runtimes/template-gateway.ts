import type { IncomingMessage } from "node:http";
import { LoopbackServer } from "../common/loopback-server.ts";
import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import type { Reply } from "../common/reply.ts";
import { readRawBody } from "../common/request-body.ts";

const LONGEST_BODY = 2 * 1024 * 1024;
const tooLarge = "客户端请求过大";

export interface TemplateGateway {
  /** Without a closing slash. */
  readonly address: string;
  close(): Promise<void>;
}

/** The private address at which the character workshop's server asks the client for agent work. */
export async function openTemplateGateway(
  token: string,
  call: (method: string, params: Fields) => Promise<Reply>,
): Promise<TemplateGateway> {
  const server = await LoopbackServer.open({
    answer: async (request) => {
      if (request.method !== "POST" || request.headers.authorization !== `Bearer ${token}`)
        return { status: 403, json: {} };
      const { method, params } = await readCall(request);
      return call(method, params);
    },
  });
  return { address: server.url.slice(0, -1), close: () => server.close() };
}

async function readCall(request: IncomingMessage): Promise<{ method: string; params: Fields }> {
  // The limit counts characters, of which one can take three bytes.
  const text = (await readRawBody(request, 3 * LONGEST_BODY, tooLarge)).toString("utf8");
  if (text.length > LONGEST_BODY) throw new Error(tooLarge);
  const body = fieldsOf(JSON.parse(text));
  return { method: textOf(body.method), params: fieldsOf(body.params) };
}
