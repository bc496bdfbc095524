import { writeFile } from "node:fs/promises";
import path from "node:path";
import { type Fields, listOf, textOf } from "../../common/fields.ts";
import type { UiAccount, Workbench } from "../host/contract.ts";
import { decodeImageDataUrl } from "../host/data-urls.ts";
import { inWorkFolder } from "../host/work-folder.ts";
import { analysisPrompt, type Scope } from "./analysis-prompts.ts";
import { parseOptimizedUiPromptOutput } from "./optimized-prompt.ts";
import { postedPictures } from "./posted-pictures.ts";

const TWO_MINUTES = 120_000;

const TEXTS = {
  noAgent: "请先在客户端底部连接本机 AI（ChatGPT / Antigravity）后再使用 AI 分析",
  noAnswer: "本机 AI 未返回有效的分析结果，请稍后重试",
  nothingGiven: {
    main: "请先输入界面描述，或先添加 / 粘贴至少一张参考图后再点击 AI 分析",
    login: "请先输入登录页描述或添加参考图后再点击 AI 分析",
    subpage: "请先填写子页面名称/描述，或添加参考图后再点击 AI 分析",
  },
} as const;

/** Has the agent turn a rough brief into a full one, within the request: no job, no slot, nothing left behind. */
export async function optimizeWizardPrompt(
  { turns, pictures }: Workbench,
  account: UiAccount,
  body: Fields,
): Promise<object> {
  if (!turns.aiStatus().connected) throw new Error(TEXTS.noAgent);
  const scope: Scope = body.scope === "login" || body.scope === "subpage" ? body.scope : "main";
  const said = (name: string) => textOf(body[name]).trim();
  const brief = {
    prompt: said("prompt"),
    loginPrompt: said("loginPrompt"),
    subpageName: said("subpageName"),
  };
  const words = {
    main: brief.prompt,
    login: brief.loginPrompt || brief.prompt,
    subpage: brief.prompt || brief.subpageName,
  };
  return inWorkFolder(path.join(account.root, "jobs", `_opt_${Date.now().toString(36)}_`), async (folder) => {
    const references = [
      ...(await writePictures(folder, postedPictures(body.referenceDataUrls, body.referenceDataUrl))),
      ...(await pictures.copyRefImages(account, folder, [
        ...listOf(body.referenceImageUrls)
          .slice(0, 8)
          .map((url, index) => [`saved_ref_${index + 1}`, url] as const),
        ["map_ref", body.referenceMapImageUrl],
      ])),
    ];
    const referenceCount = references.length;
    if (!words[scope] && referenceCount === 0) throw new Error(TEXTS.nothingGiven[scope]);
    const { aiInputImages, imageLabels } = await pictures.prepareCompactRefImages(
      account,
      folder,
      references,
    );
    const { finalText } = await turns.runAiTurn({
      account,
      cwd: folder,
      prompt: analysisPrompt(scope, { ...body, ...brief }, referenceCount),
      imagePaths: aiInputImages,
      imageLabels,
      timeoutMs: TWO_MINUTES,
    });
    const answer = parseOptimizedUiPromptOutput(finalText);
    if (!answer.optimizedPrompt) throw new Error(TEXTS.noAnswer);
    return { ok: true, scope, ...answer, usedReference: referenceCount > 0, referenceCount };
  });
}

async function writePictures(folder: string, posted: readonly string[]): Promise<readonly string[]> {
  const files: string[] = [];
  for (const [index, picture] of posted.entries())
    try {
      const { ext, buf } = decodeImageDataUrl(picture);
      const file = path.join(folder, `ref_${index + 1}${ext}`);
      await writeFile(file, buf);
      files.push(file);
    } catch (error) {
      console.error("reference of an analysis:", error); // it goes on without this one
    }
  return files;
}
