// npm run godot -- <project folder> [scene]: imports a Godot project and runs it for a moment, off screen, with the real
// engine, so that parse errors and missing resources show. Uses the machine's own Godot 4, or on Debian sets one up in
// a folder of its own, outside the project. Tests also have it draw scenes, and compare them with what an editor shows.
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import path from "node:path";
import { pathToFileURL } from "node:url";

const cache = path.join(process.env.XDG_CACHE_HOME ?? path.join(homedir(), ".cache"), "tovik-workshop/godot");

// The engine warns whoever starts it as root, though not in every container. That is no fault of a project's.
process.env.GODOT_SILENCE_ROOT_WARNING = "1";

/** Prints where this machine takes its own Debian packages from. */
const DEBIAN_MIRROR = `apt-get indextargets --format '$(REPO_URI)' 'Created-By: Packages' | grep -v security | head -n 1`;

/** @param {readonly string[]} command */
const works = (command) => spawnSync(command[0] ?? "", command.slice(1), { stdio: "ignore" }).status === 0;

/** The engine inside a Debian tree, started with the tree's own libraries: no root rights, no chroot.
 * @param {string} tree */
const inTree = (tree) => [
  path.join(tree, "usr/lib/x86_64-linux-gnu/ld-linux-x86-64.so.2"),
  "--library-path",
  ["usr/lib/x86_64-linux-gnu", "lib/x86_64-linux-gnu", "usr/lib/x86_64-linux-gnu/pulseaudio"]
    .map((folder) => path.join(tree, folder))
    .join(":"),
  path.join(tree, "usr/bin/godot"),
];

/** The command that starts Godot; undefined where there is none yet.
 * @returns {string[] | undefined} */
export function findGodot() {
  for (const command of [["godot"], ["godot4"], inTree(cache)])
    if (works([...command, "--headless", "--version"])) return command;
  return undefined;
}

/** What starts a screen that nobody sees, for the engine to draw on, and the root of its files; undefined where there is
 * none. Its keyboard's tools have fixed places, so the one in the tree runs inside it.
 * @returns {{ command: string[], root: string } | undefined} */
export function findScreen() {
  if (works(["Xvfb", "-help"])) return { command: ["Xvfb"], root: "/" };
  const command = ["chroot", cache, "Xvfb"];
  return works([...command, "-help"]) ? { command, root: cache } : undefined;
}

/** Finds Godot and a screen for it, or installs them on a Debian machine of one's own. Says what keeps it from doing so.
 * @returns {{ command?: string[] | undefined, missing?: string }} */
export function setUpGodot() {
  const found = findGodot();
  if (found && findScreen()) return { command: found };
  const missing = found
    ? "Xvfb is not installed, so what Godot draws was not compared with the editors."
    : "Godot 4 is not on the path as godot, so exported projects were not tried in the engine.";
  const isDebian =
    process.platform === "linux" && process.arch === "x64" && existsSync("/etc/debian_version");
  if (!isDebian || process.getuid?.() !== 0) return { command: found, missing };
  console.log("Installing Godot from Debian, once; this takes a minute …");
  const half = `${cache}.half`;
  const tree = existsSync(cache) ? cache : half; // one that was made before the engine drew lacks the screen alone
  rmSync(half, { recursive: true, force: true });
  mkdirSync(path.dirname(cache), { recursive: true });
  const install = "apt-get install -y --no-install-recommends -o DPkg::Lock::Timeout=120 godot xvfb libgl1";
  const steps = [
    "command -v debootstrap || (apt-get update && apt-get install -y --no-install-recommends debootstrap)",
    // The script of another suite serves where this debootstrap is older than the suite.
    `debootstrap --variant=minbase forky '${half}' "$(${DEBIAN_MIRROR})" /usr/share/debootstrap/scripts/sid`,
    `chroot '${tree}' sh -c '${install} || (apt-get update && ${install})'`,
  ];
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  for (const step of tree === half ? steps : steps.slice(-1)) {
    const done = spawnSync("sh", ["-c", step], { env, encoding: "utf8" });
    if (done.status === 0) continue;
    rmSync(half, { recursive: true, force: true });
    const reason = done.stderr.trim().split("\n").slice(-3).join("\n");
    return { command: found, missing: `${missing}\n${reason}` };
  }
  if (tree === half) renameSync(half, cache);
  return { command: findGodot() };
}

