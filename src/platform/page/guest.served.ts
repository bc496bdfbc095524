// Runs in every frame of every view before the page's own scripts. The layer wraps the built file in a function
// that gives it its options.
import type { GuestMessage, GuestOptions, GuestRequest } from "../guest-options.ts";
import { keepBrowserOut } from "./browser-keys.ts";
import { keepKeyboardPlace } from "./keyboard-place.ts";
import { muteSwitch } from "./mute.ts";
import { visibilitySwitch } from "./visibility.ts";

declare const guestOptions: GuestOptions;
const { origin, outlet, inlet, bridge } = guestOptions;

// The names must not stay where a page could find them.
const world = globalThis as unknown as Record<string, unknown>;
const send = world[outlet] as ((message: string) => void) | undefined;
delete world[outlet];

keepBrowserOut();
keepKeyboardPlace();
for (const [name, focus] of Object.entries({ focus: true, blur: false }))
  addEventListener(name, ({ isTrusted }) => isTrusted && send?.(JSON.stringify({ focus })));

// Only the view's own page is spoken to, never a frame inside it.
if (location.origin === origin && (parent === top || parent === self)) {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<(value: never) => void>>();
  const setMuted = muteSwitch();
  const setVisible = visibilitySwitch();
  let lastId = 0;

  const take = (message: GuestMessage): void => {
    if ("muted" in message) return setMuted(message.muted);
    if ("visible" in message) return setVisible(message.visible);
    if ("push" in message) {
      for (const listener of listeners.get(message.push) ?? []) {
        try {
          listener(message.value as never); // the two ends of a bridge share a table of types
        } catch (error) {
          reportError(error);
        }
      }
      return;
    }
    const caller = waiting.get(message.answer);
    waiting.delete(message.answer);
    if ("failure" in message) caller?.reject(Object.assign(new Error(), message.failure));
    else caller?.resolve(message.value);
  };
  Object.defineProperty(globalThis, inlet, { value: take });

  if (bridge && send)
    Object.defineProperty(globalThis, bridge, {
      value: Object.freeze({
        request: (request: string, ...args: unknown[]) =>
          new Promise((resolve, reject) => {
            const id = ++lastId;
            waiting.set(id, { resolve, reject });
            send(JSON.stringify({ id, request, args } satisfies GuestRequest));
          }),
        on: (push: string, listener: (value: never) => void) => {
          const own = listeners.get(push) ?? new Set();
          listeners.set(push, own);
          own.add(listener);
          return () => void own.delete(listener);
        },
      }),
    });
}
