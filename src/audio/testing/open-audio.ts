import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { onTestFinished } from "vitest";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { AudioHost, type AudioOptions } from "../audio-host.ts";
import { fakeEngine } from "./fake-engine.ts";

export interface Answer {
  readonly status: number;
  readonly headers: Headers;
  /** Its document, or the text of anything else. */
  readonly body: any;
}

export interface OpenAudio {
  readonly host: AudioHost;
  /** The engine's program; see `setMood`. */
  readonly engine: string;
  /** The account's folder. */
  readonly root: string;
  /** A GET without a document, else a POST. */
  readonly call: (path: string, document?: unknown) => Promise<Answer>;
  /** Every run of the engine so far. */
  readonly runs: () => Promise<readonly { command: string; options: string[]; input: string }[]>;
}

/** The workshop's host for one account, on an engine that only pretends. */
export async function openAudio(options: Partial<AudioOptions> = {}): Promise<OpenAudio> {
  const folder = await temporaryFolder();
  const libraryRoot = path.join(folder, "library");
  await mkdir(libraryRoot);
  const samples = [
    { id: "slash-gone", name: "太刀", category: "slash", tags: [], path: "katana.wav", durationSec: 0.4 },
    {
      id: "impact-wood",
      name: "a:b/c",
      category: "impact",
      tags: ["木"],
      path: "wood.wav",
      durationSec: 0.2,
    },
  ];
  await writeFile(path.join(libraryRoot, "index.json"), JSON.stringify({ samples }));
  await writeFile(path.join(libraryRoot, "wood.wav"), "wood");
  const engine = await fakeEngine(folder);
  const host = new AudioHost({
    storage: path.join(folder, "storage"),
    libraryRoot,
    pythonPath: engine,
    ...options,
  });
  onTestFinished(() => host.stop());
  const { url, token } = await host.start("one");
  return {
    host,
    engine,
    root: host.userRoot("one"),
    async call(address, document) {
      const response = await fetch(new URL(address, host.url ?? url), {
        method: document === undefined ? "GET" : "POST",
        headers: { "X-Tovik-Client-Token": host.token ?? token },
        ...(document !== undefined && { body: JSON.stringify(document) }),
      });
      const text = await response.text();
      const isJson = response.headers.get("content-type")?.includes("json");
      return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
    },
    async runs() {
      const lines = await readFile(path.join(folder, "engine-runs"), "utf8").catch(() => "");
      return lines
        .split("\n")
        .filter(Boolean)
        .map((line) => JSON.parse(line));
    },
  };
}
