/** Lets a WAV file name its format the short way. Many programs write 24 bits with the extended head, which Godot doesn't
 * read. Other sounds stay as they are. */
export function plainWave(bytes: Buffer): Buffer {
  const format = bytes.indexOf("fmt ", 12) + 8;
  const isWave = bytes.toString("latin1", 0, 4) === "RIFF" && format > 8 && bytes.length > format + 40;
  if (isWave && bytes.readUInt16LE(format) === 0xfffe) bytes.copyWithin(format, format + 24, format + 26);
  return bytes;
}
