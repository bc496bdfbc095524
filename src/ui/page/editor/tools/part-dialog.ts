import { html, type TemplateResult } from "lit-html";
import { cut } from "../../../../common/model/cut.ts";
import { closeDialog } from "../../../../common/page/dialog-view.ts";
import { field, fileInput, PICTURES, textIn } from "../../../../common/page/form-fields.ts";
import { glyph } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiWidget } from "../../../contract.ts";
import type { Page, View } from "../../page.ts";
import { partOf, remember, replacePart, showPart } from "../../../model/picture-history.ts";
import { openToolDialog, toolDialogView } from "../tool-dialog.ts";
import { layerFor, statusLine } from "./dialog-parts.ts";
import { startJob, takeOwnPicture } from "./start-job.ts";
import type { ToolsState } from "./state.ts";

type Mode = ToolsState["partArtMode"];

const DIALOG = "part-art-dialog";
const PROMPT = "part-art-prompt";
const STATUS = "part-art-status";
const EDIT = "part-art-run-edit-btn";
const SPLIT = "part-art-run-split-btn";
const FILE = "upload-part-art-file-input";

interface ModeWords {
  readonly sign: string;
  readonly icon: string;
  readonly name: string;
  readonly label: string;
  readonly example: string;
  /** What the button for an edit says. */
  readonly edit?: string;
}

const MODES: Readonly<Record<Mode, ModeWords>> = {
  erase_all_text: {
    sign: "🧹",
    icon: "erase",
    name: "删除图内全部文字/数字",
    label: "补充说明（可选）",
    example: "例如：彻底抹除图内全部文字和数字，修补成干净空白木牌/底纹",
    edit: "删除图内全部文字",
  },
  erase_body_keep_title: {
    sign: "🧹",
    icon: "erase",
    name: "删正文文字（保留标题）",
    label: "补充说明（可选）",
    example: "例如：保留顶部「任务追踪」标题和竹框花卉，只擦除下面所有任务文字和进度条",
    edit: "抹除正文保留标题",
  },
  replace_icon: {
    sign: "✦",
    icon: "spark",
    name: "局部替换图标",
    label: "请描述要替换的局部图标或视觉修改",
    example: "例如：把鸡腿图标换成蓝色灵力药水瓶，并去掉 120/120 文字",
    edit: "执行局部改图",
  },
  split: {
    sign: "✂",
    icon: "cut",
    name: "原子级细拆此部件",
    label: "细拆说明（可选，不填则自动拆出全部独立底板、图标、按钮与可删文字）",
    example: "例如：把三个货币条拆成空白底条 + 独立金币/钻石/鸡腿图标 + 独立加号按钮 + 可删改文字",
  },
};

export function openPartArtDialog(
  page: Page,
  widget: UiWidget | undefined,
  mode: Mode = "erase_all_text",
): void {
  const { store } = page;
  if (!widget || !store.state.currentProject) return;
  store.set({ partArtWidgetId: widget.id, partArtMode: mode });
  store.say(STATUS);
  openToolDialog(page, DIALOG, PROMPT);
  field(PROMPT).value = "";
}

const shownLayer = (page: Page) => layerFor(page, page.store.state.partArtWidgetId);
const nameOf = ({ name, text }: UiWidget) => name || text;

/** The host works on the stored document, so that is the newest before it begins. Answers where the layer is then. */
async function savedPlaceOf({ openDocument, editor }: Page, widget: UiWidget) {
  const place = openDocument.placeOf(widget);
  await editor.saveCurrentProject(true).catch(() => {}); // the host gets the document anyway
  return openDocument.widgetAt(place) && place;
}

async function runAiEditWidgetArt(page: Page): Promise<void> {
  const { store } = page;
  const widget = shownLayer(page);
  if (!widget) return;
  const { partArtMode } = store.state;
  const prompt = textIn(PROMPT);
  if (partArtMode === "replace_icon" && !prompt) {
    toast("请先填写需要替换的图标描述（例如：把鸡腿换成灵力水滴）", { ms: 3600, tone: "warn" });
    return field(PROMPT).focus();
  }
  const place = await savedPlaceOf(page, widget);
  if (!place) return;
  const { pageId, widgetId } = place;
  const mode = partArtMode === "split" ? "custom" : partArtMode;
  const job = await startJob(
    page,
    "edit-widget-art",
    { pageId, widgetId, mode, prompt },
    "启动部件原图精修失败",
  );
  if (!job) return;
  store.say(STATUS, `已启动原图精修：${job.stage}`);
  toast(`已启动「${nameOf(widget)}」原图精修任务`);
}

