/** How people begin a request, before they come to what they want. */
const OPENING =
  /^(?:给[^，。做]{1,4}做的|请|帮我|为我|给我|我们?想|想(?=[要做]))*(?:(?:参考|结合|根据)[^，。,]*[，。,]\s*)?(?:生成|创作|制作|设计|(?:写|做|来|要)(?=[个一几两三\d]))?(?:个(?!人)|[一几两三\d]+ ?[首段个条声种款])?(?:关于)?/;
const wordsOf = new Intl.Segmenter("zh", { granularity: "word" });

/** A name out of a wish: the whole words of its first clause that there is room for. A Chinese character takes that of
 * two letters. */
export function titleOf(wish: string, room: number): string {
  const clause =
    wish
      .trim()
      .replace(OPENING, "")
      .split(/[，。！？；：、,.!?;:\n]/)[0] ?? "";
  const longest = /[\u3400-\u9fff]/.test(clause) ? room : room * 2;
  const words = [...wordsOf.segment(clause)];
  const ends = words.flatMap(({ segment, index }, at) => {
    // Between two single characters there may be a word that the dictionary lacks.
    const isSure = segment.length > 1 || words[at + 1]?.segment.length !== 1;
    return isSure && index + segment.length <= longest ? [index + segment.length] : [];
  });
  const end = Math.max(0, ...ends);
  return clause.slice(0, end || longest).replace(/[\s的与和在]+$/, "");
}
