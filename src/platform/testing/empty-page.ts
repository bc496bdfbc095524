import { Browser, type LaunchOptions } from "../browser.ts";
import type { Session } from "../devtools.ts";
import { PAINTED } from "../painted.ts";

/** The floor under every start of the client: its browser, with an empty page painted. */
export async function openEmptyPage(options: LaunchOptions): Promise<Browser> {
  const browser = await Browser.launch(options);
  const { root } = browser.devtools;
  const page = new Promise<Session>((resolve) =>
    root.on("Target.attachedToTarget", ({ sessionId }) => resolve(browser.devtools.session(sessionId))),
  );
  await root.send("Target.setAutoAttach", { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
  const expression = `(${PAINTED})().then(() => document.title)`;
  const session = await page;
  for (let title: unknown; title !== options.title;)
    title = await session.send("Runtime.evaluate", { expression, awaitPromise: true }).then(
      ({ result }) => result.value as unknown,
      () => undefined, // still the blank page before it
    );
  return browser;
}
