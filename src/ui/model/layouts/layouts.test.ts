import { describe, expect, test } from "vitest";
import { complaintsAbout, layOut, SHARED_TRAITS } from "../../testing/layout-rules.ts";
import { PROMISED_LAYOUTS } from "../../testing/layout-table.ts";
import { LAYOUTS_BY_KIND } from "./library.ts";

for (const [kind, layouts] of Object.entries(LAYOUTS_BY_KIND))
  describe(kind, () => {
    const promised = PROMISED_LAYOUTS.filter((layout) => layout.kind === kind);
    for (const layout of layouts)
      test(layout.id, () => {
        const wanted = promised.find(({ id }) => id === layout.id);
        expect(wanted, "not in the table").toBeDefined();
        if (wanted) expect(complaintsAbout(layOut(layout), wanted)).toEqual([]);
      });

    test("what the ten have in common", () => {
      expect(layouts.map(({ id }) => id)).toEqual(promised.map(({ id }) => id));
      for (const [of, trait, number, shows] of SHARED_TRAITS)
        if (of === kind)
          expect(`${layouts.map(layOut).filter(shows).length} × ${trait}`).toBe(`${number} × ${trait}`);
    });
  });
