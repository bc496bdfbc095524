/** How people begin a request, before they come to what they want. */
const OPENING =
  /^(?:请|帮我|为我|给我)*(?:(?:参考|结合|根据)[^，。,]*[，。,]\s*)?(?:生成|创作|制作|(?:写|做|来|要)(?=[一几两三\d]))?(?:[一几两三\d]+ ?[首段个条声种])?/;

/** A name out of a wish: its first clause, as far as there is room. A Chinese character takes that of two letters. */
export function titleOf(wish: string, room: number): string {
  const clause =
    wish
      .trim()
      .replace(OPENING, "")
      .split(/[，。！？；：、,.!?;:\n]/)[0] ?? "";
  if (/[\u3400-\u9fff]/.test(clause)) return clause.slice(0, room);
  return clause.length > room * 2 ? clause.slice(0, room * 2).replace(/\s+\S*$/, "") : clause;
}
