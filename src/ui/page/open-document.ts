import type { Store } from "../../common/page/store.ts";
import type { UiPage, UiWidget } from "../contract.ts";
import type { Editor } from "./editor/contract.ts";
import type { PageState } from "./state.ts";

const MOST_SNAPSHOTS = 40;

/** The document in the editor, with its history. */
export class OpenDocument {
  readonly #store: Store<PageState>;
  readonly #editor: () => Pick<Editor, "applyHistorySnapshot">;
  /** Something was edited that no snapshot holds yet. */
  #edited = false;

  constructor(store: Store<PageState>, editor: () => Pick<Editor, "applyHistorySnapshot">) {
    this.#store = store;
    this.#editor = editor;
  }

  getActivePage(): UiPage | undefined {
    const { currentProject, activePageId } = this.#store.state;
    return currentProject?.pages.find(({ id }) => id === activePageId) ?? currentProject?.pages[0];
  }

  getSelectedWidget(): UiWidget | undefined {
    const { selectedWidgetId } = this.#store.state;
    return selectedWidgetId
      ? this.getActivePage()?.widgets.find(({ id }) => id === selectedWidgetId)
      : undefined;
  }

  /** After every change in the document. Asks for the frame that shows it. */
  markDirty(): void {
    this.#edited = true;
    this.#store.set({ dirty: true });
    this.#store.touch();
  }

  /** After a change that can be taken back by itself; a run of small ones is one step. */
  pushUndoSnapshot(): void {
    this.#edited = false;
    const snapshot = this.#snapshot();
    const { undoStack } = this.#store.state;
    if (snapshot === undefined || snapshot === undoStack.at(-1)) return;
    this.#store.set({ undoStack: [...undoStack, snapshot].slice(-MOST_SNAPSHOTS), redoStack: [] });
  }

  commitEdit(): void {
    this.markDirty();
    this.pushUndoSnapshot();
  }

  /** For a document that was just opened. */
  beginHistory(): void {
    this.#store.set({ undoStack: [], redoStack: [] });
    this.pushUndoSnapshot();
  }

  get canUndo(): boolean {
    return this.#edited || this.#store.state.undoStack.length > 1;
  }

  undo(): void {
    if (this.#edited) this.pushUndoSnapshot(); // else a redo couldn't bring it back
    const { undoStack, redoStack } = this.#store.state;
    const [undone, now] = [undoStack.at(-1), undoStack.at(-2)];
    if (undone === undefined || now === undefined) return;
    this.#store.set({ undoStack: undoStack.slice(0, -1), redoStack: [...redoStack, undone] });
    this.#apply(now);
  }

  redo(): void {
    if (this.#edited) this.pushUndoSnapshot(); // an edit since then has put an end to what was undone
    const { undoStack, redoStack } = this.#store.state;
    const again = redoStack.at(-1);
    if (again === undefined) return;
    this.#store.set({ undoStack: [...undoStack, again], redoStack: redoStack.slice(0, -1) });
    this.#apply(again);
  }

  #apply(snapshot: string): void {
    this.#editor().applyHistorySnapshot(snapshot);
    this.#store.set({ dirty: true });
    this.#store.touch();
  }

  /** Without what a save changes by itself: it would make a step in which nothing happens. */
  #snapshot(): string | undefined {
    const { currentProject } = this.#store.state;
    return (
      currentProject && JSON.stringify({ ...currentProject, activePageId: undefined, updatedAt: undefined })
    );
  }
}
