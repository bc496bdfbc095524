/*
 * Builds the gallery cards for sounds, background music and samples. Each of the three builders
 * turns its entry into a Card, and cardView draws them with one shared template. The builders wrap
 * this in lit's guard, so a card is drawn again only when one of the listed values is a different
 * one. Clicks go out to the workshop's parts or, for changes to stored entries, through attempt to
 * the library or the server. The audition id ties a card to the player: it is compared with
 * playingId here and written into the markup, where the progress display finds it.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { post } from "../../common/page/host.ts";
import { icon } from "../../common/page/icon.ts";
import { saveAs } from "../../common/page/save-as.ts";
import { toast } from "../../common/page/toast.ts";
import type { ListedBgm, ListedSound, SampleEntry } from "../contract.ts";
import { attempt } from "./library.ts";
import { buildWaveBars, glyph, seconds } from "./parts.ts";
import type { Workshop } from "./workshop.ts";

/**
 * What differs between the kinds of card. The builders fill it in and cardView alone knows the
 * markup.
 */
interface Card {
  /** Names what the cover plays. */
  readonly audition: string;
  /**
   * An extra CSS class on the article.
   */
  readonly kind: string;
  /**
   * A key left out becomes lit's nothing, which leaves the whole data attribute off. Samples set
   * neither.
   */
  readonly attributes: { readonly sound?: string; readonly bgm?: string };
  readonly isPlaying: boolean;
  readonly coverLabel: string;
  readonly hint: string;
  readonly waveform: readonly number[] | undefined;
  readonly bars: number;
  readonly badge: string;
  readonly meta: string;
  readonly name: string;
  readonly nameTitle: string;
  /**
   * Runs on a click on the cover, while open runs on a click on the name. Music and sample cards
   * have nothing to open and pass the same function for both.
   */
  readonly play: () => unknown;
  readonly open: () => unknown;
  /**
   * Left out by sample cards, which then show no heart.
   */
  readonly favorite?: TemplateResult;
  readonly description: string;
  readonly tags: TemplateResult | typeof nothing;
  readonly actions: TemplateResult;
}

/**
 * data-audition-id must be the same string that goes to toggleCardAudition, because
 * updateCardPlayingVisual searches for it to set --played on the article.
 */
const cardView = (card: Card) => html`
  <article
    class=${`audio-card card ${card.kind} ${card.isPlaying ? "is-playing" : ""}`}
    data-tone="rose"
    data-sound-id=${card.attributes.sound ?? nothing}
    data-bgm-id=${card.attributes.bgm ?? nothing}
    data-audition-id=${card.audition}
  >
    <button type="button" class="audio-card-cover card-cover" aria-label=${card.coverLabel} @click=${card.play}>
      <span class="card-wave-progress"></span>${buildWaveBars(card.waveform, card.bars)}
      <span class="badges">
        <span class="badge solid">${card.badge}</span>
        <span class="badge solid num push">${card.meta}</span>
      </span>
      <span class="card-play-badge" title=${card.hint}
        >${card.isPlaying ? glyph("Ⅱ", "pause") : glyph("▶", "play")}</span
      >
    </button>
    <div class="card-name">
      <button type="button" class="audio-card-name cut" title=${card.nameTitle} @click=${card.open}>
        ${card.name}
      </button>
      ${card.favorite ?? nothing}
    </div>
    <p class="audio-card-desc card-desc cut-2">${card.description}</p>
    <p class="tags">${card.tags}</p>
    <div class="audio-card-actions card-actions">${card.actions}</div>
  </article>
`;

/**
 * The pair is ordered remove first, add second. The label names what a click will do, while
 * aria-pressed and the heart show the present state.
 */
const favoriteButton = (
  isFavorite: boolean,
  [remove, add]: readonly [string, string],
  toggle: () => unknown,
) =>
  html`
    <button
      type="button"
      class=${`card-fav-btn icon-btn small mark ${isFavorite ? "active" : ""}`}
      aria-pressed=${isFavorite}
      aria-label=${isFavorite ? remove : add}
      title=${isFavorite ? remove : add}
      @click=${toggle}
    >
      <span class="glyph">${isFavorite ? "♥" : "♡"}${icon(isFavorite ? "heart-on" : "heart", "small")}</span>
    </button>
  `;

/**
 * Keeps the first tags in their stored order and drops the rest without a sign: five tags with a
 * limit of 4 show the first four.
 */
const hashTags = (tags: readonly string[], most: number) =>
  tags.slice(0, most).map((tag) => html`<span>#${tag}</span>`);

/**
 * Without a title the attribute is left off altogether, so no blank tooltip appears.
 */
const action = (label: string, run: () => unknown, title?: string) => html`
  <button type="button" class="btn quiet small" title=${title ?? nothing} @click=${run}>${label}</button>
`;

