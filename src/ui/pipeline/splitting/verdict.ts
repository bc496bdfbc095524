// What a review finds: the tool's measurements and the inspector's word, joined to one verdict.
import { fieldsOf, isFields, listOf, numberOf, textOf, type Fields } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import type { UiDecomposeReview, UiReviewIssue, UiWidget } from "../../contract.ts";
import { FINDINGS } from "./texts.ts";

/** A layer as the review tool lays it down. */
export interface ReviewLayer extends Pick<
  UiWidget,
  "id" | "name" | "parentId" | "x" | "y" | "w" | "h" | "opacity" | "text" | "textMode"
> {
  readonly role: UiWidget["layerRole"];
  /** The engine draws texts, which are in no picture. */
  readonly kind: "image" | "text";
  /** Empty for a text. */
  readonly path: string;
}

export interface MissingElement {
  readonly name: string;
  readonly layerRole: string;
  readonly parentId: string;
  readonly box: readonly number[] | null;
  readonly fix: string;
}

export interface Verdict {
  readonly passed: boolean;
  readonly score: number;
  readonly summary: string;
  readonly issues: readonly UiReviewIssue[];
  readonly missing: readonly MissingElement[];
  readonly background: { readonly ok: boolean; readonly problem: string };
  readonly aiReviewed: boolean;
  readonly metrics?: Fields;
  readonly failedToRun?: true;
}

const MOST_ISSUES = 60;

/** More opaque than this are a picture and its edge that nobody has cut out. */
const SOLID = 0.9;
const SOLID_EDGE = 0.85;

const CUT_OUT: ReadonlySet<string> = new Set(["icon", "button", "wordart", "decoration"]);

/** What is wrong by measure alone. `metrics` is the tool's answer. */
export function hardIssues(
  layers: readonly ReviewLayer[],
  metrics: Fields,
  page: { readonly hasBackground: boolean; readonly textRenderMode: UiDecomposeReview["textRenderMode"] },
): UiReviewIssue[] {
  const issue = (
    widgetId: string,
    [problem, fix]: readonly [problem: string, fix: string],
    severity: UiReviewIssue["severity"] = "error",
  ): UiReviewIssue => ({ widgetId, severity, problem, fix });
  const measured = new Map(
    listOf(metrics.layers)
      .map(fieldsOf)
      .map((layer) => [layer.id, layer]),
  );
  const isBare = page.hasBackground && metrics.backgroundSameAsConcept !== true;
  const unwritten = layers.filter(
    ({ role, kind }) => (role === "text" || role === "wordart") && kind === "text",
  );
  return [
    ...(isBare ? [] : [issue("", FINDINGS.background)]),
    ...(page.textRenderMode === "image"
      ? unwritten.map(({ id, name, text }) => issue(id, FINDINGS.noLettering(name || text || id)))
      : []),
    ...layers.flatMap(({ id, name, role, kind }) => {
      const found = kind === "image" ? measured.get(id) : undefined;
      if (!found) return [];
      if (found.error) return issue(id, FINDINGS.unreadable(name, textOf(found.error)));
      if (found.empty === true) return issue(id, FINDINGS.empty(name));
      const isSolid = numberOf(found.borderOpaqueRatio) > SOLID_EDGE && numberOf(found.opaqueRatio) > SOLID;
      if (CUT_OUT.has(role) && isSolid) return issue(id, FINDINGS.notCutOut(name));
      return found.outOfCanvas === true ? issue(id, FINDINGS.outside(name), "warn") : [];
    }),
  ];
}

/** Joins what was measured with what the inspector wrote, if he did. */
export function verdictOf(
  hard: readonly UiReviewIssue[],
  metrics: Fields,
  inspector: Fields | undefined,
  widgetIds: ReadonlySet<string>,
): Verdict {
  const issues = [...hard];
  for (const issue of listOf(inspector?.issues)
    .filter(isFields)
    .map((told) => issueOf(told, widgetIds))) {
    const isKnown = issues.some(
      ({ widgetId, severity }) => widgetId && widgetId === issue.widgetId && severity === issue.severity,
    );
    if (issue.problem && !isKnown) issues.push(issue);
  }
  const missing = listOf(inspector?.missing).filter(isFields).slice(0, 30).map(missingOf);
  const told = inspector?.background;
  const background = isFields(told)
    ? { ok: told.ok !== false, problem: textOf(told.problem) }
    : { ok: hard.every(({ widgetId }) => widgetId !== ""), problem: "" };

  const errors = issues.filter(({ severity }) => severity === "error").length;
  const { globalDiff, mismatchRatio } = metrics;
  const own = Math.max(0, Math.round(100 - numberOf(mismatchRatio) * 120 - 6 * errors));
  const score = clamp(Math.round(numberOf(inspector?.score, own)), 0, 100);
  const isSound = errors === 0 && missing.length === 0 && background.ok;
  return {
    passed: isSound && score >= 85 && inspector?.passed !== false,
    score,
    summary: (inspector ? textOf(inspector.summary) : FINDINGS.notInspected).slice(0, 400),
    issues: issues.slice(0, MOST_ISSUES),
    missing,
    background,
    aiReviewed: inspector !== undefined,
    metrics: { globalDiff, mismatchRatio },
  };
}

function issueOf({ widgetId, severity, problem, fix }: Fields, known: ReadonlySet<string>): UiReviewIssue {
  const id = textOf(widgetId);
  return {
    widgetId: known.has(id) ? id : "",
    severity: /^warn/i.test(textOf(severity)) ? "warn" : "error",
    problem: textOf(problem).slice(0, 240),
    fix: textOf(fix).slice(0, 240),
  };
}

const missingOf = ({ name, layerRole, parentId, box, fix }: Fields): MissingElement => ({
  name: textOf(name).slice(0, 80),
  layerRole: textOf(layerRole),
  parentId: textOf(parentId),
  box: Array.isArray(box) ? box.slice(0, 4).map((value) => numberOf(value)) : null,
  fix: textOf(fix).slice(0, 240),
});

/** A review that could not be held. */
export const failedVerdict = (message: string): Verdict => ({
  passed: false,
  score: 0,
  summary: `${FINDINGS.failed}${message}`,
  issues: [],
  missing: [],
  background: { ok: true, problem: "" },
  aiReviewed: false,
  failedToRun: true,
});

/** What the page keeps of its last verdict. */
export const reviewRecord = (
  { passed, score, summary, issues, missing, background }: Verdict,
  rest: Pick<UiDecomposeReview, "rounds" | "fixRounds" | "textRenderMode" | "checkedAt">,
): UiDecomposeReview => ({
  enabled: true,
  passed,
  score,
  summary,
  issues: [
    ...issues,
    ...missing.map(({ name, fix }): UiReviewIssue => ({
      widgetId: "",
      severity: "error",
      problem: FINDINGS.missing(name),
      fix,
    })),
    ...(background.ok
      ? []
      : [
          { widgetId: "", severity: "error", problem: FINDINGS.ground(background.problem), fix: "" } as const,
        ]),
  ].slice(0, MOST_ISSUES),
  ...rest,
});

/** Flags the widgets that a verdict names; a passed one clears all flags. */
export function markWidgets(widgets: readonly UiWidget[], { passed, issues }: Verdict): void {
  for (const widget of widgets) {
    const issue = passed ? undefined : issues.find(({ widgetId }) => widgetId === widget.id);
    widget.reviewIssue = issue ? issue.problem + (issue.fix && `（建议：${issue.fix}）`) : "";
  }
}
