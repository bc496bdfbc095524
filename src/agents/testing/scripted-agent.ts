import { writeFile } from "node:fs/promises";
import path from "node:path";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";

/**
 * Writes a small agent program for one test. `answer` is the text of a function body that gets each message of the
 * client as `message`, and writes with `write(object)`; what it returns is the answer's `result`.
 */
export async function scriptedAgent(answer: string): Promise<string> {
  const file = path.join(await temporaryFolder(), "agent.mjs");
  await writeFile(
    file,
    `import { createInterface } from "node:readline";
const write = (message) => process.stdout.write(JSON.stringify(message) + "\\n");
const heard = [];
for await (const line of createInterface({ input: process.stdin })) {
  const message = JSON.parse(line);
  heard.push(message);
  const result = ((message) => { ${answer} })(message);
  if (result !== undefined) write({ id: message.id, result });
  else if (message.method === "initialize") write({ id: message.id, result: {} });
}
`,
  );
  return file;
}
