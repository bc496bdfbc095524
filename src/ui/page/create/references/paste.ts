import { background } from "../../../../common/background.ts";
import { reasonText } from "../../../../common/failure-text.ts";
import { HostError, post } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { Page } from "../../page.ts";
import type { RefScope } from "../state.ts";
import { extractClipboardImageUrls } from "./candidates.ts";
import { isLikelyImageFile, normalizeDataUrlToSupportedImage } from "../../reference-pictures.ts";
import {
  appendRefImagesFromDataUrls,
  appendRefImagesFromFiles,
  bucketOf,
  MAX_PROMPT_REF_IMAGES,
  type Adding,
  type NewPicture,
} from "./ref-images.ts";

/** What takes the pictures of a paste or a drop. Both answer how many were added, files -1 when none was readable. */
export interface PromptPasteTarget {
  takeFiles(files: readonly File[], adding?: Adding): Promise<number>;
  takePictures(pictures: readonly NewPicture[], adding?: Adding): number;
}

export function targetOf(scope: RefScope, page: Page): PromptPasteTarget {
  const bucket = bucketOf(scope, page);
  return {
    takeFiles: (files, adding) => appendRefImagesFromFiles(files, bucket, adding),
    takePictures: (pictures, adding) => appendRefImagesFromDataUrls(pictures, bucket, adding),
  };
}

/** A sub-page's card takes one picture, as that page's design. */
function designOf(subpageId: string, { confirm }: Page): PromptPasteTarget {
  const takePictures = ([picture]: readonly NewPicture[]) => {
    if (!picture) return 0;
    background("replace a design", confirm.uploadSubpageConceptDataUrl(subpageId, picture.dataUrl));
    return 1;
  };
  return {
    takePictures,
    async takeFiles([file]) {
      if (file) await confirm.uploadSubpageConcept(subpageId, file);
      return 1;
    },
  };
}

const isOpen = (dialog: string): boolean => document.querySelector(`#${dialog}[open]`) !== null;

const DIALOGS: readonly (readonly [dialog: string, scope: RefScope])[] = [
  ["subpage-regen-dialog", "subpage-regen"],
  ["create-subpage-dialog", "new-subpage"],
  ["page-regen-dialog", "page-regen"],
];

/** Who gets what is pasted at an element: the brief of the open dialog. */
export function resolveActivePromptPasteTarget(
  element: Element | null,
  page: Page,
): PromptPasteTarget | undefined {
  const [, scope] = DIALOGS.find(([dialog]) => isOpen(dialog)) ?? [];
  if (scope) return targetOf(scope, page);
  const { wizardOpen, wizStep } = page.store.state;
  if (!wizardOpen) return undefined;
  const card = wizStep === 3 && element?.closest<HTMLElement>("[data-subpage-card]");
  if (card) return designOf(card.dataset.subpageCard ?? "", page);
  return targetOf(wizStep === 1 && element?.closest("#wiz-login-box") ? "login" : "main", page);
}

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** A field with the place in it that a paste was meant for. */
interface PastePlace {
  readonly fallbackInputEl: TextField;
  readonly selectionStart: number;
  readonly selectionEnd: number;
}

function placeOf(element: EventTarget | null): PastePlace | undefined {
  if (!(element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)) return undefined;
  const { selectionStart, selectionEnd } = element;
  return selectionStart === null || selectionEnd === null
    ? undefined
    : { fallbackInputEl: element, selectionStart, selectionEnd };
}

