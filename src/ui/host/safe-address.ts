// Keeps what a page may have fetched from the web away from this machine and its private network.
import { lookup } from "node:dns/promises";
import { isIPv4, isIPv6 } from "node:net";

/** Why a picture could not be had from the web. */
export type WebFailure = "INVALID_URL" | "FETCH_FAILED" | "NOT_IMAGE";

export class WebPictureError extends Error {
  readonly code: WebFailure;
  constructor(code: WebFailure, message: string) {
    super(message);
    this.code = code;
  }
}

const refuse = (message: string) => new WebPictureError("INVALID_URL", message);

/** Whether an address is one of this machine or its network, or none at all. */
export function isPrivateIpAddress(address: string): boolean {
  const text = address
    .trim()
    .toLowerCase()
    .replace(/^\[|\]$/g, "")
    .replace(/%.*/, ""); // the network interface
  if (isIPv4(text)) return isPrivateIPv4(text.split(".").map(Number));
  if (!isIPv6(text)) return true;
  const canonical = new URL(`http://[${text}]`).hostname.slice(1, -1);
  const inner = innerIPv4(groupsOf(canonical));
  return inner ? isPrivateIPv4(inner) : /^(f[cdf]|fe[89ab])/.test(canonical);
}

function isPrivateIPv4([first = 0, second = 0]: readonly number[]): boolean {
  return (
    first === 0 ||
    first === 10 ||
    first === 127 ||
    first >= 224 ||
    (first === 100 && second >= 64 && second < 128) ||
    (first === 169 && second === 254) ||
    (first === 172 && second >= 16 && second < 32) ||
    (first === 192 && second === 168)
  );
}

/** The eight numbers of an IPv6 address. */
function groupsOf(address: string): readonly number[] {
  const [head = [], tail = []] = address
    .split("::")
    .map((half) => (half ? half.split(":").map((group) => Number.parseInt(group, 16)) : []));
  return [...head, ...Array<number>(8 - head.length - tail.length).fill(0), ...tail];
}

/** What an IPv6 address begins with that stands for an IPv4 address, and in which group that one begins. */
const CARRIERS: readonly (readonly [start: string, at: number])[] = [
  ["0,0,0,0,0,0,", 6], // compatible, with :: and ::1 among them
  ["0,0,0,0,0,65535,", 6], // mapped
  ["0,0,0,0,65535,0,", 6], // translated
  ["100,65435,0,0,0,0,", 6], // NAT64 …
  ["100,65435,1,", 6], // … of a network's own
  ["8194,", 1], // 6to4
];

function innerIPv4(groups: readonly number[]): readonly number[] | undefined {
  const at = CARRIERS.find(([start]) => groups.join().startsWith(start))?.[1];
  return at === undefined
    ? undefined
    : groups.slice(at, at + 2).flatMap((group) => [group >> 8, group & 255]);
}

/** All addresses of a name, as this machine resolves it. */
export type Resolve = (name: string) => Promise<readonly string[]>;

export const resolveName: Resolve = async (name) =>
  (await lookup(name, { all: true })).map(({ address }) => address);

/** An address of the web that has been checked, and the only places that it may be connected to. */
export interface SafeAddress {
  readonly url: URL;
  readonly addresses: readonly string[];
}

/** Lets an address pass that leads into the public web. Without `resolve` whoever connects answers for the names. */
export async function assertSafeRemoteImageUrl(
  address: string,
  resolve: Resolve | undefined,
): Promise<SafeAddress> {
  if (!URL.canParse(address)) throw refuse("无效的图片链接地址");
  const url = new URL(address);
  if (!/^https?:$/.test(url.protocol)) throw refuse("仅支持 http / https 网络图片链接");
  const host = url.hostname.replace(/^\[|\]$|\.+$/g, "");
  if (/^(|(.+\.)?localhost|.+\.(local|internal))$/.test(host)) throw refuse("不允许访问本机或内网图片链接");
  if (isIPv4(host) || isIPv6(host)) {
    if (isPrivateIpAddress(host)) throw refuse("不允许访问本机或内网 IP 地址");
    return { url, addresses: [host] };
  }
  if (!resolve) return { url, addresses: [] };
  const addresses = await resolve(host).catch(() => {
    throw new WebPictureError("FETCH_FAILED", "无法解析该图片链接的域名");
  });
  if (addresses.length === 0 || addresses.some(isPrivateIpAddress))
    throw refuse("不允许访问指向内网地址的链接");
  return { url, addresses };
}