/**
 * The guard compares by identity, so an edited sound must reach this as a new object; one changed
 * in place would keep its old card. Deleted sounds offer restoring and final deletion, while the
 * others offer details, info and archiving, and deletion too unless they are built in.
 */
export function soundCard(workshop: Workshop, sound: ListedSound) {
  const { library, audition, studio, info } = workshop;
  // The prefix keeps a sound, a piece and a sample with the same id apart, since they share one
  // playingId.
  const id = `sound:${sound.id}`;
  const isPlaying = audition.playingId === id;
  const category = library.categoryName(sound.category);
  // Answers a click handler; nothing is sent while the card is being drawn.
  const patch = (change: object, done: string) => () =>
    attempt(() => library.patchSoundMeta(sound.id, change, done));
  // A card is made anew only when its sound, its category's name or its play state has changed.
  return guard([sound, category, isPlaying], () =>
    cardView({
      audition: id,
      kind: "",
      attributes: { sound: sound.id },
      isPlaying,
      coverLabel: `点击试听音效 ${sound.name}`,
      hint: "点击直接试听",
      waveform: sound.analysis?.waveform,
      bars: 36,
      badge: category,
      meta: `${seconds(sound.analysis?.durationSec, 2)}s · ${sound.recipe?.layers?.length ?? 0}层`,
      name: sound.name,
      nameTitle: `${sound.name}（点击打开详情编排）`,
      // The same call starts and stops: toggling the id that already plays just stops it.
      play: () => audition.toggleCardAudition(id, sound.audioUrl, sound.name),
      open: () => studio.openDetailStudio(sound),
      favorite: favoriteButton(sound.favorite === true, ["取消收藏", "收藏音效"], () =>
        toggleSoundFavorite(workshop, sound),
      ),
      description:
        sound.description || (sound.builtin ? "音频工坊预置非 8 位分层示例" : "自定义多层拟音音效"),
      tags: html`${hashTags(sound.tags, 4)}`,
      actions: sound.deleted
        ? html`
            ${action("恢复", patch({ deleted: false }, "已恢复音效"))}
            ${action("彻底删除", () => permanentDeleteSound(workshop, sound))}
          `
        : html`
            <button
              type="button"
              class="btn small"
              data-open-detail=${sound.id}
              @click=${() => studio.openDetailStudio(sound)}
            >
              详情
            </button>
            ${action("信息", () => info.openInfoDialog(sound), "编辑名称、分类与标签")}
            ${
              sound.archived
                ? action("取消归档", patch({ archived: false }, "已移回成品库"))
                : action("归档", patch({ archived: true }, "已归档"))
            }
            ${sound.builtin ? nothing : action("删除", patch({ deleted: true }, "已移入回收站"))}
          `,
    }),
  );
}

/**
 * Works from the sound as it was drawn. A missing favorite counts as not marked, so the first
 * click sends true, and the message is likewise chosen by the old value.
 */
export const toggleSoundFavorite = ({ library }: Workshop, { id, favorite }: ListedSound): Promise<void> =>
  attempt(() =>
    library.patchSoundMeta(id, { favorite: !favorite }, favorite ? "已取消收藏" : "已加入我的收藏"),
  );

/**
 * Unlike the deletion on a live sound's card, which merely sets a deleted mark that can be taken
 * back, this asks the server to drop the sound.
 */
const permanentDeleteSound = ({ library }: Workshop, { id, name }: ListedSound) =>
  attempt(async () => {
    // Awaited first: if the request fails, the lines below are skipped and the card stays in the
    // list.
    await post("/api/sounds/delete", { id, soft: false });
    // Takes the sound out of the local list, which spares a reload of the whole library.
    library.sounds = library.sounds.filter((sound) => sound.id !== id);
    library.draw();
    toast(`已彻底删除“${name}”`);
  });

/**
 * Follows the same pattern as soundCard, but changes go to the server and are followed by a full
 * reload rather than a local patch.
 */
