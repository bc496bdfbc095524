import { once } from "node:events";
import { Agent, request, type IncomingMessage } from "node:http";
import { text } from "node:stream/consumers";
import { fieldsOf, textOf, type Fields } from "../../../../src/common/fields.ts";
import { cutLines } from "../../../../src/common/lines.ts";

/** The client's private address, at which it does agent work for this server. */
export class Gateway {
  readonly #address: string;
  readonly #token: string;

  constructor(address: string, token: string) {
    this.#address = address;
    this.#token = token;
  }

  async call(method: string, params: Fields = {}): Promise<Fields> {
    const answer = fieldsOf(JSON.parse(await text(await this.#send(method, params))));
    if (answer.error !== undefined) throw new Error(textOf(answer.error) || "客户端没有响应，请重新打开工坊");
    return fieldsOf(answer.result);
  }

  /** Lets the agent work in a job's folder until it is done, or until `signal` ends the work. */
  async generate(params: Fields, signal: AbortSignal): Promise<void> {
    let error: string | undefined = "客户端连接已中断";
    const lines = cutLines((line) => {
      const message = fieldsOf(JSON.parse(line));
      if (message.event) return; // how far the agent is
      error = message.result ? undefined : textOf(message.error) || "角色生成失败";
    });
    const response = await this.#send("generate", params, signal);
    response.setEncoding("utf8").on("data", (piece: string) => lines.push(piece));
    await once(response, "end");
    lines.end();
    if (error) throw new Error(error);
  }

  /** Resolves when the client has gone, however it ended: a connection that asks nothing more stays open until then. */
  async untilGone(): Promise<void> {
    const asked = request(this.#address, { agent: new Agent({ keepAlive: true }) });
    asked.end();
    const [response] = (await once(asked, "response")) as [IncomingMessage];
    const { socket } = response;
    response.resume();
    await new Promise((resolve) => socket.once("close", resolve));
  }

  /** Not `fetch`, which gives up a request that is silent for five minutes: a job can wait longer for its place. */
  async #send(method: string, params: Fields, signal?: AbortSignal): Promise<IncomingMessage> {
    const sent = request(this.#address, {
      ...(signal && { signal }),
      method: "POST",
      headers: { Authorization: `Bearer ${this.#token}`, "Content-Type": "application/json" },
    });
    sent.end(JSON.stringify({ method, params }));
    const [response] = (await once(sent, "response")) as [IncomingMessage];
    return response;
  }
}
