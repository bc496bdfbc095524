import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { once } from "node:events";
import { PNG } from "pngjs";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import type { UiAccount, UiTools } from "./contract.ts";
import { ReferenceImages } from "./reference-images.ts";
import { assertSafeRemoteImageUrl, isPrivateIpAddress } from "./safe-address.ts";
import { pinnedClient, type WebClient } from "./web-picture.ts";

const png = PNG.sync.write(new PNG({ width: 3, height: 2 }));

/** Where a server on this machine hears of every connection. */
async function listen(host = "127.0.0.1") {
  const heard: string[] = [];
  const server = createServer((request, response) => {
    heard.push(request.headers.host ?? "");
    response.writeHead(200, { "Content-Type": "image/png" }).end(png);
  });
  server.on("connection", () => heard.push("connection"));
  server.listen(0, host);
  await once(server, "listening");
  onTestFinished(() => void server.close());
  return { heard, port: (server.address() as AddressInfo).port };
}

/** Ways to write this machine and its network that get past a careless look. */
const ODD = [
  "127.0.0.1",
  "127.1",
  "2130706433",
  "0x7f000001",
  "0x7f.1",
  "0177.0.0.1",
  "017700000001",
  "00000177.0.0.0x1",
  "0",
  "0.0.0.0",
  "127.0.0.1.",
  "１２７.０.０.１",
  "①②⑦.⓪.⓪.①",
  "127。0。0。1",
  "%31%32%37.0.0.1",
  "user@127.0.0.1",
  "localhost",
  "LOCALHOST.",
  "a.localhost",
  "printer.local",
  "metadata.google.internal",
  "169.254.169.254",
  "0xa9fea9fe",
  "10.1.2.3",
  "172.31.255.255",
  "3232235521",
  "100.64.0.1",
  "[::]",
  "[::1]",
  "[0:0:0:0:0:0:0:1]",
  "[::ffff:127.0.0.1]",
  "[::ffff:7f00:1]",
  "[::127.0.0.1]",
  "[::ffff:0:10.0.0.1]",
  "[64:ff9b::192.168.0.1]",
  "[64:ff9b::a9fe:a9fe]",
  "[64:ff9b:1::10.0.0.1]",
  "[2002:7f00:1::]",
  "[2002:c0a8:1::1]",
  "[fe80::1]",
  "[fd00::1]",
  "[ff02::1]",
];

test("whatever leads to this machine or its network is refused without a connection, also by a redirect", async () => {
  const four = await listen();
  const account = { root: await temporaryFolder(), signal: new AbortController().signal } as UiAccount;
  const direct = new ReferenceImages({} as UiTools, pinnedClient);
  const reached: string[] = [];
  for (const host of ODD) {
    const address = `http://${host}:${four.port}/a.png`;
    await expect(direct.fetchReferenceImage(account, address), host).rejects.toMatchObject({
      code: "INVALID_URL",
    });
    const redirecting: WebClient = {
      ...pinnedClient,
      async get({ url }, options) {
        reached.push(url.hostname);
        if (url.hostname !== "8.8.8.8") return pinnedClient.get({ url, addresses: [] }, options);
        return { status: 302, headers: new Headers({ location: encodeURI(address) }), body: null };
      },
    };
    await expect(
      new ReferenceImages({} as UiTools, redirecting).fetchReferenceImage(account, "http://8.8.8.8/"),
      host,
    ).rejects.toMatchObject({ code: "INVALID_URL" });
  }
  expect(new Set(reached)).toEqual(new Set(["8.8.8.8"]));
  expect(four.heard).toEqual([]);
});

test("public addresses pass, and a name whose addresses are all public", async () => {
  for (const address of [
    "100.128.0.1",
    "172.32.0.1",
    "8.8.8.8",
    "2a00::1",
    "64:ff9b::8.8.8.8",
    "2002:808:808::",
  ])
    expect([address, isPrivateIpAddress(address)]).toEqual([address, false]);
  for (const address of ["", "no address", "1.2.3", "fe80::1%eth0", "[::1]", "FD00::1"])
    expect([address, isPrivateIpAddress(address)]).toEqual([address, true]);
  const check = (...addresses: string[]) =>
    assertSafeRemoteImageUrl("https://pictures.example/a", async () => addresses);
  expect((await check("8.8.8.8", "2a00::1")).addresses).toHaveLength(2);
  await expect(check("8.8.8.8", "10.0.0.1")).rejects.toThrow("不允许访问指向内网地址的链接");
  await expect(check()).rejects.toThrow("不允许访问指向内网地址的链接");
  const unknown = assertSafeRemoteImageUrl("http://a.invalid/", () => Promise.reject(new Error("ENOTFOUND")));
  await expect(unknown).rejects.toMatchObject({ code: "FETCH_FAILED", message: "无法解析该图片链接的域名" });
  await expect(assertSafeRemoteImageUrl("ftp://a.b/", undefined)).rejects.toThrow("仅支持 http / https");
});

