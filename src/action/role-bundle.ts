// Has the character workshop's runtime build the Godot project of a character, on which the skill's package rests. Its
// `character.gd` is a Node2D that draws the rig in the rig's own units around the rig's root, and that brings itself to
// a moment of an action with `show_at(action: String, seconds: float)`.
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { entryOf, fieldsOf } from "../common/fields.ts";
import { inUtf8 } from "../common/python-command.ts";
import { runProcess, type RunResult } from "../common/run-process.ts";
import { prependPath } from "../common/search-path.ts";
import { ZipArchive } from "../common/zip-archive.ts";
import { distrustRuntime } from "../runtimes/runtimes.ts";
import type { CharacterPacket } from "../sources/contract.ts";

export interface RoleSource {
  readonly packet: CharacterPacket;
  /** The bytes of one registered file. */
  readonly read: (name: string) => Promise<Buffer>;
}

export interface BuildTools {
  /** The unpacked character runtime. */
  readonly runtime: string;
  readonly python: string;
  /** Libraries that its programs find on their search path, if there are any. */
  readonly nativeFolder: string | undefined;
}

const wrapper = `import json
import os
import subprocess
import sys

project, role, descriptor, output = sys.argv[1:5]
sys.path.insert(0, project)
from export_bundle import build_bundle

with open(descriptor, encoding="utf-8") as source:
    packet = json.load(source)


def convert(command, rig, mapping):
    """Runs the project's converter in the client's own script runner."""
    engine = os.path.join(project, "engine")
    result = subprocess.run(
        [os.environ["TOVIK_SKILL_NODE"], engine, str(command), str(rig), str(mapping)],
        capture_output=True,
    )
    if result.returncode != 0:
        raise RuntimeError(result.stderr.decode("utf-8", "replace").strip() or "engine failed")
    return result.stdout


record = {"name": packet.get("name"), "files": packet["files"], "review": "user_confirmed"}
bundle = build_bundle(
    project,
    role,
    record,
    packet["contract"],
    convert,
    packet.get("weapon"),
    packet.get("partAdjustments") or {},
    packet.get("customActions"),
)
with open(output, "wb") as target:
    target.write(bundle)
`;

/** Builds the character's bundle in the work folder and opens it. */
export async function originalRoleBundle(
  work: string,
  { packet, read }: RoleSource,
  { runtime, python, nativeFolder }: BuildTools,
): Promise<ZipArchive> {
  const role = path.join(work, "role");
  const weapon = fieldsOf(packet.weapon).imageFile;
  const names = new Set([
    packet.rig,
    ...Object.values(packet.contract.images).map((image) => image.file),
    ...(typeof weapon === "string" ? [weapon] : []),
  ]);
  const files: Record<string, string> = {};
  for (const name of names) {
    const bytes = await read(name);
    const file = path.join(role, name);
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, bytes);
    files[name] = entryOf(packet.files, name) ?? "";
  }

  const descriptor = path.join(work, "role.json");
  const script = path.join(work, "build_role.py");
  const output = path.join(work, "role.zip");
  const { contract } = packet;
  await writeFile(
    descriptor,
    JSON.stringify({ ...packet, contract: { ...contract, allActions: contract.actions }, files }),
  );
  await writeFile(script, wrapper);
  const project = path.join(runtime, "project");
  const run = await runProcess(python, ["-B", script, project, role, descriptor, output], {
    env: inUtf8({
      ...prependPath(process.env, nativeFolder ? [nativeFolder] : []),
      TOVIK_SKILL_NODE: process.execPath,
    }),
    timeoutMs: 180_000,
    atMost: 2 * 1024 * 1024,
  });
  if (run.ended !== "exited" || run.code !== 0 || !existsSync(output)) {
    await distrustRuntime(runtime);
    throw new Error(`角色包构建失败：${reasonOf(run)}`);
  }
  return ZipArchive.open(output);
}

function reasonOf(run: RunResult): string {
  const last = run.stderr.trim().split(/\r?\n/).at(-1);
  if (last) return last;
  if (run.ended === "exited") return `退出码 ${run.code}`;
  return run.ended === "not started" ? run.error.message : run.ended;
}
