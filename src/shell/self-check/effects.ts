/*
 * Opens the effects workshop from the keyboard, checks its connection and its width, and goes back
 * by the hall's own button. At the end it syncs the session and makes sure that this opens no
 * workshop again.
 */
import { fieldsOf, textOf } from "../../common/fields.ts";
import type { Walk } from "./walk.ts";

export async function checkEffects(walk: Walk): Promise<void> {
  const { client, hall, results } = walk;
  const { state, views, desktop, session } = client;
  const page = await walk.enter("effects", (card) => hall.press(card, "Enter"));

  // An error at the start is thrown with its own text, which says more than a false result would.
  const started = fieldsOf(await walk.json("effects", "api/bootstrap"));
  if (started.error) throw new Error(`特效启动检查：${textOf(started.error)}`);
  results.effectsStillAvailable =
    views.openSystems.length > 0 && fieldsOf(started.connection).sharedClient === true;
  results.effectsDirectLinkDenied = await walk.deniesDirectLink("effects");
  // As wide as the window and in sight from edge to edge: it begins where the window does.
  const isWhole = async () => {
    // Yields the page's width and how much of it is in sight. In a window 1500 wide, [1500, 1500]
    // passes and [1500, 1300] does not.
    const [width, seen] = await page.run<[number, number]>(
      `() => new Promise((done) => {
        const edge = document.createElement("div");
        edge.style.cssText = "position: fixed; inset: 0";
        document.body.append(edge);
        new IntersectionObserver(([entry], watch) => {
          watch.disconnect();
          edge.remove();
          done([innerWidth, Math.round(entry.intersectionRect.width)]);
        }).observe(edge);
      })`,
    );
    return width === desktop.window.size.width && seen === width;
  };
  // Turns a failed wait into false, so the remaining checks still run and the fault appears under
  // its own name.
  results.systemPageUsesFullWidth = await walk.until(isWhole).then(
    () => true,
    () => false,
  );

  await hall.click("#client-return");
  await walk.until(() => !state.live.selectedSystem && walk.isQuiet("effects"));
  await session.syncSession();
  results.returnDoesNotAutoOpen = !state.live.selectedSystem && walk.isQuiet("skeleton", "effects");
}
