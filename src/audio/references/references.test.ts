/*
 * Lays out folders of the other workshops on disk, opens the audio workshop over them and checks
 * the result through its web calls. One test follows the works from the catalogue to the pictures
 * and on to a plan, so the later steps use addresses and ids from the first listing.
 */
import { mkdir, rm, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import { openAudio } from "../testing/open-audio.ts";

/** Folders of the other workshops; a text is written as it is, anything else as JSON. */
async function workshops(files: Readonly<Record<string, unknown>>) {
  const root = await temporaryFolder();
  for (const [name, content] of Object.entries(files)) {
    // Each name may lie several folders deep, and writeFile does not create the folders.
    await mkdir(path.dirname(path.join(root, name)), { recursive: true });
    await writeFile(path.join(root, name), typeof content === "string" ? content : JSON.stringify(content));
  }
  const sources: WorkshopSources = {
    uiRoot: path.join(root, "ui"),
    mapRoot: path.join(root, "map"),
    actionRoot: path.join(root, "action"),
    characters: path.join(root, "people/jobs"),
  };
  return { folder: root, ...(await openAudio({ sources: () => sources })) };
}

test("works of the other workshops are listed with their pictures, without what was put aside", async () => {
  // Twenty widgets, more than the sixteen that the catalogue is expected to keep.
  const widgets = Array.from({ length: 20 }, (_, index) => ({ label: `部件${index}` }));
  const { call, folder } = await workshops({
    "ui/prefs.json": { archived: ["old"], trashed: [] },
    "ui/projects/a.json": { id: "a", name: "坊市", screenType: "shop", pages: [{ widgets }], updatedAt: "2" },
    "ui/projects/b.json": {
      id: "b",
      conceptImageUrl: "/api/ui-assets/b/../../../secret.png",
      updatedAt: "3",
    },
    "ui/projects/old.json": { id: "old" },
    "ui/projects/broken.json": "{",
    "ui/assets/a/screens/a.png": "other",
    "ui/assets/a/screens/concept-2.webp": "concept",
    "secret.png": "secret",
    "map/projects/m.json": { id: "m", referenceImageUrl: "chunk%20x.png", props: ["x", { name: "灯" }] },
    "map/assets/m/preview.png": "map",
    "action/skills/c1.json": { name: "斩", preview: "data:image/png;base64,AA", project: { id: "p1" } },
    "action/skills/c2.json": { name: "去", project: { id: "p2" } },
    "action/archived-action-cards/c2": "",
    "action/archived-action-cards/c3": "",
    "action/projects/p1.json": { id: "p1" },
    "action/projects/p2.json": { id: "p2" },
    "action/projects/p3.json": { id: "p3", skillCardId: "c3" },
    "action/projects/p4.json": { id: "p4", events: [{ type: "hit", name: "命中" }, { type: "audio" }] },
    "people/jobs/x/job.json": { state: "exported", name: "侠" },
    "people/jobs/x/output/contract.json": { playableActions: [], actions: ["idle", { name: "slash" }] },
    "people/jobs/y/job.json": { state: "generating" },
  });
  const { body } = await call("/api/cross-ref/catalog");
  // The project updated last comes first. The archived one and the one with broken JSON are left
  // out without failing the listing.
  expect(body.uiProjects.map(({ id }: any) => id)).toEqual(["b", "a"]);
  // The address of b climbs from its asset folder up to secret.png, which does exist. The empty
  // preview therefore shows a refusal and not just a missing file.
  expect(body.uiProjects[0].previewUrl).toBe("");
  expect(body.uiProjects[1]).toMatchObject({ screenTypeLabel: "商城 / 坊市" });
  expect(body.uiProjects[1].widgets).toHaveLength(16);
  // The bodies of the pictures are plain words, which tell which file was served: the concept
  // picture goes before the other screen.
  expect((await call(body.uiProjects[1].previewUrl)).body).toBe("concept");
  expect((await call(body.mapProjects[0].previewUrl)).body).toBe("map");
  // Projects p1 and p2 belong to skill cards, c2 is archived, and p3 points to the archived card
  // c3. That leaves card c1 and the free draft p4, whose two events are counted as one hit and one
  // sound.
  expect(body.actionProjects).toMatchObject([
    { id: "skill-c1", name: "斩", previewUrl: "data:image/png;base64,AA" },
    { id: "draft-p4", effects: ["命中"], audioCount: 1, damageCount: 1 },
  ]);
  // The empty list of playable actions gives way to `actions`, whose entries may be texts or
  // objects with a name. Job y is still generating and is not listed.
  expect(body.characters).toMatchObject([{ id: "role-x", actions: ["idle", "slash"], actionName: "idle" }]);

  // The file is swapped after its address was handed out, so this checks that the path is tested
  // again on reading. It must be removed first, as symlink fails on an existing path.
  const picture = path.join(folder, "map/assets/m/preview.png");
  await rm(picture);
  await symlink(path.join(folder, "secret.png"), picture);
  expect(await call(body.mapProjects[0].previewUrl)).toMatchObject({
    status: 400,
    body: { error: "音频工坊路径不能包含符号链接" },
  });

  // Asks for "slash" although the listing names "idle" as the action, so the choice in the request
  // has to win. "一套" alone names no sound, which leaves the plan to the rules for this one
  // reference and their limit of four.
  const refs = [{ refType: "character", id: "role-x", actionName: "slash" }];
  const plan = (await call("/api/hq/plan", { naturalPrompt: "一套", refs })).body;
  expect(plan).toMatchObject({ refNames: ["侠(slash)"], aiUsed: false });
  expect(plan.items).toHaveLength(4);
});
