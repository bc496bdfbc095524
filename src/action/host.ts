import type { IncomingMessage } from "node:http";
import path from "node:path";
import { contentType } from "../common/content-type.ts";
import { fieldsOf, type Fields } from "../common/fields.ts";
import { ordinaryFolder } from "../common/ordinary-path.ts";
import { HttpError, type Reply } from "../common/reply.ts";
import { readJsonBody } from "../common/request-body.ts";
import { accountKey } from "../common/sha256.ts";
import { linked, ordinary, playable, relativeFile, sealedFile } from "../common/workshop-files.ts";
import type { ActionHostOptions, WorkshopSources } from "../hosting/contract.ts";
import { WorkshopCoreSession } from "../hosting/core-session.ts";
import { LoopbackHost, type HostSession } from "../hosting/loopback-host.ts";
import { RunningWork } from "../hosting/running-work.ts";
import type { ActionHostFace } from "./contract.ts";
import { AssetLibrary, type LibraryRun } from "./library.ts";
import { motionEditingVersion } from "./model/action-model.served.ts";
import { PageFiles } from "./page-files.ts";
import { SkillExporter } from "./skill-export.ts";
import { ActionStore } from "./store.ts";

const headers = {
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
  "Content-Security-Policy":
    "default-src 'none'; script-src 'self'; worker-src 'self'; style-src 'self' 'unsafe-inline'; " +
    "img-src 'self' blob: data:; media-src 'self' blob: data:; connect-src 'self'; base-uri 'none'; " +
    "frame-ancestors 'none'",
};

const KiB = 1024;

/** What the host holds while it serves an account. */
interface Account extends LibraryRun {
  readonly store: ActionStore;
}

interface Call {
  readonly request: IncomingMessage;
  readonly account: Account;
  /** What the route's pattern has found in the path. */
  readonly found: readonly string[];
}

interface Route {
  readonly method: "GET" | "POST";
  readonly path: RegExp;
  /** No answer lets the request go on to the later routes. */
  readonly answer: (call: Call) => Promise<Reply | undefined>;
}

/** Routes on the account's own documents. They check the session locally, for every method. */
const isLocal = (method: string | undefined, asked: string) =>
  /^\/api\/(projects|taxonomy|action-cards\/meta)$/.test(asked) ||
  (method === "GET" && asked === "/api/skills");

/** The action workshop's host. It serves the editor page with its account's projects, its action list, the assets of the
 * other workshops and the export of skills. */
export class ActionHost extends LoopbackHost implements ActionHostFace {
  storage: string;
  /** Running writes and exports: the host is busy while there are any. */
  readonly pending = new RunningWork();
  readonly core: WorkshopCoreSession;
  readonly #options: Partial<ActionHostOptions>;
  readonly #sources: (owner: string) => WorkshopSources;
  readonly #library: AssetLibrary;
  readonly #files: PageFiles;
  readonly #exporter: SkillExporter;
  #account: Account | undefined;

