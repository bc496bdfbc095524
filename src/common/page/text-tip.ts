const EDGE = 12;
const GAP = 8;

/** Shows the whole text of what is cut off, for elements that fit the selector. */
export function initTruncatedTextTip(targets: string): void {
  if (document.getElementById("text-clamp-tip")) return;
  const tip = document.createElement("div");
  tip.id = tip.className = "text-clamp-tip";
  tip.role = "tooltip";
  tip.hidden = true;
  document.body.append(tip);
  let shown: Element | null = null;

  const hide = () => {
    shown = null;
    tip.hidden = true;
  };
  const show = (element: Element) => {
    const text = element.textContent?.trim() ?? "";
    const isCut =
      element.scrollHeight > element.clientHeight + 1 || element.scrollWidth > element.clientWidth + 1;
    if (!text || !isCut) return hide();
    shown = element;
    tip.textContent = text;
    tip.hidden = false;
    const [place, size] = [element.getBoundingClientRect(), tip.getBoundingClientRect()];
    const left = Math.max(EDGE, Math.min(place.left, innerWidth - EDGE - size.width));
    const below = place.bottom + GAP;
    const above = place.top - GAP - size.height;
    const top = below + size.height > innerHeight - EDGE ? above : below;
    tip.style.left = `${Math.round(left)}px`;
    tip.style.top = `${Math.round(Math.max(EDGE, Math.min(top, innerHeight - EDGE - size.height)))}px`;
  };

  document.addEventListener("pointerover", (event) => {
    const element = (event.target as Element).closest(targets);
    if (!element) hide();
    else if (element !== shown) show(element);
  });
  document.addEventListener("pointerout", (event) => {
    if (!shown?.contains(event.relatedTarget as Node | null)) hide();
  });
  addEventListener("scroll", hide, { capture: true, passive: true });
  addEventListener("mousedown", hide, { capture: true });
  addEventListener("blur", hide);
}