async function runAiSplitWidget(page: Page): Promise<void> {
  const widget = shownLayer(page);
  if (!widget) return;
  const prompt = textIn(PROMPT);
  const place = await savedPlaceOf(page, widget);
  if (!place) return;
  const { pageId, widgetId } = place;
  const job = await startJob(page, "split-widget", { pageId, widgetId, prompt }, "启动部件细拆失败");
  if (!job) return;
  page.store.say(STATUS, `已启动原子细拆：${job.stage}`);
  toast(`正在将「${nameOf(widget)}」细拆为独立原子部件…`);
}

function restore({ openDocument }: Page, widget: UiWidget, url: string): void {
  widget.partHistory = remember("ph", widget.partHistory, partOf(widget), "恢复前原图");
  showPart(widget, url);
  openDocument.commitEdit();
  toast("已恢复该部件的历史原图版本", { tone: "good" });
}

const upload = (page: Page, file: File | undefined) =>
  takeOwnPicture(page, shownLayer(page), file, {
    role: "part",
    put: replacePart,
    said: "✓ 已上传替换当前部件原图",
    failure: "上传替换部件原图失败",
  });

export const partDialogView: View = (state, page) => {
  const { partArtMode: mode, busy } = state;
  const isSplit = mode === "split";
  const run = (id: string, work: (page: Page) => Promise<void>) => () =>
    page.store.during(id, () => work(page));
  const edit = MODES[mode];
  return html`${toolDialogView(page, {
    id: DIALOG,
    subtitle:
      "支持一键擦除贴图内死字、局部替换小图标，或把复合部件拆为空白底板 + 独立图标 + 独立按钮 + 独立可删文字",
    title: "部件原图精修与原子细拆",
    body() {
      const widget = shownLayer(page);
      return widget && body(page, widget, mode);
    },
    foot: html`<button class="btn quiet" @click=${closeDialog}>关闭</button>
      <button id="part-art-upload-btn" class="btn" @click=${() => field(FILE).click()}>${glyph("📤", "upload", "")} 上传替换原图</button>
      <button
        id=${SPLIT}
        class=${isSplit ? "btn primary last" : "btn"}
        aria-busy=${busy.has(SPLIT)}
        @click=${run(SPLIT, runAiSplitWidget)}
      >
        ${glyph("✂", "cut", "")} 原子细拆此部件
      </button>
      <button
        id=${EDIT}
        class=${isSplit ? "btn" : "btn primary"}
        aria-busy=${busy.has(EDIT)}
        @click=${run(EDIT, runAiEditWidgetArt)}
      >
        ${isSplit ? glyph("🧹", "erase", "") : glyph(edit.sign, edit.icon, "")} ${edit.edit ?? "执行原图精修"}
      </button>`,
  })}${fileInput({ id: FILE, accept: PICTURES, take: ([file]) => upload(page, file) })}`;
};

function body(page: Page, widget: UiWidget, mode: Mode): TemplateResult {
  const { store } = page;
  const url = partOf(widget);
  const { label, example } = MODES[mode];
  return html`<p class="badges">
      <span class="badge" data-tone="sky">${nameOf(widget) || "部件"} (${widget.type})</span
      ><span class="badge num">${widget.w}×${widget.h}</span>
    </p>
    <div class="picture">
      ${
        url
          ? html`<img src=${url} alt="部件原图" />`
          : html`<span class="note">将从当前页面底图自动裁取该区域进行处理</span>`
      }
    </div>
    <div id="part-art-preset-row" class="chips">
      ${Object.entries(MODES).map(
        ([id, { sign, icon, name }]) =>
          html`<button
            class="chip"
            data-part-mode=${id}
            aria-pressed=${id === mode}
            @click=${() => store.set({ partArtMode: id as Mode })}
          >
            ${glyph(sign, icon)} ${name}
          </button>`,
      )}
    </div>
    <label class="field">
      <span class="label">${label}</span>
      <textarea id=${PROMPT} class="input" rows="3" placeholder=${example}></textarea>
    </label>
    ${historyOf(page, widget)} ${statusLine(STATUS, store.state)}`;
}

function historyOf(page: Page, widget: UiWidget): unknown {
  if (widget.partHistory.length === 0) return undefined;
  return html`<section>
    <h3>本部件历史原图（点击恢复）</h3>
    <div id="part-art-history-strip" class="chips">
      ${widget.partHistory.map(
        ({ url, prompt }, at) =>
          html`<button class="chip past" title=${prompt || "点击恢复"} @click=${() => restore(page, widget, url)}>
            <img src=${url} alt="" loading="lazy" />${cut(prompt || `版本 ${at + 1}`, 12)}
          </button>`,
      )}
    </div>
  </section>`;
}
