import { cp, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { setTimeout } from "node:timers/promises";
import { background } from "../../common/background.ts";
import { appFolder } from "../../common/build.ts";
import { AccountServer } from "../../../services/account/server.ts";
import type { Desktop as DesktopLayer, View, ViewOptions } from "../../platform/contract.ts";
import { MemoryApp } from "../../platform/memory.ts";
import { Desktop } from "../../platform/platform.ts";
import type { HallState } from "../contract.ts";
import { enter } from "../entry.ts";
import { main } from "../main.ts";
import { TestHost } from "./test-host.ts";

/** The built client in a real browser, off screen, against a real account server, with two test workshops. */
export class RealClient {
  readonly app: MemoryApp;
  readonly folder: string;
  server: AccountServer;
  readonly views = new Map<string, View>();
  /** What message boxes have said; the user presses the first button. */
  readonly warnings: string[] = [];

  private constructor(folder: string, server: AccountServer) {
    this.folder = folder;
    this.server = server;
    this.app = new MemoryApp(folder);
  }

  static async open(): Promise<RealClient> {
    const folder = await mkdtemp(path.join(tmpdir(), "tovik-client-"));
    await cp(appFolder, path.join(folder, "out/app"), { recursive: true });
    const systems = [
      { id: "ui", name: "UI工坊", enabled: true, description: "", displayStatus: "" },
      { id: "map", name: "地图工坊", enabled: true, description: "", displayStatus: "" },
    ];
    const catalog = JSON.stringify({ profile: "local", systems });
    await writeFile(path.join(folder, "out/app/system-catalog.json"), catalog);
    const client = new RealClient(folder, await openServer(folder));
    await client.#start();
    return client;
  }

  #start(): Promise<void> {
    const { app, folder, server } = this;
    const createHosts = () => ({
      ui: new TestHost(path.join(folder, "ui")),
      map: new TestHost(path.join(folder, "map")),
    });
    return enter({
      app,
      updates: undefined,
      openDesktop: async (options) => this.#watch(await Desktop.open(app, { ...options, offScreen: true })),
      start: (client) => main({ ...client, accountOrigin: server.origin, createHosts }),
    });
  }

  #watch(desktop: DesktopLayer): DesktopLayer {
    desktop.showMessage = async ({ message }) => {
      this.warnings.push(message);
      return 0;
    };
    const addView = desktop.addView.bind(desktop);
    desktop.addView = async (wanted: ViewOptions) => {
      const view = await addView(wanted);
      this.views.set(wanted.name, view);
      return view;
    };
    return desktop;
  }

  /** Calls a function in the page of that name. */
  run(view: string, source: string, ...args: unknown[]): Promise<unknown> {
    const page = this.views.get(view);
    return page ? page.run(source, ...args) : Promise.reject(new Error(`No page ${view}`));
  }

  /** What the hall page itself would ask. */
  ask(request: string, argument?: unknown): Promise<unknown> {
    return this.run("hall", "(request, argument) => tovik.request(request, argument)", request, argument);
  }

  /** A new account signs in; the hall is there for it then. */
  async signIn(username: string): Promise<void> {
    const password = "long enough";
    await this.server.services.accounts.seed(username, password);
    // The page goes away with its answer.
    const login = this.run("login", "(login) => void tovik.request('login', login)", { username, password });
    background("Sign in", login);
    while (!((await this.ask("state")) as HallState).user) await setTimeout(50);
  }

  /** The server goes away, and comes back at the same address with what it knew. */
  async outage(meanwhile: () => Promise<void>): Promise<void> {
    const port = Number(new URL(this.server.origin).port);
    await this.server.close();
    await meanwhile();
    this.server = await openServer(this.folder, port);
  }

  async close(): Promise<void> {
    await this.app.quit();
    await this.server.close();
    await rm(this.folder, { recursive: true, force: true });
  }
}

const openServer = (folder: string, port = 0) =>
  AccountServer.open({ data: path.join(folder, "server"), published: folder, port });
