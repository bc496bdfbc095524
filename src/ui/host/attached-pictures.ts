// What the agent is told of the pictures that go along with its prompt.
import path from "node:path";

/** By the beginnings of the names that pictures have in a job's folder, where the prompts speak of them. */
const MEANINGS = [
  ["main_approved_concept", "已确认的主界面设计图，画风以它为准"],
  ["main_style_ref", "主界面设计图，只供对照画风"],
  ["approved_concept", "已确认的设计图"],
  ["widget_source", "要处理的部件原图"],
  ["concept_ref", "已有的界面设计图，画风以它为准"],
  ["page_ref", "目标页面现在的设计图"],
  ["icon_ref", "这个图标现在的样子"],
  ["map_ref", "绑定的参考地图"],
  ["page_regen_ref", "用户为本页给的参考图"],
  ["login_ref", "用户为登录页给的参考图"],
  ["login_layout_guide", "登录页的布局线框，只定位置"],
  ["subpage_layout_guide", "本页的布局线框，只定位置"],
  ["layout_guide", "布局线框，只定位置"],
  ["composite", "图层叠回背景的样子"],
  ["diff_heat", "差异热力图，红色处与设计图不同"],
  ["contact", "每张贴图单独的样子"],
  ["clean_bg", "去掉界面后的背景"],
] as const;

const meaningOf = (label: string): string =>
  MEANINGS.find(([beginning]) => label.startsWith(beginning))?.[1] ?? "用户给的参考图";

export const labelOfFile = (file: string): string => path.parse(file).name;

/** Ends a prompt: names its pictures in their order, with what each is for, and those that the prompt only speaks of. */
export function attachedPictures(prompt: string, labels: readonly string[]): string {
  if (labels.length === 0) return "";
  const told = labels.map((label) => `${label}（${meaningOf(label)}）`);
  const named = prompt.match(/\b\w+_ref\b|\b\w*layout_guide\b/g) ?? [];
  const absent = [...new Set(named)].filter((label) => !labels.includes(label));
  const without = absent.length > 0 ? `本次没有 ${absent.join("、")}，不必理会。` : "";
  return `\n附图依次为：${told.join("、")}。${without}`;
}
