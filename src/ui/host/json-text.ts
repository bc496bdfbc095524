/** JSON that is sent as it lies ready: one value, or the elements of a list. */
export type ReadyJson = Uint8Array | readonly Uint8Array[];

/** An object of ready members. Libraries of some megabytes are answered without being made into text again. */
export function objectOf(members: Readonly<Record<string, ReadyJson>>): Buffer {
  const pieces = Object.entries(members).flatMap(([name, value], index) => [
    Buffer.from(`${index > 0 ? "," : ""}${JSON.stringify(name)}:`),
    ...(value instanceof Uint8Array ? [value] : listPieces(value)),
  ]);
  return Buffer.concat([Buffer.from("{"), ...pieces, Buffer.from("}")]);
}

const COMMA = Buffer.from(",");

const listPieces = (elements: readonly Uint8Array[]): Uint8Array[] => [
  Buffer.from("["),
  ...elements.flatMap((element, index) => (index > 0 ? [COMMA, element] : [element])),
  Buffer.from("]"),
];

export const readyJson = (value: unknown): Buffer => Buffer.from(JSON.stringify(value));
