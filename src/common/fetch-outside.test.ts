import * as http from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { fetchOutside, readProxy } from "./fetch-outside.ts";

/** A server that answers every request with what it was asked for. */
async function serve(): Promise<string> {
  const server = http.createServer((request, response) => response.end(request.url));
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

const hasProxies = "setGlobalProxyFromEnv" in http;
test.runIf(hasProxies)("only servers elsewhere are asked by the proxy that there is now", async () => {
  const [proxy, own] = [await serve(), await serve()];
  const ask = (address: string) => fetchOutside(address).then((response) => response.text());
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await ask(own);
  });
  for (const name of ["http_proxy", "https_proxy", "HTTP_PROXY", "HTTPS_PROXY"]) vi.stubEnv(name, "");
  vi.stubEnv("HTTP_PROXY", proxy);
  expect(await ask("http://there.invalid/file")).toBe("http://there.invalid/file");
  expect(await ask(`${own}/file`)).toBe("/file");
  vi.stubEnv("HTTP_PROXY", new URL(proxy).host);
  expect(await ask("http://there.invalid/file")).toBe("http://there.invalid/file");
  vi.stubEnv("HTTP_PROXY", "%");
  expect(await ask(`${own}/file`)).toBe("/file");
  vi.stubEnv("HTTP_PROXY", "");
  await expect(ask("http://there.invalid/file")).rejects.toThrow("fetch failed");
});

test.for([
  ["0x1", "127.0.0.1:7890", "127.0.0.1:7890"],
  ["0x1", "http=web:1;https=proxy.corp:8080;ftp=files:2", "proxy.corp:8080"],
  ["0x1", "http://proxy:80", "http://proxy:80"],
  ["0x1", "socks=127.0.0.1:1080", undefined],
  ["0x0", "127.0.0.1:7890", undefined],
] as const)("Windows' settings %s %s name the proxy %s", ([enabled, server, expected]) => {
  const listed = `\r\nHKEY_CURRENT_USER\\…\r\n    ProxyEnable    REG_DWORD    ${enabled}\r\n    ProxyServer    REG_SZ    ${server}\r\n`;
  expect(readProxy(listed)).toBe(expected);
});
