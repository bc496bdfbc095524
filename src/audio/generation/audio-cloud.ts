import { fieldsOf, isFields, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { errorMessage } from "../../common/error-message.ts";
import { cut } from "../../common/model/cut.ts";
import { firstOf, randomHex } from "../values.ts";

/** A request to the service, by its name. */
export type CloudCall = (method: string, payload?: unknown) => Promise<unknown>;

/** An order as the service has it now. What its answer lacks is empty. */
export interface HqTaskSnapshot {
  /** The account server's number for it. */
  readonly id: string;
  /** The maker's own number, once it has one. */
  readonly apimartTaskId: string;
  readonly status: string;
  readonly title: string;
  readonly error: string;
  readonly percent: number;
  readonly tracks: readonly CloudTrack[];
}

export interface CloudTrack {
  /** No other track of the task has it. */
  readonly index: number;
  readonly id: string;
  readonly title: string;
  readonly tags: string;
  readonly durationSec: number;
  readonly downloadUrl: string;
}

const UNAVAILABLE = { available: false, enabled: false, configured: false, version: "v6" };

/** The service behind the account server that makes sounds and music. Its answers are read here, and nowhere else. */
export class AudioCloud {
  readonly #call: CloudCall | undefined;

  constructor(call: CloudCall | undefined) {
    this.#call = call;
  }

  get isConnected(): boolean {
    return this.#call !== undefined;
  }

  /** Whether the service takes orders, as the page reads it. */
  async status(): Promise<Fields> {
    if (!this.#call) return { ...UNAVAILABLE, unavailable_reason: "当前环境未连接到Tovik服务器" };
    try {
      return { ok: true, ...fieldsOf(await this.#call("hqStatus")) };
    } catch (error) {
      const unavailable_reason = errorMessage(error, "网站后台暂未开启高级音频生成服务");
      return { ok: false, ...UNAVAILABLE, unavailable_reason };
    }
  }

  /** Has one task made for each item. */
  async order(kind: "music" | "sfx", items: readonly Fields[]): Promise<readonly HqTaskSnapshot[]> {
    const answer = await this.#call?.("hqGenerate", {
      kind,
      operation_id: `op_${Date.now().toString(36)}_${randomHex(8)}`,
      items: items.map((item): object => (kind === "music" ? musicOrder(item) : sfxOrder(item))),
    });
    const tasks = listOf(fieldsOf(answer).tasks).map((task) => taskOf(fieldsOf(task), "submitted"));
    if (tasks.length === 0) throw new Error("服务端未创建高品质音频任务");
    return tasks;
  }

  async task(taskId: string | undefined): Promise<HqTaskSnapshot> {
    const answer = await this.#call?.("hqTask", { taskId });
    if (!isFields(answer)) throw new Error("服务端未返回任务状态");
    return taskOf(isFields(answer.task) ? answer.task : answer, "processing");
  }

  /** A track's file, with the ending that its kind has. */
  async download({ index, downloadUrl }: CloudTrack): Promise<{ bytes: Uint8Array; ending: string }> {
    const answer = await this.#call?.("hqDownload", { downloadUrl });
    // The bytes may come alone; a Buffer has a member `buffer` of its own, which is something else.
    const { buffer, contentType } = answer instanceof Uint8Array ? { buffer: answer } : fieldsOf(answer);
    if (!(buffer instanceof Uint8Array) || buffer.length < 256)
      throw new Error(`音轨 #${index} 下载内容为空`);
    return { bytes: buffer, ending: endingOf(textOf(contentType) || "audio/wav") };
  }
}

function taskOf(task: Fields, status: string): HqTaskSnapshot {
  return {
    id: textOf(task.id),
    apimartTaskId: textOf(task.apimart_task_id),
    status: textOf(task.status) || status,
    title: textOf(task.title),
    error: textOf(task.error),
    percent: numberOf(task.progress),
    tracks: tracksOf(listOf(task.tracks).map(fieldsOf)),
  };
}

function tracksOf(answered: readonly Fields[]): readonly CloudTrack[] {
  const tracks: CloudTrack[] = [];
  for (const [at, track] of answered.entries()) {
    const number = Math.trunc(numberOf(track.index, at + 1));
    // Two tracks of one number would lie over each other.
    const index = tracks.some((other) => other.index === number) ? answered.length + at + 1 : number;
    tracks.push({
      index,
      id: textOf(track.id) || `track-${index}`,
      title: textOf(track.title),
      tags: textOf(track.tags),
      durationSec: numberOf(track.duration),
      downloadUrl: textOf(track.download_url),
    });
  }
  return tracks;
}

const musicOrder = (item: Fields) => ({
  name: firstOf(80, item.name, item.title, "高品质背景音乐"),
  title: firstOf(80, item.title, item.name, "高品质背景音乐"),
  prompt: cut(textOf(item.prompt), 3000),
  style: cut(textOf(item.style), 1000),
  negative_tags: cut(textOf(item.negative_tags), 500),
  vocal_gender: cut(textOf(item.vocal_gender), 16),
  custom: item.custom !== false,
  instrumental: item.instrumental !== false,
  category: firstOf(40, item.category, "游戏配乐"),
});

const sfxOrder = (item: Fields) => ({
  name: firstOf(80, item.name, "高品质音效"),
  prompt: cut(textOf(item.prompt), 500),
  type: textOf(item.type).toLowerCase() === "loop" ? "loop" : "one-shot",
  category: firstOf(40, item.category, "other"),
});

const endingOf = (contentType: string): string =>
  `.${["wav", "ogg", "flac"].find((kind) => contentType.toLowerCase().includes(kind)) ?? "mp3"}`;
