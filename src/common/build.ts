import path from "node:path";
import { version as packageVersion } from "../../package.json";

declare const IS_PACKAGED: boolean | undefined;

/** Whether this is an installed client, fixed when it is built: only such a one demands signed core files. */
export const isPackaged: boolean = typeof IS_PACKAGED === "boolean" && IS_PACKAGED;

/** The folder of the built client, which holds the pages, the runtime archives and the maker's public key. Sources that
 * run by themselves, as in tests, use the last build. */
export const appFolder: string =
  typeof IS_PACKAGED === "boolean" ? import.meta.dirname : path.resolve(import.meta.dirname, "../../out/app");

/** The client's own version. */
export const version: string = packageVersion;
