import { setTimeout } from "node:timers/promises";
import { background } from "../common/background.ts";
import { medians, type Bench } from "../common/testing/bench.ts";
import type { HallState } from "./contract.ts";
import { RealClient } from "./testing/real-client.ts";

const painted = "() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))";

export const benches: readonly Bench[] = [
  {
    name: "client: switch to an open workshop until it is painted",
    unit: "ms",
    async run() {
      const client = await RealClient.open();
      try {
        await client.server.services.accounts.seed("bench@tovik.test", "long enough");
        const login = { username: "bench@tovik.test", password: "long enough" };
        // The page goes away with its answer.
        background("Sign in", client.run("login", "(login) => void tovik.request('login', login)", login));
        while (!((await client.ask("state")) as HallState).user) await setTimeout(50);
        const show = async (system: string) => {
          await client.ask("enter", { system });
          await client.run(system, painted);
        };
        await show("map");
        await show("ui");
        return await medians(50, {
          "the page on screen, painted anew": async () => {
            await client.ask("state");
            await client.run("ui", painted);
          },
          "to the other workshop": () => show("map"),
          "and back": () => show("ui"),
        });
      } finally {
        await client.close();
      }
    },
  },
];
