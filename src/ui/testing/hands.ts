import type { UiProject, UiSoundBinding, UiWidget } from "../contract.ts";
import { normalizeUiProject } from "../model/ui-model.served.ts";
import type { UiSoundPlayer } from "../stage/sound-player.ts";
import { UiStage, type StageHost } from "../stage/stage.ts";

const NO_KEYS = { button: 0, pointerId: 1, altKey: false, ctrlKey: false, shiftKey: false, metaKey: false };
type Keys = Partial<typeof NO_KEYS>;

/** A stage without a page, on which a canvas unit is a screen pixel, and a hand that works on it. */
export class Hands {
  readonly stage: UiStage;
  /** What the stage told its page since it was last asked, but for the pointer's place. */
  readonly told: unknown[][] = [];
  /** The sounds that it played, by their ids. */
  readonly played: string[] = [];
  readonly #canvas: HTMLCanvasElement;
  readonly #host: StageHost & EventTarget;

  constructor(pages: readonly unknown[], project: object = {}, devicePixelRatio = 1) {
    this.#canvas = Object.assign(new EventTarget(), {
      style: {},
      parentElement: null,
      getContext: () => ({}),
      getBoundingClientRect: () => ({ left: 0, top: 0, width: 1280, height: 720 }),
      setPointerCapture() {},
      hasPointerCapture: () => false,
    }) as unknown as HTMLCanvasElement;
    this.#host = Object.assign(new EventTarget(), {
      requestAnimationFrame: () => 0,
      cancelAnimationFrame() {},
      devicePixelRatio,
    });
    const soundPlayer = {
      playBinding: async (sound: UiSoundBinding | null | undefined) => {
        if (sound) this.played.push(sound.soundId);
      },
    } as UiSoundPlayer;
    const tell =
      (what: string) =>
      (...args: readonly unknown[]) =>
        this.told.push([what, ...args.map((arg) => (isNamed(arg) ? arg.id : arg))]);
    this.stage = new UiStage(
      this.#canvas,
      {
        soundPlayer,
        onSelectWidget: (widget, from) => tell("select")(widget, from?.source),
        onContextMenuWidget: tell("menu"),
        onDoubleClickWidget: tell("double-click"),
        onWidgetMutated: tell("changed"),
        onPlaytestStackChange: (stack) => tell("stack")(stack.map(({ pageId }) => pageId)),
        onAltCascadeJump: tell("jump"),
      },
      this.#host,
    );
    this.show(normalizeUiProject({ ...project, pages }));
  }

  /** Gives the stage another document. */
  show(project: UiProject): void {
    this.stage.setProject(project, null, { preserveView: true });
  }

  widget(id: string): UiWidget {
    const found = this.stage.getActivePage()?.widgets.find((widget) => widget.id === id);
    if (!found) throw new Error(`No widget ${id}`);
    return found;
  }

  #point(type: string, clientX: number, clientY: number, keys: Keys): void {
    const event = new Event(type, { cancelable: true });
    this.#canvas.dispatchEvent(Object.assign(event, { clientX, clientY, ...NO_KEYS, ...keys }));
  }

  press(x: number, y: number, keys: Keys = {}): void {
    this.#point("pointerdown", x, y, keys);
  }

  move(x: number, y: number, keys: Keys = {}): void {
    this.#point("pointermove", x, y, keys);
  }

  release(type: "pointerup" | "pointercancel" = "pointerup", keys: Keys = {}): void {
    this.#point(type, 0, 0, keys);
  }

  click(x: number, y: number, keys: Keys = {}): void {
    this.press(x, y, keys);
    this.release();
  }

  drag([x, y]: readonly [number, number], [toX, toY]: readonly [number, number], keys: Keys = {}): void {
    this.press(x, y, keys);
    this.move(toX, toY, keys);
    this.release();
  }

  doubleClick(x: number, y: number): void {
    this.click(x, y);
    this.click(x, y);
    this.#point("dblclick", x, y, {});
  }

  wheel(x: number, y: number, deltaY: number, more: Partial<WheelEvent> = {}): void {
    const event = new Event("wheel", { cancelable: true });
    this.#canvas.dispatchEvent(
      Object.assign(event, { clientX: x, clientY: y, deltaY, deltaMode: 0, ...NO_KEYS, ...more }),
    );
  }

  key(type: "keydown" | "keyup", key: string): void {
    this.#host.dispatchEvent(Object.assign(new Event(type), { key, code: key === " " ? "Space" : key }));
  }

  /** What was told since the last time. */
  news(): unknown[][] {
    return this.told.splice(0);
  }
}

const isNamed = (arg: unknown): arg is { id: string } =>
  typeof arg === "object" && arg !== null && "id" in arg;
