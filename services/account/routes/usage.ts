import { appendFile } from "node:fs/promises";
import path from "node:path";
import { textOf } from "../../../src/common/fields.ts";
import { Refusal, signedIn, type Routes } from "../http.ts";

export const routes: Routes = {
  "POST /api/v1/usage/generations": signedIn(async ({ services, fields }, user) => {
    const body = await fields();
    const [source, event] = [textOf(body.source), textOf(body.event_id)];
    if (!/^[a-z]{1,20}$/.test(source) || !/^[\w.:-]{1,120}$/.test(event))
      throw new Refusal(400, "用量记录无效");
    const line = JSON.stringify({ at: new Date().toISOString(), user: user.id, source, event });
    await appendFile(path.join(services.data, "usage.jsonl"), `${line}\n`);
    return { ok: true };
  }),
};
