import { randomUUID } from "node:crypto";
import { rm } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, numberOf, textOf, type Fields } from "../../../../src/common/fields.ts";
import { isRelativeName } from "../../../../src/common/relative-name.ts";
import { HttpError } from "../../../../src/common/reply.ts";
import { saveFile } from "../../../../src/common/save.ts";
import { normalizeCategoryId } from "../page/effect-categories.mjs";
import type { ClientChannel } from "./client-channel.ts";
import { newEffect, type OwnEffect } from "../model/studio-record.ts";
import type { Studio } from "./studio.ts";

/** Changes what the user may change of a finished effect. */
export async function changeEffect(studio: Studio, effect: OwnEffect, change: Fields): Promise<OwnEffect> {
  const now = new Date().toISOString();
  if (textOf(change.name).trim()) effect.name = textOf(change.name).trim().slice(0, 40);
  if (change.category !== undefined) effect.category = normalizeCategoryId(change.category);
  if (typeof change.favourite === "boolean") effect.favourite = change.favourite;
  if (typeof change.deleted === "boolean") effect.deleted = change.deleted;
  if (change.parameters !== undefined) {
    effect.parameters = fieldsOf(change.parameters);
    effect.parametersUpdatedAt = now;
  }
  effect.updatedAt = now;
  await studio.save();
  return effect;
}

export async function removeEffect(studio: Studio, effect: OwnEffect, output: string): Promise<void> {
  if (!effect.deleted) throw new HttpError(409, "请先把特效移到回收站");
  await rm(path.join(output, effect.id), { recursive: true, force: true, maxRetries: 3 });
  studio.record.effects = studio.record.effects.filter((other) => other !== effect); // not while files are left
  await studio.save();
}

/** Takes a shared effect into the user's own library, to be tuned there. */
export async function copySharedEffect(
  studio: Studio,
  client: ClientChannel,
  output: string,
  id: string,
): Promise<OwnEffect> {
  const catalog = fieldsOf(await client.call("tovik/effects-catalog"));
  const shared = listOf(catalog.effects)
    .map(fieldsOf)
    .find((entry) => entry.id === id && !entry.deleted && !entry.archived);
  if (!shared) throw new HttpError(404, "共享特效不存在");
  if (shared.runtimeType === "realtime-shader-v1")
    throw new HttpError(409, "实时 Shader 特效只能在共享库中使用");
  const own = randomUUID();
  // The manifest comes last, so that a folder with one is whole.
  const names = listOf(shared.files)
    .map((file) => textOf(fieldsOf(file).path))
    .sort((a, b) => Number(a === "effect.manifest.json") - Number(b === "effect.manifest.json"));
  for (const name of names) {
    if (!isRelativeName(name)) throw new HttpError(409, "共享特效包含无效文件");
    await saveFile(path.join(output, own, name), await sharedFile(client, id, name));
  }
  const effect = newEffect(
    {
      id: own,
      name: textOf(shared.name) || "特效",
      category: normalizeCategoryId(shared.category),
      description: textOf(shared.description),
      duration: numberOf(shared.duration, 1),
      loop: shared.loop === true,
    },
    fieldsOf(shared.parameters),
  );
  studio.record.effects.unshift(effect);
  await studio.save();
  return effect;
}

/** One file of the shared library, checked by the client. */
export async function sharedFile(client: ClientChannel, id: string, name: string): Promise<Buffer> {
  const answer = fieldsOf(await client.call("tovik/effects-catalog-asset", { id, path: name }));
  return Buffer.from(textOf(answer.base64), "base64");
}
