/*
 * Measures what one pushed state costs the hall page, once unchanged and once with a new latency,
 * beside the cost of copying the state. The pushes run inside the browser, after the first card is
 * drawn.
 */
import type { Bench } from "../../common/testing/bench.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import { LOBBY, openHall } from "../testing/recorded.ts";

export const benches: readonly Bench[] = [
  {
    name: "hall: one pushed state",
    unit: "µs",
    goals: { unchanged: [10, "copying it alone"], "another latency": [10, "copying it alone"] },
    async run() {
      const browser = await openBrowser();
      try {
        const page = await openHall(browser);
        await page.waitForSelector(".system-card");
        return await page.evaluate((state) => {
          const { recorded } = globalThis as never as {
            recorded: { push(name: string, value: unknown): void };
          };
          const each = (run: (n: number) => void) => {
            const started = performance.now();
            for (let n = 0; n < 2000; n++) run(n);
            // 2000 runs in ms, halved, give µs for one: 30 ms become 15.
            return Math.round((performance.now() - started) / 2);
          };
          // A first round whose time is dropped, so that the measured ones run on warmed-up code.
          each(() => recorded.push("state", structuredClone(state)));
          return {
            "copying it alone": each(() => structuredClone(state)),
            unchanged: each(() => recorded.push("state", structuredClone(state))),
            "another latency": each((n) => recorded.push("state", { ...state, serverLatencyMs: n })),
          };
        }, LOBBY);
      } finally {
        await browser.close();
      }
    },
  },
];
