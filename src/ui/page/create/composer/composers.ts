import type { Page } from "../../page.ts";
import { changeWizard } from "../draft.ts";
import type { BriefScope, RefScope } from "../state.ts";

/** What sets one composer apart from the others. */
export interface Composer {
  /** Whose pictures stand in it. */
  readonly refs: RefScope;
  readonly field: string;
  readonly label: string;
  readonly placeholder: string;
  readonly maxLength?: number;
  /** Begins the ids of its strip and its buttons. */
  readonly strip: string;
  readonly addButton: string;
  readonly clearButton: string;
  readonly analyseButton: string;
  readonly analyseTip: string;
  /** Where the agent's answer is told; the redraw of the main design just gets its new words. */
  readonly feedback?: {
    readonly box: string;
    readonly summary: string;
    readonly params: string;
    readonly undoButton: string;
    readonly undo: string;
    readonly undoTip?: string;
  };
}

const feedback = (prefix: string, undoTip = "") => ({
  box: `${prefix}-opt-feedback`,
  summary: `${prefix}-opt-summary`,
  params: `${prefix}-opt-params`,
  undoButton: `${prefix}-opt-undo-btn`,
  undo: "还原",
  undoTip,
});

const buttons = (prefix: string) => ({
  strip: `${prefix}-refs-strip`,
  addButton: `${prefix}-add-ref-btn`,
  clearButton: `${prefix}-clear-refs-btn`,
  analyseButton: `${prefix}-optimize-btn`,
});

/** The wizard's composers have their scope's name within their ids. */
const wizardButtons = (name: string) => ({
  strip: `wiz-${name}-refs-strip`,
  addButton: `wiz-add-${name}-ref-btn`,
  clearButton: `wiz-clear-${name}-refs-btn`,
});

export const COMPOSERS: Readonly<Record<BriefScope, Composer>> = {
  main: {
    refs: "main",
    field: "wiz-prompt",
    label: "一句话描述你想要的界面",
    placeholder: "例如：仙侠手游主城大厅，远山云雾，入口收在右下角，中央留给角色",
    maxLength: 1000,
    ...wizardButtons("main"),
    analyseButton: "wiz-optimize-prompt-btn",
    analyseTip:
      "结合多张参考图与界面描述，由 AI 自动提炼专业游戏 UI 提示词，并同步自动选好界面类型、画风、笔触、材质、比例与功能部件",
    feedback: {
      ...feedback("wiz", "还原 AI 分析前的原始描述与全部参数"),
      box: "wiz-optimize-feedback",
      undo: "还原分析前",
    },
  },
  login: {
    refs: "login",
    field: "wiz-login-prompt",
    label: "登录页描述",
    placeholder: "例如：远景云海仙门、居中游戏主标题牌匾、底部选服框与醒目开始按钮",
    maxLength: 800,
    ...wizardButtons("login"),
    analyseButton: "wiz-login-optimize-btn",
    analyseTip: "结合登录页参考图与描述，由 AI 自动润色登录启动页提示词并推荐匹配版式",
    feedback: { ...feedback("wiz-login", "还原登录页分析前内容"), undo: "还原分析前" },
  },
  "wiz-regen": {
    refs: "main",
    field: "wiz-regen-prompt-input",
    label: "微调设计图方向",
    placeholder: "例如：入口收到右下角，标题牌匾再大一些",
    maxLength: 800,
    ...wizardButtons("regen"),
    analyseButton: "wiz-regen-optimize-btn",
    analyseTip: "结合参考图与修改描述，由 AI 自动润色主界面重绘提示词",
  },
  "subpage-regen": {
    refs: "subpage-regen",
    field: "subregen-prompt",
    label: "本页重绘提示词",
    placeholder: "",
    maxLength: 900,
    ...buttons("subregen"),
    analyseTip: "结合参考图、页面布局与主界面画风，由 AI 自动分析润色本页重绘提示词",
    feedback: feedback("subregen", "还原 AI 分析前的提示词与布局设定"),
  },
  "page-regen": {
    refs: "page-regen",
    field: "page-regen-prompt",
    label: "重绘要求",
    placeholder: "例如：背景换成雪夜，按钮材质改为冰晶",
    ...buttons("page-regen"),
    analyseTip: "结合所贴参考图、页面布局与当前画风，由 AI 自动分析润色本页重绘提示词",
    feedback: feedback("page-regen"),
  },
  "new-subpage": {
    refs: "new-subpage",
    field: "subwiz-prompt",
    label: "子页面描述",
    placeholder: "例如：左侧分类页签，右侧四列商品货架，首件商品放大",
    maxLength: 900,
    ...buttons("subwiz"),
    analyseTip: "结合所贴子页面参考图与主界面风格，由 AI 自动分析提炼高质量子页面提示词",
    feedback: feedback("subwiz"),
  },
};

/** A brief's words, as they were asked for: an answer that comes late reaches this brief, or nobody. */
export interface Brief {
  read(): string;
  write(text: string): void;
}

const editorBrief =
  (scope: "page-regen" | "new-subpage") =>
  ({ store }: Page): Brief => ({
    read: () => store.state.editorBriefs[scope],
    write: (text) => store.set({ editorBriefs: { ...store.state.editorBriefs, [scope]: text } }),
  });

const BRIEFS: Readonly<Record<BriefScope, (page: Page) => Brief>> = {
  main: (page) => ({
    read: () => page.store.state.wiz.prompt,
    write: (prompt) => changeWizard(page, { prompt }),
  }),
  login: (page) => ({
    read: () => page.store.state.wiz.loginPrompt,
    write: (loginPrompt) => changeWizard(page, { loginPrompt }),
  }),
  "wiz-regen": ({ store }) => ({
    read: () => store.state.regenPrompt,
    write: (regenPrompt) => store.set({ regenPrompt }),
  }),
  "subpage-regen"({ store }) {
    const { subpageRegenDialogCtx, subpageSelectedJobId: jobId } = store.state;
    const subpageId = subpageRegenDialogCtx?.subpageId ?? "";
    return {
      read: () => store.state.subpageDraftPrompts[subpageId] ?? "",
      write(text) {
        if (store.state.subpageSelectedJobId === jobId)
          store.set({ subpageDraftPrompts: { ...store.state.subpageDraftPrompts, [subpageId]: text } });
      },
    };
  },
  "page-regen": editorBrief("page-regen"),
  "new-subpage": editorBrief("new-subpage"),
};

export const briefIn = (scope: BriefScope, page: Page): Brief => BRIEFS[scope](page);
