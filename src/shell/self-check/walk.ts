import { writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { LocalCodexState } from "../../agents/contract.ts";
import type { App, Desktop } from "../../platform/contract.ts";
import type { EntryUpdater } from "../../update/contract.ts";
import type { Session } from "../account/session.ts";
import type { ClientState } from "../client-state.ts";
import type { HallRequests } from "../contract.ts";
import type { HallPage } from "../hall/hall-page.ts";
import type { Catalog } from "../workshops/catalog.ts";
import type { SystemId, WorkshopHosts } from "../workshops/hosts.ts";
import type { SystemViews } from "../workshops/system-views.ts";
import { TEST_ACCOUNT, TEST_PASSWORD } from "./account-server.ts";
import { CheckedPage } from "./checked-page.ts";

/** The running client, as far as its self-check looks into it. */
export interface CheckedClient {
  readonly app: App;
  readonly desktop: Desktop;
  readonly data: string;
  readonly catalog: Catalog;
  readonly state: ClientState;
  readonly session: Session;
  readonly hosts: WorkshopHosts;
  readonly views: SystemViews;
  readonly hall: HallPage;
  readonly agent: { readonly state: LocalCodexState };
  readonly updater: EntryUpdater | undefined;
}

const PATIENCE_MS = 120_000;
const POLL_MS = 50;

/** One walk through the client: it does what a user would do and notes what it finds. */
export class Walk {
  readonly client: CheckedClient;
  readonly hall: CheckedPage;
  /** What was checked, in this order. */
  readonly results: Record<string, boolean> = {};

  constructor(client: CheckedClient) {
    this.client = client;
    this.hall = new CheckedPage(client.hall);
  }

  /** Waits until the condition holds, unless the client has an error to show or too much time has gone. */
  async until(condition: () => boolean | Promise<boolean>): Promise<void> {
    const end = performance.now() + PATIENCE_MS;
    while (!(await condition())) {
      const { error } = this.client.state.live;
      if (error) throw new Error(error);
      if (performance.now() >= end) throw new Error("客户端检查超时");
      await pause(POLL_MS);
    }
  }

  /** What the hall page itself would ask. */
  ask<Name extends keyof HallRequests>(request: Name, argument?: unknown): Promise<unknown> {
    return this.hall.run("(request, argument) => tovik.request(request, argument)", request, argument);
  }

  /** Whether the request is refused because the workshop is not open to users. */
  async refusesToEnter(system: string): Promise<boolean> {
    try {
      await this.ask("enter", { system });
      return false;
    } catch (error) {
      return /尚未开启|系统未开放/.test(String(error));
    }
  }

  async signIn(): Promise<void> {
    const { session, state, desktop } = this.client;
    const page = await session.login.page;
    if (!page) throw new Error("Nobody is asked to sign in");
    const login = new CheckedPage(page);
    await login.type("#identity", TEST_ACCOUNT);
    await login.type("#password", TEST_PASSWORD);
    await login.click("#submit");
    await this.until(() => !!state.owner && !session.login.open && !desktop.window.hidden);
    await this.hall.frames(2); // it has drawn its new state
  }

  /** Opens a workshop by what `start` does in the hall, and answers its page. */
  async enter(id: SystemId, start = (card: string) => this.hall.click(card)): Promise<CheckedPage> {
    const { state, views } = this.client;
    await start(`[data-open-system=${id}]`);
    await this.until(() => state.live.ready && state.live.selectedSystem === id);
    const view = views.find(id);
    if (!view) throw new Error(`${id} has no page`);
    return new CheckedPage({ view });
  }

  /** Nobody is in a workshop and none of these runs. */
  isQuiet(...systems: readonly SystemId[]): boolean {
    const { views, hosts } = this.client;
    return views.openSystems.length === 0 && systems.every((id) => !hosts.get(id)?.child);
  }

  /** A request to a workshop's host, with the client's token unless it is to go without. */
  async fetch(id: SystemId, route = "", { token = true, ...request }: HostRequest = {}): Promise<Response> {
    const host = this.client.hosts.get(id);
    const headers = { ...request.headers, ...(token && { "X-Tovik-Client-Token": host?.token ?? "" }) };
    return fetch(new URL(route, host?.url ?? ""), { ...request, headers });
  }

  async json(id: SystemId, route: string, request?: HostRequest): Promise<unknown> {
    return (await this.fetch(id, route, request)).json();
  }

  async deniesDirectLink(id: SystemId): Promise<boolean> {
    return (await this.fetch(id, "", { token: false })).status === 403;
  }

  async picture(page: CheckedPage, name: string): Promise<void> {
    await writeFile(path.join(this.client.data, name), await page.screenshot());
  }
}

interface HostRequest {
  readonly token?: boolean;
  readonly method?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string;
}
