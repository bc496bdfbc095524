import { setTimeout as pause } from "node:timers/promises";
import { errorCode } from "../common/error-message.ts";
import type { SignedEnvelope } from "../common/signed-envelope.ts";
import type { Channel } from "./contract.ts";
import { type DeltaFeed, feedManifest, releasePath } from "./delta-release.ts";
import { compareRelease, manifest, type ReleaseManifest, type ReleaseNumbers } from "./release-manifest.ts";
import { fetchSmall } from "./small-request.ts";
import { UpdateError } from "./update-error.ts";

/** The newest release that the server has. */
export interface Offer {
  readonly envelope: SignedEnvelope;
  readonly manifest: ReleaseManifest;
  /** How the running client gets there, the oldest step first. Absent when only the whole release can be had. */
  readonly steps?: readonly DeltaFeed[];
}

export interface ReleaseServerOptions {
  /** Addresses of the channel's whole releases and of the steps between them. */
  readonly full: string;
  readonly delta: string;
  readonly key: string;
  readonly profile: Channel;
  readonly retryDelay: number;
  /** Told before each further try. */
  readonly onRetry: (retry: number) => void;
}

const MIB = 1024 * 1024;
const RETRIES = 2;
/** The code of a failure when the server has no such file. */
export const NOT_FOUND = "HTTP_404";

/** What the update server tells of its releases. Nothing that it says counts without the maker's signature. */
export class ReleaseServer {
  readonly #options: ReleaseServerOptions;
  /** Earlier steps never change. */
  readonly #earlier = new Map<string, DeltaFeed>();

  constructor(options: ReleaseServerOptions) {
    this.#options = options;
  }

  async newest(running: ReleaseNumbers): Promise<Offer> {
    const { full, key, profile } = this.#options;
    const newest = await this.#readFeed("manifest.json").catch((error: unknown) => {
      if (profile === "local" && errorCode(error) === NOT_FOUND) return undefined;
      throw error;
    });
    if (!newest) {
      const envelope = (await this.#read(`${full}/manifest.json`, 4 * MIB)) as SignedEnvelope; // verified at once
      return { envelope, manifest: manifest(envelope, key, profile) };
    }
    const isNewer = compareRelease(newest.target, running) > 0;
    const readEarlier = (release: ReleaseNumbers) => this.#readEarlier(release, newest);
    return {
      envelope: newest.targetEnvelope,
      manifest: newest.target,
      steps: isNewer ? await releasePath(newest, running, readEarlier) : [],
    };
  }

  async #readEarlier({ version, revision }: ReleaseNumbers, newest: DeltaFeed): Promise<DeltaFeed> {
    const place = `${version}-${revision}/manifest.json`;
    const known = this.#earlier.get(place);
    if (known) return known;
    const feed = await this.#readFeed(place).catch((error: unknown) => {
      if (errorCode(error) !== NOT_FOUND) throw error;
      throw new Error(`缺少历史增量清单 ${version} / ${revision}，无法升级到 ${newest.version}`);
    });
    if (this.#earlier.size > 64) this.#earlier.clear();
    this.#earlier.set(place, feed);
    return feed;
  }

  async #readFeed(place: string): Promise<DeltaFeed> {
    const { delta, key, profile } = this.#options;
    return feedManifest(await this.#read(`${delta}/${place}`, 12 * MIB), key, profile);
  }

  async #read(url: string, atMost: number): Promise<unknown> {
    const request = {
      timeoutMs: 30_000,
      atMost,
      tooLarge: "更新下载超过大小限制",
      refused: (status: number) =>
        status === 404 ? "当前渠道尚未发布在线更新" : `更新服务暂时不可用（${status}）`,
    };
    for (let retry = 1; ; retry++)
      try {
        return JSON.parse((await fetchSmall(url, request)).toString("utf8"));
      } catch (error) {
        // Such as the page of a network that one has to sign in to.
        if (error instanceof SyntaxError) throw new Error("更新服务没有给出有效的回答，请检查网络后重试");
        if (!(error instanceof UpdateError && error.retryable) || retry > RETRIES) throw error;
        this.#options.onRetry(retry);
        await pause(this.#options.retryDelay * retry);
      }
  }
}
