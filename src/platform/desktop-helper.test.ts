import { expect, test } from "vitest";
import { eventually } from "../common/testing/eventually.ts";
import { DesktopHelper } from "./desktop-helper.ts";

/** Speaks like the real helper: it notes what it is told and plays the user. */
const HELPER = `
const menu = [];
require("readline").createInterface({ input: process.stdin }).on("line", (line) => {
  const asked = JSON.parse(line);
  const say = (told) => console.log(JSON.stringify(told));
  console.log(0);
  if (asked.do === "menu") menu.splice(0, Infinity, ...asked.items);
  if (asked.do === "raise") say({ ending: true });
  if (asked.do === "saved") say({ click: true });
  if (asked.do === "hide") return say({ id: asked.id, failure: "no window" });
  if (asked.do === "file" && asked.title === "end") process.exit();
  say({ id: asked.id, answer: asked.do === "file" ? asked.filter : asked.do === "folder" ? null : true });
  if (asked.do === "menu") { say({ click: true }); say({ choose: menu.findIndex((item) => item.checked) }); }
});`;

test("the end of the session waits until the client has saved", async () => {
  const heard: string[] = [];
  const endSession = async () => void heard.push("saved");
  const helper = new DesktopHelper(process.execPath, ["-e", HELPER], { endSession });
  await helper.addTray({ icon: "", tooltip: "", menu: [], click: () => heard.push("told") });
  await eventually(() => expect(heard).toEqual(["told"]));
  await helper.raise();
  await eventually(() => expect(heard).toEqual(["told", "saved", "told"]));
  await helper.close();
});

test("the tray icon's clicks and the dialogs' answers come back, and an end of the helper fails what waits", async () => {
  const helper = new DesktopHelper(process.execPath, ["-e", HELPER]);
  const heard: string[] = [];
  await helper.addTray({
    icon: "icon.png",
    tooltip: "Tovik工坊",
    menu: [
      { label: "打开", click: () => heard.push("open") },
      "separator",
      { label: "最小化", checked: true, click: () => heard.push("minimise") },
    ],
    click: () => heard.push("icon"),
  });
  await eventually(() => expect(heard).toEqual(["icon", "minimise"]));
  const filter = { name: "Godot 程序", extensions: ["exe", "com"] };
  expect(await helper.chooseFile({ title: "选择", filter })).toBe("Godot 程序|*.exe;*.com");
  expect(await helper.chooseFolder({ title: "选择" })).toBe(undefined);
  await expect(helper.hide()).rejects.toThrow("no window");
  await expect(helper.chooseFile({ title: "end" })).rejects.toThrow("ended");
  await expect(helper.show()).rejects.toThrow("ended");
  await helper.close();
});
