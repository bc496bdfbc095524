const RATE = 48_000;
const MOST_LAYERS = 16;

interface Timed {
  readonly startMs: number;
}

/** Lays a sound's layers round a circle, again and again, so that it neither begins nor ends. */
export function aroundLoop<Layer extends object>(layers: readonly Layer[], seconds: number) {
  const turns = Math.max(1, Math.min(8, Math.floor(MOST_LAYERS / layers.length)));
  return layers.flatMap((layer, place) =>
    Array.from({ length: turns }, (_, turn): Layer & Timed => ({
      ...layer,
      startMs: Math.round((1000 * seconds * (turn + place / layers.length)) / turns),
    })),
  );
}

/** Folds what a sound file has after the loop's end over its start, and tells players where to go on. The file is one of
 * the engines': 16 bits, two channels, the sound right after the head. */
export function foldLoop(file: Buffer, seconds: number): Buffer {
  const sound = file.subarray(44, 44 + file.readUInt32LE(40));
  const frames = Math.min(sound.length / 4, seconds * RATE);
  const folded = new Float64Array(frames * 2);
  for (let at = 0; at < sound.length / 2; at++) folded[at % folded.length]! += sound.readInt16LE(at * 2);
  const peakOf = (values: Iterable<number>) => {
    let peak = 1;
    for (const value of values) peak = Math.max(peak, Math.abs(value));
    return peak;
  };
  const before = peakOf(new Int16Array(Uint8Array.from(sound).buffer));
  const gain = Math.min(1, before / peakOf(folded));

  const size = folded.length * 2;
  const loop = Buffer.alloc(44 + size + 68);
  file.copy(loop, 0, 0, 44);
  loop.writeUInt32LE(loop.length - 8, 4);
  loop.writeUInt32LE(size, 40);
  for (const [at, value] of folded.entries()) loop.writeInt16LE(Math.round(value * gain), 44 + at * 2);
  const sampler = 44 + size;
  loop.write("smpl", sampler);
  loop.writeUInt32LE(60, sampler + 4);
  loop.writeUInt32LE(Math.round(1e9 / RATE), sampler + 16);
  loop.writeUInt32LE(60, sampler + 20);
  loop.writeUInt32LE(1, sampler + 36); // one loop: from the first frame to the last
  loop.writeUInt32LE(frames - 1, sampler + 56);
  return loop;
}
