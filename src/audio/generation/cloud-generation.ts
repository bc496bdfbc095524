import { copyFile, mkdir, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { background } from "../../common/background.ts";
import { errorMessage } from "../../common/error-message.ts";
import { fieldsOf, isFields, listOf, numberOf, type Fields } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { cut } from "../../common/model/cut.ts";
import { isInside } from "../../common/ordinary-path.ts";
import { save } from "../../common/save.ts";
import { isRunning } from "../../hosting/job-store.ts";
import type { AudioJobRecord, AudioJobView, HqCandidateTrack, SoundRecord } from "../contract.ts";
import { analysisOf, NEUTRAL_CHAIN } from "../engines.ts";
import { musicFolder } from "../library/music.ts";
import { customSamples, sampleFacts } from "../library/samples.ts";
import { type SoundLibrary, soundUrl } from "../library/sounds.ts";
import { allowedCategorySet, loadTaxonomy, soundsFolder } from "../library/taxonomy.ts";
import { barsOf } from "../mastering.ts";
import { type Planning, readPlanWish } from "../references/planning.ts";
import type { Suggestions } from "../references/suggestions.ts";
import { asText, firstOf, normalizeTagList, randomHex } from "../values.ts";
import type { Workbench } from "../workbench.ts";
import { publicAiJob } from "./job-steps.ts";
import { type AudioJobs, isJobId, jobFolder, jobsFolder, type LiveJob, newJob } from "./jobs.ts";

type Cloud = (method: string, payload?: unknown) => Promise<unknown>;

export interface CloudOptions {
  readonly bench: Workbench;
  readonly jobs: AudioJobs;
  readonly sounds: SoundLibrary;
  readonly suggestions: Suggestions;
  readonly planning: Planning;
  readonly cloud: Cloud | undefined;
  readonly serves: (owner: string) => boolean;
  readonly onCompleted: (owner: string, eventId: string) => void;
}

const PATIENCE_MS = 450_000;
const UNAVAILABLE = { available: false, enabled: false, configured: false, version: "v6" };

/** How often the cloud is asked; whatever is not a positive number counts as not set. */
function pollPause(): number {
  const wanted = Number(process.env["TOVIK_HQ_POLL_MS"]);
  return Number.isFinite(wanted) && wanted > 0 ? wanted : 3000;
}

/** Sounds and music that a service behind the account server makes. */
export class CloudGeneration {
  readonly #options: CloudOptions;

  constructor(options: CloudOptions) {
    this.#options = options;
  }

  async getHqStatus(): Promise<Fields> {
    const { cloud } = this.#options;
    if (!cloud) return { ...UNAVAILABLE, unavailable_reason: "当前环境未连接到Tovik服务器" };
    try {
      return { ok: true, ...fieldsOf(await cloud("hqStatus")) };
    } catch (error) {
      return {
        ok: false,
        ...UNAVAILABLE,
        unavailable_reason: errorMessage(error, "网站后台暂未开启高级音频生成服务"),
      };
    }
  }

  async startHqGenerate(root: string, owner: string, request: unknown) {
    const { cloud, suggestions, planning } = this.#options;
    if (!cloud) throw new Error("当前未连接到Tovik服务器，无法使用高品质生成");
    const given = fieldsOf(request);
    const { contexts, refNames } = await suggestions.resolveMultiCrossRefs(owner, given["refs"]);
    const refSummary =
      contexts.length > 0
        ? { refType: asText(contexts[0]?.["refType"]) || "custom", name: refNames.join(" + ") }
        : null;
    const planned = listOf(given["plannedItems"]);
    const items = (
      planned.length > 0 ? planned : (await planning.planHqFromNaturalPrompt(root, owner, request)).items
    ).map(fieldsOf);
    if (items.length === 0) throw new Error("未能解析出待生成的音频条目，请补充描述");

    const { kind, naturalPrompt } = readPlanWish(request);
    const answer = fieldsOf(
      await cloud("hqGenerate", {
        kind,
        operation_id: `op_${Date.now().toString(36)}_${randomHex(8)}`,
        items: items.map((item) => (kind === "music" ? musicOrder(item) : sfxOrder(item))),
      }),
    );
    const tasks = listOf(answer["tasks"]).map(fieldsOf);
    if (tasks.length === 0) throw new Error("服务端未创建高品质音频任务");
    const views = tasks.map((task, index): AudioJobView => {
      const item = items[index] ?? {};
      const music = kind === "music";
      const title = firstOf(80, task["title"], item["name"]);
      const job: LiveJob = {
        ...newJob(root, owner, "已提交云端，等待生成…"),
        kind: music ? "bgm" : "sfx",
        provider: "apimart",
        mode: music ? "hq_music" : "hq_sfx",
        step: "design",
        serverTaskId: asText(task["id"]),
        apimartTaskId: asText(task["apimart_task_id"]),
        apimartStatus: asText(task["status"]) || "submitted",
        apimartSpec: items[index] ?? null,
        refSummary,
        candidateTracks: [],
        name: title || (music ? "高品质背景音乐" : "高品质音效"),
        requestedName: title,
        prompt: asText(item["prompt"]) || asText(item["style"]) || naturalPrompt,
        category: asText(item["category"]) || (music ? "游戏配乐" : "other"),
        tags: normalizeTagList([...listOf(item["tags"]), "高品质", "Suno"]),
        notes: asText(item["purpose"]) || naturalPrompt,
        autoSave: true,
        error: asText(task["error"]),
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
    const { jobs, onCompleted } = this.#options;
    try {
      const entered = jobs.enter(job, waitingStage);
      await Promise.all([entered, mkdir(jobFolder(job), { recursive: true })]);
      if (!jobs.isInFlight(job)) return;
      const { apimartTaskId: id } = job;
      const stage = id ? `云端高品质生成中（${id}）…` : "正在等待云端高品质音频生成完成…";
      jobs.change(job, { status: "running", step: "parse", error: "", stage });
      const tracks = await this.#poll(job);
      if (!tracks) return;
      const candidates = await this.#fetch(job, tracks);
      if (!candidates) return;
      const [first, ...others] = candidates;
      if (!first) return;
      const saved = await this.saveApimartTrackToLibrary(job, first);
      if (!jobs.isInFlight(job)) return;
      const isMusic = job.kind === "bgm";
      const place = isMusic ? "高品质音乐已下载入库「背景音乐 BGM」" : "高品质音效已下载入库「音效成品库」";
      const more =
        others.length > 0 ? `（共 ${candidates.length} 个候选版本，可在制作任务中试听并导入其余版本）` : "";
      jobs.change(job, {
        candidateTracks: [{ ...first, importedId: saved.id }, ...others],
        step: "save",
        analysis: saved.analysis,
        audioUrl: saved.audioUrl,
        ...(isMusic ? { resultBgmId: saved.id } : { resultSoundId: saved.id }),
        status: "completed",
        stage: place + more,
      });
      onCompleted(job.owner, `hq-${isMusic ? "bgm" : "sfx"}:${job.id}`);
    } catch (error) {
      const canGoOn = job.serverTaskId && job.apimartStatus !== "failed";
      const stage = canGoOn ? "下载或轮询中断，点击继续查询可恢复" : "未完成";
      jobs.fail(job, error, "高品质音频生成未完成", stage);
    }
  }

  /** The finished tracks; undefined when the job has ended otherwise. */
  async #poll(job: LiveJob): Promise<readonly Fields[] | undefined> {
    const { jobs, serves, cloud } = this.#options;
    const pause = pollPause();
    const deadline = Date.now() + PATIENCE_MS;
    for (;;) {
      if (!jobs.isInFlight(job) || !serves(job.owner)) return undefined;
      if (Date.now() > deadline)
        throw new Error("云端生成时间较长，任务已保留；点击「继续查询」可续查并下载");
      const answer = await cloud?.("hqTask", { taskId: job.serverTaskId });
      if (!jobs.isInFlight(job)) return undefined;
      if (!isFields(answer)) throw new Error("服务端未返回任务状态");
      const task = isFields(answer["task"]) ? answer["task"] : answer;
      const status = asText(task["status"]) || "processing";
      const seen = {
        apimartStatus: status,
        apimartTaskId: asText(task["apimart_task_id"]) || (job.apimartTaskId ?? ""),
      };
      if (status === "completed") {
        const tracks = listOf(task["tracks"]).map(fieldsOf);
        jobs.change(job, seen);
        if (tracks.length === 0) throw new Error("云端生成已完成，但未返回可下载音轨");
        return tracks;
      }
      if (status === "failed") {
        jobs.change(job, seen);
        throw new Error(asText(task["error"]) || "云端高品质音频生成失败");
      }
      const percent = numberOf(task["progress"]);
      const stage = percent > 0 ? `云端高品质生成中（${percent}%）…` : "云端高品质生成中…";
      jobs.change(job, { ...seen, stage });
      await wait(pause, undefined, { ref: false });
    }
  }

  async #fetch(job: LiveJob, tracks: readonly Fields[]): Promise<readonly HqCandidateTrack[] | undefined> {
    const { jobs, cloud, bench } = this.#options;
    const stage = `正在下载 ${tracks.length} 条高品质音轨到本地并转码分析…`;
    jobs.change(job, { step: "render", stage });
    const [downloads, finished] = ["downloads", "tracks"].map((name) => path.join(jobFolder(job), name));
    if (!downloads || !finished) return undefined;
    await Promise.all([mkdir(downloads, { recursive: true }), mkdir(finished, { recursive: true })]);
    const candidates: HqCandidateTrack[] = [];
    for (const [at, track] of tracks.entries()) {
      if (!jobs.isInFlight(job)) return undefined;
      const number = Math.trunc(numberOf(track["index"], at + 1));
      // Two tracks of one number would lie over each other.
      const index = candidates.some((other) => other.index === number) ? tracks.length + at + 1 : number;
      const answer = await cloud?.("hqDownload", { downloadUrl: track["download_url"] });
      // The bytes may come alone; a Buffer has a member `buffer` of its own, which is something else.
      const { buffer, contentType } = answer instanceof Uint8Array ? { buffer: answer } : fieldsOf(answer);
      if (!(buffer instanceof Uint8Array) || buffer.length < 256)
        throw new Error(`音轨 #${index} 下载内容为空`);
      const source = path.join(downloads, `track-${index}${endingOf(asText(contentType) || "audio/wav")}`);
      await writeFile(source, buffer);
      const target = path.join(finished, `track-${index}.wav`);
      const args = ["master", "--in", source, "--out", target];
      const analysis = analysisOf(await bench.engines.runMusicEngine(args, NEUTRAL_CHAIN), "after");
      candidates.push({
        index,
        id: asText(track["id"]) || `track-${index}`,
        title: asText(track["title"]) || (job.name ?? ""),
        tags: asText(track["tags"]),
        wavFile: `tracks/track-${index}.wav`,
        audioUrl: `/api/hq/jobs/${job.id}/track/${index}?t=${Date.now()}`,
        durationSec: analysis?.durationSec || numberOf(track["duration"]),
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
    return isMusic ? this.#saveMusic(job, track, about) : this.#saveSound(job, track, about);
  }

  async #saveMusic(job: CloudJob, track: HqCandidateTrack, about: TrackAbout) {
    const spec = fieldsOf(job.apimartSpec);
    const id = `bgm-suno-${randomHex(8)}`;
    const wavFile = `${id}.wav`;
    const folder = musicFolder(job.root);
    const copy = path.join(folder, wavFile);
    await mkdir(folder, { recursive: true });
    await copyFile(about.source, copy);
    const args = ["analyze", "--file", copy];
    const analysis =
      track.analysis ??
      analysisOf(await this.#options.bench.engines.runMusicEngine(args, undefined, 60_000)) ??
      null;
    const bpm = analysis?.bpm || 110;
    const updatedAt = Date.now();
    const vocal = spec["instrumental"] === false ? "人声" : "纯音乐";
    await save(path.join(folder, `${id}.json`), {
      id,
      name: about.name,
      category: firstOf(24, about.category, "游戏配乐"),
      tags: normalizeTagList([...(job.tags ?? []), "Suno", "APIMart", vocal]),
      summary: firstOf(220, spec["style"], job.prompt, "APIMart Suno 高级音乐生成"),
      bpm,
      key: analysis?.key || "C大调",
      bars: barsOf(analysis?.durationSec || 60, bpm),
      loop: true,
      masterStyle: "clear",
      builtin: false,
      favorite: false,
      source: "apimart-suno",
      apimartTaskId: job.apimartTaskId ?? "",
      apimartStyle: asText(spec["style"]),
      apimartPrompt: asText(spec["prompt"]),
      refSummary: job.refSummary ?? null,
      updatedAt,
      wavFile,
      analysis,
      spec: null,
    });
    const audioUrl = `/renders/bgm/${wavFile}?t=${updatedAt}`;
    return { target: "bgm" as const, id, name: about.name, audioUrl, analysis };
  }

  /** A sound from the cloud is a sample that a recipe plays, so that it can be layered like any other. */
  async #saveSound(job: CloudJob, track: HqCandidateTrack, about: TrackAbout) {
    const { bench, sounds } = this.#options;
    const { root, tags: jobTags = [] } = job;
    const { name, source } = about;
    const spec = fieldsOf(job.apimartSpec);
    const sampleId = `suno-sfx-${randomHex(10)}`;
    const sampleFile = path.join(customSamples(root), "files", `${sampleId}.wav`);
    await mkdir(path.dirname(sampleFile), { recursive: true });
    await copyFile(source, sampleFile);
    const analysis =
      analysisOf(await bench.engines.runEngine(["analyze", "--file", sampleFile])) ?? track.analysis;
    const allowed = allowedCategorySet(await loadTaxonomy(root));
    const category = about.category !== "all" && allowed.has(about.category) ? about.category : "other";
    await bench.samples.add(root, {
      id: sampleId,
      name,
      originalName: name,
      pack: "apimart-suno",
      packLabel: "APIMart Suno V6",
      category,
      tags: normalizeTagList(["APIMart", "Suno", ...jobTags]),
      license: "APIMart Suno",
      path: `files/${sampleId}.wav`,
      bytes: (await stat(sampleFile)).size,
      ...sampleFacts(analysis ?? {}),
      scope: "custom",
    });

    const id = `sfx-suno-${randomHex(8)}`;
    const wavFile = `${id}.wav`;
    await mkdir(soundsFolder(root), { recursive: true });
    await copyFile(source, path.join(soundsFolder(root), wavFile));
    const isLoop = spec["type"] === "loop";
    const tags = normalizeTagList([...jobTags, "APIMart", "Suno", isLoop ? "循环" : "单发"]);
    const reference = asText(fieldsOf(job.refSummary)["name"]);
    const purpose = firstOf(240, spec["purpose"], spec["prompt"], "APIMart Suno V6 高级音效");
    const description = cut(`${reference ? `参考「${reference}」生成 · ` : ""}${purpose}`, 240);
    const record: SoundRecord = {
      id,
      name,
      category,
      tags,
      description,
      favorite: false,
      archived: false,
      deleted: false,
      builtin: false,
      source: "apimart-suno",
      apimartTaskId: job.apimartTaskId ?? "",
      apimartPrompt: asText(spec["prompt"]),
      apimartType: asText(spec["type"]) || "one-shot",
      refSummary: job.refSummary ?? null,
      updatedAt: Date.now(),
      wavFile,
      oggFile: "",
      ...(analysis && { analysis }),
      recipe: {
        id,
        name,
        category,
        tags,
        description,
        master: {
          roomType: "dry",
          reverbWet: 0,
          reverbDecay: 0.25,
          compression: 0.15,
          warmth: 0.06,
          targetPeakDb: -0.9,
        },
        layers: [
          {
            id: "l1",
            name: `${name}（Suno 原声）`,
            kind: "sample",
            sampleId,
            sampleName: name,
            startMs: 0,
            trimStartMs: 0,
            trimEndMs: 0,
            pitchSemitones: 0,
            speed: 1,
            reverse: false,
            gainDb: 0,
            pan: 0,
            fadeInMs: 4,
            fadeOutMs: 24,
            muted: false,
            solo: false,
            fx: {
              highpassHz: 0,
              lowpassHz: 0,
              drive: 0,
              delayMs: 140,
              delayFeedback: 0.2,
              delayMix: 0,
              reverbSend: 0,
            },
          },
        ],
      },
    };
    await sounds.addSound(root, record);
    const audioUrl = soundUrl(wavFile, record.updatedAt);
    return { target: "sound" as const, id, name, audioUrl, analysis: analysis ?? null };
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
      resumeStage: "正在续查云端高品质任务并下载…",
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
      asText(name),
      asText(category).trim(),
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

const musicOrder = (item: Fields) => ({
  name: firstOf(80, item["name"], item["title"], "高品质背景音乐"),
  title: firstOf(80, item["title"], item["name"], "高品质背景音乐"),
  prompt: cut(asText(item["prompt"]), 3000),
  style: cut(asText(item["style"]), 1000),
  negative_tags: cut(asText(item["negative_tags"]), 500),
  vocal_gender: cut(asText(item["vocal_gender"]), 16),
  custom: item["custom"] !== false,
  instrumental: item["instrumental"] !== false,
  category: firstOf(40, item["category"], "游戏配乐"),
});

const sfxOrder = (item: Fields) => ({
  name: firstOf(80, item["name"], "高品质音效"),
  prompt: cut(asText(item["prompt"]), 500),
  type: asText(item["type"]).toLowerCase() === "loop" ? "loop" : "one-shot",
  category: firstOf(40, item["category"], "other"),
});

const endingOf = (contentType: string): string =>
  `.${["wav", "ogg", "flac"].find((kind) => contentType.toLowerCase().includes(kind)) ?? "mp3"}`;
