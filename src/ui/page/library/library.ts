import { background } from "../../../common/background.ts";
import { reasonText } from "../../../common/failure-text.ts";
import { api } from "../../../common/page/host.ts";
import { toast } from "../../../common/page/toast.ts";
import { keepUnchanged } from "../../../common/page/unchanged.ts";
import type { UiProject } from "../../contract.ts";
import type { AiStatus, Bootstrap, Sources } from "../answers.ts";
import { hideAlert } from "../form-alerts.ts";
import type { Page } from "../page.ts";
import type { Nav } from "./state.ts";
import { wholeDocument } from "./whole-document.ts";

/** The account's documents, and what the page knows of agent and workshops. */
export class Library {
  readonly #page: Page;
  #aiRefresh: Promise<AiStatus> | undefined;

  constructor(page: Page) {
    this.#page = page;
  }

  /** Loads everything from the host. */
  async bootstrap(): Promise<void> {
    const { store, jobs } = this.#page;
    const takeJobs = jobs.expectList();
    store.set({ loadError: "" });
    try {
      const answer = await api<Bootstrap>("/api/bootstrap");
      const { state } = store;
      store.set({
        loaded: true,
        ai: keepUnchanged(state.ai, answer.ai ?? state.ai),
        projects: keepUnchanged(state.projects, (answer.projects ?? []).map(wholeDocument)),
        templates: keepUnchanged(state.templates, (answer.templates ?? []).map(wholeDocument)),
        layouts: keepUnchanged(state.layouts, (answer.layouts ?? []).map(wholeDocument)),
        prefs: answer.prefs ?? { favorites: [], archived: [], trashed: [] },
      });
      this.#takeSources(answer.sources ?? state.sources);
      takeJobs(answer.jobs ?? []);
    } catch (error) {
      const loadError = reasonText(error);
      store.set({ loadError });
      toast(`加载 UI 工坊数据失败：${loadError}`, { ms: 4500, tone: "bad" });
    }
  }

  /** Shows a view of the library, also from the editor, which saves in the background. */
  switchNav(nav: Nav): void {
    const { store, editor, jobs } = this.#page;
    editor.leaveEditor();
    store.set({ nav, ...(nav === "tasks" && { taskFilter: "running" }) });
    if (nav === "tasks") background("jobs", jobs.refresh());
    store.draw();
    document.querySelector(".library-main")?.scrollTo(0, 0);
  }

  /** Puts a document that the host has stored at the head of its list, in the place of an older state. */
  keep(list: "projects" | "templates" | "layouts", project: UiProject): void {
    const { store } = this.#page;
    store.set({
      [list]: [wholeDocument(project), ...store.state[list].filter(({ id }) => id !== project.id)],
    });
  }

  /** Reads maps, effects and sounds of the other workshops again. */
  async refreshSources(silent = false): Promise<void> {
    try {
      const [maps, effects, audio] = await Promise.all([
        api<Sources["maps"]>("/api/sources/maps"),
        api<Sources["effects"]>("/api/sources/effects"),
        api<Sources["audio"]>("/api/sources/audio"),
      ]);
      this.#takeSources({ maps, effects, audio });
      const parts = [
        ...(maps.connected ? [`${maps.maps.length} 张地图`] : []),
        `${effects.personal.length + effects.shared.length} 个工坊特效`,
        `${audio.personal.length + audio.library.length} 个工坊音效`,
      ];
      if (!silent) toast(`已同步：${parts.join(" · ")}`, { tone: "good" });
    } catch (error) {
      if (!silent) toast(`同步跨工坊素材失败：${reasonText(error)}`, { tone: "bad" });
    }
  }

  #takeSources(sources: Sources): void {
    const { store } = this.#page;
    store.set({
      sources: keepUnchanged(store.state.sources, sources),
      ...(!sources.maps.connected && { mapsUnmentioned: true }),
    });
  }

  refreshAiStatus(): Promise<AiStatus> {
    return (this.#aiRefresh ??= this.#askAiStatus().finally(() => {
      this.#aiRefresh = undefined;
    }));
  }

  async #askAiStatus(): Promise<AiStatus> {
    const { store } = this.#page;
    const { ai } = await api<{ ai?: AiStatus }>("/api/ai/status").catch(() => ({ ai: undefined }));
    if (ai) store.set({ ai: keepUnchanged(store.state.ai, ai) });
    if (ai?.connected) {
      hideAlert(store, "wiz-step1-alert");
      hideAlert(store, "subwiz-alert");
    }
    return store.state.ai;
  }

  /** Asks anew whether an agent is connected. Whatever needs one asks before its request, and says its own refusal. */
  async ensureAiConnected(): Promise<boolean> {
    return (await this.refreshAiStatus()).connected;
  }
}
