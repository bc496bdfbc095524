// The client as it always starts, but off screen. Says "painted" once its hall is there for somebody who is signed in,
// and ends with its input.
import { background } from "../../common/background.ts";
import type { View } from "../../platform/contract.ts";
import { Desktop, openApp } from "../../platform/platform.ts";
import { updates } from "../../update/update.ts";
import { enter } from "../entry.ts";

/** The hall has the size that the window gets when somebody is signed in. */
const HALL_PAINTED = `async () => {
  const frame = () => new Promise(requestAnimationFrame);
  while (innerWidth < 1000 || !document.querySelector(".system-card")) await frame();
  await frame();
  await frame();
}`;

const app = openApp(import.meta.dirname);
process.stdin.resume().on("end", () => {
  console.error = () => {}; // what has just begun is cut short
  background("Quit", app.quit());
});

const tellWhenPainted = (hall: View) =>
  hall.on("load", () =>
    background(
      "Hall",
      hall.run(HALL_PAINTED).then(() => console.log("painted")),
    ),
  );

await enter({
  app,
  updates,
  async openDesktop(options) {
    const desktop = await Desktop.open(app, { ...options, offScreen: true });
    const addView = desktop.addView.bind(desktop);
    desktop.addView = async (wanted) => {
      const view = await addView(wanted);
      if (wanted.name === "hall") tellWhenPainted(view);
      return view;
    };
    return desktop;
  },
  start: async (client) => (await import("../main.ts")).main(client),
});
