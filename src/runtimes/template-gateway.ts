import type { IncomingMessage } from "node:http";
import { LoopbackServer } from "../common/loopback-server.ts";
import { isRecord, textOf, type JsonRecord } from "../common/model/record.ts";
import type { Reply } from "../common/reply.ts";
import { readBody } from "../common/request-body.ts";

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
  call: (method: string, params: JsonRecord) => Promise<Reply>,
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

async function readCall(request: IncomingMessage): Promise<{ method: string; params: JsonRecord }> {
  // The limit counts characters, of which one can take three bytes.
  const text = (await readBody(request, 3 * LONGEST_BODY, tooLarge)).toString("utf8");
  if (text.length > LONGEST_BODY) throw new Error(tooLarge);
  const body: unknown = JSON.parse(text);
  const { method, params } = isRecord(body) ? body : {};
  return { method: textOf(method) ?? "", params: isRecord(params) ? params : {} };
}
