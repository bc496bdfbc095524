import { realpath, stat } from "node:fs/promises";
import type { Desktop } from "../../platform/contract.ts";

/** Lets the user choose the Godot program. `check` runs again after the dialog, which may stay open for long. */
export async function pickGodot(
  desktop: Pick<Desktop, "chooseFile">,
  check: () => Promise<void>,
): Promise<{ readonly path: string } | { readonly canceled: true }> {
  await check();
  const chosen = await desktop.chooseFile({
    title: "选择 Godot 可执行文件",
    filter: { name: "Godot 程序", extensions: ["exe"] },
  });
  await check();
  if (chosen === undefined) return { canceled: true };
  const file = await realpath(chosen);
  if (!(await stat(file)).isFile()) throw new Error("请选择 Godot 可执行文件");
  return { path: file };
}
