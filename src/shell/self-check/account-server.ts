import path from "node:path";
import { fieldsOf } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { LoopbackServer } from "../../common/loopback-server.ts";
import type { Reply } from "../../common/reply.ts";
import { readBodyJSON } from "../../common/request-body.ts";

/** What the self-check signs in with. Nobody else ever meets this server. */
export const TEST_PASSWORD = "MockPassWrd_80967";

export const TEST_ACCOUNT = "self-check";

const USER = { id: TEST_ACCOUNT, username: "隔离界面测试", roles: ["user"] };

/** The account server of a self-check: it knows one account and answers whoever asks. `published` is the folder of what
 * the build has signed for account servers. */
export function openTestAccountServer(published: string): Promise<LoopbackServer> {
  let signedIn = false;
  const bundle = async (system: string): Promise<Reply> => {
    const file = path.join(published, "bundles", `${system}.json`);
    if (await fileExists(file)) return { type: "application/json", file };
    return {
      status: 404,
      json: { detail: `自检缺少 ${file}：请将构建时生成的 services 文件夹放在客户端文件夹旁` },
    };
  };
  const answers: Readonly<Record<string, (body: () => Promise<unknown>) => Reply | Promise<Reply>>> = {
    "/api/v1/health": () => ({ json: { ok: true } }),
    "/api/v1/session": () =>
      signedIn ? { json: { user: USER, csrf: "placebo" } } : { status: 401, json: {} },
    async "/api/v1/auth/login"(body) {
      if (fieldsOf(await body()).password !== TEST_PASSWORD)
        return { status: 401, json: { detail: "密码错误" } };
      signedIn = true;
      return { json: {} };
    },
    "/api/v1/auth/logout"() {
      signedIn = false;
      return { json: {} };
    },
    "/api/v1/usage/generations": () => ({ json: { ok: true } }),
    "/api/v1/systems/effects/catalog": () => ({
      json: { version: 2, storage: "atlas-only-v1", effects: [] },
    }),
    "/api/v1/systems/action/production-bundle": () => bundle("action"),
    "/api/v1/systems/audio/production-bundle": () => bundle("audio"),
  };
  const page: Reply = {
    type: "text/html; charset=utf-8",
    body: '<!doctype html><html lang="zh-CN"><meta charset="utf-8"><title>隔离登录测试</title></html>',
  };
  return LoopbackServer.open({
    async answer(request) {
      const target = request.url ?? "";
      if (!Object.hasOwn(answers, target)) return page;
      return answers[target]?.(() => readBodyJSON(request, 4096, "请求内容过大")) ?? page;
    },
  });
}
