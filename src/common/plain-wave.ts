/** Lets Godot play a WAV file as the editor does. It doesn't read the extended head that many programs write for 24 bits,
 * and would repeat a sound with loop points for ever. Other sounds stay as they are. */
export function plainWave(bytes: Buffer): Buffer {
  if (bytes.toString("latin1", 0, 4) !== "RIFF") return bytes;
  for (let at = 12; at + 10 <= bytes.length;) {
    const chunk = bytes.toString("latin1", at, at + 4);
    const size = bytes.readUInt32LE(at + 4);
    const body = at + 8;
    if (chunk === "fmt " && bytes.readUInt16LE(body) === 0xfffe) bytes.copyWithin(body, body + 24, body + 26);
    if (chunk === "smpl") bytes.write("JUNK", at);
    at = body + size + (size % 2);
  }
  return bytes;
}
