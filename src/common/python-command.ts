/** What Python 3 is called where nobody has said which one to use. */
export const pythonCommand = process.platform === "win32" ? "python" : "python3";

/** Lets Python speak UTF-8 on every system. */
export const inUtf8 = (env: NodeJS.ProcessEnv): NodeJS.ProcessEnv => ({
  ...env,
  PYTHONUTF8: "1",
  PYTHONIOENCODING: "utf-8",
});
