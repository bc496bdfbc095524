// Draws effects that are computed while they play. A plain script: it leaves `TovikRealtimeShader` to whoever loads it,
// and each effect's own script leaves `TovikEffectModule`.

import { compileProgram } from "../../../page/shader-program.ts";

export interface ShaderDefinition {
  readonly render: (stage: ShaderStage, seconds: number, parameters: ShaderParameters) => void;
  readonly defaultView?: string;
}

export type ShaderParameters = Readonly<Record<string, unknown>>;

interface Options {
  readonly background?: string;
  readonly viewPreset?: string;
}

/** Where the camera stands, looks and has its right and up: what the shader gets as uniforms. */
type Basis = Readonly<Record<string, number>>;

const VIEWS: Readonly<Record<string, readonly [pitch: number, yaw: number]>> = {
  action: [0.42, 0],
  front: [0, 0],
  top: [1.45, 0],
  side: [0.2, 1.2],
};

const VERTEX = "attribute vec2 place; void main() { gl_Position = vec4(place, 0.0, 1.0); }";

class ShaderStage {
  readonly canvas: HTMLCanvasElement;
  readonly state = { time: 0 };
  readonly camera;
  readonly #gl: WebGLRenderingContext;
  readonly #programs = new Map<string, WebGLProgram>();

  constructor(canvas: HTMLCanvasElement, view: string) {
    const gl = canvas.getContext("webgl", { preserveDrawingBuffer: true, premultipliedAlpha: true });
    if (!gl) throw new Error("此设备无法绘制实时 Shader 特效");
    this.canvas = canvas;
    this.#gl = gl;
    const [pitch, yaw] = VIEWS[view] ?? [0.42, 0];
    this.camera = { pitch, yaw, panX: 0, panY: 56, baseDist: 620, zoom: 1, targetY: 0, fovDeg: 45 };
    gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
    gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
    gl.enableVertexAttribArray(0);
    gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
  }

  cameraBasis = (): Basis => {
    const { pitch, yaw, baseDist, zoom, targetY, fovDeg } = this.camera;
    const [cosP, sinP, cosY, sinY] = [Math.cos(pitch), Math.sin(pitch), Math.cos(yaw), Math.sin(yaw)];
    const distance = baseDist / zoom;
    return {
      cx: distance * cosP * sinY,
      cy: targetY + distance * sinP,
      cz: distance * cosP * cosY,
      fx: -cosP * sinY,
      fy: -sinP,
      fz: -cosP * cosY,
      rx: cosY,
      ry: 0,
      rz: -sinY,
      ux: -sinP * sinY,
      uy: cosP,
      uz: -sinP * cosY,
      focal: this.canvas.height / 2 / Math.tan((fovDeg * Math.PI) / 360),
    };
  };

  /** Fills the canvas with what a fragment shader computes. It gets `size`, `time`, `pan`, `focal` and the camera as
   * `eye`, `ahead`, `right` and `up`, beside the effect's own numbers. */
  shade(fragment: string, values: Readonly<Record<string, number>> = {}): void {
    const gl = this.#gl;
    const { canvas, camera } = this;
    const program = this.#programs.get(fragment) ?? this.#compile(fragment);
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    gl.useProgram(program);
    const place = (name: string) => gl.getUniformLocation(program, name);
    const basis = this.cameraBasis();
    const vector = (name: string, axis: string) =>
      gl.uniform3f(place(name), basis[`${axis}x`] ?? 0, basis[`${axis}y`] ?? 0, basis[`${axis}z`] ?? 0);
    gl.uniform2f(place("size"), canvas.width, canvas.height);
    gl.uniform2f(place("pan"), camera.panX, (camera.panY * canvas.height) / 600);
    gl.uniform1f(place("focal"), basis.focal ?? 600);
    gl.uniform1f(place("time"), this.state.time);
    vector("eye", "c");
    vector("ahead", "f");
    vector("right", "r");
    vector("up", "u");
    for (const [name, value] of Object.entries(values)) gl.uniform1f(place(name), value);
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  }

  #compile(fragment: string): WebGLProgram {
    const program = compileProgram(this.#gl, VERTEX, fragment, "place");
    this.#programs.set(fragment, program);
    return program;
  }
}

function createController(
  canvas: HTMLCanvasElement,
  definition: ShaderDefinition,
  parameters: ShaderParameters = {},
  options: Options = {},
): { readonly stage: ShaderStage; renderFrame(seconds: number): void } {
  const stage = new ShaderStage(canvas, options.viewPreset ?? definition.defaultView ?? "action");
  return {
    stage,
    renderFrame(seconds) {
      stage.state.time = seconds;
      definition.render(stage, seconds, parameters);
    },
  };
}

export type { ShaderStage };

Object.assign(globalThis, { TovikRealtimeShader: { createController } });
