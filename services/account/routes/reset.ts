import { textOf } from "../../../src/common/fields.ts";
import { Content, Refusal, type Routes } from "../http.ts";

const page = (title: string, body: string) =>
  new Content(
    "text/html; charset=utf-8",
    `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<title>找回密码 · Tovik工坊</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #101720; color: #f1eee6; font: 14px/24px "Microsoft YaHei", "Noto Sans CJK SC", sans-serif; }
  main { width: 320px; display: grid; gap: 16px; }
  h1 { font-size: 24px; line-height: 36px; margin: 0; }
  form, label { display: grid; gap: 8px; }
  form { gap: 16px; }
  input, button { font: inherit; height: 42px; border-radius: 6px; padding: 0 14px; box-sizing: border-box; }
  input { background: #0a1017; color: inherit; border: 1px solid #6d8296; }
  button { background: #c9eb86; color: #18210b; border: 0; font-weight: 700; }
</style>
<main><h1>${title}</h1>${body}</main>
</html>`,
  );

const form = (note: string) =>
  page(
    "设置新密码",
    `<p>${note}</p>
<form method="post">
  <label>新密码<input name="password" type="password" minlength="10" maxlength="128" autocomplete="new-password" required autofocus></label>
  <label>确认密码<input name="confirm_password" type="password" maxlength="128" autocomplete="new-password" required></label>
  <button>保存新密码</button>
</form>`,
  );

// Where the link of a recovery mail leads.
export const routes: Routes = {
  "GET /reset/:token": ({ services, parts }) =>
    services.accounts.isRecoveryToken(parts[0] ?? "")
      ? form("至少 10 个字符。保存后需要重新登录。")
      : page("链接已失效", "<p>请在客户端重新找回密码。</p>"),

  "POST /reset/:token": async ({ services, parts, fields }) => {
    const body = await fields();
    try {
      const [password, confirmed] = [textOf(body.password), textOf(body.confirm_password)];
      await services.accounts.recover(parts[0] ?? "", password, confirmed);
    } catch (error) {
      if (error instanceof Refusal) return form(error.message);
      throw error;
    }
    return page("密码已更新", "<p>请回到 Tovik工坊 用新密码登录。</p>");
  },
};
