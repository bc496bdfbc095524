// oxlint-disable-next-line no-control-regex -- control sequences are what it looks for
const SEQUENCES = /\u001b\[[0-9;?]*[ -/]*[@-~]|\u001b\][\s\S]*?(?:\u0007|\u001b\\)/g;

/** What a program printed for a terminal, as plain lines. */
export const stripAnsi = (text: string): string => text.replace(SEQUENCES, "").replace(/\r\n?/g, "\n");
