export interface NameRule {
  /** How many characters the whole name may have. */
  readonly longest?: number;
  /** Refuses what means something in an address or a Windows file pattern: `% ? # * < > | "`. */
  readonly plain?: boolean;
  /** Refuses parts that end in a dot or a space, which Windows drops. */
  readonly exactEnds?: boolean;
  /** Refuses Windows' device names; "all" those written with a raised digit too, such as `com¹`. */
  readonly devices?: "plain" | "all";
}

const DEVICES = {
  plain: /^(con|prn|aux|nul|(com|lpt)[1-9])(\.|$)/i,
  all: /^(con|prn|aux|nul|(com|lpt)[1-9¹²³])(\.|$)/i,
};

/** Whether a name from outside, with slashes between its parts, stays below the folder it is joined to. Backslashes,
 * colons, control characters and the parts "", "." and ".." never pass. */
export function isRelativeName(name: unknown, rule: NameRule = {}): name is string {
  if (typeof name !== "string" || name.length > (rule.longest ?? Infinity)) return false;
  // oxlint-disable-next-line no-control-regex -- control characters are what it looks for
  if (/[\\:\u0000-\u001f]/.test(name) || (rule.plain && /[%?#*<>|"]/.test(name))) return false;
  return name
    .split("/")
    .every(
      (part) =>
        part !== "" &&
        part !== "." &&
        part !== ".." &&
        !(rule.exactEnds && /[. ]$/.test(part)) &&
        !(rule.devices && DEVICES[rule.devices].test(part)),
    );
}
