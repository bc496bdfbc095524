import { medians, type Bench } from "../common/testing/bench.ts";
import { PAINTED } from "../platform/platform.ts";
import { RealClient } from "./testing/real-client.ts";

export const benches: readonly Bench[] = [
  {
    name: "client: switch to an open workshop until it is painted",
    unit: "ms",
    goals: { "to the other workshop": 50, "and back": 50 },
    async run() {
      const client = await RealClient.open();
      try {
        await client.signIn("bench@tovik.test");
        const show = async (system: string) => {
          await client.ask("enter", { system });
          await client.run(system, PAINTED);
        };
        await show("map");
        await show("ui");
        return await medians(50, {
          "the page on screen, painted anew": async () => {
            await client.ask("state");
            await client.run("ui", PAINTED);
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
