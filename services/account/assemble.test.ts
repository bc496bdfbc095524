import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { expect, test } from "vitest";
import {
  battleProjectConfig,
  compileBattlePreviewTscn,
  compileCharacterSkillTscn,
} from "../core/action/action-godot-compiler.ts";
import { AccountServer } from "./server.ts";

test("the server puts a skill's Godot files together for whoever is signed in", async () => {
  const data = await mkdtemp(path.join(tmpdir(), "assemble-"));
  const published = path.resolve(import.meta.dirname, "../../out/services/published");
  const server = await AccountServer.open({ data, published });
  try {
    const headers: Record<string, string> = { "Content-Type": "application/json" };
    const ask = async (route: string, body?: unknown) => {
      const answer = await fetch(`${server.origin}/api/v1/${route}`, {
        ...(body !== undefined && { method: "POST", body: JSON.stringify(body) }),
        headers,
      });
      headers.Cookie = answer.headers.get("set-cookie")?.split(";")[0] ?? headers.Cookie ?? "";
      return { status: answer.status, body: (await answer.json()) as Record<string, unknown> };
    };
    const skill = {
      skill_id: "0".repeat(32),
      frames: 30,
      fps: 30,
      role_x: 300,
      role_y: 424,
      damage: [],
      project_godot: "config_version=5\n",
    };
    expect((await ask("systems/action/assemble", skill)).status).toBe(401);
    await server.services.accounts.seed("lin@example.com", "correct horse");
    await ask("auth/login", { username: "lin@example.com", password: "correct horse" });
    headers["X-CSRF-Token"] = String((await ask("session")).body.csrf);
    const { body } = await ask("systems/action/assemble", skill);
    expect(body.files).toMatchObject({
      "character_with_skill.tscn": expect.stringContaining("frame_count = 30"),
      "skill.gd": expect.stringContaining("func play_skill"),
      "battle_preview.tscn": expect.stringContaining("position = Vector2(300, 424)"),
      "battle_preview.gd": expect.stringContaining("extends Node2D"),
      "project.godot": expect.stringContaining('run/main_scene="res://battle_preview.tscn"'),
    });
    expect((await ask("systems/action/assemble", { ...skill, skill_id: "../x" })).status).toBe(400);
  } finally {
    await server.close();
    await rm(data, { recursive: true });
  }
});

test("a user's texts stay texts in a scene", () => {
  const name = 'a"\n]\n[node name="x"] \\ $& 剑';
  const scene = compileCharacterSkillTscn({ frames: 3, fps: 30, damage: [{ frame: 1, damage: 5, name }] });
  expect(scene).toContain(`"name": "a\\"\n]\n[node name=\\"x\\"] \\\\ $& 剑"`);
  expect(() => compileBattlePreviewTscn('"', 0, 0)).toThrow("技能场景编号无效");
});

test("the battle preview becomes what a project runs, and its other settings stay", () => {
  const project = `config_version=5

[application]

config/name="角色"
run/main_scene="res://other.tscn"

[rendering]

renderer/rendering_method="gl_compatibility"
`;
  const changed = battleProjectConfig(project);
  expect(changed).toContain('config/name="角色"\nrun/main_scene="res://battle_preview.tscn"\n');
  expect(changed).not.toContain("other.tscn");
  expect(changed).toContain('[rendering]\n\nrenderer/rendering_method="gl_compatibility"');
  expect(battleProjectConfig(changed)).toBe(changed);
});
