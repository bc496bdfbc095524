import path from "node:path";
import { onTestFinished } from "vitest";
import { FakeAgent } from "../../agents/testing/fake-agent.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { UiHost, type UiOptions } from "../host/ui-host.ts";

export interface Answer {
  readonly status: number;
  readonly headers: Headers;
  /** Its document, or the text of anything else. */
  readonly body: any;
}

export interface OpenUi {
  readonly host: UiHost;
  readonly agent: FakeAgent;
  /** The folder of the account "one", for which the host runs. */
  readonly root: string;
  /** A GET, or with a document a POST, unless a method is named. */
  readonly call: (address: string, document?: unknown, method?: string) => Promise<Answer>;
}

/** The workshop's host for one account, with an agent that the test leads. */
export async function openUi(options: Partial<UiOptions> = {}): Promise<OpenUi> {
  const agent = new FakeAgent();
  const storage = path.join(await temporaryFolder(), "ui");
  const host = new UiHost({ storage, localCodex: agent.connection, ...options });
  agent.tell = (event) => host.event(event);
  onTestFinished(() => host.stop());
  await host.start("one");
  return {
    host,
    agent,
    root: host.userRoot("one"),
    async call(address, document, method = document === undefined ? "GET" : "POST") {
      const response = await fetch(new URL(address, host.url ?? ""), {
        method,
        headers: { "X-Tovik-Client-Token": host.token ?? "" },
        ...(document !== undefined && {
          body: typeof document === "string" ? document : JSON.stringify(document),
        }),
      });
      const text = await response.text();
      const isJson = response.headers.get("content-type")?.includes("json");
      return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
    },
  };
}
