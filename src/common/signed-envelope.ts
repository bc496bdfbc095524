import { createPublicKey, verify } from "node:crypto";

export interface SignedEnvelope {
  /** Base64 of the document's bytes. */
  readonly payload: string;
  /** Base64 of the Ed25519 signature over those bytes, not over the base64 text. */
  readonly signature: string;
}

export interface EnvelopeRule {
  /** The client's shipped public key, as PEM text. */
  readonly key: string;
  /** How many characters of base64 the payload may have. */
  readonly longest?: number;
  readonly malformed: string;
  readonly forged: string;
}

/** Answers the document of a signed envelope. Nothing in it is looked at before its signature has held. */
export function openEnvelope(envelope: unknown, rule: EnvelopeRule): unknown {
  const { payload, signature } = (envelope ?? {}) as Partial<Record<keyof SignedEnvelope, unknown>>;
  if (
    typeof payload !== "string" ||
    typeof signature !== "string" ||
    payload.length > (rule.longest ?? Infinity)
  )
    throw new Error(rule.malformed);
  const bytes = Buffer.from(payload, "base64");
  if (!verify(null, bytes, createPublicKey(rule.key), Buffer.from(signature, "base64")))
    throw new Error(rule.forged);
  return JSON.parse(bytes.toString("utf8"));
}
