import { Content, type Routes } from "../http.ts";
import { published } from "../published.ts";

// Stands in for the site from which the agent program is installed.
export const routes: Routes = {
  "GET /cli/:script": async (call) =>
    new Content("text/plain; charset=utf-8", await published(call, `cli/${call.parts[0]}`, "安装脚本不存在")),
};
