// Downloads a picture from an address that somebody pasted or copied.
import { once } from "node:events";
import { request as httpRequest, type IncomingMessage } from "node:http";
import { request as httpsRequest } from "node:https";
import { isIP, type LookupFunction } from "node:net";
import { failureText, reasonText } from "../../common/failure-text.ts";
import { rasterMime } from "../../common/raster-mime.ts";
import {
  assertSafeRemoteImageUrl,
  resolveName,
  WebPictureError,
  type Resolve,
  type SafeAddress,
} from "./safe-address.ts";

const MAX_REMOTE_IMAGE_BYTES = 20 * 1024 * 1024;
const MOST_REQUESTS = 5;
const REQUEST_MS = 15_000;
const HEADERS = {
  "User-Agent":
    "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/134.0.0.0 Safari/537.36",
  Accept: "image/avif,image/webp,image/apng,image/*,*/*;q=0.8",
};

/** One GET. Redirects are answered, not followed. */
export interface WebAnswer {
  readonly status: number;
  readonly headers: { get(name: string): string | null };
  readonly body: AsyncIterable<Uint8Array> | null;
}

export interface WebClient {
  /** Absent when `get` answers for where it connects. */
  readonly resolve?: Resolve;
  get(
    target: SafeAddress,
    options: { readonly headers: Readonly<Record<string, string>>; readonly signal: AbortSignal },
  ): Promise<WebAnswer>;
}

/** Connects to nothing but the checked addresses: the name is not resolved a second time. */
export const pinnedClient: WebClient = {
  resolve: resolveName,
  async get({ url, addresses }, options) {
    const known = addresses.map((address) => ({ address, family: isIP(address) }));
    const lookup: LookupFunction = (_name, { all }, answer) =>
      all ? answer(null, known) : answer(null, known[0]?.address ?? "", known[0]?.family);
    const start = url.protocol === "https:" ? httpsRequest : httpRequest;
    const request = start(url, { ...options, lookup, agent: false });
    request.end();
    const [response] = (await once(request, "response")) as [IncomingMessage];
    request.on("error", () => undefined); // the body's reader hears of it
    return {
      status: response.statusCode ?? 0,
      headers: new Headers(
        Object.entries(response.headers).map(([name, value]) => [name, String(value)] as [string, string]),
      ),
      body: response,
    };
  },
};

export interface WebPicture {
  readonly bytes: Buffer;
  readonly contentType: string;
  /** Where the redirects have led. */
  readonly url: URL;
}

/** Answers what lies behind an address, unless it is plainly a page or a text. */
export async function downloadPicture(
  address: string,
  client: WebClient,
  signal: AbortSignal,
): Promise<WebPicture> {
  const first = await assertSafeRemoteImageUrl(address.trim(), client.resolve);
  // Some sites refuse pictures to strangers' pages, others to whoever comes from nowhere.
  let found = await follow(first, client, signal, true);
  if (found.status === 401 || found.status === 403) {
    found.end();
    found = await follow(first, client, signal, false);
  }
  try {
    return await read(found);
  } finally {
    found.end();
  }
}

interface Found extends WebAnswer {
  readonly url: URL;
  /** Lets go of the connection. */
  readonly end: () => void;
}

async function follow(
  first: SafeAddress,
  client: WebClient,
  signal: AbortSignal,
  withReferer: boolean,
): Promise<Found> {
  let target = first;
  for (let count = 1; ; count++) {
    const { url } = target;
    const over = new AbortController();
    const end = () => over.abort();
    try {
      const answer = await client.get(target, {
        headers: { ...HEADERS, ...(withReferer && { Referer: `${url.origin}/` }) },
        signal: AbortSignal.any([signal, over.signal, AbortSignal.timeout(REQUEST_MS)]),
      });
      const { status, headers, body } = answer;
      if (status < 300 || status > 399) return { status, headers, body, url, end };
      const location = headers.get("location");
      end();
      if (!location || count === MOST_REQUESTS)
        throw new WebPictureError("FETCH_FAILED", "网络图片重定向次数过多或地址无效");
      const next = URL.canParse(location, url.href) ? new URL(location, url).href : location;
      target = await assertSafeRemoteImageUrl(next, client.resolve);
    } catch (error) {
      end();
      if (error instanceof WebPictureError) throw error;
      throw new WebPictureError("FETCH_FAILED", `拉取网络图片超时或网络不可达：${reasonText(error)}`);
    }
  }
}

async function read({ status, headers, body, url }: Found): Promise<WebPicture> {
  if (status < 200 || status > 299)
    throw new WebPictureError("FETCH_FAILED", `网络图片下载失败 (HTTP ${status})`);
  const tooLarge = () => new WebPictureError("FETCH_FAILED", "网络图片体积超过 20 MB 限制");
  if (Number(headers.get("content-length")) > MAX_REMOTE_IMAGE_BYTES) throw tooLarge();
  const pieces: Uint8Array[] = [];
  let length = 0;
  try {
    for await (const piece of body ?? []) {
      length += piece.length;
      if (length > MAX_REMOTE_IMAGE_BYTES) throw tooLarge();
      pieces.push(piece);
    }
  } catch (error) {
    throw error instanceof WebPictureError
      ? error
      : new WebPictureError("FETCH_FAILED", failureText(error, "拉取网络图片失败"));
  }
  const bytes = Buffer.concat(pieces);
  const contentType = (headers.get("content-type") ?? "").toLowerCase();
  if (/^(text\/(html|plain)|application\/(json|javascript))/.test(contentType) && !rasterMime(bytes))
    throw new WebPictureError("NOT_IMAGE", "该链接指向网页或文本，不是可直接导入的图片");
  return { bytes, contentType, url };
}
