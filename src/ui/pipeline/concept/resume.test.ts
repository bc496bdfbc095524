import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { picture } from "../../testing/drawing-agent.ts";
import { openUi } from "../../testing/open-ui.ts";

const [now, before] = ["/api/ui-assets/ui-one/now.png", "/api/ui-assets/ui-one/before.png"];

const page = (id: string, status: string, more = {}) => ({
  id,
  name: id,
  status,
  conceptImageUrl: status === "ready" || status === "failed" ? now : "",
  ...more,
});
const mainPage = { id: "page_main", conceptImageUrl: now, widgets: [] };
const drawn = [page("a", "ready"), page("b", "ready")];

test.for([
  [
    "in the split of the chosen pages",
    { step: "subpages_decompose", mainPage, plan: drawn, lastSelectedSubpageIds: ["b"] },
    "已从断点续跑：继续拆件剩余子界面（共 1 页）…",
  ],
  [
    "with what was drawn, then what waited, then what failed",
    {
      step: "subpages_concept",
      mainPage,
      plan: [
        page("a", "failed"),
        page("b", "running"),
        page("c", "queued"),
        page("d", "queued"),
        page("e", "ready"),
      ],
      regenQueue: ["d", "c"],
    },
    "已从断点续跑：继续绘制「b」（另有 3 页排队中）…",
    ["b", "d", "c", "a"],
  ],
  [
    "at the user's look at all pages",
    { step: "subpages_concept", mainPage, plan: drawn },
    "全部 2/2 张子界面设计图均已就绪，请逐一确认后再拆件",
  ],
  ["with the first split", { step: "decompose" }, "已从断点续跑：继续拆解已确认的主界面设计图…"],
  [
    "with the split of a newer design",
    { step: "decompose", mainPage: { ...mainPage, conceptImageUrl: before }, plan: drawn },
    "已从断点续跑：继续拆解已确认的主界面设计图…",
  ],
  [
    "at the user's look at a newer design",
    { step: "concept", mainPage, plan: drawn },
    "主界面设计图已就绪，请确认后继续拆件与绘制子界面",
  ],
  [
    "at the beginning without a design",
    { step: "decompose", conceptImageUrl: before },
    "已从断点续跑：重新开始生成主界面设计图…",
  ],
] as const)("a stopped job goes on %s", async ([, state, stage, queue = []]) => {
  const { root, call } = await openUi();
  const { step, plan, ...meta } = state as Record<string, any>;
  const job = { id: "uijob-stopped", kind: "concept", projectId: "ui-one", status: "running", step };
  const record = { ...job, meta: { params: {}, conceptImageUrl: now, ...meta, subpagePlan: plan } };
  for (const [file, content] of [
    [`jobs/${job.id}/job.json`, JSON.stringify(record)],
    ["assets/ui-one/now.png", picture()],
  ] as const) {
    await mkdir(path.dirname(path.join(root, file)), { recursive: true });
    await writeFile(path.join(root, file), content);
  }
  const resume = () => call(`/api/jobs/${job.id}/resume`, {});
  const [{ body }, twice] = await Promise.all([resume(), resume()]); // a double click
  expect(twice.body).toEqual(body);
  expect(body.job?.stage ?? body).toBe(stage);
  const places = (body.job.result?.subpages ?? [])
    .filter(({ status }: any) => status !== "ready")
    .toSorted((one: any, other: any) => one.queuePosition - other.queuePosition);
  expect(places.map(({ id }: any) => id)).toEqual(queue);
});
