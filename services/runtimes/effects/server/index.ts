// The effects workshop's own server. The client starts it for one account and joins it by a message channel.
import { randomBytes } from "node:crypto";
import { mkdir, readFile } from "node:fs/promises";
import path from "node:path";
import { contentType } from "../../../../src/common/content-type.ts";
import { fieldsOf, listOf, textOf } from "../../../../src/common/fields.ts";
import { isRelativeName } from "../../../../src/common/relative-name.ts";
import { HttpError } from "../../../../src/common/reply.ts";
import { environment } from "../../environment.ts";
import { openNotices } from "../../notices.ts";
import { pageFile } from "../../page-files.ts";
import type { Call, Routes } from "../../router.ts";
import { serveWorkshop } from "../../workshop-server.ts";
import { DEFAULT_CATEGORIES, normalizeCategoryId } from "../page/effect-categories.mjs";
import type { EffectJob } from "../model/studio-record.ts";
import { ClientChannel } from "./client-channel.ts";
import { Jobs } from "./jobs.ts";
import { changeEffect, copySharedEffect, removeEffect, sharedFile } from "./own-effects.ts";
import { Studio } from "./studio.ts";

const runtime = path.resolve(import.meta.dirname, "..");
const data = environment("VFX_DATA_DIR");
const output = environment("VFX_OUTPUT_DIR");
const clientToken = environment("TOVIK_CLIENT_TOKEN");
const pages = process.env.VFX_PAGE_DIR;

await mkdir(output, { recursive: true });
const client = new ClientChannel();
const record = path.join(data, "studio.json");
const takeNotices = await openNotices(record);
const studio = await Studio.open(record, { categories: DEFAULT_CATEGORIES, output });
const jobs = new Jobs({
  studio,
  client,
  output,
  folder: path.join(data, "jobs"),
  publicKey: await readFile(path.join(runtime, "update-public.pem"), "utf8"),
});
await jobs.settle();
/** Proves that a change comes from this server's own page. */
const studioToken = randomBytes(24).toString("hex");

const jobOf = ({ parts }: Call) => {
  const job = studio.job(parts[0] ?? "");
  if (!job) throw new HttpError(404, "任务不存在");
  return job;
};
const effectOf = ({ parts }: Call) => {
  const effect = studio.effect(parts[0] ?? "");
  if (!effect) throw new HttpError(404, "特效不存在");
  return effect;
};

/** A job whose turn the client holds back until one of the places for AI work is free. */
const waiting = (job: EffectJob): EffectJob => ({
  ...job,
  status: "queued",
  workflow: { ...job.workflow, title: "排队等待空位", description: "并行任务已满，有空位后自动开始。" },
});

const routes: Routes = {
  "GET /": () => pageFile("index.html", pages, path.join(runtime, "dist")),
  "GET /api/bootstrap": async ({ query }) => {
    const connection = fieldsOf(await client.call("tovik/local-status"));
    const queued = new Set(listOf(connection.queuedJobIds));
    const jobs = studio.record.jobs.map((job) => (queued.has(job.id) ? waiting(job) : job));
    // The client's task list asks too, with a view of its own; only the page can tell the user.
    const told = query.has("view") ? [] : takeNotices();
    return { json: { token: studioToken, connection, ...studio.record, jobs, notices: told } };
  },
  "GET /api/runtime-state": async () => ({ json: { busy: jobs.busy } }),
  "GET /api/library": async () => {
    const catalog = fieldsOf(await client.call("tovik/effects-catalog"));
    const effects = listOf(catalog.effects).map(fieldsOf);
    return { json: { effects: effects.filter((effect) => !effect.deleted && !effect.archived) } };
  },
  "POST /api/jobs": async (call) => {
    const wish = await call.fields();
    const prompt = textOf(wish.prompt).trim();
    if (!prompt) throw new HttpError(400, "请描述想要的特效");
    const image = /^data:image\/(?:png|jpeg|webp);base64,(.+)$/s.exec(textOf(wish.image))?.[1];
    const job = await jobs.start({
      prompt: prompt.slice(0, 4000),
      name: textOf(wish.name).trim().slice(0, 40),
      category: textOf(wish.category) && normalizeCategoryId(wish.category),
      image: image === undefined ? undefined : Buffer.from(image, "base64"),
    });
    return { status: 201, json: job };
  },
  "GET /api/jobs/:": async (call) => ({ json: jobOf(call) }),
  "POST /api/jobs/:/cancel": async (call) => {
    await jobs.cancel(jobOf(call));
    return { json: jobOf(call) };
  },
  "POST /api/jobs/:/repair": async (call) => ({ json: jobs.repair(jobOf(call)) }),
  "POST /api/jobs/:/retry": async (call) => ({ status: 201, json: await jobs.retry(jobOf(call)) }),
  "DELETE /api/jobs/:": async (call) => {
    await jobs.remove(jobOf(call), call.query.get("deleteFiles") !== "false");
    return { json: { ok: true } };
  },
  "POST /api/effects/:": async (call) => ({
    json: await changeEffect(studio, effectOf(call), await call.fields()),
  }),
  "DELETE /api/effects/:": async (call) => {
    await removeEffect(studio, effectOf(call), output);
    return { json: { ok: true } };
  },
  "POST /api/shared/:/copy": async ({ parts: [id = ""] }) => ({
    status: 201,
    json: await copySharedEffect(studio, client, output, id),
  }),
  "GET /effects/:/*": async (call) => {
    const name = call.parts[1];
    if (!isRelativeName(name)) return undefined;
    return pageFile(name, path.join(output, effectOf(call).id));
  },
  "GET /shared/:/*": async ({ parts: [id = "", name = ""] }) => ({
    type: contentType(name),
    body: await sharedFile(client, id, name),
    // Its address names the revision, so the page may keep it.
    headers: { "Cache-Control": "private, max-age=604800, immutable" },
  }),
  "GET /tutorial/*": ({ parts: [name = ""] }) => pageFile(name, process.env.TOVIK_TUTORIAL_DIR),
  "GET /*": ({ parts: [name = ""] }) =>
    pageFile(name, pages, path.join(runtime, "dist"), path.join(runtime, "src")),
};

const port = await serveWorkshop(routes, {
  clientToken,
  refused: "请从特效工坊入口打开",
  pageHeader: "x-studio-token",
  pageToken: studioToken,
  account: output,
});

client.onStop = () => {
  const ended = studio.save().finally(() => process.exit());
  ended.catch(() => undefined);
};
client.ready(port);
