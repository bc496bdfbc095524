/** Answers whether the focus came by the mouse. Then Space and the arrows are for the page, and press no button again;
 * who came by Tab means the button. */
export function watchFocusByMouse(): () => boolean {
  let byMouse = true;
  document.addEventListener("pointerdown", () => (byMouse = true), { capture: true });
  const moveOn = ({ key }: KeyboardEvent) => {
    if (key === "Tab") byMouse = false;
  };
  document.addEventListener("keydown", moveOn, { capture: true });
  return () => byMouse;
}
