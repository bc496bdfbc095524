import { createRequire } from "node:module";
import path from "node:path";
import { compileFunction, constants } from "node:vm";
import { appFolder } from "../common/build.ts";

/** Runs a script module that is never written to disk and answers its exports. It sees itself in `folder`, from which
 * it can load the client's own modules and packages. */
export function compileCommonJsFromMemory(code: Buffer, name: string, folder = appFolder): unknown {
  const filename = path.join(folder, name);
  const module = { exports: {}, id: filename, filename };
  const run = compileFunction(
    code.toString("utf8"),
    ["exports", "require", "module", "__filename", "__dirname"],
    { filename, importModuleDynamically: constants.USE_MAIN_CONTEXT_DEFAULT_LOADER },
  );
  Reflect.apply(run, module.exports, [module.exports, createRequire(filename), module, filename, folder]);
  return module.exports;
}
