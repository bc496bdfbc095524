import { expect, test } from "vitest";
import { serveTutorialAsset } from "./tutorial-serve.ts";

test("pages get the tutorial's files and pictures, and nothing beside its folder", async () => {
  for (const [name, status, type] of [
    ["tutorial-modal.js", 200, "text/javascript; charset=utf-8"],
    ["tutorial-data.js", 200, "text/javascript; charset=utf-8"],
    ["tutorial-animations.js", 200, "text/javascript; charset=utf-8"],
    ["tutorial-guide.css", 200, "text/css; charset=utf-8"],
    ["screenshots/ui-editor.jpg", 200, "image/jpeg"],
    ["screenshots/map-library.jpg", 404, "text/plain; charset=utf-8"],
    ["tutorial%2Dmodal.js", 404, "text/plain; charset=utf-8"],
    ["", 403, "text/plain; charset=utf-8"],
    ["/tutorial-modal.js", 403, "text/plain; charset=utf-8"],
    ["../page/tutorial-modal.js", 403, "text/plain; charset=utf-8"],
    ["D:tutorial-modal.js", 403, "text/plain; charset=utf-8"],
    ["screenshots\\ui-editor.jpg", 403, "text/plain; charset=utf-8"],
  ] as const) {
    const reply = await serveTutorialAsset(`/tutorial/${name}`);
    expect({ name, status: 200, ...reply }).toMatchObject({ name, status, type });
  }
  await expect(serveTutorialAsset("/tutorial/screenshots")).rejects.toThrow("EISDIR");
});
