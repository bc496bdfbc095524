import { rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { ensureFolder } from "../common/ensure-folder.ts";
import { type AgentTurns, readyAgent } from "../agents/agents.ts";
import type { AgentConnection, ReadyAgent } from "../agents/contract.ts";
import { fieldsOf, listOf, textOf } from "../common/fields.ts";
import { previewsFolder } from "./library/previews.ts";
import { randomHex } from "./values.ts";

const LARGEST_PICTURE = 10 * 1024 * 1024;
const PICTURES: ReadonlySet<string> = new Set([".png", ".jpg", ".jpeg", ".webp"]);

/** The bytes of a picture in a request, with the kind that a data URL names; undefined when empty or too large. */
export function decodePicture(
  data: unknown,
): { readonly bytes: Buffer; readonly kind: string | undefined } | undefined {
  const text = textOf(data).trim();
  const prefix = /^data:image\/([a-z0-9+.-]+);base64,/i.exec(text);
  const bytes = Buffer.from(text.slice(prefix?.[0].length ?? 0), "base64");
  if (bytes.length === 0 || bytes.length > LARGEST_PICTURE) return undefined;
  return { bytes, kind: prefix?.[1]?.toLowerCase() };
}

/** The ending under which a picture of that name is stored. */
export function pictureEnding(name: string): string {
  const ending = path.extname(name).toLowerCase();
  return PICTURES.has(ending) ? ending : ".png";
}

/** Short questions to the agent while the user waits. They take no execution slot and leave nothing behind. */
export class OneShots {
  readonly #turns: AgentTurns;
  readonly #connection: AgentConnection | undefined;

  constructor(turns: AgentTurns, connection: AgentConnection | undefined) {
    this.#turns = turns;
    this.#connection = connection;
  }

  get agent(): ReadyAgent | undefined {
    return readyAgent(this.#connection);
  }

  async runLocalAiOneShot(
    root: string,
    prompt: string,
    images: readonly string[] = [],
    limitMs = 45_000,
  ): Promise<string> {
    const { agent } = this;
    if (!agent) throw new Error("本机 AI 未连接");
    const folder = path.join(previewsFolder(root), `ai-oneshot-${randomHex(8)}`);
    await ensureFolder(folder);
    try {
      const pictures = images.map((image) => ({ type: "localImage", path: image }) as const);
      const input = [...pictures, { type: "text", text: prompt } as const];
      const answer = this.#turns.run({ agent, folder, sandbox: "read-only", input });
      // After so long nobody waits any more; the agent may finish by itself.
      const end = await Promise.race([answer, wait(limitMs, undefined, { ref: false })]);
      if (!end) throw new Error("AI 提示词推导超时");
      if (end.status !== "completed") throw new Error(end.error || "AI 推导未完成");
      return end.text;
    } finally {
      await rm(folder, { recursive: true, force: true }).catch(() => undefined);
    }
  }

  /** Lends the pictures of a request to `work` as files. */
  async withPictures<T>(
    root: string,
    pictures: unknown,
    preview: string | undefined,
    work: (paths: readonly string[]) => Promise<T>,
  ): Promise<T> {
    const { tmpDir, paths } = await stageTempReferenceImages(root, pictures, preview);
    try {
      return await work(paths);
    } finally {
      if (tmpDir) await rm(tmpDir, { recursive: true, force: true }).catch(() => undefined);
    }
  }
}

async function stageTempReferenceImages(
  root: string,
  pictures?: unknown,
  preview = "",
): Promise<{ readonly tmpDir: string | undefined; readonly paths: readonly string[] }> {
  const given = listOf(pictures)
    .map(fieldsOf)
    .filter(({ dataBase64 }) => textOf(dataBase64));
  const staged = [
    ...(preview.startsWith("data:image/") ? [{ dataBase64: preview, filename: "action-preview.png" }] : []),
    ...given.slice(0, 4),
  ];
  if (staged.length === 0) return { tmpDir: undefined, paths: [] };
  const tmpDir = path.join(previewsFolder(root), `ref-img-${randomHex(8)}`);
  await ensureFolder(tmpDir);
  const paths: string[] = [];
  for (const [index, { dataBase64, filename }] of staged.entries()) {
    const picture = decodePicture(dataBase64);
    if (!picture) continue;
    const name = picture.kind ? `picture.${picture.kind.replace("jpeg", "jpg")}` : textOf(filename);
    const file = path.join(tmpDir, `ref-${index + 1}${pictureEnding(name)}`);
    await writeFile(file, picture.bytes);
    paths.push(file);
  }
  return { tmpDir, paths };
}
