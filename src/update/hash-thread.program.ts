// Runs in a thread of its own: answers each file's path with its size and digest.
import { createHash } from "node:crypto";
import { closeSync, openSync, readSync } from "node:fs";
import { parentPort } from "node:worker_threads";
import type { FileDigest } from "../common/sha256.ts";

const piece = Buffer.allocUnsafe(1 << 20);

parentPort?.on("message", (file: string) => {
  try {
    parentPort?.postMessage({ digest: hash(file) });
  } catch (error) {
    // A cloned error would lose the file system's code.
    const { message, code } = error as NodeJS.ErrnoException;
    parentPort?.postMessage({ failure: { message, code } });
  }
});

function hash(file: string): FileDigest {
  const digest = createHash("sha256");
  const handle = openSync(file, "r");
  try {
    let bytes = 0;
    for (let read = -1; read !== 0; bytes += read) {
      read = readSync(handle, piece);
      digest.update(piece.subarray(0, read));
    }
    return { bytes, sha256: digest.digest("hex") };
  } finally {
    closeSync(handle);
  }
}
