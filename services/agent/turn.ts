import { mkdtemp, readFile, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { ensureFolder } from "../../src/common/ensure-folder.ts";
import type { Files, Job } from "./skill.ts";
import { skills } from "./skills.ts";
import { switchesOf, withoutSwitches } from "./switches.ts";

/** What a turn is asked to do. */
export interface Wish {
  readonly prompt: string;
  readonly folder: string;
  readonly images: readonly string[];
  readonly mayWrite: boolean;
}

/** What a turn tells while it runs; each face puts it into its own words. */
export interface Report {
  /** A piece of the message that is being written; `last` ends that message. */
  text(piece: string, last: boolean): void;
  /** A file is about to be written; the answer is called when that has ended. A picture can also come as `data`, in
   * base64 and without a file. */
  file(file: string, kind: "file" | "picture", data?: string): (error?: Error) => void;
}

export type Outcome =
  | { readonly status: "completed" | "interrupted" }
  | { readonly status: "failed"; readonly message: string; readonly reason: "other" | "usageLimitExceeded" };

/** Agents tell this in their last message, and end as if all were well. */
const usedUp = new Error("generate_image: HTTP 429 RESOURCE_EXHAUSTED, your quota will reset after 2h13m.");

/** Does one turn's work. It never throws: what goes wrong is its outcome. */
export async function runTurn(wish: Wish, report: Report, signal: AbortSignal): Promise<Outcome> {
  const on = switchesOf(wish.prompt);
  const pace = on.has("fast") ? 0 : on.has("slow") ? 4000 : 350;
  const step = () => pause(pace, undefined, { signal });

  async function say(text: string): Promise<void> {
    await step();
    // A long answer comes in many pieces, like those of the real programs.
    const pieces = text.match(/[\s\S]{1,400}/gu) ?? [""];
    for (const [at, piece] of pieces.entries()) {
      signal.throwIfAborted();
      report.text(piece, at === pieces.length - 1);
    }
  }

  /** Several files are one step. */
  async function put(files: Files, kind: "file" | "picture"): Promise<void> {
    const ended = [...files.keys()].map((file) => report.file(path.resolve(wish.folder, file), kind));
    try {
      await step();
      for (const [file, content] of files) {
        const target = path.resolve(wish.folder, file);
        if (!wish.mayWrite) throw new Error(`只读任务不能写入文件：${file}`);
        if (!target.startsWith(path.resolve(wish.folder) + path.sep))
          throw new Error(`文件不在任务目录内：${file}`);
        if (on.has("no-files")) continue;
        await ensureFolder(path.dirname(target));
        await writeFile(target, content);
      }
      for (const end of ended) end();
    } catch (error) {
      for (const end of ended) end(error instanceof Error ? error : new Error(String(error)));
      throw error;
    }
  }

  /** Pictures come in all the ways in which real agents leave them. */
  async function paint(file: string, png: Uint8Array): Promise<void> {
    if (on.has("no-pictures")) throw usedUp;
    const [reference] = wish.images;
    if (on.has("copy") && reference !== undefined)
      return put(new Map([[file, await readFile(reference)]]), "picture");
    if (!on.has("inline") && !on.has("elsewhere")) return put(new Map([[file, png]]), "picture");
    await step();
    if (on.has("inline")) return report.file("", "picture", Buffer.from(png).toString("base64"))();
    const own = path.join(await mkdtemp(path.join(tmpdir(), "practice-agent-")), path.basename(file));
    await writeFile(own, png);
    report.file(own, "picture")();
  }

  const job: Job = {
    prompt: withoutSwitches(wish.prompt),
    folder: wish.folder,
    images: wish.images,
    say,
    write: (file, content) => put(new Map([[file, content]]), "file"),
    writeAll: (files) => put(files, "file"),
    paint,
  };
  try {
    await step();
    if (on.has("quota"))
      return {
        status: "failed",
        reason: "usageLimitExceeded",
        message: "You've hit your usage limit. Try again at 3:04 PM.",
      };
    if (on.has("signed-out"))
      return { status: "failed", reason: "other", message: "Your session has ended. Please sign in again." };
    if (on.has("failed")) return { status: "failed", reason: "other", message: "练习引擎按开关要求失败" };
    if (on.has("disconnect")) {
      await say("我先看一下要求。");
      process.exit(1);
    }
    const skill = on.has("prose") ? undefined : skills.find((each) => each.fits(wish.prompt));
    await say(skill ? await skill.work(job) : "这是一个很好的想法。我会先考虑整体风格，然后再决定细节。");
    return { status: "completed" };
  } catch (error) {
    if (signal.aborted) return { status: "interrupted" };
    if (error === usedUp) {
      await say(usedUp.message);
      return { status: "completed" };
    }
    return {
      status: "failed",
      reason: "other",
      message: error instanceof Error ? error.message : String(error),
    };
  }
}
