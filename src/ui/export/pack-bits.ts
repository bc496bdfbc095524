// PackBits: a head byte from 0 to 127 stands before that many bytes and one more; one from 129 to 255 says that the
// next byte comes 257 minus head times; 128 means nothing.

const LONGEST = 128;

/** The most that a row of this length can take. */
export const packedAtMost = (length: number): number => length + Math.ceil(length / LONGEST);

/** Packs `length` bytes, each `step` behind the last, and answers where it stopped in the target. A picture's channel
 * is packed where it lies, since taking it out first would cost as much as the packing. */
export function packBits(
  source: Uint8Array,
  start: number,
  length: number,
  step: number,
  target: Uint8Array,
  at: number,
): number {
  const end = start + length * step;
  let from = start;
  let to = at;
  while (from < end) {
    const value = source[from] ?? 0;
    const limit = Math.min(end, from + LONGEST * step);
    let next = from + step;
    while (next < limit && source[next] === value) next += step;
    const run = (next - from) / step;
    if (run > 1) {
      target[to++] = 257 - run;
      target[to++] = value;
    } else {
      const head = to++;
      target[to++] = value;
      while (next < limit) {
        const copied = source[next] ?? 0;
        // Two equal bytes are no shorter as a run, so only three end what is copied.
        if (next + 2 * step < end && source[next + step] === copied && source[next + 2 * step] === copied)
          break;
        target[to++] = copied;
        next += step;
      }
      target[head] = (next - from) / step - 1;
    }
    from = next;
  }
  return to;
}

export function encodePackBitsRow(bytes: Uint8Array, start = 0, length = bytes.length - start): Uint8Array {
  const packed = new Uint8Array(packedAtMost(length));
  return packed.slice(0, packBits(bytes, start, length, 1, packed, 0));
}

/** Exactly `length` bytes; those that the packed ones don't reach stay zero. */
export function decodePackBits(packed: Uint8Array, length: number): Uint8Array {
  const bytes = new Uint8Array(length);
  let at = 0;
  for (let from = 0; from < packed.length && at < length;) {
    const head = packed[from++] ?? 0;
    if (head < 128) {
      const literal = packed.subarray(from, from + Math.min(head + 1, length - at));
      bytes.set(literal, at);
      from += head + 1;
      at += head + 1;
    } else if (head > 128) {
      bytes.fill(packed[from++] ?? 0, at, at + 257 - head);
      at += 257 - head;
    }
  }
  return bytes;
}
