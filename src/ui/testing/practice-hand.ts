import { runTurn } from "../../../services/agent/turn.ts";
import type { Hand } from "./open-split.ts";
import { design } from "./prompts.ts";

/** The practice agent at work, without its pauses. */
export const practiceHand = async ({
  prompt,
  cwd,
  imagePaths = [],
}: Pick<Parameters<Hand>[0], "prompt" | "cwd" | "imagePaths">): Promise<void> => {
  const said: string[] = [];
  const { status } = await runTurn(
    { prompt: `${prompt}\npractice:fast`, folder: cwd, images: imagePaths, mayWrite: true },
    { text: (piece) => void said.push(piece), file: () => () => undefined },
    new AbortController().signal,
  );
  if (status !== "completed") throw new Error(said.join(""));
};

/** Has it draw a main screen as `concept.png` in a folder. */
export const practiceDesign = (
  cwd: string,
  name: string,
  wish: string,
  size: { readonly width: number; readonly height: number },
): Promise<void> => practiceHand({ cwd, prompt: design({ name, prompt: wish }, size) });
