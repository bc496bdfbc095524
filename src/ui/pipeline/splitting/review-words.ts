import type { UiDecomposeReview } from "../../contract.ts";

/** What a job's last line says of the review. */
export function describeReviewSuffix(review?: UiDecomposeReview | null): string {
  if (!review?.enabled) return "";
  const { passed, score, fixRounds, issues } = review;
  if (!passed) return ` · 质检仍有 ${issues.length} 项问题（已在图层中标红）`;
  return ` · 质检通过 ${score} 分${fixRounds > 0 ? `（返工 ${fixRounds} 轮）` : ""}`;
}
