import { generateKeyPairSync, sign } from "node:crypto";
import { expect, test } from "vitest";
import { openEnvelope } from "./signed-envelope.ts";

const { publicKey, privateKey } = generateKeyPairSync("ed25519");
const rule = {
  key: publicKey.export({ type: "spki", format: "pem" }).toString(),
  longest: 40,
  malformed: "malformed",
  forged: "forged",
};
const sealed = (text: string, signed = Buffer.from(text)) => ({
  payload: Buffer.from(text).toString("base64"),
  signature: sign(null, signed, privateKey).toString("base64"),
});

test("opens what was signed, and nothing else", () => {
  const good = sealed('{"version":"1.2.3"}');
  expect(openEnvelope(good, rule)).toEqual({ version: "1.2.3" });

  for (const [envelope, message] of [
    [null, "malformed"],
    [{ payload: good.payload }, "malformed"],
    [sealed(JSON.stringify("x".repeat(40))), "malformed"],
    [{ ...good, payload: sealed('{"version":"1.2.4"}').payload }, "forged"],
    [{ ...good, signature: "" }, "forged"],
    [sealed("{}", Buffer.from(Buffer.from("{}").toString("base64"))), "forged"],
    [sealed("{"), /JSON/],
  ] as const)
    expect(() => openEnvelope(envelope, rule)).toThrow(message);
});
