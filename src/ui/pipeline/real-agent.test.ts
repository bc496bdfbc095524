import { randomUUID } from "node:crypto";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Codex, LocalCodex } from "../../agents/agents.ts";
import { practiceAgent } from "../../common/testing/practice-agent.ts";
import { python } from "../../common/testing/python.ts";
import { hasSandboxedAgent, realAgent, realAgentHome } from "../../common/testing/real-agent.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { type OpenUi, openUi } from "../testing/open-ui.ts";

test.skipIf(!hasSandboxedAgent)(
  "the real program draws a design and takes it apart, in its own sandbox",
  { timeout: 180_000 },
  async () => {
    const folder = await temporaryFolder();
    // Its model leaves the work to the practice agent.
    const home = await realAgentHome(async (prompt) => {
      const wish = path.join(folder, `${randomUUID()}.json`);
      await writeFile(wish, JSON.stringify({ message: { content: `practice:fast\n${prompt}` } }));
      return `"${process.execPath}" "${practiceAgent}" stream-json < "${wish}"`;
    });
    let ui: OpenUi | undefined;
    const localCodex = new LocalCodex(
      path.join(folder, "agent"),
      (directory, event) => new Codex(directory, event, { executable: realAgent, home }),
      { onEvent: (event) => ui?.host.event(event) },
    );
    onTestFinished(() => localCodex.close());
    await localCodex.refresh("one", false, "codex");
    const { call, host } = (ui = await openUi({ localCodex, pythonPath: python }));

    const { id } = (await call("/api/ai/concept", { name: "九霄问道", createSubpages: false })).body.job;
    expect(await host.jobList.ended(id)).toMatchObject({ status: "awaiting_confirm", error: "" });
    await call(`/api/jobs/${id}/confirm`, {});
    const { status, error, result } = await host.jobList.ended(id);
    expect({ status, error, ...result }).toMatchObject({ status: "done", error: "", manifestFound: true });
    expect(result?.widgetCount).toBeGreaterThan(10);
  },
);
