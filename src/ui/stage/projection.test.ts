import fc from "fast-check";
import { expect, test } from "vitest";
import type { UiWidget } from "../contract.ts";
import { normalizeWidget } from "../model/widget.ts";
import {
  _focalDistForBox,
  _project3dOffset,
  _projectPointForWidget,
  _unprojectPointForWidget,
} from "./projection.ts";

test("the nearer edge of a turned widget is drawn larger", () => {
  expect([_focalDistForBox(100, 50), _focalDistForBox(1000, 600)]).toEqual([640, expect.closeTo(2740.55, 1)]);
  const heightAt = (x: number) => {
    const [top, bottom] = [-50, 50].map((y) => _project3dOffset(x, y, 0, 30, 0, 640));
    return { wp: top?.wp, height: (bottom?.y ?? 0) - (top?.y ?? 0) };
  };
  expect(heightAt(-100)).toEqual({ wp: 0.921875, height: expect.closeTo(108.5, 1) });
  expect(heightAt(100)).toEqual({ wp: 1.078125, height: expect.closeTo(92.8, 1) });
  expect(_project3dOffset(0, -50, 0, 0, 90)).toMatchObject({ x: expect.closeTo(50), y: expect.closeTo(0) });
});

const angle = (most: number) => fc.double({ min: -most, max: most, noNaN: true });
const turned = (id: string, parentId: string) =>
  fc
    .record({ rotX: angle(60), rotY: angle(60), rotZ: angle(180), x: fc.integer({ max: 400, min: 0 }) })
    .map((fields) => normalizeWidget({ ...fields, id, parentId, y: 100, w: 200, h: 120 }));

test("what lies under a point is found again through all turned ancestors", () => {
  const part = fc.double({ min: 0, max: 1, noNaN: true });
  fc.assert(
    fc.property(
      turned("child", "parent"),
      turned("parent", ""),
      part,
      part,
      (child, parent, across, down) => {
        const byId = new Map<string, UiWidget>([child, parent].map((widget) => [widget.id, widget]));
        const place = { x: child.x + across * child.w, y: child.y + down * child.h };
        const seen = _projectPointForWidget(child, place.x, place.y, byId);
        expect(_unprojectPointForWidget(child, seen.x, seen.y, byId)).toEqual({
          x: expect.closeTo(place.x, 4),
          y: expect.closeTo(place.y, 4),
        });
      },
    ),
  );
});
