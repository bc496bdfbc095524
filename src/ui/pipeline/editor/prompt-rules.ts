/** Ends a prompt for one picture: agents like to go on drawing. */
export const onceOnly = (file: string, tool = "内置生图工具"): string =>
  `【执行纪律】只调用一次${tool}，只产出 \`${file}\` 这一张图，完成后立即结束；禁止编写 Python 或 Shell 绘图脚本，禁止反复试画。`;
