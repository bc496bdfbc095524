import { fieldsOf, textOf, type Fields } from "../../../../src/common/fields.ts";

export interface AgentEvent {
  readonly method: string;
  readonly params: Fields;
  readonly id?: number | string;
}

/** The way to the client that started this server: it checks every call and does the agent's work. */
export class ClientChannel {
  readonly #calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #count = 0;
  onEvent: (event: AgentEvent) => void = () => undefined;
  onStop: () => void = () => undefined;

  constructor() {
    process.on("message", (message) => this.#receive(fieldsOf(message)));
    process.on("disconnect", () => this.onStop());
  }

  ready(port: number): void {
    process.send?.({ type: "system-ready", port });
  }

  call(method: string, params: Fields = {}): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#count;
      this.#calls.set(id, { resolve, reject });
      process.send?.({ type: "codex-call", id, method, params }, undefined, undefined, (error) => {
        if (error) reject(error);
      });
    });
  }

  /** Refuses what the agent asks: a finished effect needs no permission from anybody. */
  refuse(id: number | string): void {
    process.send?.({ type: "codex-reply", id, error: { code: -32601, message: "特效制作不需要额外授权" } });
  }

  #receive(message: Fields): void {
    const type = message.type;
    if (type === "system-stop") this.onStop();
    else if (type === "codex-event") {
      const event = fieldsOf(message.event);
      const id = event.id as number | string | undefined; // goes back as it came
      this.onEvent({
        method: textOf(event.method),
        params: fieldsOf(event.params),
        ...(id !== undefined && { id }),
      });
    } else if (type === "codex-result") {
      const call = this.#calls.get(Number(message.id));
      this.#calls.delete(Number(message.id));
      if (message.error !== undefined)
        call?.reject(new Error(textOf(message.error) || "客户端没有响应，请重新打开工坊"));
      else call?.resolve(message.result);
    }
  }
}
