import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { createInterface } from "node:readline";
import { root } from "./files.mjs";

/** Every copy of the project has a server of its own, since each signs what it publishes with its own key. */
const port = 43000 + (createHash("sha256").update(root).digest().readUInt16BE() % 1000);

/** Where it answers while `npm start` runs. */
export const localOrigin = `http://127.0.0.1:${port}`;

/** Starts an account server with a test account. Its first line tells of it; the others are mail.
 * @param {{ data: string, port?: number, print: (line: string) => void }} options */
export async function openAccountServer({ data, port = 0, print }) {
  const program = path.join(root, "out/services/account.mjs");
  const server = spawn(
    process.execPath,
    [program, "--data", data, "--port", `${port}`, "--seed", "tester@tovik.test"],
    { stdio: ["ignore", "pipe", "inherit"] },
  );
  const lines = createInterface(server.stdout);
  /** @type {{ origin: string, outbox: string, account: { email: string, password: string } }} */
  const opened = await new Promise((resolve, reject) => {
    lines.once("line", (line) => resolve(JSON.parse(line)));
    server.once("exit", () => reject(new Error("The account server did not start.")));
  });
  lines.on("line", print);
  return { ...opened, close: () => server.kill() };
}

/** Starts this machine's account server, or joins the one that another client has started. Prints how to sign in, and
 * every mail that the server would send. */
export async function startAccountServer() {
  const data = path.join(root, "out/account-server");
  // Kept for who joins later, and for when the console is gone. It opens nothing but this machine's own server.
  const signIn = path.join(data, "sign-in.txt");
  if (await answers(localOrigin)) {
    console.log(`The account server runs already. ${await readFile(signIn, "utf8").catch(() => "")}`);
    return { origin: localOrigin, close() {} };
  }

  const server = await openAccountServer({ data, port, print: (line) => console.log(line) });
  const { email, password } = server.account;
  const how = `Sign in as ${email} with the password ${password}`;
  await writeFile(signIn, how, { mode: 0o600 });
  console.log(how);
  console.log(
    `or register with any address; mail goes to ${path.relative(root, server.outbox)} and to this console.`,
  );
  return server;
}

/** @param {string} origin */
async function answers(origin) {
  try {
    const answer = await fetch(`${origin}/api/v1/health`, { signal: AbortSignal.timeout(1000) });
    return /** @type {{ service?: string }} */ (await answer.json()).service === "tovik-account";
  } catch {
    return false;
  }
}
