import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { rm } from "node:fs/promises";
import path from "node:path";
import { createInterface } from "node:readline";
import { setTimeout as wait } from "node:timers/promises";
import { build } from "esbuild";
import { expect, onTestFinished, test } from "vitest";
import { appFolder } from "../../../common/build.ts";
import { fileExists } from "../../../common/file-exists.ts";
import { MOMENT_STEP } from "../../../common/testing/moment-step.ts";
import { practiceAgent } from "../../../common/testing/practice-agent.ts";
import { temporaryFolder } from "../../../common/testing/temporary-folder.ts";

/** Each step of a job with three further pages, and the rests between them. */
const MOMENTS = [
  "running prepare 0",
  "running concept 0",
  "awaiting_confirm concept 0",
  "running decompose 0",
  "running subpages_concept 0",
  "running subpages_concept 2",
  "awaiting_subpages_confirm subpages_concept 3",
  "running subpages_decompose 0",
  "running subpages_decompose 2",
  "running subpages_decompose 3",
];

/** What its user does for a job that doesn't go on by itself. */
const NEXT: Readonly<Record<string, string>> = {
  awaiting_confirm: "confirm",
  awaiting_subpages_confirm: "confirm-subpages",
  interrupted: "resume",
};

test("a job whose host is killed in every step ends as one project", { timeout: 600_000 }, async () => {
  const program = path.join(appFolder, "../testing/designing-host.mjs"); // where it finds the built client
  await build({
    entryPoints: [path.join(import.meta.dirname, "../../testing/designing-host.ts")],
    outfile: program,
    bundle: true,
    platform: "node",
    format: "esm",
    banner: {
      js: 'import { createRequire as requireFrom } from "node:module"; const require = requireFrom(import.meta.url);',
    },
  });
  const storage = await temporaryFolder();
  let child: ChildProcess | undefined;
  onTestFinished(async () => {
    child?.kill("SIGKILL");
    await rm(program, { force: true });
  });

  let id = "";
  const designs = new Map<string, string>();
  /** Runs a host, and does what its user would, until it is killed or the job is done. */
  const live = async (last: string) => {
    const host = spawn(process.execPath, [program, storage, last], {
      stdio: ["ignore", "pipe", "inherit"],
      env: { ...process.env, CODEX_BIN: practiceAgent, PRACTICE_AGENT: "fast" },
    });
    child = host;
    const ended = once(host, "exit");
    const said = once(createInterface({ input: host.stdout }), "line");
    const heard = await Promise.race([said, ended.then(() => undefined)]);
    if (!heard) return undefined; // its job had reached that moment before
    const { url, token, root } = JSON.parse(String(heard[0]));
    const call = async (address: string, body?: object) => {
      const response = await fetch(new URL(address, url), {
        method: body ? "POST" : "GET",
        headers: { "X-Tovik-Client-Token": token },
        ...(body && { body: JSON.stringify(body) }),
      });
      return response.json() as any;
    };
    try {
      const moduleIds = ["btn-inventory", "btn-shop", "btn-settings"];
      id ||= (await call("/api/ai/concept", { name: "九霄问道", moduleIds })).job.id;
      for (;;) {
        const { job } = await call(`/api/jobs/${id}`);
        for (const page of job.result?.subpages ?? []) {
          const { id: pageId, conceptImageUrl } = page;
          // A page that was once drawn is not drawn again.
          if (designs.has(pageId)) expect(conceptImageUrl).toBe(designs.get(pageId));
          if (conceptImageUrl) designs.set(pageId, conceptImageUrl);
        }
        expect(job.error).toBe("");
        if (job.status === "done") return { job, root, ...(await call("/api/bootstrap")) };
        const next = NEXT[job.status];
        if (next && `${job.status} ${job.step}` !== last.slice(0, -2))
          await call(`/api/jobs/${id}/${next}`, {});
        await wait(20);
      }
    } catch (error) {
      const isGone = (await Promise.race([ended, wait(5000)])) !== undefined;
      if (!isGone) throw error;
      return undefined;
    } finally {
      host.kill("SIGKILL");
      await ended;
    }
  };
  for (const moment of MOMENTS.filter((_, place) => place % MOMENT_STEP === 0))
    expect(await live(moment), moment).toBeUndefined();

  const { job, projects, root } = (await live("")) ?? expect.fail("the last host lives");
  expect(projects).toHaveLength(1);
  const { pages } = job.result.project;
  expect(
    pages
      .map((page: any) => page.conceptImageUrl)
      .slice(1)
      .toSorted(),
  ).toEqual([...designs.values()].toSorted());
  const opened = pages[0].widgets.flatMap(({ action }: any) =>
    action.type === "open_page" ? action.targetPageId : [],
  );
  expect(opened.toSorted()).toEqual([...designs.keys()].toSorted());
  const files = JSON.stringify(pages).matchAll(/\/api\/ui-assets\/([^"?]+)/g);
  for (const [, file = ""] of files)
    expect(await fileExists(path.join(root, "assets", file)), file).toBe(true);
});
