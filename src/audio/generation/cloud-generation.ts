import { writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { background } from "../../common/background.ts";
import { ensureFolder } from "../../common/ensure-folder.ts";
import { fieldsOf, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { cut } from "../../common/model/cut.ts";
import { isInside } from "../../common/ordinary-path.ts";
import { flushFiles } from "../../common/save.ts";
import { isRunning } from "../../hosting/job-store.ts";
import type { AudioJobRecord, AudioJobView, HqCandidateTrack, ListedSound } from "../contract.ts";
import { analysisOf, NEUTRAL_CHAIN } from "../engines.ts";
import type { MusicLibrary } from "../library/music.ts";
import type { FinishedSound, SoundLibrary } from "../library/sounds.ts";
import { type Planning, readPlanWish } from "../references/planning.ts";
import type { Suggestions } from "../references/suggestions.ts";
import { firstOf, normalizeTagList, randomHex } from "../values.ts";
import type { Workbench } from "../workbench.ts";
import { AudioCloud, type CloudCall, type CloudTrack } from "./audio-cloud.ts";
import { publicAiJob } from "./job-steps.ts";
import { type AudioJobs, isJobId, jobFolder, jobsFolder, type LiveJob, newJob } from "./jobs.ts";

export interface CloudOptions {
  readonly bench: Workbench;
  readonly jobs: AudioJobs;
  readonly sounds: SoundLibrary;
  readonly music: MusicLibrary;
  readonly suggestions: Suggestions;
  readonly planning: Planning;
  readonly cloud: CloudCall | undefined;
  readonly serves: (owner: string) => boolean;
  readonly onCompleted: (owner: string, eventId: string) => void;
}

const PATIENCE_MS = 450_000;

/** How often the cloud is asked; whatever is not a positive number counts as not set. */
function pollPause(): number {
  const wanted = Number(process.env.TOVIK_HQ_POLL_MS);
  return Number.isFinite(wanted) && wanted > 0 ? wanted : 3000;
}

/** Sounds and music that a service behind the account server makes. */
export class CloudGeneration {
  readonly #options: CloudOptions;
  readonly #cloud: AudioCloud;

  constructor(options: CloudOptions) {
    this.#options = options;
    this.#cloud = new AudioCloud(options.cloud);
  }

  getHqStatus(): Promise<Fields> {
    return this.#cloud.status();
  }

  async startHqGenerate(root: string, owner: string, request: unknown) {
    const { suggestions, planning } = this.#options;
    if (!this.#cloud.isConnected) throw new Error("当前未连接到Tovik服务器，无法使用高品质生成");
    const given = fieldsOf(request);
    const { contexts, refNames } = await suggestions.resolveMultiCrossRefs(owner, given.refs);
    const refSummary =
      contexts.length > 0
        ? { refType: textOf(contexts[0]?.refType) || "custom", name: refNames.join(" + ") }
        : null;
    const planned = listOf(given.plannedItems);
    const items = (
      planned.length > 0 ? planned : (await planning.planHqFromNaturalPrompt(root, owner, request)).items
    ).map(fieldsOf);
    if (items.length === 0) throw new Error("未能解析出待生成的音频条目，请补充描述");

    const { kind, naturalPrompt } = readPlanWish(request);
    const tasks = await this.#cloud.order(kind, items);
    const views = tasks.map((task, index): AudioJobView => {
      const item = items[index] ?? {};
      const music = kind === "music";
      const title = firstOf(80, task.title, item.name);
      const job: LiveJob = {
        ...newJob(root, owner, "已提交云端，等待生成…"),
        kind: music ? "bgm" : "sfx",
        provider: "apimart",
        mode: music ? "hq_music" : "hq_sfx",
        step: "design",
        serverTaskId: task.id,
        apimartTaskId: task.apimartTaskId,
        apimartStatus: task.status,
        apimartSpec: items[index] ?? null,
        refSummary,
        candidateTracks: [],
        name: title || (music ? "高品质背景音乐" : "高品质音效"),
        requestedName: title,
        prompt: textOf(item.prompt) || textOf(item.style) || naturalPrompt,
        category: textOf(item.category) || (music ? "游戏配乐" : "other"),
        tags: normalizeTagList([...listOf(item.tags), "高品质", "Suno"]),
        notes: textOf(item.purpose) || naturalPrompt,
        autoSave: true,
        error: task.error,
      };
      this.#launch(job, "并行任务已满（5/5），排队等待轮询…");
      return publicAiJob(job);
    });
    return { ok: true, jobs: views };
  }

  #launch(job: LiveJob, waitingStage: string): void {
    background("a cloud job", this.executeHqServerJob(job, waitingStage));
  }

  /** Sees a job of the cloud through: waits for it, fetches its tracks and puts the first into the library. */
  async executeHqServerJob(job: LiveJob, waitingStage: string): Promise<void> {
    const { bench, jobs, onCompleted } = this.#options;
    try {
      const entered = jobs.awaitExecutionSlot(job, waitingStage);
      await Promise.all([entered, ensureFolder(jobFolder(job))]);
      if (!jobs.isInFlight(job)) return;
      const { apimartTaskId: id } = job;
      const stage = id ? `云端高品质生成中（${id}）…` : "正在等待云端高品质音频生成完成…";
      jobs.change(job, { status: "running", step: "parse", error: "", stage });
      const tracks = await this.#poll(job);
      if (!tracks) return;
      const candidates = await this.#fetch(job, tracks);
      if (!candidates) return;
      await bench.unfinished.track(this.#saveFirst(job, candidates));
      if (job.status !== "completed") return;
      const isMusic = job.kind === "bgm";
      onCompleted(job.owner, `hq-${isMusic ? "bgm" : "sfx"}:${job.id}`);
    } catch (error) {
      const canGoOn = job.serverTaskId && job.apimartStatus !== "failed";
      const stage = canGoOn ? "下载或轮询中断，点击继续查询可恢复" : "未完成";
      jobs.fail(job, error, "高品质音频生成未完成", stage);
    }
  }

  async #saveFirst(job: LiveJob, [first, ...others]: readonly HqCandidateTrack[]): Promise<void> {
    if (!first) return;
    const saved = await this.saveApimartTrackToLibrary(job, first);
    const isMusic = job.kind === "bgm";
    const place = isMusic ? "高品质音乐已下载入库「背景音乐 BGM」" : "高品质音效已下载入库「音效成品库」";
    const more =
      others.length > 0 ? `（共 ${others.length + 1} 个候选版本，可在制作任务中试听并导入其余版本）` : "";
    await this.#options.jobs.complete(job, {
      stage: place + more,
      candidateTracks: [{ ...first, importedId: saved.id }, ...others],
      analysis: saved.analysis,
      audioUrl: saved.audioUrl,
      ...(isMusic ? { resultBgmId: saved.id } : { resultSoundId: saved.id }),
    });
  }

  /** The finished tracks; undefined when the job has ended otherwise. */
  async #poll(job: LiveJob): Promise<readonly CloudTrack[] | undefined> {
    const { jobs, serves } = this.#options;
    const pause = pollPause();
    const deadline = Date.now() + PATIENCE_MS;
    for (;;) {
      if (!jobs.isInFlight(job) || !serves(job.owner)) return undefined;
      if (Date.now() > deadline)
        throw new Error("云端生成时间较长，任务已保留；点击「继续查询」可续查并下载");
      const { status, apimartTaskId, tracks, error, percent } = await this.#cloud.task(job.serverTaskId);
      if (!jobs.isInFlight(job)) return undefined;
      const seen = { apimartStatus: status, apimartTaskId: apimartTaskId || (job.apimartTaskId ?? "") };
      if (status === "completed") {
        jobs.change(job, seen);
        if (tracks.length === 0) throw new Error("云端生成已完成，但未返回可下载音轨");
        return tracks;
      }
      if (status === "failed") {
        jobs.change(job, seen);
        throw new Error(error || "云端高品质音频生成失败");
      }
      const stage = percent > 0 ? `云端高品质生成中（${percent}%）…` : "云端高品质生成中…";
      jobs.change(job, { ...seen, stage });
      await wait(pause, undefined, { ref: false });
    }
  }

  async #fetch(
    job: LiveJob,
    tracks: readonly CloudTrack[],
  ): Promise<readonly HqCandidateTrack[] | undefined> {
    const { jobs, bench } = this.#options;
    const stage = `正在下载 ${tracks.length} 条高品质音轨到本地并转码分析…`;
    jobs.change(job, { step: "render", stage });
    const downloads = path.join(jobFolder(job), "downloads");
    const finished = path.join(jobFolder(job), "tracks");
    await Promise.all([ensureFolder(downloads), ensureFolder(finished)]);
    const candidates: HqCandidateTrack[] = [];
    for (const track of tracks) {
      if (!jobs.isInFlight(job)) return undefined;
      const { index, id, title, tags } = track;
      const { bytes, ending } = await this.#cloud.download(track);
      const source = path.join(downloads, `track-${index}${ending}`);
      await writeFile(source, bytes);
      const target = path.join(finished, `track-${index}.wav`);
      const args = ["master", "--in", source, "--out", target];
      const analysis = analysisOf(await bench.engines.runMusicEngine(args, NEUTRAL_CHAIN), "after");
      await flushFiles(target);
      candidates.push({
        index,
        id,
        title: title || (job.name ?? ""),
        tags,
        wavFile: `tracks/track-${index}.wav`,
        audioUrl: `/api/hq/jobs/${job.id}/track/${index}?t=${Date.now()}`,
        durationSec: analysis?.durationSec || track.durationSec,
        analysis: analysis ?? null,
        importedId: "",
      });
    }
    if (!jobs.isInFlight(job)) return undefined;
    jobs.change(job, { candidateTracks: candidates });
    return candidates;
  }

  async saveApimartTrackToLibrary(
    job: CloudJob,
    track: HqCandidateTrack,
    customName = "",
    customCategory = "",
  ) {
    // The file's place comes from a record that anybody may have written.
    const folder = jobFolder(job);
    const source = path.resolve(folder, track.wavFile);
    if (!isInside(folder, source) || !(await fileExists(source)))
      throw new Error("候选音轨文件不存在，请先重新下载");
    const isMusic = job.kind === "bgm";
    const titles = [job.requestedName, job.name, track.title, isMusic ? "Suno 音乐" : "Suno 音效"];
    const version = track.index > 1 ? ` · 候选${track.index}` : "";
    const name = firstOf(80, customName) || cut(firstOf(80 - version.length, ...titles) + version, 80);
    const about: TrackAbout = { source, name, category: customCategory || job.category || "" };
    const { unfinished } = this.#options.bench;
    return isMusic
      ? unfinished.track(this.#saveMusic(job, track, about))
      : unfinished.track(this.#saveSound(job, track, about));
  }

  async #saveMusic(job: CloudJob, track: HqCandidateTrack, { source, name, category }: TrackAbout) {
    const spec = fieldsOf(job.apimartSpec);
    const vocal = spec.instrumental === false ? "人声" : "纯音乐";
    const about = {
      id: `bgm-suno-${randomHex(8)}`,
      name,
      category: firstOf(24, category, "游戏配乐"),
      tags: normalizeTagList([...(job.tags ?? []), "Suno", "APIMart", vocal]),
      summary: firstOf(220, spec.style, job.prompt, "APIMart Suno 高级音乐生成"),
      source: "apimart-suno",
      apimartTaskId: job.apimartTaskId ?? "",
      apimartStyle: textOf(spec.style),
      apimartPrompt: textOf(spec.prompt),
      refSummary: job.refSummary ?? null,
    };
    const saved = await this.#options.music.addFinished(job.root, source, about, track.analysis);
    return answerOf("bgm", saved);
  }

  async #saveSound(job: CloudJob, track: HqCandidateTrack, { source, name, category }: TrackAbout) {
    const spec = fieldsOf(job.apimartSpec);
    const own = job.tags ?? [];
    const reference = textOf(fieldsOf(job.refSummary).name);
    const isLoop = textOf(spec.type).toLowerCase() === "loop";
    const purpose = firstOf(240, spec.purpose, spec.prompt, "APIMart Suno V6 高级音效");
    const finished: FinishedSound = {
      sample: {
        id: `suno-sfx-${randomHex(10)}`,
        pack: "apimart-suno",
        packLabel: "APIMart Suno V6",
        tags: normalizeTagList(["APIMart", "Suno", ...own]),
        license: "APIMart Suno",
      },
      layerName: `${name}（Suno 原声）`,
      isLoop,
      sound: {
        id: `sfx-suno-${randomHex(8)}`,
        name,
        category,
        tags: normalizeTagList([...own, "APIMart", "Suno", isLoop ? "循环" : "单发"]),
        description: cut(`${reference ? `参考「${reference}」生成 · ` : ""}${purpose}`, 240),
        source: "apimart-suno",
        apimartTaskId: job.apimartTaskId ?? "",
        apimartPrompt: textOf(spec.prompt),
        apimartType: textOf(spec.type) || "one-shot",
        refSummary: job.refSummary ?? null,
      },
    };
    return answerOf(
      "sound",
      await this.#options.sounds.addFinished(job.root, source, finished, track.analysis),
    );
  }

  /** Goes on with the same task of the cloud after a stop, a time-out or a broken download. */
  async resumeOrRetryApimartJob(root: string, owner: string, id: string): Promise<AudioJobView> {
    const { jobs } = this.#options;
    const source = await jobs.find(root, owner, id);
    if (!source) throw new Error("找不到该高品质音频任务");
    if (isRunning(source)) throw new Error("该任务仍在排队或运行中");
    if (!source.serverTaskId) throw new Error("缺少云端任务编号，请重新发起高品质生成");
    if (source.apimartStatus === "failed") throw new Error("云端生成已失败，请在新增窗口重新生成");
    const job: LiveJob = {
      ...source,
      createdAt: source.createdAt ?? Date.now(),
      owner,
      root,
      provider: "apimart",
      queuePosition: 0,
      error: "",
      _resumeStage: "正在续查云端高品质任务并下载…",
    };
    this.#launch(job, "并行任务已满（5/5），排队等待续查…");
    return publicAiJob(job);
  }

  /** Takes another of the job's tracks over into the library. */
  async importApimartCandidateTrack(root: string, owner: string, id: string, request: unknown) {
    const { jobs } = this.#options;
    if (!isJobId(id)) throw new Error("任务编号无效");
    const source = await jobs.find(root, owner, id);
    if (source?.provider !== "apimart") throw new Error("找不到该高品质音频任务");
    const { trackIndex, name, category } = fieldsOf(request);
    const wanted = numberOf(trackIndex) || 1;
    const tracks = listOf(source.candidateTracks) as readonly HqCandidateTrack[];
    const track = tracks.find(({ index }) => Number(index) === wanted);
    if (!track) throw new Error("找不到指定的候选音轨");
    const imported = await this.saveApimartTrackToLibrary(
      { ...source, root },
      track,
      textOf(name),
      textOf(category).trim(),
    );
    const job = await jobs.edit(root, owner, id, (now) => ({
      candidateTracks: (listOf(now.candidateTracks) as readonly HqCandidateTrack[]).map((each) =>
        Number(each.index) === wanted ? { ...each, importedId: imported.id } : each,
      ),
    }));
    return { ok: true, imported, job };
  }

  /** The file of a candidate track; undefined when there is none. */
  async trackFile(root: string, id: string, index: string): Promise<string | undefined> {
    const file = path.join(jobsFolder(root), id, "tracks", `track-${index}.wav`);
    return (await fileExists(file)) ? file : undefined;
  }
}

type CloudJob = Partial<AudioJobRecord> & Pick<LiveJob, "id" | "root">;

interface TrackAbout {
  readonly source: string;
  readonly name: string;
  readonly category: string;
}

const answerOf = (
  target: "bgm" | "sound",
  { id, name, audioUrl, analysis }: Pick<ListedSound, "id" | "name" | "audioUrl" | "analysis">,
) => ({ target, id, name, audioUrl, analysis: analysis ?? null });
