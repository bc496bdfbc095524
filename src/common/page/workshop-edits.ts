/** What a page with an editor offers to the client, which asks by script before it reloads or closes the page. */
export interface WorkshopEdits {
  readonly unsaved: boolean;
  /** Fails with the text for the user; then the page must stay open. */
  save(): Promise<void>;
}

export const offerEdits = (workshopEdits: WorkshopEdits): void =>
  void Object.assign(globalThis, { workshopEdits });
