import { expect, test } from "vitest";
import { lookFor } from "./templates.ts";

test("a look follows the brief's own words before those of the nearest template", () => {
  expect(lookFor("红色长发的女侠，黑色披风，金色眼睛，白色衣服，拿一把长枪")).toMatchObject({
    hair: "long",
    hairColor: "#b8323c",
    eyes: "#e0b440",
    colors: ["#eeeae0", "#2c2c38", expect.any(String)],
    weapon: "spear",
    cape: true,
  });
  expect(lookFor("穿金色盔甲的剑客")).toMatchObject({
    outfit: "armor",
    colors: ["#e0b440", expect.any(String), "#e0b440"],
  });
  expect(lookFor("空手的光头骑士")).toMatchObject({ hair: "bald", weapon: "none", outfit: "armor" });
});
