import { Content, signedIn, type Routes } from "../http.ts";
import { published, publishedJson } from "../published.ts";

export const routes: Routes = {
  "GET /api/v1/environment/manifest": publishedJson(
    "environment/manifest.json",
    "账户服务器暂未提供环境安装包",
  ),
  "GET /api/v1/environment/packages/:id": signedIn(async (call) => {
    const bytes = await published(call, `environment/${call.parts[0]}.pkg`, "环境安装包不存在");
    return new Content("application/gzip", bytes);
  }),
};
