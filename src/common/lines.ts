export interface LineCutter {
  /** Takes the next piece of text and gives out every line that it completes. */
  push(text: string): void;
  /** Gives out what stands after the last line feed, when there is something. */
  end(): void;
}

/**
 * Cuts text that arrives in pieces into lines, at line feeds alone: JSON may hold the other separators that
 * Node's readline cuts at. A line of many megabytes costs no more than its length, however small its pieces.
 * `line` must not throw: the rest of its piece would be lost.
 */
export function cutLines(line: (text: string) => void): LineCutter {
  let begun: string[] = [];
  const complete = (last: string) => {
    const whole = begun.length === 0 ? last : begun.join("") + last;
    begun = [];
    line(whole);
  };
  return {
    push(text) {
      let from = 0;
      for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", from)) {
        complete(text.slice(from, at));
        from = at + 1;
      }
      if (from < text.length) begun.push(text.slice(from));
    },
    end() {
      if (begun.length > 0) complete("");
    },
  };
}
