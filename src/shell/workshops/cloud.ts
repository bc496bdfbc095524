import { exactText, fieldsOf, type Fields } from "../../common/fields.ts";
import type { HostOptions, WorkshopCoreSession } from "../../hosting/contract.ts";
import type { Account } from "../account/account.ts";

type Cloud = HostOptions["cloud"];

/** The account whose host asks, read anew for every request. */
type CurrentOwner = () => string | null | undefined;

type CloudAccount = Pick<
  Account,
  "api" | "post" | "checkSession" | "downloadAudioHqTrack" | "downloadMapTemplateAsset"
>;

/** What every workshop with a core asks of the account server. */
export function makeWorkshopCoreCloud(
  account: CloudAccount,
  system: string,
  owner: CurrentOwner,
  assembleHere?: (payload: Fields) => Promise<unknown>,
): Cloud {
  return async (method, payload) => {
    if (method === "bundle") return account.api(`/api/v1/systems/${system}/production-bundle`);
    if (method !== "assemble" || system !== "action") {
      await account.checkSession(owner() ?? undefined);
      throw new Error(`未知工坊云端操作：${method}`);
    }
    try {
      return await account.post("/api/v1/systems/action/assemble", payload ?? {}, owner() ?? undefined);
    } catch (error) {
      const unserved = error instanceof Error && /接口不存在|Not Found|404/i.test(error.message);
      if (!unserved || !assembleHere) throw error;
      return assembleHere(fieldsOf(payload));
    }
  };
}

export function audioCloud(account: CloudAccount, owner: CurrentOwner): Cloud {
  const core = makeWorkshopCoreCloud(account, "audio", owner);
  return async (method, payload) => {
    const { taskId, downloadUrl } = fieldsOf(payload);
    switch (method) {
      case "bundle":
        return core(method);
      case "hqStatus":
        return account.api("/api/v1/systems/audio/hq/status");
      case "hqTask":
        return account.api(`/api/v1/systems/audio/hq/tasks/${encodeURIComponent(exactText(taskId) ?? "")}`);
      case "hqDownload":
        return account.downloadAudioHqTrack(exactText(downloadUrl) ?? "", owner() ?? "");
      case "hqGenerate":
        return account.post("/api/v1/systems/audio/hq/generate", payload ?? {}, owner() ?? "");
      default:
        throw new Error(`未知音频云端操作：${method}`);
    }
  };
}

export function mapCloud(account: CloudAccount, owner: CurrentOwner): Cloud {
  const core = makeWorkshopCoreCloud(account, "map", owner);
  return async (method, payload) => {
    const { id, path } = fieldsOf(payload);
    switch (method) {
      case "bundle":
        return core(method);
      case "catalog":
      case "templates":
        return account.api(`/api/v1/systems/map/${method}`);
      case "templateAsset": {
        const asset = (exactText(path) ?? "").split("/").map(encodeURIComponent).join("/");
        const template = encodeURIComponent(exactText(id) ?? "");
        return account.downloadMapTemplateAsset(
          `/api/v1/systems/map/templates/${template}/assets/${asset}`,
          owner() ?? "",
        );
      }
      default:
        return account.post(
          `/api/v1/systems/map/${method === "validate" ? "validate" : "assemble"}`,
          payload ?? {},
          owner() ?? "",
        );
    }
  };
}

/** The exports of the action workshop's compiler. */
interface GodotCompiler {
  compileCharacterSkillTscn(skill: Fields): string;
  compileBattlePreviewTscn(id: unknown, roleX: unknown, roleY: unknown): string;
  battleProjectConfig(project: string): string;
}

/** Puts a skill's Godot files together from the account's core files, where the account server has no such service. */
export async function assembleSkill(
  core: Pick<WorkshopCoreSession, "requireModule" | "getText">,
  payload: Fields,
  owner: string | undefined,
): Promise<unknown> {
  const [loaded, skillScript, battleScript] = await Promise.all([
    core.requireModule("action-godot-compiler", owner),
    core.getText("action-skill.gd", owner),
    core.getText("action-godot-battle.gd", owner),
  ]);
  const compiler = loaded as GodotCompiler; // signed with the bundle that it came in
  const { frames, fps, damage = [], audio_cues = [], skill_id, role_x, role_y, project_godot = "" } = payload;
  return {
    ok: true,
    files: {
      "character_with_skill.tscn": compiler.compileCharacterSkillTscn({ frames, fps, damage, audio_cues }),
      "skill.gd": skillScript,
      "battle_preview.tscn": compiler.compileBattlePreviewTscn(skill_id, role_x, role_y),
      "battle_preview.gd": battleScript,
      "project.godot": compiler.battleProjectConfig(exactText(project_godot) ?? ""),
    },
  };
}
