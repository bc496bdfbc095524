/*
 * Measures how long the audio and action workshops take to list 1000 sounds, projects and cards,
 * and how long a browser takes to show them. The folders are filled before both hosts start; then
 * the lists are asked for once, asked for again repeatedly, and finally the pages are opened. Each
 * result is stored under a name, and the goals pair an action name with an audio name and a factor
 * of 1.5, so the names must match exactly.
 */
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { AudioHost } from "../audio/audio.ts";
import { accountKey } from "../common/sha256.ts";
import { type Bench, medians } from "../common/testing/bench.ts";
import { openBrowser } from "../common/testing/pages.ts";
import { python } from "../common/testing/python.ts";
import { ActionHost } from "../action/action.ts";
import { cardId } from "../action/store.ts";
import { demoProject, normalizeProject } from "../action/model/action-model.served.ts";
import { silence } from "../action/testing/account-folder.ts";

/**
 * Gives the folder name through accountKey and is passed to `start`; both must agree for the hosts
 * to find the files.
 */
const owner = "one";
const count = 1000;

/** Writes as many sounds, projects and cards into the folders of both workshops. */
async function fill(sounds: string, action: string): Promise<void> {
  const [skills, projects] = [path.join(action, "skills"), path.join(action, "projects")];
  for (const folder of [sounds, skills, projects]) await mkdir(folder, { recursive: true });
  const wav = silence(0.01);
  const analysis = { durationSec: 0.2, waveform: Array(160).fill(0.5) };
  // Each round waits for its four writes, so no more than four files are being written at once,
  // 4000 in total.
  for (let index = 0; index < count; index++) {
    const id = `sound-${index}`;
    const sound = { id, name: id, category: "magic", wavFile: `${id}.wav`, analysis, updatedAt: index };
    // The demo project is spread first, so that its id and name give way to those of this round.
    const project = normalizeProject({ ...demoProject(), id: `project-${index}`, name: `动作 ${index}` });
    // A card contains its whole project, so each project is written twice: by itself and inside
    // its card.
    const card = { id: cardId(project), name: project.name, preview: "", tags: [], project };
    await Promise.all([
      writeFile(path.join(sounds, `${id}.json`), JSON.stringify(sound)),
      writeFile(path.join(sounds, `${id}.wav`), wav),
      writeFile(path.join(projects, `${project.id}.json`), JSON.stringify(project)),
      writeFile(path.join(skills, `${card.id}.json`), JSON.stringify(card)),
    ]);
  }
}

export const benches: readonly Bench[] = [
  {
    name: `lists of ${count} sounds, projects and cards`,
    unit: "ms",
    goals: {
      "assets of the action workshop, first": [1.5, "sounds in the audio workshop, first"],
      "its cards, first": [1.5, "sounds in the audio workshop, first"],
      "its projects, first": [1.5, "sounds in the audio workshop, first"],
      "assets of the action workshop": [1.5, "sounds in the audio workshop"],
      "its cards": [1.5, "sounds in the audio workshop"],
      "its projects": [1.5, "sounds in the audio workshop"],
      "action page with its cards": [1.5, "audio page with its sounds"],
    },
    async run() {
      const folder = await mkdtemp(path.join(tmpdir(), "library-bench-"));
      const [audioStorage, storage] = [path.join(folder, "audio"), path.join(folder, "action")];
      const audioDir = path.join(audioStorage, accountKey(owner), "sounds");
      await fill(audioDir, path.join(storage, accountKey(owner)));
      // Resolved against the working directory, so the bench has to be started from the project's
      // root.
      const libraryRoot = path.resolve("out/audio_library");
      const audio = new AudioHost({ storage: audioStorage, libraryRoot, pythonPath: python });
      const action = new ActionHost({
        storage,
        // The same sounds and library as the audio host has, so that both workshops list the same
        // things.
        sources: () => ({ audioDir, audioLibraryRoot: libraryRoot }),
      });
      const ask = async (host: ActionHost | AudioHost, route: string) => {
        const headers = { "X-Tovik-Client-Token": host.token ?? "" };
        // Reads the body to its end, so that the time covers the whole list and not just the
        // headers.
        await (await fetch(new URL(route, host.url ?? ""), { headers })).arrayBuffer();
      };
      const routes = {
        "sounds in the audio workshop": () => ask(audio, "/api/bootstrap"),
        "assets of the action workshop": () => ask(action, "/api/library"),
        "its cards": () => ask(action, "/api/skills"),
        "its projects": () => ask(action, "/api/projects"),
      };
      try {
        // Inside the `try`, so that a host that did start is stopped when the other fails.
        await Promise.all([audio.start(owner), action.start(owner)]);
        // Must come before the repeated pass, while no list has been asked for since the start.
        // "its cards" becomes "its cards, first", which keeps it apart from the later result.
        const first = Object.fromEntries(
          Object.entries(await medians(1, routes)).map(([name, time]) => [`${name}, first`, time]),
        );
        const lists = await medians(9, routes);
        const browser = await openBrowser();
        try {
          const show = async (host: ActionHost | AudioHost, card: string) => {
            // The page's own requests need the token as well, so it is set for the page as a
            // whole.
            const extraHTTPHeaders = { "X-Tovik-Client-Token": host.token ?? "" };
            const page = await browser.newPage({ extraHTTPHeaders });
            await page.goto(host.url ?? "");
            // Being in the document is enough; a card need not be visible.
            await page.locator(card).last().waitFor({ state: "attached" });
            await page.close();
          };
          const pages = await medians(5, {
            "audio page with its sounds": () => show(audio, ".audio-card"),
            "action page with its cards": () => show(action, "#skill-cards [data-card]"),
          });
          return { ...first, ...lists, ...pages };
        } finally {
          await browser.close();
        }
      } finally {
        // The hosts stop before the folder they read from is removed.
        await Promise.all([audio.stop(), action.stop()]);
        await rm(folder, { recursive: true });
      }
    },
  },
];
