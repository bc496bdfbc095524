import { type SpawnOptions, spawn } from "node:child_process";
import { endTree, ownTree } from "./process-tree.ts";

export interface RunOptions extends Omit<SpawnOptions, "stdio" | "detached" | "signal"> {
  /** Milliseconds after which the program and all that it started are ended. */
  readonly limit: number;
  /** How many bytes each output stream may bring; more ends the program. */
  readonly cap: number;
}

export interface Output {
  readonly stdout: string;
  readonly stderr: string;
  /** Both, in the order in which they arrived. */
  readonly both: string;
}

/** Why a run gave no result; it carries whatever the program had said until then. */
export class RunError extends Error implements Output {
  override readonly name = "RunError";
  readonly stdout: string;
  readonly stderr: string;
  readonly both: string;

  constructor(message: string, output: Output) {
    super(message);
    this.stdout = output.stdout;
    this.stderr = output.stderr;
    this.both = output.both;
  }
}

/** Runs a short program without input to its end and answers what it printed; every other end is a `RunError`. */
export function runProgram(
  command: string,
  args: readonly string[],
  { limit, cap, ...options }: RunOptions,
): Promise<Output> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, { ...options, ...ownTree, stdio: ["ignore", "pipe", "pipe"] });
    const pieces: { readonly from: "stdout" | "stderr"; readonly bytes: Buffer }[] = [];
    const written = (from?: "stdout" | "stderr") =>
      Buffer.concat(
        pieces.filter((piece) => !from || piece.from === from).map((piece) => piece.bytes),
      ).toString();
    let ended = false;
    const end = (failure?: string) => {
      if (ended) return;
      ended = true;
      clearTimeout(timer);
      const output = { stdout: written("stdout"), stderr: written("stderr"), both: written() };
      if (failure === undefined) resolve(output);
      else reject(new RunError(failure, output));
    };
    const stop = (reason: string) => {
      if (!ended) endTree(child);
      end(reason);
    };
    const timer = setTimeout(stop, limit, `${command} took longer than ${limit} ms`);
    for (const from of ["stdout", "stderr"] as const) {
      let size = 0;
      child[from]?.on("data", (bytes: Buffer) => {
        size += bytes.length;
        if (size <= cap) pieces.push({ from, bytes });
        else stop(`${command} printed more than ${cap} bytes`);
      });
    }
    child.on("error", (error) => end(error.message));
    child.on("close", (code, signal) =>
      end(code === 0 ? undefined : `${command} ended with ${code ?? signal}`),
    );
  });
}