/** As if it had been typed. */
function insertPlainTextIntoControl(place: PastePlace, text: string): void {
  const { fallbackInputEl: field, selectionStart, selectionEnd } = place;
  const { length } = field.value;
  field.setRangeText(text, Math.min(selectionStart, length), Math.min(selectionEnd, length), "end");
  field.focus();
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

const OUT_OF_REACH_MS = 4500;

interface Import extends Adding {
  readonly pureTextUrl?: string;
  readonly place?: PastePlace | undefined;
}

/** Gets pictures from the web through the host. An address that leads to none goes into the field as text. */
async function importRemoteImageUrls(
  urls: readonly string[],
  target: PromptPasteTarget,
  { pureTextUrl, place, ...adding }: Import,
): Promise<number> {
  const wanted = urls.slice(0, MAX_PROMPT_REF_IMAGES);
  if (wanted.some((url) => !url.startsWith("data:"))) toast("正在导入网络图片…", { ms: 8000 });
  const pictures: NewPicture[] = [];
  let failure: unknown;
  for (const url of wanted) {
    const number = pictures.length + 1;
    if (url.startsWith("data:")) {
      const picture = await normalizeDataUrlToSupportedImage(url);
      if (picture.dataUrl) pictures.push({ name: `粘贴图片_${number}.png`, ...picture });
      continue;
    }
    try {
      const { name, dataUrl } = await post<Partial<NewPicture>>("/api/fetch-reference-image", { url });
      if (dataUrl) pictures.push({ name: name || `网络参考图_${number}.png`, dataUrl });
    } catch (error) {
      failure = error;
    }
  }
  if (pictures.length > 0) return target.takePictures(pictures, adding);
  if (pureTextUrl && place) {
    insertPlainTextIntoControl(place, pureTextUrl);
    toast(
      failure instanceof HostError && failure.code === "NOT_IMAGE"
        ? "该链接不是图片，已按普通文本粘贴"
        : "网络图片拉取失败，已保留链接文本",
    );
    return 0;
  }
  const reason = failure === undefined ? "" : `（${reasonText(failure)}）`;
  toast(`无法导入该网络图片${reason}，可先截图后再按 Ctrl+V 粘贴`, { ms: OUT_OF_REACH_MS, tone: "warn" });
  return 0;
}

interface ClipboardPictures {
  readonly images?: readonly NewPicture[];
  readonly failedUrls?: readonly { readonly error?: string }[];
}

let sysClipPasteInFlight = false;

/** Takes pictures that the page itself can't see, such as copied files, out of the system's clipboard. */
export async function pasteImagesFromSystemClipboard(
  target: PromptPasteTarget | undefined,
  { silentIfEmpty = false } = {},
): Promise<number> {
  if (!target || sysClipPasteInFlight) return 0;
  sysClipPasteInFlight = true;
  const say = (text: string) => silentIfEmpty || toast(text, { ms: 3600, tone: "warn" });
  try {
    const { images = [], failedUrls = [] } = await post<ClipboardPictures>("/api/clipboard/read-image");
    if (images.length > 0) return target.takePictures(images, { fromPaste: true });
    if (failedUrls.length > 0)
      toast(`剪贴板中的网络图片拉取失败（${failedUrls[0]?.error || "可能受防盗链限制"}），可截图后再粘贴`, {
        ms: OUT_OF_REACH_MS,
        tone: "warn",
      });
    else say("剪贴板中未检测到图片（支持截图、复制的图片文件、网页右键复制图像或图片链接）");
  } catch (error) {
    say(`读取系统剪贴板失败：${reasonText(error)}`);
  } finally {
    sysClipPasteInFlight = false;
  }
  return 0;
}

const elementOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target : document.activeElement;

const extractClipboardImageFiles = (data: DataTransfer): readonly File[] => {
  const items = [...data.items].flatMap((item) => (item.kind === "file" ? (item.getAsFile() ?? []) : []));
  const pictures = items.filter(isLikelyImageFile);
  return pictures.length > 0 ? pictures : [...data.files].filter(isLikelyImageFile);
};

const KEY_WITHOUT_PASTE_MS = 90;

/** Pictures can be pasted wherever a dialog with a brief is open. */
export function bindPicturePastes(page: Page): void {
  let lastPromptPasteEventAt = 0;

  document.addEventListener("paste", (event) => {
    const { clipboardData } = event;
    const target = resolveActivePromptPasteTarget(elementOf(event.target), page);
    if (!target || !clipboardData) return;
    lastPromptPasteEventAt = performance.now();
    const work = pasteInto(target, clipboardData, placeOf(event.target));
    if (!work) return;
    event.preventDefault();
    background("paste pictures", work);
  });

  // With the focus on a button, or with nothing in the clipboard that pages know, the browser tells of no paste.
  document.addEventListener("keydown", (event) => {
    const { key, ctrlKey, metaKey, altKey, shiftKey, repeat } = event;
    if (key.toLowerCase() !== "v" || !(ctrlKey || metaKey) || altKey || shiftKey || repeat) return;
    const target = resolveActivePromptPasteTarget(elementOf(event.target), page);
    if (!target) return;
    const pressed = performance.now();
    setTimeout(() => {
      if (lastPromptPasteEventAt < pressed)
        background("paste pictures", pasteImagesFromSystemClipboard(target, { silentIfEmpty: true }));
    }, KEY_WITHOUT_PASTE_MS);
  });
}

/** What a paste sets off; nothing when it is ordinary text. The data is gone once the event is over: it is read here. */
function pasteInto(
  target: PromptPasteTarget,
  data: DataTransfer,
  place: PastePlace | undefined,
): Promise<unknown> | undefined {
  const files = extractClipboardImageFiles(data);
  const { urls, pureTextUrl, hasLocalFileImg } = extractClipboardImageUrls(data);
  const adding = { fromPaste: true };
  const importUrls = () => importRemoteImageUrls(urls, target, { ...adding, pureTextUrl, place });
  const readClipboard = () => pasteImagesFromSystemClipboard(target, { silentIfEmpty: true });
  if (files.length > 0)
    return target.takeFiles(files, adding).then((added) => {
      if (added >= 0) return added;
      return urls.length > 0 ? importUrls() : readClipboard();
    });
  if (urls.length > 0) return importUrls();
  return hasLocalFileImg || !data.getData("text/plain").trim() ? readClipboard() : undefined;
}

/** Listeners that let a composer take dropped pictures. */
export const pictureDrop = (scope: RefScope, page: Page) => ({
  over: (event: DragEvent): void => {
    const types = event.dataTransfer?.types ?? [];
    if (!["Files", "text/html", "text/uri-list"].some((type) => types.includes(type))) return;
    event.preventDefault();
    (event.currentTarget as HTMLElement).classList.add("is-dragover");
  },
  leave: (event: DragEvent): void => {
    const composer = event.currentTarget as HTMLElement;
    if (!composer.contains(event.relatedTarget as Node | null)) composer.classList.remove("is-dragover");
  },
  drop: (event: DragEvent): void => {
    (event.currentTarget as HTMLElement).classList.remove("is-dragover");
    const work = event.dataTransfer && dropInto(targetOf(scope, page), event.dataTransfer);
    if (!work) return;
    event.preventDefault();
    background("drop pictures", work);
  },
});

/** A dropped picture without its data is told of. What lies in the clipboard is another picture, perhaps a private one. */
function dropInto(target: PromptPasteTarget, data: DataTransfer): Promise<unknown> | undefined {
  const files = extractClipboardImageFiles(data);
  const { urls, source, hasLocalFileImg } = extractClipboardImageUrls(data, { isDrop: true });
  const importUrls = () => importRemoteImageUrls(urls, target, {});
  const refuse = async () => {
    toast("拖入的内容没有可用的图像数据，请点击「🖼 添加参考图」选择文件", {
      ms: OUT_OF_REACH_MS,
      tone: "warn",
    });
    return 0;
  };
  if (files.length > 0)
    return target.takeFiles(files).then((added) => {
      if (added >= 0) return added;
      return urls.length > 0 ? importUrls() : refuse();
    });
  if (urls.length > 0) return importUrls();
  // The browser would leave the page and show any other file.
  return data.files.length > 0 || (hasLocalFileImg && source !== "local-path") ? refuse() : undefined;
}
