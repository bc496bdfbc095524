/** What the layer tells its script in each page. */
export interface GuestOptions {
  readonly origin: string;
  /** Names that no page can guess: the browser's way out of the page, and the layer's way in. */
  readonly outlet: string;
  readonly inlet: string;
  /** The page's bridge object, if it has one. */
  readonly bridge: string | null;
}

/** What the page asks; the answer carries the same number. */
export interface GuestRequest {
  readonly id: number;
  readonly request: string;
  readonly args: readonly unknown[];
}

export interface GuestFailure {
  readonly message: string;
  readonly code?: string;
  readonly status?: number;
}

/** What the layer sends into the page. */
export type GuestMessage =
  | { readonly answer: number; readonly value: unknown }
  | { readonly answer: number; readonly failure: GuestFailure }
  | { readonly push: string; readonly value: unknown }
  | { readonly muted: boolean }
  | { readonly visible: boolean };
