// Dragging rows and library items to a new place among their like.

interface Dragged {
  readonly list: string;
  readonly id: string;
}

let draggedTrack: Dragged | undefined;

const forget = () => {
  draggedTrack = undefined;
  for (const marked of document.querySelectorAll<HTMLElement>("[data-drop]")) delete marked.dataset.drop;
};

export const dragStart = (list: string, id: string) => (event: DragEvent) => {
  if (!event.dataTransfer) return;
  draggedTrack = { list, id };
  event.dataTransfer.setData("text/plain", id);
  event.dataTransfer.effectAllowed = "move";
};

export const dragEnd = forget;

export function dragLeave(event: DragEvent): void {
  const zone = event.currentTarget as HTMLElement;
  if (!(event.relatedTarget instanceof Node && zone.contains(event.relatedTarget))) delete zone.dataset.drop;
}

/** Marks on which side of the zone the dragged thing would land. */
export const dragOver = (list: string, id: string) => (event: DragEvent) => {
  if (draggedTrack?.list !== list || draggedTrack.id === id) return;
  event.preventDefault();
  const zone = event.currentTarget as HTMLElement;
  const { top, height } = zone.getBoundingClientRect();
  zone.dataset.drop = event.clientY < top + height / 2 ? "before" : "after";
};

/** `move` is told what was dropped beside the zone. */
export const drop =
  (list: string, id: string, move: (dropped: string, after: boolean) => void) => (event: DragEvent) => {
    if (draggedTrack?.list !== list || draggedTrack.id === id) return;
    event.preventDefault();
    const dropped = draggedTrack.id;
    const after = (event.currentTarget as HTMLElement).dataset.drop === "after";
    forget();
    move(dropped, after);
  };

/** The list with one item moved beside another. */
export function movedBeside<Item>(items: readonly Item[], item: Item, target: Item, after: boolean): Item[] {
  const others = items.filter((other) => other !== item);
  others.splice(others.indexOf(target) + (after ? 1 : 0), 0, item);
  return others;
}
