import { version as packageVersion } from "../../package.json";

declare const IS_PACKAGED: boolean | undefined;

/** Whether this is an installed client, fixed when it is built: only such a one demands signed core files. */
export const isPackaged: boolean = typeof IS_PACKAGED === "boolean" && IS_PACKAGED;

/** The client's own version. */
export const version: string = packageVersion;
