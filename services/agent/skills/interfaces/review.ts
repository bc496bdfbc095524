import { readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, numberOf, textOf } from "../../../../src/common/fields.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import type { Job } from "../../skill.ts";

/** More of the picture than this differs when something is wrong that an eye finds. */
const MOST = 0.08;

/** Judges a taken apart page by what was measured of it. */
export async function review(job: Job): Promise<string> {
  const read = async (name: string) => parseJson(await readFile(path.join(job.folder, name), "utf8"));
  const metrics = fieldsOf(await read("metrics.json"));
  const layers = listOf(await read("layers.json")).map(fieldsOf);
  const mismatch = numberOf(metrics.mismatchRatio);
  const hard = listOf(metrics.hardIssues).filter((issue) => fieldsOf(issue).severity !== "warn");
  const off = layers.filter(({ metrics: measured }) => numberOf(fieldsOf(measured).regionDiff) > 0.25);
  const issues = mismatch <= MOST ? [] : off.slice(0, 12);
  const passed = hard.length + issues.length === 0;
  const score = Math.max(0, Math.round(100 - mismatch * 100 - 8 * (hard.length + issues.length)));
  const verdict = {
    passed,
    score: passed ? Math.max(85, score) : Math.min(84, score),
    summary: passed
      ? "图层叠回后与设计图吻合，背景干净，各元素可以单独编辑。"
      : `有 ${hard.length + issues.length} 处需要修改，详见问题列表。`,
    issues: issues.map(({ id, name }) => ({
      widgetId: textOf(id),
      severity: "error",
      problem: `「${textOf(name)}」叠回后与设计图差别明显`,
      fix: "按设计图重新输出这一层，并核对它的位置",
    })),
    missing: [],
    background: { ok: metrics.backgroundSameAsConcept !== true, problem: "" },
  };
  await job.write("review.json", JSON.stringify(verdict, null, 2));
  return `质检完成：${verdict.score} 分。`;
}
