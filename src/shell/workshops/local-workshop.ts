import { get } from "node:http";
import { errorMessage } from "../../common/error-message.ts";

/** Whether a workshop's host still answers at its address, with anything but a failure of its own. */
export function probeLocalWorkshop(address: string, token: string, timeoutMs = 2500): Promise<boolean> {
  return new Promise((resolve) => {
    try {
      const request = get(
        address,
        {
          agent: false,
          headers: token ? { "X-Tovik-Client-Token": token } : {},
          signal: AbortSignal.timeout(timeoutMs),
        },
        (response) => {
          response.on("error", () => {}).resume();
          const status = response.statusCode ?? 0;
          resolve(status >= 200 && status < 500);
        },
      );
      request.on("error", () => resolve(false));
    } catch {
      resolve(false);
    }
  });
}

/** Whether loading a local page failed in a way that may pass. */
export const isPassingLoadFailure = (error: unknown): boolean =>
  /ERR_CONNECTION_|ERR_EMPTY_RESPONSE|ERR_PROXY_|-118|-102|-101|-130/i.test(errorMessage(error));

/** Says of a local page that can't be reached what the user can do about it; any other failure stays as it is. */
export function formatLocalLoadError(name: string, error: unknown): Error {
  const message = errorMessage(error);
  if (!/ERR_CONNECTION_(?:TIMED_OUT|REFUSED|RESET)|ERR_EMPTY_RESPONSE|-118|-102|-101/i.test(message))
    return error instanceof Error ? error : new Error(message);
  return new Error(
    `本地${name || "工坊"}页面连接超时（127.0.0.1）。若电脑开启了全局代理、加速器或防火墙（如 Proxifier / TUN 强接管），` +
      `请将 127.0.0.1 加入直连白名单后点击“重新载入”。（${message}）`,
    { cause: error },
  );
}
