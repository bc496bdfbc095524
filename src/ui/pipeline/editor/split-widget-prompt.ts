// What the agent is told that takes a single widget apart.
import type { UiWidget } from "../../contract.ts";
import { linesOf, pythonLine } from "../prompt-pieces.ts";

const entry = (
  id: string,
  type: string,
  name: string,
  text: string,
  box: readonly number[],
  more: object = { textMode: "none", partFile: `parts/${id}.png` },
) => ({ id, type, name, text, box, ...more });

const SAMPLE = {
  widgets: [
    entry("sub_bg_1", "panel", "空白底条", "", [0.02, 0.1, 0.3, 0.8]),
    entry("sub_icon_1", "image", "独立图标", "", [0, 0.05, 0.09, 0.9]),
    entry("sub_add_1", "icon-button", "加号按钮", "+", [0.26, 0.15, 0.06, 0.7]),
    entry("sub_val_1", "text-label", "数值文字", "120/120", [0.1, 0.2, 0.15, 0.6], {
      textMode: "text",
      partFile: "",
      fontSize: 22,
      textColor: "#fff8e6",
      textStroke: "#4a2409",
      textStrokeWidth: 3,
      textAlign: "center",
    }),
  ],
};

export const splitWidgetPrompt = ({ w, h }: UiWidget, name: string, wish: string, python: string): string =>
  linesOf(
    `你正在为Tovik工坊「UI 工坊」对单个复合 UI 部件原图 \`widget_source.png\`（「${name}」，画布尺寸 ${w}×${h}）执行【原子级精细拆件】！`,
    "【核心目标：拆到每一个最小的独立元素，让任何图标都能单独替换、任何按钮都能单独点击、任何文字都能单独编辑或按 Delete 键删除】",
    "分析 `widget_source.png` 的每个子元素并写出 `sub_manifest.json`，其中 `box: [rx, ry, rw, rh]` 是相对 `widget_source.png` 自身的 0 到 1 归一化坐标。",
    '1. 底层空白底板、底条与卷轴：`type: "panel"`，输出 `parts/<id>.png`；擦掉其中的数字、文字与前景图标，补成干净无缝的底纹（透明 PNG），删掉上面的文字后露出干净底板。',
    '2. 每个独立小图标（金币、钻石、鸡腿或体力、头像、勋章、等级盾牌底等）：`type: "image"`，各自输出透明的 `parts/<id>.png`。',
    '3. 每个独立小按钮（每个「+」按钮、关闭或操作按钮）：`type: "icon-button"` 或 `"button"`，各自输出透明的 `parts/<id>.png`。',
    '4. 每条进度条：`type: "progress-bar"`，输出不带文字的 `parts/<id>.png`。',
    `5. 每处独立文字或数字（如 12850、120/120、玩家名、Lv.28、面板标题、任务描述、3/5）：\`type: "text-label"\`、\`"partFile": ""\`、\`"textMode": "text"\`，各自是纯文字节点，绝不带 \`partFile\`；按目标画布尺寸 ${w}×${h} 写准 \`fontSize\`，\`box\` 的高为字号 × 1.2 × 行数、文字上下居中，并写明 \`textColor\`、\`textStroke\`、\`textStrokeWidth\` 与 \`textAlign\`。`,
    pythonLine(python),
    wish && `用户本次细拆的额外要求：${wish}`,
    "`sub_manifest.json` 必须是严格合法的 UTF-8 JSON，`widgets` 从底到顶排列：panel → progress-bar → image/icon-button/button → text-label。格式如下：",
    `\`\`\`json\n${JSON.stringify(SAMPLE, null, 2)}\n\`\`\``,
    '每个 `box` 严格在 0 到 1 之内并与 `widget_source.png` 精确对齐；每个 `"name"` 具体清楚（含义不明时按外观命名），绝不重复（同类元素加后缀 `_1`、`_2`）；直接写出 `sub_manifest.json` 与全部 `parts/*.png`。',
  );