export function bgmCard(workshop: Workshop, piece: ListedBgm) {
  const { library, audition, music, mastering } = workshop;
  const id = `bgm:${piece.id}`;
  const isPlaying = audition.playingId === id;
  // Tells whether a variation suite is being made from this piece; it disables the suite button
  // and changes its text.
  const isRendering = music.suitesFor.has(piece.id);
  // Looping is the default: a piece with no loop value repeats, and only an explicit false plays
  // once.
  const play = () =>
    audition.toggleCardAudition(id, piece.audioUrl, piece.name, { loop: piece.loop !== false });
  // Builds a click handler for one address. The message is optional, and the favorite button
  // passes none because the heart itself shows the outcome.
  const change = (address: string, body: object, done?: string) => () =>
    attempt(async () => {
      // The order matters: the reload must follow the finished request to fetch the new state, and
      // the message comes last so that it is not shown when either step fails.
      await post(address, { id: piece.id, ...body });
      await library.reloadBootstrap();
      if (done) toast(done);
    });
  // isRendering has to be among the keys, since the piece itself stays the same object while its
  // suite is made and the button would otherwise keep its old state. Inside, a missing or zero bpm
  // is shown as 104 and a missing or zero track count as 4.
  return guard([piece, isPlaying, isRendering], () =>
    cardView({
      audition: id,
      kind: "bgm-card",
      attributes: { bgm: piece.id },
      isPlaying,
      coverLabel: `点击循环试听背景音乐 ${piece.name}`,
      hint: piece.loop === false ? "点击试听" : "点击无缝循环试听",
      waveform: piece.analysis?.waveform,
      bars: 36,
      badge: piece.category || "游戏配乐",
      meta: `${piece.bpm || 104} BPM · ${seconds(piece.analysis?.durationSec, 1)}s`,
      name: piece.name,
      nameTitle: piece.name,
      play,
      open: play,
      favorite: favoriteButton(
        piece.favorite,
        ["取消收藏", "收藏 BGM"],
        change("/api/bgm/meta", { favorite: !piece.favorite }),
      ),
      description: piece.summary || `${piece.key || "原声调式"} · ${piece.trackCount || 4} 轨原声管弦编排`,
      tags: html`
        <span class="bgm-loop-pill"
          >${
            piece.analysis?.engine === "soundfont"
              ? `${piece.key || "原声"} · 真实采样`
              : piece.key || "无缝循环"
          }</span
        >
        ${hashTags(piece.tags, 3)}
      `,
      actions: html`
        <button
          type="button"
          class="btn small"
          @click=${() => mastering.sendLibraryToMastering("bgm", piece.id)}
        >
          ${glyph("⚡", "sliders")} 模板精修
        </button>
        ${
          piece.spec
            ? html`
              <button
                type="button"
                class="btn quiet small"
                title="一键生成探索/高潮/变调 3 首配套变奏"
                ?disabled=${isRendering}
                @click=${() => music.generateBgmSuite(piece.id, piece.name)}
              >
                ${isRendering ? "生成中…" : "变奏套件"}
              </button>
            `
            : nothing
        }
        ${downloadLink("WAV", piece.downloadWavUrl, `${piece.name}.wav`)}
        ${
          piece.builtin
            ? nothing
            : action("删除", change("/api/bgm/delete", {}, `已删除 BGM「${piece.name}」`))
        }
      `,
    }),
  );
}

/** A link that saves the file under its wanted name. */
export const downloadLink = (
  label: string | TemplateResult,
  url: string,
  name: string,
  title = `下载 ${name}`,
) => html`
  <a
    class="btn quiet small"
    href=${url}
    download=${name}
    title=${title}
    @click=${(event: Event) => {
      event.preventDefault();
      return attempt(() => saveAs(url, name), "下载失败：");
    }}
    >${label}</a
  >
`;

/**
 * A sample can be heard, downloaded or used as the start of a new sound; the card offers no way to
 * change the sample itself.
 */
export function sampleCard(workshop: Workshop, sample: SampleEntry) {
  const { library, audition, create } = workshop;
  const id = `sample:${sample.id}`;
  const isPlaying = audition.playingId === id;
  const category = library.categoryName(sample.category);
  // Encoded so that an id containing a slash or a question mark stays a single path segment. The
  // download link adds its own query to this address.
  const url = `/samples/${encodeURIComponent(sample.id)}`;
  // No loop option is passed, so a sample plays once.
  const play = () => audition.toggleCardAudition(id, url, sample.name);
  // The download name takes its extension from the end of the path: a sample named Knock at
  // hits/wood.wav is saved as Knock.wav, and one whose path has no extension gets .ogg.
  return guard([sample, category, isPlaying], () =>
    cardView({
      audition: id,
      kind: "",
      attributes: {},
      isPlaying,
      coverLabel: `点击试听模板 ${sample.name}`,
      hint: "点击试听",
      waveform: sample.waveform,
      bars: 32,
      badge: category,
      meta: `${seconds(sample.durationSec, 2)}s`,
      name: sample.name,
      nameTitle: sample.name,
      play,
      open: play,
      description: `${sample.license || "CC0"} · 响度 ${sample.rmsDb ?? "--"} dB · 亮度 ${sample.brightnessHz ?? "--"} Hz`,
      tags: nothing,
      actions: html`
        ${downloadLink(
          html`${glyph("↓", "download")} 下载音效`,
          `${url}?download=1`,
          sample.name + (/\.[a-z0-9]+$/i.exec(sample.path)?.[0] ?? ".ogg"),
          `下载原音「${sample.name}」`,
        )}
        <button
          type="button"
          class="btn small"
          title=${`基于「${sample.name}」新建音效`}
          @click=${() => create.createSoundFromSample(sample)}
        >
          ${glyph("✦", "spark")} 生成变体
        </button>
      `,
    }),
  );
}
