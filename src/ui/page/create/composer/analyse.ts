import { reasonText } from "../../../../common/failure-text.ts";
import { post } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import { showAlert } from "../../form-alerts.ts";
import type { Page } from "../../page.ts";
import type { BriefScope } from "../state.ts";
import { COMPOSERS } from "./composers.ts";
import { pageSubject, newSubpageSubject, subpageSubject } from "./page-subjects.ts";
import type { PromptAnalysisResult, Subject } from "./subject.ts";
import { designSubject, loginSubject, mainSubject } from "./wizard-subjects.ts";

const SUBJECTS: Readonly<Record<BriefScope, (page: Page) => Subject | undefined>> = {
  main: mainSubject,
  login: loginSubject,
  "wiz-regen": designSubject,
  "subpage-regen": subpageSubject,
  "page-regen": pageSubject,
  "new-subpage": newSubpageSubject,
};

const FAILURES: Readonly<Partial<Record<BriefScope, string>>> = {
  "subpage-regen": "本页 AI 分析失败：",
  "page-regen": "页面重绘 AI 分析失败：",
  "new-subpage": "子页面 AI 分析失败：",
};

/** Lets the agent improve a brief, and takes over what it recommends beside it. */
export function runOptimizeUiWizardPrompt(scope: BriefScope, page: Page): Promise<void> {
  const { store, library } = page;
  const { analyseButton, field } = COMPOSERS[scope];
  const isInWizard = scope === "main" || scope === "login";
  return store.during(analyseButton, async () => {
    const subject = SUBJECTS[scope](page);
    if (!subject) return;
    if (!(await library.ensureAiConnected())) {
      if (isInWizard)
        showAlert(
          store,
          "wiz-step1-alert",
          "⚠ 未检测到已连接的本机 AI（ChatGPT / Antigravity）：请先在客户端窗口最底部的状态栏连接 AI 并选择模型后再使用「AI 分析」。",
        );
      else
        toast("AI 分析需要连接本机 AI（ChatGPT / Antigravity），请先在主客户端底部连接 AI", {
          ms: 4200,
          tone: "warn",
        });
      return;
    }
    if (!subject.hasContent) {
      toast(subject.nothingToAnalyse, { tone: "warn" });
      document.getElementById(field)?.focus();
      return;
    }
    try {
      const answer = await post<PromptAnalysisResult>("/api/ai/optimize-prompt", subject.request);
      if (!answer.optimizedPrompt) throw new Error("未获取到 AI 分析结果");
      takeAnswer(scope, subject, answer, page);
    } catch (error) {
      toast((FAILURES[scope] ?? "AI 分析失败：") + reasonText(error, "请检查本机 AI 连接"), {
        ms: 4200,
        tone: "bad",
      });
    }
  });
}

/** The way back leads to before the first of several analyses. */
function takeAnswer(
  scope: BriefScope,
  subject: Subject,
  answer: PromptAnalysisResult,
  { store }: Page,
): void {
  if (!subject.isWanted()) return;
  const undo = store.state.analyses[scope]?.undo ?? subject.remember();
  const { summary, note } = subject.take(answer);
  const { feedback, field } = COMPOSERS[scope];
  if (subject.isOnView()) {
    if (feedback) store.set({ analyses: { ...store.state.analyses, [scope]: { summary, note, undo } } });
    document.getElementById(field)?.scrollIntoView({ behavior: "smooth", block: "nearest" });
  }
  toast(subject.done, { tone: "good" });
}

export function restoreUiAnalyzeSnapshot(scope: BriefScope, { store }: Page): void {
  const { [scope]: analysis, ...analyses } = store.state.analyses;
  analysis?.undo();
  store.set({ analyses });
}