  constructor(options: Partial<ActionHostOptions> & Pick<ActionHostOptions, "storage">) {
    super({ refused: "请从动作工坊入口打开", stopped: "工坊会话已关闭" }, headers);
    const { cloud, devBundlePath } = options;
    this.storage = options.storage;
    this.#options = options;
    this.#sources = options.sources ?? (() => ({}));
    this.#library = new AssetLibrary(this.#sources);
    this.#files = new PageFiles(options.pageDirectory);
    this.core = new WorkshopCoreSession({
      system: "action",
      fetchBundle: cloud && (() => cloud("bundle")),
      devBundlePath,
    });
    this.#exporter = new SkillExporter({
      library: this.#library,
      sources: this.#sources,
      files: this.#files,
      core: this.core,
      runtimeFolder: () => path.join(this.storage, "export-runtime"),
      assemble: cloud && ((request) => cloud("assemble", request)),
    });
  }

  protected async open(session: HostSession): Promise<void> {
    const { owner, signal } = session;
    await this.#options.verify?.(owner);
    const root = await ordinaryFolder(path.join(this.storage, accountKey(owner)), linked);
    const labelOf = (asset: string, action: string) => {
      const summary = this.#library.entries.get(asset)?.summary;
      return summary?.kind === "character"
        ? summary.actions.find((one) => one.name === action)?.label
        : undefined;
    };
    const store = new ActionStore(root, signal, labelOf);
    await store.sweep();
    this.#account = { owner, root, signal, store };
  }

  protected async close(): Promise<void> {
    await this.pending.ended();
    this.#account = undefined;
    this.#library.clear();
    await this.core.cleanup();
  }

  protected async answer(request: IncomingMessage, session: HostSession): Promise<Reply> {
    const account = this.#account;
    const asked = new URL(request.url ?? "/", "http://127.0.0.1/").pathname;
    await this.#verify(session.owner, isLocal(request.method, asked));
    if (!account || session.signal.aborted) throw new HttpError(403, "工坊会话已关闭");
    const card = /^\/api\/skills\/([0-9a-f]{32})(\/(export|download))?$/.exec(asked)?.[1];
    if (card && (await account.store.isCardArchived(card))) throw new HttpError(404, "该动作已从列表删除");
    for (const route of this.#routes) {
      const match = route.method === request.method ? route.path.exec(asked) : null;
      const reply = match && (await route.answer({ request, account, found: match.slice(1) }));
      if (reply) return reply;
    }
    throw new HttpError(404, "资源不存在");
  }

  async #verify(owner: string, local: boolean): Promise<void> {
    const { verify, verifyLocal } = this.#options;
    try {
      await ((local && verifyLocal) || verify)?.(owner);
    } catch {
      throw new HttpError(403, "工坊会话已失效");
    }
  }

  readonly #routes: readonly Route[] = [
    { method: "GET", path: /^(.+)$/, answer: ({ found: [asked = ""] }) => this.#files.answer(asked) },
    { method: "GET", path: /^\/api\/editor$/, answer: async () => ({ json: { motionEditingVersion } }) },
    {
      method: "GET",
      path: /^\/api\/library$/,
      answer: async ({ account }) => ({ json: await this.#library.catalog(account) }),
    },
    {
      method: "GET",
      path: /^\/api\/effects\/library$/,
      answer: async ({ account }) => ({ json: await this.#library.sharedCatalog(account) }),
    },
    {
      method: "GET",
      path: /^\/api\/projects$/,
      answer: async ({ account }) => ({ json: await account.store.projects() }),
    },
    {
      method: "GET",
      path: /^\/api\/skills$/,
      answer: async ({ account }) => ({ json: await account.store.listSkills() }),
    },
    {
      method: "GET",
      path: /^\/api\/taxonomy$/,
      answer: async ({ account }) => ({ json: await account.store.loadTaxonomy() }),
    },
    {
      method: "GET",
      path: /^\/api\/skills\/([0-9a-f]{32})$/,
      answer: async ({ account, found: [id = ""] }) => {
        const card = await account.store.readSkill(id);
        return card && { json: card };
      },
    },
    {
      method: "GET",
      path: /^\/api\/skills\/([0-9a-f]{32})\/download$/,
      answer: async ({ account, found: [id = ""] }) => ({
        type: contentType(".zip"),
        file: await ordinary(path.join(account.root, "skills", `${id}.zip`)),
        headers: { "Content-Disposition": `attachment; filename="TovikSkill-${id.slice(0, 8)}.zip"` },
      }),
    },
    {
      method: "GET",
      path: /^\/api\/effects\/gif\/([a-z0-9-]+)$/,
      answer: async ({ account, found: [id = ""] }) => {
        const body = await this.#library.gifPreview(id, account.owner);
        refuseEnded(account);
        return body ? { type: "image/gif", body } : { status: 204, empty: true };
      },
    },
    {
      method: "GET",
      path: /^\/api\/effects\/poster\/([a-z0-9-]+)$/,
      answer: async ({ account, found: [id = ""] }) => {
        const poster = await this.#library.posterPreview(id, account.owner);
        refuseEnded(account);
        return poster ? { type: poster.type, body: poster.bytes } : { status: 204, empty: true };
      },
    },
    {
      method: "GET",
      path: /^\/api\/assets\/([a-z0-9-]+)$/,
      answer: async ({ account, found: [id = ""] }) => {
        const shared = this.#library.sharedEffects.get(id);
        const { packet } = shared
          ? await this.#library.sharedAsset(shared, account)
          : (this.#library.allowedAsset(id, account.owner) ?? {});
        return packet && { json: packet };
      },
    },
    {
      method: "GET",
      path: /^\/audio-sample\/([a-z0-9-]+)$/i,
      answer: ({ account, found: [id = ""] }) => this.#sample(id, account),
    },
    {
      method: "GET",
      path: /^\/audio\/([a-z0-9-]+)\.(wav|ogg)$/i,
      answer: ({ account, found: [id = "", ending = ""] }) => this.#sound(id, ending.toLowerCase(), account),
    },
    {
      method: "GET",
      path: /^\/assets\/([a-z0-9-]+)\/(.+)$/,
      answer: ({ account, found: [id = "", name = ""] }) =>
        this.#assetFile(id, decodeURIComponent(name), account),
    },
    this.#write("projects", 672 * KiB, new HttpError(403, "工坊会话已关闭"), (store, body) =>
      body.project === undefined
        ? store.saveProject(body)
        : store.saveProject(body.project, body.card ? fieldsOf(body.card) : undefined),
    ),
    this.#write("skills", 512 * KiB, new Error("会话已关闭"), (store, body) => store.saveSkill(body)),
    this.#write("action-cards/remove", 512 * KiB, new Error("会话已关闭"), (store, body) => {
      if (this.#exporter.running) throw new Error("请先等待导出完成");
      return store.archiveActionCard(body);
    }),
    this.#write("action-cards/restore", 512 * KiB, new Error("会话已关闭"), (store, body) =>
      store.restoreActionCard(body.id),
    ),
    this.#write("taxonomy", 64 * KiB, new HttpError(403, "会话已关闭"), (store, body) =>
      store.manageTaxonomy(body),
    ),
    this.#write("action-cards/meta", 64 * KiB, new HttpError(403, "会话已关闭"), (store, body) =>
      store.updateCardMeta(body),
    ),
    {
      method: "POST",
      path: /^\/api\/skills\/([0-9a-f]{32})\/export$/,
      answer: async ({ account, found: [id = ""] }) => {
        await this.pending.track(this.#exporter.export(account, id));
        return { json: { url: `/api/skills/${id}/download` } };
      },
    },
  ];

  /** A route that changes the account's documents. `closed` is what it fails with when the host has stopped meanwhile. */
  #write(
    name: string,
    limit: number,
    closed: Error,
    work: (store: ActionStore, body: Fields) => Promise<unknown>,
  ): Route {
    return {
      method: "POST",
      path: new RegExp(`^/api/${name}$`),
      answer: async ({ request, account }) => {
        const body = fieldsOf(await readJsonBody(request, limit, "动作数据过大"));
        if (account.signal.aborted) throw closed;
        return { json: await this.pending.track(work(account.store, body)) };
      },
    };
  }

  async #sample(id: string, { owner }: Account): Promise<Reply> {
    const listed = this.#library.allowedAsset(id, owner)?.sampleFile;
    const file = listed ?? (await this.#library.findSample(id, owner))?.file;
    if (!file || !(await playable(file).catch(() => false))) throw new HttpError(404, "音频模板文件不存在");
    return { type: contentType(file), file, ranges: true };
  }

  async #sound(id: string, ending: string, { owner }: Account): Promise<Reply> {
    const { audioDir, ensureAudioShowcase } = this.#sources(owner);
    const file = audioDir && path.join(audioDir, `${id}.${ending}`);
    const isThere = () => (file ? playable(file).catch(() => false) : false);
    const found = await isThere();
    if (!found && file && id.startsWith("demo-sfx-")) await ensureAudioShowcase?.().catch(() => undefined);
    if (!file || !(found || (await isThere()))) throw new HttpError(404, "音频文件尚未就绪");
    return { type: contentType(file), file, ranges: true };
  }

  async #assetFile(id: string, named: string, account: Account): Promise<Reply | undefined> {
    const name = relativeFile(named);
    const type = contentType(name);
    const shared = this.#library.sharedEffects.get(id);
    if (shared) {
      const body = await this.#library.sharedFile(shared, name, account);
      refuseEnded(account);
      return body && { type, body };
    }
    const entry = this.#library.allowedAsset(id, account.owner);
    if (!entry?.paths.has(name)) return undefined;
    const file = path.join(entry.base, name);
    if (!(await playable(file))) throw new Error("素材文件无效");
    return entry.hashes ? { type, body: await sealedFile(entry.base, name, entry.hashes) } : { type, file };
  }
}

function refuseEnded({ signal }: Account): void {
  if (signal.aborted) throw new Error("会话已结束");
}
