import { expect, onTestFinished, test } from "vitest";
import { save } from "../../common/save.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { openCharacterWorkshop } from "../../runtimes/testing/open-workshops.ts";
import { collectTasks, operateTask } from "../tasks.ts";

test("a character that failed twice is deleted with both tries", async () => {
  const host = await openCharacterWorkshop(await temporaryFolder(), () => undefined);
  onTestFinished(() => host.stop());
  const context = { owner: "ann", host };
  await host.stop();
  const [first = "", last = ""] = ["1", "2"].map((digit) => digit.repeat(24));
  for (const [id, recoverySource] of [[first], [last, first]])
    await save(`${host.userRoot}/jobs/${id}/job.json`, { id, name: "剑士", state: "failed", recoverySource });
  await host.start("ann");
  expect((await collectTasks(context)).tasks).toMatchObject([{ id: last }]);
  const remove = { action: "delete", system: "skeleton", id: last, payload: { confirmed: true } } as const;
  expect(await operateTask({ ...context, ...remove })).toMatchObject({ deleted: true });
  expect((await collectTasks(context)).tasks).toEqual([]);
});
