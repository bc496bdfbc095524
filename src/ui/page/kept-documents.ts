import type { UiProject } from "../contract.ts";

/** Documents that the user left while they couldn't be saved. Opened again, they are as they were left, unsaved. */
export class KeptDocuments {
  readonly #documents = new Map<string, UiProject>();
  readonly #deleted = new Set<string>();

  keep(project: UiProject): void {
    if (!this.#deleted.has(project.id)) this.#documents.set(project.id, project);
  }

  get(id: string): UiProject | undefined {
    return this.#documents.get(id);
  }

  /** For the editor, which opens a document. It may have been deleted and made anew. */
  take(id: string): UiProject | undefined {
    const project = this.get(id);
    this.#deleted.delete(id);
    this.forget(id);
    return project;
  }

  /** Once it is stored. */
  forget(id: string): void {
    this.#documents.delete(id);
  }

  /** Once it is deleted. An upload may still change it. */
  drop(id: string): void {
    this.#deleted.add(id);
    this.forget(id);
  }

  all(): readonly UiProject[] {
    return [...this.#documents.values()];
  }
}