/** Runs Godot to its end and answers what it said. Where a game has several fonts, the engine itself now and then crashes
 * or stops while it imports them: then it begins anew.
 * @param {readonly string[]} command @param {string} project @param {readonly string[]} args */
export function runGodot(command, project, args) {
  const [program = "", ...first] = command;
  const isImport = args.includes("--import");
  for (let tries = isImport ? 3 : 1; ; tries--) {
    const done = spawnSync(program, [...first, "--headless", "--path", project, ...args], {
      encoding: "utf8",
      timeout: isImport ? 60_000 : 180_000,
      maxBuffer: 64 * 1024 * 1024,
    });
    if (done.signal === null || tries === 1)
      return { status: done.status, output: `${done.stdout}${done.stderr}` };
  }
}

/** The first pictures of a scene as the engine draws it, as PNG files; each comes a thirtieth of a second after the one
 * before, however long it took. The project must have been imported.
 * @param {readonly string[]} command @param {string} project @param {string} scene @param {number} count */
export async function drawGodot(command, project, scene, count) {
  const screen = findScreen();
  if (!screen) throw new Error("Godot has no screen to draw on: npm test sets one up.");
  const folder = mkdtempSync(path.join(tmpdir(), "godot-pictures-"));
  const [start, ...options] = [...screen.command, "-displayfd", "1", "-screen", "0", "1920x1080x24"];
  const server = spawn(start, options, { stdio: ["ignore", "pipe", "ignore"] });
  try {
    const [number] = await once(server.stdout, "data");
    const [program = "", ...first] = command;
    const movie = ["--fixed-fps", "30", "--write-movie", path.join(folder, "picture.png")];
    const run = ["--audio-driver", "Dummy", ...movie, "--quit-after", `${count}`];
    const { stdout, stderr } = spawnSync(program, [...first, ...run, "--path", project, scene], {
      encoding: "utf8",
      timeout: 180_000,
      env: { ...process.env, DISPLAY: path.join(screen.root, `tmp/.X11-unix/X${String(number).trim()}`) },
    });
    const pictures = readdirSync(folder).filter((name) => name.endsWith(".png"));
    if (pictures.length < count) throw new Error(`Godot drew nothing:\n${stdout}${stderr}`);
    return pictures.sort().map((name) => readFileSync(path.join(folder, name)));
  } finally {
    server.kill();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** What the engine complained of, each with where it stood.
 * @param {string} output of a run with --verbose */
function complaintsIn(output) {
  // A sound that plays while the engine is stopped stays with its mixer, which counts as left behind.
  const left = [...output.matchAll(/^Leaked instance: (\w+)/gm)].map(([, name]) => name);
  const isSound = left.every((name) => name?.startsWith("AudioStream"));
  return [...output.matchAll(/^(?:(?:SCRIPT )?ERROR|WARNING).*(?:\n[ \t].*)*/gm)]
    .map(([complaint]) => complaint)
    .filter((complaint) => !isSound || !/leaked at exit|still in use at exit/.test(complaint));
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href) {
  const [project, ...scene] = process.argv.slice(2);
  if (!project || !existsSync(path.join(project, "project.godot"))) {
    console.error("Name the folder of a Godot project: npm run godot -- <folder> [scene]");
    process.exit(1);
  }
  const godot = setUpGodot();
  if (!godot.command) {
    console.error(godot.missing);
    process.exit(1);
  }
  for (const args of [["--import"], ["--verbose", "--quit-after", "300", ...scene]]) {
    const { status, output } = runGodot(godot.command, path.resolve(project), args);
    const complaints = complaintsIn(output);
    if (status === 0 && complaints.length === 0) continue;
    console.error(complaints.join("\n") || output);
    console.error("Godot found something to mend; see above.");
    process.exit(1);
  }
  console.log("Godot ran the project without a complaint.");
}
