import path from "node:path";
import { singleFlight } from "../common/single-flight.ts";
import { ClientPage } from "../platform/platform.ts";
import type { Desktop, Rect, Size } from "../platform/contract.ts";
import type { TaskReport } from "./contract.ts";

const TAB = { width: 44, height: 84 };

/** Where the tray lies at the window's right edge: a tab, or the panel that opens from it. */
function taskTrayPlace({ width, height }: Size, expanded: boolean): Rect {
  const top = Math.max(72, Math.min(200, Math.round(0.16 * height)));
  const size = expanded
    ? {
        width: Math.min(360, Math.max(280, width - 24)),
        height: Math.max(240, Math.min(620, height - top - 68)),
      }
    : TAB;
  return { x: Math.max(0, width - size.width), y: top, ...size };
}

export interface TaskTrayOptions {
  readonly desktop: Desktop;
  /** Holds the client's own pages. */
  readonly app: string;
  readonly answer: (request: string, argument: unknown) => unknown;
  readonly latest: () => TaskReport;
  /** Somebody is signed in and no dialog of the hall is open. */
  readonly wanted: () => boolean;
}

/** The overlay that shows the running tasks above every workshop. */
export class TaskTray {
  readonly #options: TaskTrayOptions;
  #page: ClientPage | undefined;
  #taskTrayExpanded = false;

  constructor(options: TaskTrayOptions) {
    this.#options = options;
  }

  /** Makes the tray once; it then stays for the life of the window. */
  readonly ensureTaskTray = singleFlight(async () => {
    const { desktop, app, answer, latest } = this.#options;
    this.#page ??= await ClientPage.open({
      desktop,
      name: "task-tray",
      folders: { "/": path.join(app, "tasks/page") },
      document: "task-tray.html",
      transparent: true,
      refusal: "非法任务条调用",
      answer,
      arrange: (view) => {
        view.raise(); // a workshop may have opened while the page loaded
        view.push("tasks", latest());
        this.taskTrayExpanded = false;
      },
    });
    this.taskTrayBounds();
  });

  get taskTrayExpanded(): boolean {
    return this.#taskTrayExpanded;
  }

  set taskTrayExpanded(expanded: boolean) {
    this.#taskTrayExpanded = expanded;
    this.taskTrayBounds();
  }

  push(report: TaskReport): void {
    this.#page?.view?.push("tasks", report);
  }

  taskTrayBounds(): void {
    const { desktop, wanted } = this.#options;
    const view = this.#page?.view;
    if (!view || desktop.window.state === "minimized") return;
    const shown = wanted();
    if (shown) view.setBounds(taskTrayPlace(desktop.window.size, this.#taskTrayExpanded));
    else this.#taskTrayExpanded = false;
    view.setVisible(shown);
  }

  /** Puts the tray above a view that was added after it. */
  keepTaskTrayOnTop(): void {
    this.#page?.view?.raise();
    this.taskTrayBounds();
  }
}
