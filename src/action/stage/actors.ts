// The characters on stage that bring a skeleton: one canvas and one player each.
import type { CharacterPacket } from "../../sources/contract.ts";
import type { ActionProject, ActionRole } from "../contract.ts";
import { errorMessage } from "../../common/error-message.ts";
import { reasonText } from "../../common/failure-text.ts";
import {
  characterPose,
  clamp,
  skeletonFit,
  sourceTime,
  type BodyPose,
} from "../model/action-model.served.ts";
import { placeOnStage } from "./boxes.ts";

type Player = import("./player.js").Player;

/** The share of the stage's width that its style gives a character's canvas. */
const actorWidth = 0.41;

export interface RoleRecord {
  readonly asset: string;
  readonly canvas: HTMLCanvasElement;
  /** Settles when the character has loaded or failed. */
  loading: Promise<void>;
  ready: boolean;
  player?: Player;
  packet?: CharacterPacket;
  /** The size that the player gave its canvas. */
  size?: { readonly width: number; readonly height: number };
  error?: Error;
  /** What the canvas shows now. */
  drawn: { color?: string; time?: number; action?: string };
}

interface ActorsHost {
  readonly actors: HTMLElement;
  request(path: string): Promise<unknown>;
  notice(text: string, isError?: boolean): void;
  /** Draws the page's current frame again. */
  render(): void;
}

/** Where a character with a skeleton stands; undefined before it has loaded. */
export function skeletonPose(role: ActionRole, record: RoleRecord | undefined): BodyPose | undefined {
  if (!record?.ready || !record.player) return undefined;
  const bounds = record.player.fitBounds;
  const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = bounds;
  const fit = skeletonFit(bounds);
  return characterPose(role, Math.max(1, x1 - x0) * fit, Math.max(1, y1 - y0) * fit);
}

export class Actors {
  readonly records = new Map<string, RoleRecord>();
  readonly #host: ActorsHost;
  /** Pixels of the screen that the stage is wide. */
  #stageWidth = 0;

  constructor(host: ActorsHost) {
    this.#host = host;
  }

  loadRole(role: ActionRole): RoleRecord {
    const known = this.records.get(role.id);
    if (known) return known;
    const canvas = document.createElement("canvas");
    canvas.className = "actor";
    this.#host.actors.append(canvas);
    const record: RoleRecord = {
      asset: role.asset,
      canvas,
      ready: false,
      loading: Promise.resolve(),
      drawn: {},
    };
    this.records.set(role.id, record);
    record.loading = this.#load(role.id, record);
    return record;
  }

  async #load(id: string, record: RoleRecord): Promise<void> {
    const isCurrent = () => this.records.get(id) === record;
    try {
      const packet = (await this.#host.request(`/api/assets/${record.asset}`)) as CharacterPacket; // checked by the host
      const { Player } = await import("./player.js");
      if (!isCurrent()) return;
      const player = new Player(record.canvas);
      record.player = player;
      await player.load(packet);
      if (!isCurrent()) return;
      record.packet = packet;
      const { width, height } = record.canvas;
      record.size = { width, height };
      record.ready = true;
      this.#host.render();
    } catch (error) {
      record.error = error instanceof Error ? error : new Error(errorMessage(error));
      if (isCurrent()) this.#host.notice(`角色载入失败：${reasonText(error)}`, true);
    }
  }

  /** Lets go of the characters that have left the project. */
  keepOnly(project: ActionProject): void {
    for (const [id, record] of this.records)
      if (!project.characters.some((role) => role.id === id && role.asset === record.asset))
        this.#drop(id, record);
  }

  /** Lets go of the characters that are no longer what was loaded, and of those that could not be loaded. */
  renew(isChanged: (asset: string) => boolean): void {
    for (const [id, record] of this.records)
      if (record.error || isChanged(record.asset)) this.#drop(id, record);
  }

  #drop(id: string, { player, canvas }: RoleRecord): void {
    this.records.delete(id);
    player?.clear();
    player?.gl?.getExtension("WEBGL_lose_context")?.loseContext();
    canvas.remove();
  }

  /** The stage has another size: makes every character draw itself again. */
  resized(): void {
    this.#stageWidth = this.#host.actors.clientWidth * devicePixelRatio;
    for (const record of this.records.values()) delete record.drawn.time;
  }

  /** Draws a character `elapsed` frames after its start and answers where it stands. */
  drawSkeleton(role: ActionRole, fps: number, elapsed: number): BodyPose | undefined {
    const record = this.loadRole(role);
    const { canvas, drawn } = record;
    canvas.hidden = elapsed < 0 || Boolean(role.hidden);
    if (elapsed < 0) delete drawn.time;
    const pose = elapsed < 0 ? undefined : skeletonPose(role, record);
    const { player, packet } = record;
    if (!pose || !player || !packet || role.hidden) return pose;

    if (drawn.color !== role.color) {
      const channel = (at: number) => parseInt(role.color.slice(at, at + 2), 16) / 255;
      player.actor.color.set(channel(1), channel(3), channel(5), 1);
      player.lastDrawActor = null;
      drawn.color = role.color;
      delete drawn.time;
    }
    this.#fit(record, pose);
    const { actions } = packet.contract;
    const action = actions.find((one) => one.name === role.action) ?? actions[0];
    const time = sourceTime(role, action?.duration ?? 0, fps, elapsed, true) ?? 0;
    if (action && (drawn.time !== time || drawn.action !== action.name)) {
      player.draw(action.name, time);
      drawn.time = time;
      drawn.action = action.name;
    }
    placeOnStage(canvas, pose.x, pose.y, pose.rotation, `scale(${pose.scaleX}, ${pose.scaleY})`);
    canvas.style.opacity = String(role.opacity);
    return pose;
  }

  /** Halves a canvas as long as it is still as large as it is seen: browsers shrink one smoothly only that far. */
  #fit({ canvas, size, drawn }: RoleRecord, { scaleY }: BodyPose): void {
    const seen = this.#stageWidth * actorWidth * Math.abs(scaleY);
    if (!size || seen === 0) return;
    const share = 2 ** -clamp(Math.floor(Math.log2(size.width / seen)), 0, 3);
    const width = Math.round(size.width * share);
    if (canvas.width === width) return;
    canvas.width = width;
    canvas.height = Math.round(size.height * share);
    delete drawn.time;
  }
}
