// The tutorial's two layers cover the window and lie above all that the page has.

export const isVisible = (layer: HTMLDialogElement): boolean => layer.open && !layer.hidden;

export function showLayer(layer: HTMLDialogElement): void {
  layer.hidden = false;
  if (layer.open) return;
  try {
    layer.showModal();
  } catch {
    layer.open = true; // as a plain layer it still serves
  }
}

export function hideLayer(layer: HTMLDialogElement): void {
  layer.close();
  layer.hidden = true;
}

/** What a layer hears on its own surface, the darkened part around its content. */
export interface Surface {
  readonly press: (event: Event) => void;
  readonly click: (event: Event) => void;
  readonly cancel: (event: Event) => void;
  readonly closed: (event: Event) => void;
}

export function surfaceOf(hide: () => void): Surface {
  let pressedInside = false;
  return {
    press(event) {
      pressedInside = event.target !== event.currentTarget;
    },
    /** A text marked from the inside out ends on the surface too, and is no click there. */
    click(event) {
      if (event.target === event.currentTarget && !pressedInside) hide();
      pressedInside = false;
    },
    cancel(event) {
      event.preventDefault();
      hide();
    },
    /** The page or the browser has closed it without asking. */
    closed({ currentTarget: layer }) {
      if (layer instanceof HTMLDialogElement && !layer.open && !layer.hidden) hide();
    },
  };
}
