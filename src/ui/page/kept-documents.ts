import type { UiProject } from "../contract.ts";

/** Documents that the user left while they couldn't be saved. Opened again, they are as they were left, unsaved. */
export class KeptDocuments {
  readonly #documents = new Map<string, UiProject>();
  readonly #deleted = new Set<string>();

  keep(document: UiProject): void {
    if (!this.#deleted.has(document.id)) this.#documents.set(document.id, document);
  }

  get(id: string): UiProject | undefined {
    return this.#documents.get(id);
  }

  /** Once it is stored or open again. */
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
