import type { CharacterPacket, RoleAction } from "../../sources/contract.ts";
import type { CharacterSummary } from "../contract.ts";
import { demoFighterPreview } from "./action-stage.served.ts";

type Player = import("./player.js").Player;

const width = 360;
const height = 240;

/** The action that shows the character at rest. */
function idleAction(actions: readonly RoleAction[]): RoleAction | undefined {
  return (
    actions.find(({ name }) => /^(idle|wait|stand|standing|daiji|待机|站立)([_-]?\d+)?$/i.test(name)) ??
    actions.find(({ name }) => /(^|[/_-])(idle|wait|stand|daiji)($|[/_-])/i.test(name)) ??
    actions[0]
  );
}

async function encodeWebp(canvas: HTMLCanvasElement, quality: number): Promise<Blob> {
  const image = await new Promise<Blob | null>((done) => canvas.toBlob(done, "image/webp", quality));
  if (!image) throw new Error("无法生成预览图");
  return image;
}

function createCanvas(): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return canvas;
}

/** Makes stills of characters, one after another on one player. */
export class CharacterPortraits {
  #canvas: HTMLCanvasElement | undefined;
  #player: Player | undefined;

  async renderRole(role: CharacterSummary, signal: AbortSignal): Promise<Blob> {
    if (role.id === "demo-fighter") {
      const canvas = createCanvas();
      const context = canvas.getContext("2d");
      if (context) demoFighterPreview(context, width, height);
      return encodeWebp(canvas, 0.88);
    }
    const answer = await fetch(`/api/assets/${role.id}`, { signal });
    if (!answer.ok) throw new Error("角色数据不可用");
    const packet = (await answer.json()) as CharacterPacket; // checked by the host
    signal.throwIfAborted();
    const { player, canvas } = await this.#open();
    try {
      await player.load(packet);
      signal.throwIfAborted();
      const action = idleAction(packet.contract.actions);
      const seconds = Math.min(0.25, (action?.duration ?? 0) / 4);
      player.fit(action?.name ?? "", seconds, true);
      player.draw(action?.name ?? "", seconds);
      if (player.gl && isBlank(player.gl)) throw new Error("角色预览为空");
      return await encodeWebp(canvas, 0.86);
    } finally {
      player.clear();
    }
  }

  async #open(): Promise<{ player: Player; canvas: HTMLCanvasElement }> {
    this.#canvas ??= outOfSight(createCanvas());
    this.#player ??= new (await import("./player.js")).Player(this.#canvas);
    return { player: this.#player, canvas: this.#canvas };
  }
}

/** The player measures its canvas, so the canvas is on the page, but nobody sees it. */
function outOfSight(canvas: HTMLCanvasElement): HTMLCanvasElement {
  Object.assign(canvas.style, {
    position: "fixed",
    left: "-10000px",
    width: `${width}px`,
    height: `${height}px`,
    opacity: "0",
    pointerEvents: "none",
  });
  document.body.append(canvas);
  return canvas;
}

function isBlank(gl: WebGLRenderingContext): boolean {
  const pixels = new Uint8Array(width * height * 4);
  gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
  for (let at = 3; at < pixels.length; at += 4) if ((pixels[at] ?? 0) > 8) return false;
  return true;
}
