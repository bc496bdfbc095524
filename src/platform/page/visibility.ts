// oxlint-disable typescript/unbound-method -- the browser's own getter is called on the document
/** A view that the window hides is still visible to the browser. This tells its page, so that it can rest. */
export function visibilitySwitch(): (visible: boolean) => void {
  let visible = true;
  const native = Object.getOwnPropertyDescriptor(Document.prototype, "hidden")?.get;
  const hidden = () => !visible || Boolean(native?.call(document));
  Object.defineProperties(document, {
    hidden: { get: hidden, configurable: true },
    visibilityState: { get: () => (hidden() ? "hidden" : "visible"), configurable: true },
  });
  return (now) => {
    if (visible === now) return;
    visible = now;
    document.dispatchEvent(new Event("visibilitychange", { bubbles: true }));
  };
}
