import { expect, test } from "vitest";
import { assembleSkill, audioCloud, makeWorkshopCoreCloud, mapCloud } from "./cloud.ts";

/** An account that notes what is asked of it. */
function account(post: () => unknown = () => ({ ok: true })) {
  const asked: string[] = [];
  const note =
    (name: string) =>
    async (...args: unknown[]): Promise<never> => {
      asked.push([name, ...args].join(" "));
      return (name === "post" ? post() : name) as never;
    };
  return {
    asked,
    api: note("get"),
    post: note("post"),
    checkSession: note("session"),
    downloadAudioHqTrack: note("track"),
    downloadMapTemplateAsset: note("asset"),
  };
}

test("each workshop's requests reach their own endpoints, for the account that its host serves", async () => {
  const server = account();
  const host = { owner: "a" as string | null };
  const owner = () => host.owner;
  const action = makeWorkshopCoreCloud(server, "action", owner);
  const audio = audioCloud(server, owner);
  const map = mapCloud(server, owner);
  await action("bundle");
  await action("assemble", "skill");
  await audio("bundle");
  await audio("hqTask", { taskId: "a/../b" });
  await audio("hqDownload", { downloadUrl: "/track" });
  await audio("hqGenerate", "order");
  await map("templateAsset", { id: "forest", path: "树/../a b.png" });
  await map("validate", "map");
  await map("anything", "map");
  host.owner = null; // signed out meanwhile: the request goes out for nobody, and is refused
  await audio("hqGenerate", "order");
  await expect(action("remove")).rejects.toThrow(/^未知工坊云端操作：remove$/);
  await expect(audio("remove")).rejects.toThrow(/^未知音频云端操作：remove$/);
  expect(server.asked).toEqual([
    "get /api/v1/systems/action/production-bundle",
    "post /api/v1/systems/action/assemble skill a",
    "get /api/v1/systems/audio/production-bundle",
    "get /api/v1/systems/audio/hq/tasks/a%2F..%2Fb",
    "track /track a",
    "post /api/v1/systems/audio/hq/generate order a",
    "asset /api/v1/systems/map/templates/forest/assets/%E6%A0%91/../a%20b.png a",
    "post /api/v1/systems/map/validate map a",
    "post /api/v1/systems/map/assemble map a",
    "post /api/v1/systems/audio/hq/generate order ",
    "session ",
  ]);
});

test("a skill is put together here only where the server has no such service, and only in development", async () => {
  const fails = (message: string) =>
    account(() => {
      throw new Error(message);
    });
  const here = async () => "made here";
  const assemble = (message: string, assembleHere?: typeof here) =>
    makeWorkshopCoreCloud(fails(message), "action", () => "a", assembleHere)("assemble", {});
  expect(await assemble("服务器拒绝请求：404", here)).toBe("made here");
  await expect(assemble("服务器拒绝请求：404")).rejects.toThrow(/404/);
  await expect(assemble("登录状态已变化", here)).rejects.toThrow(/登录状态已变化/);
});

test("a skill's files come from the compiler and the scripts of the account's core", async () => {
  const compiler = {
    compileCharacterSkillTscn: (skill: unknown) => JSON.stringify(skill),
    compileBattlePreviewTscn: (...preview: unknown[]) => preview.join(),
    battleProjectConfig: (project: string) => `project ${project}`,
  };
  const core = {
    requireModule: async () => compiler,
    getText: async (file: string, owner?: string) => `${file} of ${owner}`,
  };
  const payload = { frames: 3, fps: 12, skill_id: "cut", role_x: 1, role_y: 2 };
  expect(await assembleSkill(core, payload, "a")).toEqual({
    ok: true,
    files: {
      "character_with_skill.tscn": '{"frames":3,"fps":12,"damage":[],"audio_cues":[]}',
      "skill.gd": "action-skill.gd of a",
      "battle_preview.tscn": "cut,1,2",
      "battle_preview.gd": "action-godot-battle.gd of a",
      "project.godot": "project ",
    },
  });
});
