import { Content, Refusal, signedIn, type Call, type Routes } from "../http.ts";
import { coreBundle, published, publishedJson } from "../published.ts";

const EMPTY = { version: 2, storage: "atlas-only-v1", effects: [] };

const catalog = signedIn(async (call) => {
  try {
    const text = await published(call, "effects/catalog.json", "共享图集尚未发布");
    return new Content("application/json; charset=utf-8", text);
  } catch (error) {
    if (error instanceof Refusal) return EMPTY; // nothing published yet is a catalogue without effects
    throw error;
  }
});

export const routes: Routes = {
  "GET /api/v1/systems/effects/production-policy": publishedJson(
    "effects/policy.json",
    "服务器暂未提供特效制作规范，请稍后重试",
  ),
  "GET /api/v1/systems/effects/production-bundle": coreBundle("effects"),
  "GET /api/v1/systems/effects/catalog": catalog,
  "GET /api/v1/systems/effects/catalog/:id/assets/*": signedIn(async (call: Call) => {
    const bytes = await published(call, path(call.parts), "素材不存在");
    return new Content("application/octet-stream", bytes);
  }),
};

const path = ([id, file]: readonly string[]) => `effects/${id}/${file}`;
