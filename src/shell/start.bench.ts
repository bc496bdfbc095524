import { build } from "esbuild";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { cp } from "node:fs/promises";
import path from "node:path";
import { setTimeout } from "node:timers/promises";
import { forNode } from "../../scripts/build.mjs";
import { appFolder } from "../common/build.ts";
import { type Bench, medians } from "../common/testing/bench.ts";
import { openEmptyPage } from "../platform/testing/empty-page.ts";
import { RealClient } from "./testing/real-client.ts";

const CATALOG = "system-catalog.json";
const WINDOW = { title: "Tovik工坊", background: "#101720", width: 1500, height: 1000, offScreen: true };

/** Signs somebody in, closes the client, and answers the program that starts it again. */
async function leaveSignedIn(client: RealClient): Promise<string> {
  const app = path.join(client.folder, "out/app");
  await client.signIn("bench@tovik.test");
  const hasTray = () =>
    client.run("task-tray", "() => document.readyState === 'complete'").catch(() => false);
  while (!(await hasTray())) await setTimeout(50); // it comes last
  await client.app.quit();
  await cp(path.join(appFolder, CATALOG), path.join(app, CATALOG));
  await build({
    ...forNode,
    entryPoints: [path.resolve("src/shell/testing/painted-client.ts")],
    outdir: app,
    splitting: true,
    define: { IS_PACKAGED: "false", SERVERS: "{}" },
  });
  return path.join(app, "painted-client.mjs");
}

async function startUntilPainted(program: string, accounts: string) {
  const env = { ...process.env, TOVIK_ACCOUNT_SERVER: accounts };
  const client = spawn(process.execPath, [program], { env, stdio: ["pipe", "pipe", "inherit"] });
  const [said] = (await Promise.race([once(client.stdout, "data"), once(client, "exit")])) as [unknown];
  if (String(said).trim() !== "painted") throw new Error(`The client did not start: ${String(said)}`);
  const close = async () => {
    client.stdin.end();
    await once(client, "exit");
  };
  return { close };
}

export const benches: readonly Bench[] = [
  {
    name: "client: from its start to the painted hall, signed in",
    unit: "ms",
    goals: { "hall painted": [1.5, "same browser, empty page painted"] },
    async run() {
      const client = await RealClient.open();
      try {
        const program = await leaveSignedIn(client);
        return await medians(9, {
          "hall painted": () => startUntilPainted(program, client.server.origin),
          "same browser, empty page painted": () =>
            openEmptyPage({ ...WINDOW, profile: path.join(client.folder, "empty") }),
        });
      } finally {
        await client.close();
      }
    },
  },
];
