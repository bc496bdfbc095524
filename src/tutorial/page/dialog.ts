import { render } from "lit-html";
import { page } from "./globals.ts";
import { hideLayer, isVisible, showLayer, surfaceOf } from "./layers.ts";
import type { PublishedWorkshop } from "./lessons/published.ts";
import { BASE_URL, ensureDeps } from "./tutorial-files.ts";
import { tutorialView, type Shown, type TutorialActions } from "./tutorial-view.ts";

const START = { activeChapterIdx: 0, activeStep: 0, playing: true, searchText: "" };
const STEPS = 5;
const STEP_MS = 3800;

/** The page's one tutorial. Its layers are made when it first opens and stay. */
export class TutorialDialog {
  #shown: Shown = { activeId: "effects", ...START };
  #timer: ReturnType<typeof setInterval> | undefined;
  #place: HTMLElement | undefined;

  /** A chapter is named by its id or its title. */
  async open(workshopId = "effects", chapterId?: string): Promise<void> {
    await ensureDeps();
    const activeId = Object.hasOwn(tables().byId, workshopId) ? workshopId : "effects";
    const chapter = tables().byId[activeId]?.chapters.findIndex(
      ({ id, title }) => chapterId === id || chapterId === title,
    );
    this.#ensureModalDom();
    showLayer(this.#layer("backdrop"));
    this.#renderAll({ activeId, ...START, activeChapterIdx: Math.max(0, chapter ?? 0) });
    const detail = { workshopId: this.#shown.activeId };
    dispatchEvent(new CustomEvent("tovik-tutorial-open", { detail }));
  }

  readonly close = (): void => {
    clearInterval(this.#timer);
    if (this.#place) {
      this.#reduce();
      hideLayer(this.#layer("backdrop"));
    }
    dispatchEvent(new CustomEvent("tovik-tutorial-close"));
  };

  readonly #reduce = (): void => hideLayer(this.#layer("lightbox"));

  readonly #actions: TutorialActions = {
    surface: surfaceOf(this.close),
    pictureSurface: surfaceOf(this.#reduce),
    close: this.close,
    reduce: this.#reduce,
    enlarge: (enlarged) => {
      this.#draw({ enlarged });
      showLayer(this.#layer("lightbox"));
    },
    search: (searchText) => this.#renderAll({ searchText }),
    selectWorkshop: (activeId) => this.#renderAll({ activeId, ...START }),
    selectChapter: (activeChapterIdx) => this.#renderAll({ activeChapterIdx, searchText: "" }),
    goTo: (activeStep) => {
      this.#draw({ activeStep });
      this.#startTimer();
    },
    toggle: () => {
      this.#draw({ playing: !this.#shown.playing });
      this.#startTimer();
    },
  };

  #layer(name: "backdrop" | "lightbox"): HTMLDialogElement {
    return this.#place?.querySelector(`.tovik-tut-${name}`) as HTMLDialogElement;
  }

  #ensureModalDom(): void {
    if (this.#place) return;
    this.#place = document.createElement("div");
    document.body.append(this.#place);
    this.#draw({});
    const key = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.isComposing) return;
      if (isVisible(this.#layer("lightbox"))) this.#reduce();
      else if (isVisible(this.#layer("backdrop"))) this.close();
      else return;
      event.preventDefault();
      event.stopPropagation();
    };
    document.addEventListener("keydown", key, { capture: true });
  }

  /** Shows other contents, from their top. */
  #renderAll(change: Partial<Shown>): void {
    const shown = { ...this.#shown, ...change };
    const visible = getVisibleWorkshops(shown.activeId);
    const [first] = visible;
    const hasTab = visible.some(({ id }) => id === shown.activeId);
    this.#draw(first && !hasTab ? { ...change, activeId: first.id, activeChapterIdx: 0 } : change);
    this.#place?.querySelector(".tovik-tut-content")?.scrollTo(0, 0);
    this.#startTimer();
  }

  #draw(change: Partial<Shown>): void {
    this.#shown = { ...this.#shown, ...change };
    const { activeId, activeStep } = this.#shown;
    const { byId, workshops } = tables();
    const workshop = byId[activeId] ?? workshops[0];
    if (!workshop || !this.#place) return;
    const lessons = {
      workshop,
      workshops: getVisibleWorkshops(activeId),
      mock: page.TovikTutorialAnimations?.[activeId]?.(activeStep) ?? "",
      screenshots: `${BASE_URL}screenshots/`,
    };
    render(tutorialView(this.#shown, lessons, this.#actions), this.#place);
  }

  /** The demonstration goes on a full while after the last change, if it is in sight. */
  #startTimer(): void {
    clearInterval(this.#timer);
    if (!this.#shown.playing || !this.#place?.querySelector(".tovik-tut-anim")) return;
    this.#timer = setInterval(
      () => this.#draw({ activeStep: (this.#shown.activeStep + 1) % STEPS }),
      STEP_MS,
    );
  }
}

const tables = () => page.TovikTutorialData ?? { byId: {}, workshops: [] };

/** The workshops with a tab: those that the user has, where the page knows them. */
function getVisibleWorkshops(activeId: string): readonly PublishedWorkshop[] {
  const { workshops } = tables();
  const enabled = page.__tovikEnabledSystemIds;
  const owned = Array.isArray(enabled) ? workshops.filter(({ id }) => enabled.includes(id)) : [];
  return owned.length > 0
    ? owned
    : workshops.filter(({ id, defaultHidden }) => !defaultHidden || id === activeId);
}
