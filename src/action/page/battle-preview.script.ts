// The exported skill's web preview. It opens from a file, without a server: everything it plays is in `previewData`,
// which the export writes in front of this script together with the modules of the runtimes.
import type { CharacterPacket } from "../../sources/contract.ts";
import type { ActionAssetSummary, ActionProject, ActionRole, AudioEvent } from "../contract.ts";
import { background } from "../../common/background.ts";
import { hitStopBetween, objectPoseAt, starterAssets, transformAt } from "../model/action-model.served.ts";
import { pageKey, type EmbeddedFile, type PreviewData } from "../model/preview-data.ts";
import { soundsBetween, startVoice, voiceOf } from "../stage/play-sound.ts";
import { Stage } from "../stage/stage.ts";

declare const previewData: PreviewData;
declare const TOVIK_EXPORT_PACKET: CharacterPacket | undefined;

const { project, manifests, files } = previewData;
const role: ActionRole | undefined = project.characters[0];
const packet = typeof TOVIK_EXPORT_PACKET === "undefined" ? undefined : TOVIK_EXPORT_PACKET;

function element<T extends HTMLElement>(id: string): T {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no element "${id}"`);
  return found as T; // the page beside this script has it in this form
}

const playButton = element("play");
const scrub = element<HTMLInputElement>("scrub");
const counter = element("frame");
const say = (text: string) => {
  element("notice").textContent = text;
};

const bytesOf = ({ data }: EmbeddedFile) =>
  Uint8Array.from(atob(data), (character) => character.charCodeAt(0));

// What the stage reads of an asset here is its kind of summary cut down to durations and actions.
const assets = new Map(
  [
    ...starterAssets,
    ...previewData.effects.map((effect) => ({ ...effect, kind: "effect", name: "" })),
    ...(role && packet ? [{ id: role.asset, kind: "character", actions: packet.contract.actions }] : []),
  ].map((asset) => [asset.id, asset as ActionAssetSummary]),
);

/** The embedded sounds: each is decoded once, and only what the playing run asked for is heard. */
class Sounds {
  #context: AudioContext | undefined;
  readonly #buffers = new Map<string, Promise<AudioBuffer | undefined>>();
  readonly #voices = new Set<AudioBufferSourceNode>();

  #open(): AudioContext {
    this.#context ??= new AudioContext();
    if (this.#context.state === "suspended") background("resume the sound", this.#context.resume());
    return this.#context;
  }

  load(asset: string): Promise<AudioBuffer | undefined> {
    const file = files[asset];
    const known = this.#buffers.get(asset);
    if (known || !file) return known ?? Promise.resolve(undefined);
    const decode = async () => this.#open().decodeAudioData(bytesOf(file).buffer);
    const buffer = decode().catch(() => {
      this.#buffers.delete(asset); // silent now, tried again next time
      return undefined;
    });
    this.#buffers.set(asset, buffer);
    return buffer;
  }

  async play(event: AudioEvent, isWanted: () => boolean): Promise<void> {
    const buffer = await this.load(event.asset);
    if (!buffer || !isWanted()) return;
    const { source: voice } = startVoice(this.#open(), buffer, voiceOf(event, project.fps));
    this.#voices.add(voice);
    voice.onended = () => this.#voices.delete(voice);
  }

  stop(): void {
    for (const voice of this.#voices) voice.stop();
    this.#voices.clear();
  }
}

/** One run from a frame to the end. */
interface Run {
  /** The time at which frame 0 would have been, in milliseconds of the page's clock. */
  start: number;
  /** The last frame whose sounds have been started. */
  presented: number;
  /** A frame that waits for its pictures. */
  buffered: number | undefined;
  /** Until when a hit holds the picture. */
  hold: number | undefined;
}

const sounds = new Sounds();
const last = project.frames - 1;
let frame = 0;
let run: Run | undefined;

const stage = new Stage({
  stage: element("stage"),
  world: element("world"),
  backdrop: element<HTMLImageElement>("backdrop"),
  actors: element("actors"),
  ground: element<HTMLCanvasElement>("ground"),
  overlay: element<HTMLCanvasElement>("overlay"),
  gizmo: element("gizmo"),
  actorButton: element("actor-button"),
  objectHandle: element("object"),
  shadowHandle: element("shadow"),
  request: async (path) => {
    const id = path.split("/").at(-1) ?? "";
    return id === role?.asset ? packet : manifests[id];
  },
  notice: say,
  readAtlas: async (asset, file) => {
    const page = files[pageKey(asset, file)];
    if (!page) throw new Error("请求失败");
    return createImageBitmap(new Blob([bytesOf(page)], { type: page.type }));
  },
  isAnimating: () => run !== undefined,
});

function posedRole(of: ActionProject, at: number): ActionRole | null {
  if (!role) return null;
  const pose = transformAt(of.keyframes, at * of.keyframeSpeed, role);
  return { ...role, ...pose, shadow: objectPoseAt(role.shadow, at) };
}

stage.render = () =>
  stage.draw(project, frame, assets, posedRole(project, frame), null, (item) => objectPoseAt(item, frame));

const loading = (at: number) =>
  stage.frameLoading(project, at, assets, { displayItem: (item) => objectPoseAt(item, at) });

function seek(to: number): void {
  frame = to;
  scrub.value = String(to);
  counter.textContent = `${to} / ${last}`;
  stage.render();
}

function pause(keepSounds = false): void {
  run = undefined;
  if (!keepSounds) sounds.stop();
  playButton.textContent = "播放";
}

function startSounds(current: Run, from: number, to: number): void {
  for (const event of soundsBetween(project, from, to))
    background(
      "play a sound",
      sounds.play(event, () => run === current),
    );
}

function play(): void {
  if (run) return pause();
  if (frame === last) seek(0);
  run = {
    start: performance.now() - (frame * 1000) / project.fps,
    presented: frame - 1,
    buffered: loading(frame) ? frame : undefined,
    hold: undefined,
  };
  playButton.textContent = "暂停";
  for (const { asset } of soundsBetween(project, -1, last)) background("decode a sound", sounds.load(asset));
  background("load effects ahead", stage.prepareFrames(project, frame, assets));
  requestAnimationFrame(tick(run));
}

const tick =
  (current: Run) =>
  (now: number): void => {
    if (run !== current) return;
    const again = () => requestAnimationFrame(tick(current));
    const startAt = (at: number, time: number) => (current.start = time - (at * 1000) / project.fps);
    if (current.hold !== undefined) {
      if (current.hold > now) return void again();
      startAt(frame, current.hold);
      current.hold = undefined;
    }
    const next = Math.max(0, Math.floor(((now - current.start) * project.fps) / 1000));
    const target = current.buffered ?? Math.min(next, last);
    const stop = hitStopBetween(project, current.presented, target);
    const shown = stop?.frame ?? target;

    const status = loading(shown);
    if (status?.failed) {
      pause();
      return say("特效图集加载失败");
    }
    if (status?.wait) {
      current.buffered = shown;
      say(status.metadata ? "读取特效资料…" : `等待图集 ${status.ready}/${status.total}`);
      return void again();
    }
    if (current.buffered !== undefined) {
      current.buffered = undefined;
      startAt(shown, now);
    }
    say("");
    if (shown !== frame) seek(shown);
    if (shown !== current.presented) startSounds(current, current.presented, shown);
    current.presented = shown;
    if (stop) current.hold = now + (stop.length * 1000) / project.fps;
    else if (next >= project.frames) return pause(true);
    again();
  };

playButton.addEventListener("click", play);
scrub.max = String(last);
scrub.addEventListener("input", () => {
  pause();
  seek(scrub.valueAsNumber);
});
const action = packet?.contract.actions.find((one) => one.name === role?.action);
element("title").textContent = `${role?.name ?? ""} · ${action?.label || role?.action || ""}`;
seek(0);
