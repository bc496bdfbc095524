// The Godot scenes and scripts around a skill. The account server puts them together; a development client without one
// does so itself from the core files.
import { isPackaged } from "../common/build.ts";
import { fieldsOf, textOf } from "../common/fields.ts";
import type { WorkshopCoreSession } from "../hosting/contract.ts";
import type { HitEvent } from "./contract.ts";
import type { AudioCue } from "./skill-timeline.ts";

export interface AssembleRequest {
  readonly skill_id: string;
  readonly frames: number;
  readonly fps: number;
  readonly role_x: number;
  readonly role_y: number;
  readonly damage: readonly HitEvent[];
  readonly audio_cues: readonly AudioCue[];
  readonly project_godot: string;
}

export interface GodotArtifacts {
  readonly characterWithSkillTscn: string;
  readonly skillGd: string;
  readonly battlePreviewTscn: string;
  readonly battlePreviewGd: string;
  readonly projectGodot: string;
}

/** The exports of the core's compiler module. */
interface GodotCompiler {
  compileCharacterSkillTscn(skill: {
    frames: number;
    fps: number;
    damage: readonly HitEvent[];
    audioCues: readonly AudioCue[];
  }): string;
  compileBattlePreviewTscn(id: string, roleX: number, roleY: number): string;
  battleProjectConfig(project: string): string;
}

export async function compileGodotArtifacts(
  request: AssembleRequest,
  assemble: ((request: AssembleRequest) => Promise<unknown>) | undefined,
  core: Pick<WorkshopCoreSession, "requireModule" | "getText">,
  owner: string,
): Promise<GodotArtifacts> {
  if (assemble) {
    const files = fieldsOf(fieldsOf(await assemble(request)).files);
    const artifacts = {
      characterWithSkillTscn: textOf(files["character_with_skill.tscn"]),
      skillGd: textOf(files["skill.gd"]),
      battlePreviewTscn: textOf(files["battle_preview.tscn"]),
      battlePreviewGd: textOf(files["battle_preview.gd"]),
    };
    if (!Object.values(artifacts).every(Boolean)) throw new Error("服务端返回的 Godot 技能编译结果不完整");
    return { ...artifacts, projectGodot: textOf(files["project.godot"]) || request.project_godot };
  }
  if (isPackaged) throw new Error("动作技能包导出需要连接Tovik工坊服务器进行编译");
  const compiler = (await core.requireModule("action-godot-compiler", owner)) as GodotCompiler; // our own core file
  const { skill_id, frames, fps, role_x, role_y, damage, audio_cues, project_godot } = request;
  return {
    characterWithSkillTscn: compiler.compileCharacterSkillTscn({
      frames,
      fps,
      damage,
      audioCues: audio_cues,
    }),
    skillGd: await core.getText("action-skill.gd", owner),
    battlePreviewTscn: compiler.compileBattlePreviewTscn(skill_id, role_x, role_y),
    battlePreviewGd: await core.getText("action-godot-battle.gd", owner),
    projectGodot: compiler.battleProjectConfig(project_godot),
  };
}
