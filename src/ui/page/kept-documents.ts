import type { UiProject } from "../contract.ts";

/** Documents that the user left while they couldn't be saved. Opened again, they are as they were left, unsaved. */
export class KeptDocuments {
  readonly #documents = new Map<string, UiProject>();

  keep(document: UiProject): void {
    this.#documents.set(document.id, document);
  }

  get(id: string): UiProject | undefined {
    return this.#documents.get(id);
  }

  /** Once it is stored, open again or deleted. */
  forget(id: string): void {
    this.#documents.delete(id);
  }

  all(): readonly UiProject[] {
    return [...this.#documents.values()];
  }
}
