import type { Readable } from "node:stream";

/** Hands over every complete line of UTF-8 text as it arrives, without its line feed. A line may come in thousands of
 * pieces and hold many megabytes: each byte is looked at once. */
export function readLines(stream: Readable, onLine: (line: string) => void): void {
  let pieces: Buffer[] = [];
  stream.on("data", (piece: Buffer) => {
    let start = 0;
    for (let end = piece.indexOf(10); end >= 0; end = piece.indexOf(10, start)) {
      pieces.push(piece.subarray(start, end));
      const line = (pieces.length === 1 ? pieces[0] : Buffer.concat(pieces))?.toString("utf8") ?? "";
      pieces = [];
      start = end + 1;
      onLine(line);
    }
    if (start < piece.length) pieces.push(piece.subarray(start));
  });
}
