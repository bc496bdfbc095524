// A host with the practice agent, as a program of its own. It says where it answers, and is killed as soon as one of its
// jobs has reached what it is told.
import path from "node:path";
import { LocalCodex } from "../../agents/agents.ts";
import { background } from "../../common/background.ts";
import { listOf } from "../../common/fields.ts";
import { lockFile } from "../../common/save.ts";
import { python } from "../../common/testing/python.ts";
import type { UiJob } from "../contract.ts";
import { UiHost } from "../host/ui-host.ts";

const [storage = "", last] = process.argv.slice(2);

/** Status and step, with the number of pages that the step has finished. */
const reached = ({ status, step, meta, result }: UiJob): string => {
  const { doneIds } = (step === "subpages_decompose" && (meta.decomposeProgress as any)) || {};
  const drawn = listOf(result?.subpages).filter((page: any) => page.status === "ready");
  return `${status} ${step} ${listOf(doneIds ?? drawn).length}`;
};

const localCodex = new LocalCodex(path.join(storage, "agent"), undefined, {
  onEvent: (event) => host.event(event),
  delays: [],
});
const host = new UiHost({
  storage: path.join(storage, "ui"),
  localCodex,
  pythonPath: python,
  onTaskChange() {
    for (const job of host.jobs.values())
      if (reached(job) === last)
        background(
          "dying",
          // The state is being written.
          lockFile(path.join(job.root, "jobs", job.id, "job.json"), async () => {
            process.kill(process.pid, "SIGKILL");
          }),
        );
  },
});
await localCodex.refresh("one", false, "codex");
await host.start("one");
process.stdout.write(`${JSON.stringify({ url: host.url, token: host.token, root: host.userRoot("one") })}\n`);
