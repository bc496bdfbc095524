/** A corner of a picture: its clip position, whose last part makes the picture follow the perspective, and its place
 * on the picture from 0 to 1. */
export type Corner = readonly [x: number, y: number, z: number, w: number, u: number, v: number];

const VERTEX_SHADER = `
attribute vec4 position;
attribute vec2 place;
varying vec2 at;
void main() {
  gl_Position = position;
  at = place;
}`;

const FRAGMENT_SHADER = `
precision mediump float;
uniform sampler2D picture;
varying vec2 at;
void main() {
  gl_FragColor = texture2D(picture, at);
}`;

/** Draws pictures seen in perspective, all with one graphics context. */
export class Perspective {
  /** Null where the machine has none, and while it is lost. */
  #perspGlState: WebGLRenderingContext | null | undefined;

  /** The graphics context when it can draw just now. It is made at the first need. */
  _ensurePerspGl(): WebGLRenderingContext | null {
    if (this.#perspGlState === undefined) this.#perspGlState = this.#open();
    return this.#perspGlState?.isContextLost() ? null : this.#perspGlState;
  }

  #open(): WebGLRenderingContext | null {
    const canvas = document.createElement("canvas");
    // Pictures bring their smooth edges with them, in the empty margin around them.
    const gl = canvas.getContext("webgl", { antialias: false });
    if (!gl) return null;
    // A new driver or a long sleep takes the context away; the browser gives it back only to who asks for it.
    canvas.addEventListener("webglcontextlost", (event) => event.preventDefault());
    canvas.addEventListener("webglcontextrestored", () => {
      this.#perspGlState = prepare(gl) ? gl : null;
    });
    return prepare(gl) ? gl : null;
  }

  /** Answers the drawn picture, which the next one replaces; nothing when it has to be drawn without perspective.
   * The corners come as upper left, upper right, lower left, lower right. */
  draw(
    source: OffscreenCanvas | HTMLCanvasElement,
    corners: readonly Corner[],
    width: number,
    height: number,
    isPixel: boolean,
  ): HTMLCanvasElement | OffscreenCanvas | undefined {
    const gl = this._ensurePerspGl();
    if (!gl) return undefined;
    const { canvas } = gl;
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
    gl.viewport(0, 0, width, height);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source);
    const filter = isPixel ? gl.NEAREST : gl.LINEAR;
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter);
    gl.bufferData(gl.ARRAY_BUFFER, Float32Array.from(corners.flat()), gl.STREAM_DRAW);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, corners.length);
    return canvas;
  }
}

/** Sets up all that stays the same from picture to picture; false when the machine can't. */
function prepare(gl: WebGLRenderingContext): boolean {
  const program = gl.createProgram();
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX_SHADER],
    [gl.FRAGMENT_SHADER, FRAGMENT_SHADER],
  ] as const) {
    const shader = gl.createShader(type);
    if (!shader) return false;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) return false;
  gl.useProgram(program);

  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  const bytes = Float32Array.BYTES_PER_ELEMENT;
  for (const [name, size, offset] of [
    ["position", 4, 0],
    ["place", 2, 4],
  ] as const) {
    const location = gl.getAttribLocation(program, name);
    gl.enableVertexAttribArray(location);
    gl.vertexAttribPointer(location, size, gl.FLOAT, false, 6 * bytes, offset * bytes);
  }

  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  return true;
}
