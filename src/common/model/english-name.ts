import { UI_CN_TO_EN_ENTRIES } from "./english-words.ts";

/** A name in English, as programs like it: 开始游戏按钮 is start_game_btn. What has no word in the list is left out. */
export function toEnglishSlug(text: string, otherwise = "layer"): string {
  let rest = text.trim();
  if (rest === "") return otherwise;
  for (const [chinese, english] of UI_CN_TO_EN_ENTRIES) rest = rest.replaceAll(chinese, ` ${english} `);
  const tokens = rest.split(/[^a-z0-9]+/i).filter(Boolean);
  const said = tokens.filter((token, i) => token.toLowerCase() !== tokens[i - 1]?.toLowerCase());
  return said.join("_") || (otherwise || "layer").replaceAll(/[^a-z0-9_]+/gi, "_");
}

/** Puts an underscore for whatever is not English, and none at the ends. */
export const enforceAsciiEnglish = (text: string, otherwise: string): string =>
  text
    .replaceAll(/[^a-z0-9_@.\-\s[\]()]+/gi, "_")
    .replaceAll(/([_-])\1+/g, "$1")
    .replaceAll(/^[_\-.\s]+|[_\-.\s]+$/g, "") || otherwise;
