/*
 * Checks where `configure` puts the data, profile and workshops of installed, development and
 * self-check runs, and which folders `assertDirectory` then refuses. `start` builds an in-memory
 * app and configures it with no arguments, an empty environment and each drive present, unless a
 * test overrides these. Most tests merely compare paths; the one about a linked home makes real
 * folders.
 */
import { mkdir, symlink } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { MemoryApp } from "../platform/memory.ts";
import { configure, defaultHasDrive, type PathOptions } from "./client-paths.ts";

/** A full path, on Windows too. */
const at = (place: string) => path.resolve(place);

const start = (isPackaged: boolean, options: PathOptions = {}, home = at("/user")) => {
  const app = new MemoryApp(home);
  app.isPackaged = isPackaged;
  // Read before `configure`, which moves the app's `userData` in a development run.
  const userData = at(app.paths.userData);
  const paths = configure(app, { argv: [], environment: {}, hasDrive: () => true, ...options });
  return { app, paths, userData };
};
/**
 * A computer without drive D; other targets count as present.
 */
const onC = (target: string) => !target.startsWith("D:");

test("an installed client keeps its work in the user's documents, and its workshops on drive D when there is one", () => {
  const { paths, app, userData } = start(true);
  // The path on D is joined, not resolved: outside Windows "D:\\" is no absolute path, and
  // resolving would put the working directory before it.
  expect(paths).toMatchObject({
    data: at("/user/Documents/TovikWorkshop"),
    profile: userData,
    isolated: false,
    developmentRuntime: undefined,
    templateStorage: path.join("D:\\TovikWorkshop", "模板角色工坊"),
    fallbackEffectsStorage: at("/user/Documents/TovikWorkshop/workshops/特效工坊"),
  });
  expect(at(app.paths.userData)).toBe(userData);
  expect(start(true, { hasDrive: onC }).paths.systemStorage("UI工坊")).toBe(
    at("/user/Documents/TovikWorkshop/workshops/UI工坊"),
  );
  // Without any drive the documents are no choice either, and the data go below `userData`.
  expect(start(true, { hasDrive: () => false }).paths.data).toBe(path.join(userData, "TovikWorkshop"));
  // The installed client may use this folder, which an isolated run is refused below.
  expect(paths.assertDirectory("D:\\TovikWorkshop")).toBe("D:\\TovikWorkshop");
});

test("development and self-check runs keep to folders of their own", () => {
  const source = at("/project/out/app");
  const development = start(false, { source });
  // Beside the source folder: /project/out/app leads to /project/out/workshop_data.
  const data = at("/project/out/workshop_data/development-client");
  expect(development.paths).toMatchObject({
    data,
    profile: at(`${data}/browser-profile`),
    development: true,
    developmentRuntime: at(`${data}/runtime`),
    effectsStorage: at(`${data}/effects-data`),
  });
  expect(development.paths.fallbackSystemStorage("UI工坊")).toBe(at(`${data}/default-systems/UI工坊`));
  expect(development.app.paths.userData).toBe(at(`${data}/browser-profile`));

  const argv = ["--smoke-test"];
  expect(start(false, { source, argv }).paths).toMatchObject({
    data: at("/project/out/workshop_data/template-client-qa"),
    smoke: true,
    developmentRuntime: undefined,
  });
  // The variable names the data folder itself, and the run is isolated although the client is
  // packaged.
  const check = start(true, { argv, environment: { TOVIK_CLIENT_QA_DIR: "/qa" } }).paths;
  expect(check).toMatchObject({ data: at("/qa"), isolated: true, development: false });
});

test("an isolated run refuses the installed client's folders, and only those", () => {
  const { paths } = start(false, { source: "/project/out/app" });
  // The path with ".." becomes Documents/TovikWorkshop once normalized, so comparing the text as
  // given would miss it.
  for (const folder of [
    "/user/Documents/TovikWorkshop",
    "/user/Documents/TovikWorkshop/workshops/UI工坊",
    "/user/AppData/Tovik Workshop",
    "/user/AppData/tovik-workshop-desktop/x",
    "/user/Documents/other/../TovikWorkshop",
    "D:\\TovikWorkshop",
  ])
    expect(() => paths.assertDirectory(folder), folder).toThrow(
      `开发/测试目录不能使用正式客户端的用户目录：${folder}`,
    );
  // A parent, and two siblings with similar names. A mere prefix comparison would wrongly refuse
  // "TovikWorkshop2".
  for (const folder of [
    "/user/Documents",
    "/user/Documents/TovikWorkshop2",
    "/user/Documents/..TovikWorkshop",
  ])
    expect(paths.assertDirectory(folder)).toBe(folder);
  const environment = { TOVIK_CLIENT_QA_DIR: "/user/Documents/TovikWorkshop/qa" };
  // The folder from the environment is checked during `configure`, so the start itself throws.
  expect(() => start(false, { argv: ["--smoke-test"], environment })).toThrow("正式客户端的用户目录");
});

test("a home folder that is a link is resolved once, and doesn't hide the installed client's folders", async () => {
  const folder = await temporaryFolder();
  const home = path.join(folder, "home");
  await mkdir(path.join(folder, "disk/user/Documents"), { recursive: true });
  // The type matters on Windows only, where a junction needs no special rights, unlike a symbolic
  // link.
  await symlink(path.join(folder, "disk/user"), home, "junction");
  const installed = start(true, { hasDrive: onC }, home);
  const data = path.join(folder, "disk/user/Documents/TovikWorkshop");
  expect(installed.paths.data).toBe(data);
  expect(installed.paths.systemStorage("UI工坊")).toBe(path.join(data, "workshops/UI工坊"));
  expect(installed.app.paths.userData).toMatch(path.join(folder, "disk/user/AppData"));
  const { paths } = start(false, { source: "/project/out/app" }, home);
  // Refused under both spellings, the real folder and the way through the link.
  for (const root of [data, path.join(home, "Documents/TovikWorkshop")])
    expect(() => paths.assertDirectory(root)).toThrow("正式客户端的用户目录");
});

test("a drive is there or not, whatever is asked", () => {
  // The drive counts, not the folder: /nowhere/at/all need not exist. The last case expects a
  // machine without a drive Q.
  expect([defaultHasDrive(""), defaultHasDrive("/nowhere/at/all"), defaultHasDrive("Q:\\x")]).toEqual([
    true,
    true,
    false,
  ]);
});
