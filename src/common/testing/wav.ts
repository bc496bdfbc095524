/** A sound file that holds one level, from -1 to 1, all the time. */
export function wav(seconds = 1, level = 0): Buffer {
  const bytes = Math.round(seconds * 8000);
  const file = Buffer.alloc(44 + bytes, 128 + Math.round(level * 127));
  file.write("RIFF", 0);
  file.writeUInt32LE(36 + bytes, 4);
  file.write("WAVEfmt ", 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(8000, 24);
  file.writeUInt32LE(8000, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write("data", 36);
  file.writeUInt32LE(bytes, 40);
  return file;
}

/** The same sound with the head that many programs write for 24 bits, and with loop points. */
export function elaborate(wave: Buffer): Buffer {
  const more = Buffer.alloc(24); // its own length, the bits, the speakers, and a format of 16 bytes
  more.writeUInt16LE(22, 0);
  more.writeUInt16LE(1, 8);
  const loop = Buffer.alloc(8 + 60);
  loop.write("smpl");
  loop.writeUInt32LE(60, 4);
  loop.writeUInt32LE(1, 36);
  const extended = Buffer.concat([wave.subarray(0, 36), more, wave.subarray(36), loop]);
  extended.writeUInt32LE(extended.length - 8, 4);
  extended.writeUInt32LE(40, 16);
  extended.writeUInt16LE(0xfffe, 20);
  return extended;
}
