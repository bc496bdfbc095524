// Which page of a game somebody asks for, if not the game itself.
import { GAMES, gameOf } from "./games.ts";
import { isPageName, pageKindOf, type PageKind } from "./pages.ts";

/** How briefs name a page. */
const NAMED = [
  /(?:的|游戏)(?!故事|冒险)([^的，。,\s]{2,8}?)(?:界面|页面|画面|面板)?(?=[，。,\n]|$)/,
  /(?:^|[，。,\s])([^的，。,\s]{2,6}?)(?<!主)(?:界面|页面|面板|弹窗)(?=[，。,\s]|$)/,
  /([a-z]+(?: [a-z]+)?) (?:screen|page|menu|panel)\b/i,
];

/** What the page is called: "排行榜" in "足球游戏的排行榜", "设置" in "设置界面". What a story is about isn't one. */
export function pageIn(brief: string): string {
  const [first = ""] = brief.trim().split(/[，。,\s]/);
  // "贸易" alone is a game, though games have such a page too.
  const isGame = GAMES.some((game) => gameOf(game).words.split("|").includes(first));
  if (isPageName(first) && !isGame) return first;
  const named = NAMED.map((page) => page.exec(brief)?.[1] ?? "");
  return named.find((name) => pageKindOf(name) !== "general") ?? "";
}

/** Whether a brief is for such a page: who wants a game that has items, or one about raising pets, wants the game. */
export function asksFor(brief: string, kind: PageKind): boolean {
  const about = brief.replace(/(?:要有|有|包含|包括|需要|加上).*|养成/g, "");
  return [about, pageIn(brief)].some((said) => pageKindOf(said) === kind);
}
