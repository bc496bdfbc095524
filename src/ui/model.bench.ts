import { type Bench, medians } from "../common/testing/bench.ts";
import { normalizeUiProject } from "./model/project.ts";

const project = normalizeUiProject({
  pages: Array.from({ length: 13 }, (_, page) => ({
    id: `page_${page}`,
    widgets: Array.from({ length: 100 }, (__, widget) => ({
      id: `w_${widget}`,
      parentId: widget % 5 ? `w_${widget - (widget % 5)}` : "",
      type: ["panel", "button", "text-label", "slot-grid", "image"][widget % 5],
      name: `图层名称 ${widget}`,
      text: widget % 5 === 3 ? "" : "攻击力 4,820",
      props:
        widget % 5 === 3 ? { cols: 5, rows: 4, items: Array(8).fill({ iconKey: "gem", count: "×9" }) } : {},
    })),
  })),
});

export const benches: readonly Bench[] = [
  {
    name: "reading a UI project of 1,300 widgets",
    unit: "ms",
    goals: { normalised: [1, "copied by the platform"] },
    run: () =>
      medians(41, {
        normalised: () => normalizeUiProject(project),
        "copied by the platform": () => structuredClone(project),
      }),
  },
];
