import { html, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { glyph, icon } from "../../../common/page/icon.ts";
import { emptyView } from "../empty-view.ts";
import { taskCards, tasksView } from "../jobs/tasks-view.ts";
import type { PageState, View } from "../state.ts";
import type { Units } from "../units.ts";
import { bgmCard, sampleCard, soundCard } from "./library-cards.ts";
import {
  categoryName,
  creationJobs,
  isActiveJob,
  visibleBgm,
  visibleSamples,
  visibleSounds,
} from "./library-lists.ts";

const MOST_SAMPLES = 120;

export function galleryView(state: PageState, units: Units): TemplateResult {
  if (!state.loaded) return state.loadError ? failedView(state.loadError, units) : loadingView;
  if (state.view === "tasks") return tasksView(state, units);
  if (state.view === "bgm") return bgmGallery(state, units);
  if (state.view === "samples") return sampleGallery(state, units);
  return soundGallery(state, units);
}

const loadingView = html`<div class="card-grid" aria-busy="true">
  ${Array.from(
    { length: 8 },
    () => html`<div class="card"><div class="card-cover bone"></div><div class="bone half"></div></div>`,
  )}
</div>`;

const failedView = (error: string, { library }: Units) =>
  emptyView(
    "音频库载入失败",
    error,
    html`<button class="btn" @click=${() => library.load()}>${icon("refresh")}重新载入</button>`,
  );

const EMPTY_TITLES: Readonly<Partial<Record<View, string>>> = {
  trash: "回收站是空的",
  favorites: "还没有收藏的音效",
  archived: "还没有已归档音效",
};

/** A card is drawn again only when something that it shows has changed. */
function soundGallery(state: PageState, units: Units): TemplateResult {
  const sounds = visibleSounds(state);
  const jobs = state.view === "sounds" ? creationJobs(state) : [];
  if (sounds.length + jobs.length === 0) return noSounds(state, units);
  return html`<div class="card-grid">
    ${taskCards(jobs, state, units)}
    ${repeat(
      sounds,
      ({ id }) => id,
      (sound) => {
        const card = {
          playing: state.cardPlayingId === `sound:${sound.id}`,
          busy: state.busy.has(`sound:${sound.id}`),
          category: categoryName(state, sound.category),
        };
        return guard([sound, ...Object.values(card)], () => soundCard(sound, card, units));
      },
    )}
  </div>`;
}

/** Leads back to the whole library from a filter that left nothing of it. */
const clearFilter = ({ search, tag, category }: PageState, { store }: Units): readonly TemplateResult[] =>
  search !== "" || tag !== "" || category !== "all"
    ? [
        html`<button class="btn" @click=${() => store.set({ search: "", tag: "", category: "all" })}>
          清除筛选
        </button>`,
      ]
    : [];

function noSounds(state: PageState, units: Units): TemplateResult {
  const { view } = state;
  const clear = clearFilter(state, units);
  const add = html`<button class="btn" @click=${() => units.create.openCreateDialog()}>
    ${glyph("＋", "plus", "")} 新增音效
  </button>`;
  const actions = [...clear, ...(view === "sounds" ? [add] : [])];
  return clear.length > 0
    ? emptyView("没有找到匹配的音效", "试试切换分类、取消标签筛选或调整关键词。", ...actions)
    : emptyView(
        EMPTY_TITLES[view] ?? "暂无音效",
        "点击左侧或右上角“＋ 新增音效”，用本机 AI 或真实模板快速创作非 8 位高品质游戏音效。",
        ...actions,
      );
}

function bgmGallery(state: PageState, units: Units): TemplateResult {
  const pieces = visibleBgm(state);
  const jobs = state.jobs.filter((job) => isActiveJob(job) && job.kind === "bgm");
  if (pieces.length + jobs.length === 0)
    return state.bgmLoading
      ? emptyView(
          "正在初始化 5 首无缝循环真实采样 BGM 示例…",
          "首次进入会使用本机 FluidSynth 真乐器采样引擎渲染 5 首示范配乐（含 56 秒仙侠史诗，约 10–15 秒），之后将自动缓存秒开。",
          html`<span class="spinner"></span>`,
        )
      : emptyView(
          "没有匹配的背景音乐 BGM",
          "点击右上角「♫ 创作 BGM / 以图生乐」，上传游戏场景图或输入文字描述，即可生成无缝循环游戏配乐。",
          ...clearFilter(state, units),
          html`<button class="btn" @click=${() => units.music.openCreateBgmDialog("image")}>
            ${glyph("♫", "ws-audio", "")} 创作 BGM / 以图生乐
          </button>`,
        );
  return html`<div class="card-grid">
    ${taskCards(jobs, state, units)}
    ${repeat(
      pieces,
      ({ id }) => id,
      (piece) => {
        const card = {
          playing: state.cardPlayingId === `bgm:${piece.id}`,
          busy: state.busy.has(`bgm:${piece.id}`),
          composing: state.busy.has(`suite:${piece.id}`),
          category: piece.category || "游戏配乐",
        };
        return guard([piece, ...Object.values(card)], () => bgmCard(piece, card, units));
      },
    )}
  </div>`;
}

function sampleGallery(state: PageState, units: Units): TemplateResult {
  const samples = visibleSamples(state.samples, state.category, state.search).slice(0, MOST_SAMPLES);
  if (samples.length === 0)
    return emptyView(
      "没有匹配的真实模板",
      "试试切换分类、清空搜索词，或点击右上角“导入模板”加入你自己的 WAV / OGG / MP3。",
      ...clearFilter(state, units),
    );
  return html`<div class="card-grid">
    ${repeat(
      samples,
      ({ id }) => id,
      (sample) => {
        const card = {
          playing: state.cardPlayingId === `sample:${sample.id}`,
          busy: false,
          category: categoryName(state, sample.category),
        };
        return guard([sample, ...Object.values(card)], () => sampleCard(sample, card, units));
      },
    )}
  </div>`;
}
