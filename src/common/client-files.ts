// What the client, its install worker, its build and the release tool call the same things.

/** The client's start file, at the top of its folder. It holds Node. Its name is the same on every system. */
export const CLIENT_EXECUTABLE = "Tovik Workshop.exe";

/** Everything else that the client is built from, in one uncompressed file. */
export const CLIENT_ARCHIVE = "resources/client.pack";

/** Which release the client is: the release tool writes its version and revision there. */
export const BUILTIN_RELEASE = "resources/builtin-release.json";

/** Set in the environment, it lets the start file run the script that its first argument names, as Node would. */
export const RUN_SCRIPT = "TOVIK_RUN_SCRIPT";

/** Set while the start file loads the client, which takes it away as soon as it runs. */
export const LOADING = "TOVIK_LOADING";

/** What an install gives to the client that it starts: the file that shall tell of the start, and the word to put in. */
export const STARTUP_RECEIPT = "TOVIK_UPDATE_STARTUP_RECEIPT";
export const STARTUP_TOKEN = "TOVIK_UPDATE_STARTUP_TOKEN";

/** A release's files: name, with slashes between its parts, to size and digest. A name from outside may well be
 * "constructor", so look one up with `entryOf`. */
export type FileTable = Readonly<Record<string, { readonly bytes: number; readonly sha256: string }>>;
