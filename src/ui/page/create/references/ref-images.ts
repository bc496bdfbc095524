import { toast } from "../../../../common/page/toast.ts";
import type { Page } from "../../page.ts";
import { changeWizard } from "../draft.ts";
import type { PromptRefImage, RefScope } from "../state.ts";
import { isAcceptedDataUrl, isLikelyImageFile, readPicture } from "../../reference-pictures.ts";

export const MAX_PROMPT_REF_IMAGES = 8;

/** The pictures of one brief, as it was asked for: what arrives late reaches the brief that it was meant for, or nobody. */
export interface RefBucket {
  readonly label: string;
  read(): readonly PromptRefImage[];
  write(images: readonly PromptRefImage[]): void;
}

const BUCKETS: Readonly<Record<RefScope, (page: Page) => RefBucket>> = {
  main: (page) => ({
    label: "主界面",
    read: () => page.store.state.wiz.referenceImages,
    write: (referenceImages) => changeWizard(page, { referenceImages }),
  }),
  login: (page) => ({
    label: "登录页",
    read: () => page.store.state.wiz.loginReferenceImages,
    write: (loginReferenceImages) => changeWizard(page, { loginReferenceImages }),
  }),
  "subpage-regen"({ store }) {
    const { subpageRegenDialogCtx, subpageSelectedJobId: jobId } = store.state;
    const subpageId = subpageRegenDialogCtx?.subpageId;
    return {
      label: "本页重绘",
      read: () => (subpageId && store.state.subpageDraftRefImages[subpageId]) || [],
      write(images) {
        if (subpageId && store.state.subpageSelectedJobId === jobId)
          store.set({
            subpageDraftRefImages: { ...store.state.subpageDraftRefImages, [subpageId]: images },
          });
      },
    };
  },
  "page-regen": ({ store }) => ({
    label: "页面重绘",
    read: () => store.state.pageRegenRefImages,
    write: (pageRegenRefImages) => store.set({ pageRegenRefImages }),
  }),
  "new-subpage"({ store }) {
    const opening = store.state.openings["new-subpage"];
    return {
      label: "新建子页面",
      read: () => store.state.newSubpageWiz.referenceImages,
      write(referenceImages) {
        if (store.state.openings["new-subpage"] === opening)
          store.set({ newSubpageWiz: { ...store.state.newSubpageWiz, referenceImages } });
      },
    };
  },
};

export const bucketOf = (scope: RefScope, page: Page): RefBucket => BUCKETS[scope](page);

export interface NewPicture {
  readonly name?: string;
  readonly dataUrl: string;
  readonly thumb?: string;
}

export interface Adding {
  readonly fromPaste?: boolean;
}

/** Adds pictures, each once, and says so. Answers how many. */
export function appendRefImagesFromDataUrls(
  items: readonly NewPicture[],
  bucket: RefBucket,
  { fromPaste = false }: Adding = {},
): number {
  const before = bucket.read();
  const images = [...before];
  let isFull = false;
  let isKnown = false;
  for (const { name = "", dataUrl, thumb = dataUrl } of items) {
    const url = dataUrl.trim();
    if (!isAcceptedDataUrl(url)) continue;
    if (images.some((image) => image.dataUrl === url)) {
      isKnown = true;
      continue;
    }
    isFull = images.length >= MAX_PROMPT_REF_IMAGES;
    if (isFull) break;
    const otherwise = `${fromPaste ? "粘贴截图" : "参考图"}_${images.length + 1}.png`;
    const ownName = name.trim() === "image.png" ? "" : name.trim();
    images.push({ id: newId(), name: ownName || otherwise, dataUrl: url, thumb });
  }
  const added = images.length - before.length;
  if (added > 0) {
    bucket.write(images);
    toast(
      `已${fromPaste ? "粘贴" : "添加"} ${added} 张${bucket.label}参考图（当前共 ${images.length} 张）${
        isFull ? "（已达上限 8 张）" : ""
      }`,
      { tone: "good" },
    );
  } else if (isFull) toast("最多同时附加 8 张参考图", { tone: "warn" });
  else if (isKnown) toast("该图片已在参考图列表中");
  return added;
}

const newId = (): string =>
  `pref_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 6).padEnd(4, "0")}`;

/** Adds picture files. Answers how many, and -1 when none of them could be read: there may be another way to them. */
export async function appendRefImagesFromFiles(
  files: readonly File[],
  bucket: RefBucket,
  adding?: Adding,
): Promise<number> {
  const items: NewPicture[] = [];
  const pictures = files.filter(isLikelyImageFile);
  const end = tellIfSlow(`正在读取 ${pictures.length} 张图片…`);
  for (const file of pictures) {
    const picture = await readPicture(file);
    if (picture.dataUrl) items.push({ name: file.name, ...picture });
  }
  end();
  return items.length > 0 ? appendRefImagesFromDataUrls(items, bucket, adding) : -1;
}

const SLOW_MS = 400;

/** Says what takes its time, if it does. */
function tellIfSlow(text: string): () => void {
  let isTold = false;
  const timer = setTimeout(() => {
    isTold = true;
    toast(text, { ms: 60_000 });
  }, SLOW_MS);
  return () => {
    clearTimeout(timer);
    if (isTold) toast("");
  };
}

export const removeRefImage = (bucket: RefBucket, id: string): void =>
  bucket.write(bucket.read().filter((image) => image.id !== id));

/** Opens the page's one chooser for reference pictures. */
export function openMultiRefPickerForScope(promptRefsTargetScope: RefScope, { store }: Page): void {
  store.set({ promptRefsTargetScope });
  document.getElementById("prompt-refs-file-input")?.click();
}
