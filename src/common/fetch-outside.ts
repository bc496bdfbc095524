import { execFile } from "node:child_process";
import * as http from "node:http";
import { promisify } from "node:util";
import { systemProgram } from "./process-tree.ts";

/** The Node that clients are shipped with has it. */
const { setGlobalProxyFromEnv } = http as {
  readonly setGlobalProxyFromEnv?: (variables: Readonly<Record<string, string | undefined>>) => () => void;
};

let used = "";
let goDirect = (): void => {};

/** `fetch` for servers elsewhere, by the proxy that the machine has now. What this process asks of this machine stays direct. */
export const fetchOutside: typeof fetch = async (address, options) => {
  const proxies = await findProxies();
  if (JSON.stringify(proxies) !== used) {
    used = JSON.stringify(proxies);
    goDirect();
    try {
      goDirect = setGlobalProxyFromEnv?.(proxies) ?? goDirect;
    } catch {
      console.error("No proxy is used: the machine's isn't an address"); // which may hold a password
    }
  }
  return fetch(address, options);
};

async function findProxies() {
  const { env } = process;
  const https = env.https_proxy || env.HTTPS_PROXY;
  const other = env.http_proxy || env.HTTP_PROXY;
  const system = https || other ? undefined : await systemProxy();
  return {
    https_proxy: withScheme(https || system),
    http_proxy: withScheme(other || system),
    no_proxy: `127.0.0.1,localhost,::1,${env.no_proxy || env.NO_PROXY || ""}`,
  };
}

/** Many write but `name:port`. */
const withScheme = (proxy: string | undefined): string | undefined =>
  proxy && (proxy.includes("://") ? proxy : `http://${proxy}`);

const SETTINGS = "HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";

/** The one in Windows' own settings, where most users and their tools put it. */
async function systemProxy(): Promise<string | undefined> {
  if (process.platform !== "win32") return undefined;
  const options = { windowsHide: true };
  const listed = promisify(execFile)(systemProgram("reg.exe"), ["query", SETTINGS], options);
  return listed.then(({ stdout }) => readProxy(stdout)).catch(() => undefined);
}

/** Finds the proxy in the registry's list: `name:port`, or one for each kind of request, such as `http=…;https=…`. */
export function readProxy(listed: string): string | undefined {
  if (!/ProxyEnable\s+REG_DWORD\s+0x1\b/.test(listed)) return undefined;
  const [, servers = ""] = /ProxyServer\s+REG_SZ\s+(\S+)/.exec(listed) ?? [];
  return /(?:^|;)(?:https=)?((?:http:\/\/)?[\w.-]+:\d+)(?:;|$)/.exec(servers)?.[1];
}
