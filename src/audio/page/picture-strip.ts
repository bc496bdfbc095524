import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { isTooLarge, type Picture, readPicture } from "../../common/page/pictures.ts";
import { toast } from "../../common/page/toast.ts";
import { glyph } from "./parts.ts";

const MOST = 4;

/** Adds pictures to a list until it holds four, and answers how many. `add` gets each as soon as it is read. */
export async function appendRefImagesFromFiles(
  count: () => number,
  files: readonly File[],
  add: (picture: Picture) => void,
): Promise<number> {
  let added = 0;
  for (const file of files) {
    if (!file.type.startsWith("image/")) continue;
    if (count() >= MOST) {
      toast("最多可添加 4 张参考图");
      break;
    }
    if (isTooLarge(file)) {
      toast("单张参考图不能超过 10MB");
      continue;
    }
    const picture = await readPicture(file).catch(() => undefined);
    if (!picture) toast("读取图片失败");
    else if (count() < MOST) {
      // Another batch may have filled the list while this one was read.
      add(picture);
      added++;
    }
  }
  return added;
}

export const renderRefThumbStrip = (
  id: string,
  pictures: readonly Picture[],
  remove: (picture: Picture) => void,
) => html`
  <div id=${id} class="thumbs" ?hidden=${pictures.length === 0}>
    ${repeat(
      pictures,
      (picture) => picture.id,
      (picture) => html`
        <figure>
          <img src=${picture.dataBase64} alt=${picture.filename || "参考图"} />
          <button
            type="button"
            class="icon-btn small"
            aria-label="移除参考图"
            title="移除参考图"
            @click=${() => remove(picture)}
          >
            ${glyph("×", "close")}
          </button>
        </figure>
      `,
    )}
  </div>
`;
