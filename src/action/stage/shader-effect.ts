// Effects that are drawn by a shader while they play. Each brings its runtime and its module as plain scripts that
// leave their work in globals, so they load strictly one after another.
import type { ShaderEffectPacket } from "../../sources/contract.ts";
import type { ShaderAngle } from "../contract.ts";
import { clamp, defaultShaderAngle, normalizeShaderAngle, radians } from "../model/action-model.served.ts";
import { assetAddress } from "./atlas-reader.ts";

function loadScriptTag(address: string): Promise<void> {
  return new Promise((done, fail) => {
    const script = document.createElement("script");
    script.src = address;
    script.async = false;
    script.onload = () => (script.remove(), done());
    script.onerror = () => (script.remove(), fail(new Error(`Shader 脚本载入失败：${address}`)));
    document.head.append(script);
  });
}

let previous: Promise<unknown> = Promise.resolve();

function loadShaderEffectModule(asset: string, packet: ShaderEffectPacket): Promise<ShaderEffectModule> {
  const { entry, module } = packet.runtime ?? {};
  const load = async () => {
    if (!globalThis.TovikRealtimeShader?.createController)
      await loadScriptTag(assetAddress(asset, entry || "runtime/realtime-shader-runtime.js"));
    if (!globalThis.TovikRealtimeShader?.createController) throw new Error("实时 Shader 运行时未就绪");
    globalThis.TovikEffectModule = undefined;
    await loadScriptTag(assetAddress(asset, module || "runtime/effect-module.js"));
    const loaded = globalThis.TovikEffectModule as ShaderEffectModule | undefined;
    globalThis.TovikEffectModule = undefined;
    if (typeof loaded?.render !== "function") throw new Error("实时 Shader 特效模块无效");
    return loaded;
  };
  const next = previous.then(load, load);
  previous = next;
  return next;
}

const steepest = 1.4835; // 85 degrees: straight from above the view would have no "up"

/** Where the camera stands and looks, so that an effect can be seen from steep above as well. */
function cameraBasis({ camera, canvas }: ShaderStage): Record<string, number> {
  const theta = clamp(camera.pitch, -steepest, steepest);
  const [cosT, sinT] = [Math.cos(theta), Math.sin(theta)];
  const [cosY, sinY] = [Math.cos(camera.yaw), Math.sin(camera.yaw)];
  const distance = camera.baseDist / clamp(camera.zoom, 0.35, 3.5);
  return {
    cx: distance * cosT * sinY,
    cy: camera.targetY + distance * sinT,
    cz: distance * cosT * cosY,
    fx: -cosT * sinY,
    fy: -sinT,
    fz: -cosT * cosY,
    rx: cosY,
    ry: 0,
    rz: -sinY,
    ux: -sinT * sinY,
    uy: cosT,
    uz: -sinT * cosY,
    focal: (canvas.height || 600) / 2 / Math.tan(radians(camera.fovDeg || 45) / 2),
    theta,
  };
}

/** One shader effect on a canvas of its own. */
export class ShaderEffect {
  readonly canvas: HTMLCanvasElement;
  readonly #controller: ShaderController;
  /** Shown while an event has none of its own. */
  readonly defaultAngle: ShaderAngle;
  readonly #defaultPanY: number;
  #lastKey = "";

  private constructor(canvas: HTMLCanvasElement, def: ShaderEffectModule, packet: ShaderEffectPacket) {
    const views = [packet.shaderDesign, packet.shader_design].map((design) =>
      typeof design === "object" && design ? (design as { defaultView?: string }).defaultView : undefined,
    );
    const viewPreset = views[0] || views[1] || def.defaultView || "action";
    const { shaderParams } = packet;
    // loadShaderEffectModule has seen to it that the runtime is there
    const controller = globalThis.TovikRealtimeShader!.createController!(
      canvas,
      def,
      typeof shaderParams === "object" && shaderParams ? structuredClone(shaderParams) : undefined,
      {
        background: "transparent",
        showGrid: false,
        showDummy: false,
        groundLight: false,
        playing: false,
        viewPreset,
      },
    );
    const { stage } = controller;
    if (stage.cameraBasis) stage.cameraBasis = () => cameraBasis(stage);
    this.canvas = canvas;
    this.#controller = controller;
    this.defaultAngle = defaultShaderAngle(viewPreset);
    this.#defaultPanY = stage.camera.panY ?? 56;
  }

  static async open(asset: string, packet: ShaderEffectPacket): Promise<ShaderEffect> {
    const def = await loadShaderEffectModule(asset, packet);
    const [width, height] = packet.canvas ?? [640, 640];
    const fit = Math.min(1, 512 / Math.max(1, width, height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(64, Math.round(width * fit));
    canvas.height = Math.max(64, Math.round(height * fit));
    return new ShaderEffect(canvas, def, packet);
  }

  /** Brings the canvas to a moment seen from an angle, and answers the turn that is left to do in the plane. */
  render(seconds: number, wanted: ShaderAngle | undefined): number {
    const angle = normalizeShaderAngle(wanted);
    const { x, y, z } = angle ?? this.defaultAngle;
    const key = [seconds, x, y].join("|");
    if (key !== this.#lastKey) {
      const { camera, state } = this.#controller.stage;
      camera.pitch = radians(x);
      camera.yaw = radians(y);
      camera.panX = 0;
      camera.panY = angle ? Math.round(56 * Math.max(0, Math.cos(camera.pitch))) : this.#defaultPanY;
      state.time = seconds;
      this.#controller.renderFrame(seconds);
      this.#lastKey = key;
    }
    return z;
  }
}