test("a download goes to the checked address and names the host", async () => {
  const { heard, port } = await listen();
  const url = new URL(`http://pictures.example:${port}/`);
  const signal = AbortSignal.timeout(5000);
  const answer = await pinnedClient.get({ url, addresses: ["127.0.0.1"] }, { headers: {}, signal });
  const pieces = [];
  for await (const piece of answer.body ?? []) pieces.push(piece);
  expect(Buffer.concat(pieces)).toEqual(png);
  expect(heard).toEqual(["connection", `pictures.example:${port}`]);
});

/** Answers requests in order; the last answer serves all further ones. */
function web(...answers: readonly ((headers: Headers) => Response)[]) {
  const asked: string[] = [];
  const client: WebClient = {
    async get({ url }, { headers }) {
      asked.push(url.href);
      const answer = answers[asked.length - 1] ?? answers.at(-1);
      return (answer as (headers: Headers) => Response)(new Headers(headers));
    },
  };
  return { client, asked };
}
const image =
  (bytes: Buffer = png, type = "image/png") =>
  () =>
    new Response(new Uint8Array(bytes), { headers: { "Content-Type": type } });
const to = (location: string) => () => new Response(null, { status: 302, headers: { location } });
const large = Buffer.alloc(25 * 1024 * 1024);

for (const [name, answers, address, expected] of [
  [
    "four redirects",
    [to("/2"), to("//b.example/3"), to("4"), to("https://c.example/%E5%9B%BE%3A%E6%A0%87.webp?x=1"), image()],
    "http://a.example/1",
    { name: "图_标.png", sourceUrl: "https://c.example/%E5%9B%BE%3A%E6%A0%87.webp?x=1", width: 0 },
  ],
  ["five redirects", [to("/")], "http://a.example/", { error: "网络图片重定向次数过多或地址无效" }],
  ["a redirect to nowhere", [to("http://")], "http://a.example/", { error: "无效的图片链接地址" }],
  [
    "a site that minds where one comes from",
    [(headers: Headers) => (headers.get("referer") ? new Response("", { status: 403 }) : image()())],
    "http://a.example/",
    { name: "网络参考图.png" },
  ],
  [
    "a missing picture",
    [() => new Response("", { status: 404 })],
    "http://a.example/",
    { error: "网络图片下载失败 (HTTP 404)" },
  ],
  ["a picture without end", [image(large)], "http://a.example/", { error: "网络图片体积超过 20 MB 限制" }],
  [
    "a page",
    [image(Buffer.from("<html>".repeat(9)), "text/html")],
    "http://a.example/",
    { error: "该链接指向网页或文本，不是可直接导入的图片" },
  ],
  ["a picture said to be text", [image(png, "text/plain")], "http://a.example/x.y.gif", { name: "x.y.png" }],
  [
    "no connection",
    [
      () => {
        throw new Error("refused");
      },
    ],
    "http://a.example/",
    { error: "拉取网络图片超时或网络不可达：refused" },
  ],
  [
    "no picture at all",
    [image(Buffer.alloc(99), "")],
    "http://a.example/",
    { error: "无法将该资源解析为有效图片" },
  ],
] as const)
  test(`from the web: ${name}`, async () => {
    const account = { root: await temporaryFolder(), signal: new AbortController().signal } as UiAccount;
    const tools = { tryPythonTool: async () => undefined } as unknown as UiTools;
    const found = await new ReferenceImages(tools, web(...answers).client)
      .fetchReferenceImage(account, ` ${address} `)
      .catch((error: Error) => ({ error: error.message }));
    expect(found).toMatchObject(expected);
  });

test("an address is fetched from the clipboard only when no picture was copied", async () => {
  const account = { root: await temporaryFolder(), signal: new AbortController().signal } as UiAccount;
  const copied = [
    "http://a.example/1.png",
    { url: "http://10.0.0.1/", source: "html" },
    { url: "http://10.0.0.2/" },
  ];
  const tools = {
    tryPythonTool: async () => ({ images: [{ path: "gone" }], urls: copied }),
  } as unknown as UiTools;
  const { client } = web(image());
  const found = await new ReferenceImages(tools, client).readClipboardReferenceImages(account);
  expect(found).toMatchObject({
    images: [{ name: "1.png", sourceUrl: "http://a.example/1.png" }],
    failedUrls: [{ url: "http://10.0.0.1/", error: "不允许访问本机或内网 IP 地址" }],
  });
});
