/*
 * Checks the audio and the action workshop from the lobby and back, and writes what it finds into
 * the shared `walk.results`, where one false value fails the whole run. `checkAudio` and
 * `checkAction` each enter a workshop, wait for its content, try it and return to the lobby, after
 * which its host must be quiet. `checkSigningOut` comes after both, because it reads their results
 * before it signs out.
 */
import type { CheckedPage } from "./checked-page.ts";
import type { Walk } from "./walk.ts";

export async function checkAudio(walk: Walk): Promise<void> {
  const { results } = walk;
  const page = await walk.enter("audio");
  await walk.until(async () => (await page.count("#audio-gallery .audio-card")) >= 7);
  // `opensSound` runs only when the library is in order, and it leaves the detail dialog open for
  // the steps below.
  results.audioWorkshopAvailable = (await hasLibrary(page)) && (await opensSound(page));
  results.audioDirectLinkDenied = await walk.deniesDirectLink("audio");

  await page.click("#add-sample-layer-btn");
  await page.frames(2);
  // A library without samples has nothing to scroll.
  results.audioFixedDialogHeader = (await page.scrollDialog("#sample-picker-dialog")).headingStayed;
  // Closes the sample picker and the dialog beneath it, so that the page is left with nothing
  // open.
  await page.run("() => document.querySelectorAll('dialog[open]').forEach((dialog) => dialog.close())");
  await walk.ask("lobby");
  results.audioStopsOnReturn = walk.isQuiet("audio");
}

const hasLibrary = async (page: CheckedPage): Promise<boolean> =>
  (await page.count("aside .nav-item")) >= 5 &&
  (await page.count("#category-tabs button")) >= 5 &&
  (await page.count("#tag-filter-chips button")) >= 2 &&
  !(await page.has("#detail-studio-dialog[open], #create-sound-dialog[open]"));

async function opensSound(page: CheckedPage): Promise<boolean> {
  // `click` throws without a match, so a gallery whose cards can't be opened ends the run instead
  // of giving false.
  await page.click("#audio-gallery .audio-card [data-open-detail]");
  await page.frames(2);
  return (
    (await page.has("#detail-studio-dialog[open]")) &&
    (await page.count("#layers-timeline .layer-row")) >= 2 &&
    (await page.value("#sound-name")) !== ""
  );
}

export async function checkAction(walk: Walk): Promise<void> {
  const { results } = walk;
  const page = await walk.enter("action");
  // The cards must be there before the next line looks for the editor; on a page still loading, a
  // missing editor would prove nothing.
  await walk.until(() => page.has("[data-card=sample] button"));
  results.actionStartsAtCards = !(await page.has("#editor-dialog[open]"));
  results.actionHasThreeDubbedExamples =
    (await page.count("[data-card=sample-blade], [data-card=sample-thunder], [data-card=sample-frost]")) ===
    3;

  await page.click("[data-card=sample-blade] button");
  // A picture that failed to load is `complete` too, but its natural width is 0, hence both
  // conditions.
  await walk.until(() =>
    page.run(
      "() => ((picture) => !!picture?.complete && picture.naturalWidth > 0)(document.getElementById('backdrop'))",
    ),
  );
  results.actionWorkshopAvailable = (await hasTracks(page)) && (await foldsGroups(page));

  // A status of 200 alone could come with an error page. A WAVE file has "RIFF" in bytes 0 to 3,
  // its size in bytes 4 to 7 and "WAVE" in bytes 8 to 11; the end given to `toString` is
  // exclusive.
  const sound = await walk.fetch("action", "audio/demo-sfx-slash.wav");
  const bytes = Buffer.from(await sound.arrayBuffer());
  results.actionDubbedAudioStreamValid =
    sound.status === 200 &&
    bytes.length > 10_000 &&
    bytes.toString("latin1", 0, 4) === "RIFF" &&
    bytes.toString("latin1", 8, 12) === "WAVE";
  results.actionDirectLinkDenied = await walk.deniesDirectLink("action");
  await walk.ask("lobby");
  results.actionStopsOnReturn = walk.isQuiet("action");
}

const toggle = (group: string) => `#track-grid [data-group-toggle=${group}]`;
const row = (track: string) => `#track-grid [data-track=${track}]`;

/**
 * The marker's text begins with a true minus sign, not a hyphen, and has to match exactly.
 */
const hasTracks = async (page: CheckedPage): Promise<boolean> =>
  (await page.text("#track-grid .marker")) === "−120" &&
  (await page.count("#scene option")) === 3 &&
  (await page.has(row("character"))) &&
  (await page.has(toggle("effect"))) &&
  (await page.has(toggle("hit"))) &&
  (await page.has(toggle("audio")));

/** A press on a group's name shows its rows alone, another one brings the rest back. */
async function foldsGroups(page: CheckedPage): Promise<boolean> {
  await page.click(toggle("audio"));
  await page.frames(2);
  // Must be read before the second press. `shows` is true when either of the two rows can be seen,
  // so its negation demands that both are hidden.
  const alone =
    (await page.count(row("audio"))) >= 3 &&
    !(await page.shows(`${row("character")}, ${row("effect-group")}`));
  await page.click(toggle("audio"));
  await page.frames(2);
  return (
    alone &&
    (await page.shows(row("character"))) &&
    (await page.has(toggle("effect"))) &&
    (await page.has(toggle("hit")))
  );
}

/** The end of a run that checks these two alone. */
export async function checkSigningOut(walk: Walk): Promise<void> {
  const { results } = walk;
  // A workshop that was skipped has no result at all, and undefined fails here just as false does.
  if (!results.actionWorkshopAvailable || !results.audioWorkshopAvailable)
    throw new Error("音频或动作工坊未通过本地大厅检查");
  // Goes into a workshop first, so that signing out has a running host to stop.
  await walk.ask("enter", { system: "action" });
  await walk.ask("signOut");
  results.actionLogoutStopsHost = walk.isQuiet("action", "audio") && !walk.client.state.owner;
}
