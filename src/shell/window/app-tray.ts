import { singleFlight } from "../../common/single-flight.ts";
import type { Desktop, Tray, TrayItem } from "../../platform/contract.ts";
import type { AutoShutdownState } from "../../tasks/contract.ts";

const TITLE = "Tovik工坊";

export interface AppTrayOptions {
  readonly desktop: Desktop;
  readonly icon: string;
  readonly signedIn: () => boolean;
  readonly closeToTray: () => boolean;
  readonly shutdown: () => AutoShutdownState;
  readonly restore: () => void;
  readonly setCloseToTray: (on: boolean) => void;
  readonly setAutoShutdown: (on: boolean) => void;
  readonly quit: () => void;
}

/** The client's icon in the system tray; nothing where the system has no place for one. */
export class AppTray {
  readonly #options: AppTrayOptions;
  #tray: Tray | undefined;
  #removed = false;

  constructor(options: AppTrayOptions) {
    this.#options = options;
  }

  readonly ensureAppTray = singleFlight(async () => {
    if (this.#tray || this.#removed) return;
    const { desktop, icon, restore } = this.#options;
    const tray = await desktop.addTray({
      icon,
      tooltip: this.#tooltip(),
      menu: this.#menu(),
      click: restore,
    });
    if (this.#removed) tray?.remove();
    else this.#tray = tray;
  });

  /** Follows a change of what tooltip and menu show. */
  update(): void {
    this.#tray?.setTooltip(this.#tooltip());
    this.#tray?.setMenu(this.#menu());
  }

  remove(): void {
    this.#removed = true;
    this.#tray?.remove();
    this.#tray = undefined;
  }

  #tooltip(): string {
    const { enabled, phase, remainingSeconds } = this.#options.shutdown();
    if (phase === "countdown") return `${TITLE} · 将在 ${remainingSeconds} 秒后自动关机`;
    return enabled ? `${TITLE} · 已开启完成后自动关机` : TITLE;
  }

  #menu(): TrayItem[] {
    const { signedIn, closeToTray, shutdown, restore, setCloseToTray, setAutoShutdown, quit } = this.#options;
    const { enabled, phase, remainingSeconds } = shutdown();
    const powerOff: TrayItem = {
      label: phase === "countdown" ? `取消自动关机（${remainingSeconds}s）` : "所有任务完成后自动关机",
      checked: enabled,
      click: () => setAutoShutdown(!enabled),
    };
    return [
      { label: `打开${TITLE}`, click: restore },
      { label: "关闭时最小化到托盘", checked: closeToTray(), click: () => setCloseToTray(!closeToTray()) },
      ...(signedIn() ? [powerOff] : []),
      "separator",
      { label: `退出${TITLE}`, click: quit },
    ];
  }
}
