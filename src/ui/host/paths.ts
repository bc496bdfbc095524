import { ordinary as checkOrdinary } from "../../common/ordinary-path.ts";
import { isRelativeName } from "../../common/relative-name.ts";
import type { Refusals } from "../../hosting/dispose-entry.ts";

export const LINKED = "UI 工坊路径不能包含目录链接";

/** What is said of files that a deletion does not touch. */
export const REFUSALS: Refusals = {
  isLink: "目标路径包含符号链接或目录链接，已拒绝删除",
  linked: LINKED,
  outside: "目标路径超出 UI 工坊隔离目录",
};

export const WRONG_PROJECT = "UI 工程 ID 无效";

const ID_RE = /^[a-z0-9][a-z0-9_-]{1,63}$/i;

/** Whether this may name a project, a template, a layout or their folder of files. */
export const isValidId = (id: unknown): id is string => typeof id === "string" && ID_RE.test(id);

/** The real path of what is no link and lies behind none. */
export const ordinary = (file: string): Promise<string> => checkOrdinary(file, LINKED);

/** A name from outside, made fit to be joined to a folder or refused. */
export function safeRelativePath(name: unknown): string {
  const clean = String(name).replaceAll("\\", "/").replace(/^\/+/, "");
  if (clean.includes("..") || !isRelativeName(clean, { longest: 260, plain: true }))
    throw new Error(`包含非法文件路径：${String(name)}`);
  return clean;
}
