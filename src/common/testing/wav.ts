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
