/** How people begin a request, before they come to what they want. */
const OPENING =
  /^(?:给[^，。做]{1,4}做的|我?想要|我要|请|帮我|为我|给我|就|我们?想|想(?=[要做]))*(?:(?:参考|结合|根据)[^，。,]*[，。,]\s*)?(?:生成|创作|制作|设计|(?:写|做|来|要)(?=[个一几两三那这\d]))?(?:个(?!人)|[一几两三那这\d]+ ?[首段个条声种款])?(?:关于)?/;
const ENGLISH_OPENING = /^(?:(?:please|i want|i need|give me|make|create|the|an?|some)\s+)+/i;
/** Words that nothing ends with. */
const UNENDED = /(?:\s+(?:on|in|at|of|for|to|from|with|and|or|by|the|an?|that|which|is|then|out))+$/i;
const wordsOf = new Intl.Segmenter("zh", { granularity: "word" });

/** A name out of a wish: the whole words of its first clause that there is room for. A Chinese character takes that of
 * two letters and more. */
export function titleOf(wish: string, room: number): string {
  const clause =
    wish
      .trim()
      .replace(OPENING, "")
      .replace(ENGLISH_OPENING, "")
      .replace(/^[a-z]{1,3}[:：]\s*/i, "") // "UI: "
      .replace(/^[的了]|[“”"「」『』]/g, "")
      .split(/[，。！？；：、,!?;:\n]|\.(?!\d)/)[0] ?? "";
  const longest = /[\u3400-\u9fff]/.test(clause) ? room : room * 2.5;
  const words = [...wordsOf.segment(clause)];
  const ends = words.flatMap(({ segment, index }, at) => {
    // Between two single characters there may be a word that the dictionary lacks.
    const isSure = segment.length > 1 || words[at + 1]?.segment.length !== 1;
    return isSure && index + segment.length <= longest ? [index + segment.length] : [];
  });
  const end = Math.max(0, ...ends);
  return clause
    .slice(0, end || longest)
    .replace(/的那种$|的(?:那种)?声音$|[\s的与和在]+$/, "")
    .replace(UNENDED, "");
}
