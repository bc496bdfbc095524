/** What can be made to go another way than usual, to see how the client takes it. */
const switches = {
  fast: "no pauses at all",
  slow: "several seconds a step",
  prose: "answers with plain words and does nothing",
  "no-files": "claims to write files and writes none",
  copy: "a picture is a copy of the first reference",
  elsewhere: "a picture lies in a folder of the agent's own, and only its path is told",
  inline: "a picture comes as text, in no file",
  "no-pictures": "the picture tool's quota is used up, as the last message tells",
  failed: "the turn fails",
  quota: "the turn fails since the account's limit is reached",
  disconnect: "the program ends in the middle of a turn",
  "signed-out": "nobody is signed in",
} as const;

export type Switch = keyof typeof switches;

const isSwitch = (name: string): name is Switch => Object.hasOwn(switches, name);

/**
 * The switches that hold: for the whole program those named in `PRACTICE_AGENT`, parted by commas, and for one
 * turn also those that its prompt names, as in `practice:slow`.
 */
export function switchesOf(prompt = ""): ReadonlySet<Switch> {
  const named = (process.env.PRACTICE_AGENT ?? "").split(",").map((name) => name.trim());
  for (const [, name] of prompt.matchAll(/\bpractice:([a-z-]+)/g)) named.push(name ?? "");
  return new Set(named.filter(isSwitch));
}

/** What the user wants besides. A design that nobody named is called by its wish, up to the colon. */
export const withoutSwitches = (prompt: string): string =>
  prompt.includes("practice:") ? prompt.replaceAll(/ *\bpractice(?::[a-z-]+|$)/gm, "") : prompt;
