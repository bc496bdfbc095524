import { expect, test } from "vitest";
import { genreOf } from "./scene.ts";

test("a brief gets the world that it speaks of most, else that of its art style", () => {
  const worlds = {
    "三国争霸，攻城略地": "三国沙场",
    经营一家咖啡馆: "都市生活",
    足球联赛: "足球场",
    跳绳比赛和体操: "体育竞技",
    "龙宫探宝，深海冒险": "海底世界",
    侏罗纪恐龙岛: "远古丛林",
    雨夜霓虹的城市: "赛博朋克",
    丧尸围城后的末日: "末日废土",
    都市修仙: "仙侠",
    像素农场: "农场经营",
    九霄问道: "仙侠",
    "背景换成雪夜，按钮材质改为冰晶": "冰雪王国",
  };
  const found = Object.keys(worlds).map((brief) => [brief, genreOf(brief, "国风手绘")]);
  expect(Object.fromEntries(found)).toEqual(worlds);
  expect(genreOf("做一个好看的主界面", "写实")).toBe("晴空原野");
});
