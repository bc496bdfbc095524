/** Tests that end something at each of its moments go on by so many: Windows takes long to start a process. */
export const MOMENT_STEP = process.platform === "win32" ? 5 : 1;
