/** What Python 3 is called where nobody has said which one to use. */
export const pythonCommand = process.platform === "win32" ? "python" : "python3";
