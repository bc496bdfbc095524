// Modules that the character and effects runtimes bring. The workshops' hosts serve them beside their pages, so page
// code imports them by address and the build leaves them outside.

declare module "*/effect-parameters.mjs" {
  type EffectPacket = import("../../sources/contract.ts").AtlasEffectPacket;
  type Painting = import("../../common/stage/surface.ts").Painting;

  /** How an effect is tuned as a whole. */
  export interface EffectParameters {
    /** Above 0. */
    readonly speed: number;
    readonly size: number;
    /** Degrees, as `hue`. */
    readonly rotation: number;
    readonly hue: number;
    readonly tilt: number;
    readonly saturation: number;
    readonly brightness: number;
    /** How many pixels become one, where the runtime can do that. */
    readonly pixelSize?: number;
    readonly bloom?: import("../../common/stage/bloom.ts").BloomSettings;
    /** By a layer's id, else its index. */
    readonly parts: Readonly<Record<string, unknown>>;
  }

  export interface PartParameters {
    readonly x: number;
    readonly y: number;
    readonly size: number;
    readonly rotation: number;
  }

  export function normalizeParameters(parameters?: unknown): EffectParameters;
  export function normalizePartParameters(parameters: unknown): PartParameters;
  /** A layer curve's value at a progress from 0 to 1. */
  export function sampleCurve<Value>(
    keys: readonly (readonly [at: number, value: Value])[],
    progress: number,
    easing?: string,
  ): Value;
  export function tiltScale(tilt: number): number;
  /** A canvas filter. */
  export function effectFilter(parameters: EffectParameters): string;

  interface PaintEffect {
    (
      context: Painting,
      packet: EffectPacket,
      seconds: number,
      parameters: EffectParameters,
      width: number,
      height: number,
      view: { readonly x: number; readonly y: number; readonly zoom: number },
      options?: { readonly paintPartBloom?: import("../../common/stage/bloom.ts").PartBloomPass },
    ): void;
    /** Pictures decoded at a reduced size, with the share of their full width and height that is left. */
    readonly actionAtlasRatios?: WeakMap<object, readonly [x: number, y: number]>;
  }
  /** Draws an atlas effect at a time of its own clock, from the pictures that the caller puts into each layer's
   * `images` by page. It stands in the middle of the area given, around the origin where width and height are 0. */
  export const paintEffect: PaintEffect;
}

declare module "*/effect-categories.mjs" {
  export const DEFAULT_CATEGORIES: readonly { readonly id: string; readonly name: string }[];
  /** Unknown categories count as "other". */
  export function normalizeCategoryId(category: unknown): string;
}

declare module "*/player.js" {
  type CharacterPacket = import("../../sources/contract.ts").CharacterPacket;
  type RoleAction = import("../../sources/contract.ts").RoleAction;

  /** Plays a character on a WebGL canvas, which keeps its last picture for copying. */
  export class Player {
    constructor(canvas: HTMLCanvasElement);
    readonly gl: WebGLRenderingContext | null;
    readonly actions: readonly RoleAction[];
    /** [x0, y0, x1, y1] in the character's own units. */
    readonly fitBounds: readonly number[];
    readonly actor: {
      readonly color: { set(red: number, green: number, blue: number, alpha: number): void };
    };
    /** Null makes the next draw start from scratch. */
    lastDrawActor: unknown;
    load(packet: CharacterPacket): Promise<void>;
    fit(action: string, seconds: number, exact: boolean): void;
    draw(action: string, seconds: number): void;
    clear(): void;
  }
}

/** What the GIF encoder, a module worker, is asked. It answers each request before the next one comes. */
type GifRequest =
  | {
      readonly type: "frame";
      readonly width: number;
      readonly height: number;
      /** Milliseconds. */
      readonly delay: number;
      /** RGBA. */
      readonly pixels: ArrayBuffer;
    }
  | { readonly type: "finish" };

interface GifAnswer {
  /** "error" says that the request failed, with its `message`. */
  readonly type?: string;
  readonly message?: string;
  /** The file, after "finish". */
  readonly bytes?: Uint8Array<ArrayBuffer>;
}

/** What a shader effect's module script leaves behind for whoever loaded it. */
interface ShaderEffectModule {
  readonly render: unknown;
  readonly defaultView?: string;
}

interface ShaderStage {
  readonly canvas: HTMLCanvasElement;
  readonly state: { time: number };
  readonly camera: {
    /** Radians. */
    pitch: number;
    yaw: number;
    panX: number;
    panY: number;
    readonly baseDist: number;
    readonly zoom: number;
    readonly targetY: number;
    /** Degrees. */
    readonly fovDeg?: number;
  };
  cameraBasis?: () => Readonly<Record<string, number>>;
}

interface ShaderController {
  readonly stage: ShaderStage;
  renderFrame(seconds: number): void;
}

/** Set by the runtime script that each shader effect brings. */
declare var TovikRealtimeShader:
  | {
      createController?(
        canvas: HTMLCanvasElement,
        effect: ShaderEffectModule,
        parameters: object | undefined,
        options: {
          readonly background: "transparent";
          readonly showGrid: boolean;
          readonly showDummy: boolean;
          readonly groundLight: boolean;
          readonly playing: boolean;
          readonly viewPreset: string;
        },
      ): ShaderController;
    }
  | undefined;
declare var TovikEffectModule: ShaderEffectModule | undefined;
