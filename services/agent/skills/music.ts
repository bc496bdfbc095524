import { readFile } from "node:fs/promises";
import { PNG } from "pngjs";
import type { Skill } from "../skill.ts";
import { composeMusic } from "./music/compose.ts";

/** Writes scores for the audio workshop: a tune over chords, with a figure, a bed and a bass. */
export const music: Skill = {
  fits: (prompt) => prompt.includes("【可用乐器】"),
  async work(job) {
    const { prompt, images } = job;
    const [picture] = images;
    const asked = prompt.slice(prompt.lastIndexOf("【用户补充需求】") + 8).trim();
    await job.say(picture ? "我先看画面的明暗与题材，再定调式。" : "我先定和弦进行，再写主旋律。");
    // The workshop asks in words of its own when its user gave nothing but a picture.
    const wish = picture && asked.startsWith("请结合参考图片") ? await sceneOf(picture) : asked;
    const number = (name: string) => Number(new RegExp(`"${name}": (\\d+)`).exec(prompt)?.[1]);
    const [, category] = /"category": "([^"]*)"/.exec(prompt) ?? [];
    return JSON.stringify(composeMusic(wish, number("bars") || 8, number("bpm"), category), null, 2);
  },
};

/** What a picture shows, as far as its average colour tells; other kinds than PNG are not looked into. */
async function sceneOf(file: string): Promise<string> {
  const bytes = await readFile(file);
  if (bytes[0] !== 0x89) return "画中一景，随画面起伏";
  const { data } = PNG.sync.read(bytes);
  const sum = [0, 0, 0];
  for (let at = 0; at < data.length; at += 4)
    for (const channel of [0, 1, 2]) sum[channel]! += data[at + channel] ?? 0;
  const [red = 0, green = 0, blue = 0] = sum.map((each) => each / (data.length / 4));
  if (red > 1.3 * Math.max(green, blue)) return "烽烟战场，赤色天光里的对决";
  if (red + green + blue < 240) return "深夜秘境，暗处藏着微光";
  if (green > Math.max(red, blue)) return "青山竹径，绿意里缓步而行";
  return blue > red ? "晴空远城，云影掠过街市" : "暖阳小镇，日光铺满石路";
}
