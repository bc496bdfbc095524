import { expect, test } from "vitest";
import { _publicSubpagesList } from "./subpages.ts";

test("the page that is drawn first has no place in the queue, also while it still waits for the job's slot", () => {
  const plan = [
    { id: "login", status: "queued" },
    { id: "bag", status: "running" },
    { id: "shop", status: "ready" },
    { id: "mail", status: "queued" },
  ];
  const places = _publicSubpagesList(plan, ["bag", "mail", "login"]);
  expect(places).toMatchObject([2, 0, 0, 1].map((queuePosition) => ({ queuePosition })));
});
