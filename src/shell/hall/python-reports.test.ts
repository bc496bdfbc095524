import { expect, test } from "vitest";
import type { PythonEnvState } from "../../agents/contract.ts";
import { ClientState } from "../client-state.ts";
import type { HallState, PythonEnvReport } from "../contract.ts";
import { PythonReports } from "./python-reports.ts";

const user = (id: string) => ({ id, username: id, roles: [] });

test("the installation is offered by itself once, and a managed interpreter is remembered", async () => {
  let status = { ready: false, checked: true } as PythonEnvState;
  let checks = 0;
  const pushed: PythonEnvReport[] = [];
  const used: string[] = [];
  const settings = {
    values: { pythonPath: undefined as string | undefined, pythonEnvPrompted: false },
    change(values: object) {
      Object.assign(this.values, values);
    },
  };
  const state = new ClientState({ rest: () => ({}) as HallState, push: () => {} });
  const reports = new PythonReports({
    installer: {
      get state() {
        return status;
      },
      check: async () => (checks++, status),
    },
    settings,
    state,
    push: (report) => pushed.push(report),
    usePython: (executable) => used.push(executable),
  });

  state.set({ user: user("a") });
  await reports.runPostLoginEnvCheck("a");
  await reports.runPostLoginEnvCheck("a"); // shown again without a new look
  reports.forget();
  await reports.runPostLoginEnvCheck("a");
  expect(pushed.map(({ autoOpen, firstTime }) => [autoOpen, firstTime])).toEqual([
    [true, true],
    [false, undefined],
    [false, false],
  ]);
  expect(checks).toBe(2);

  await reports.runPostLoginEnvCheck("b"); // who has left before the look ends
  expect(pushed).toHaveLength(3);

  status = { ...status, ready: true, managed: true, executable: "/py" };
  reports.pushEnvState(status);
  expect([used, settings.values.pythonPath]).toEqual([["/py"], "/py"]);
});
