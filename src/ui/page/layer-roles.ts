import type { UiLayerRole, UiWidget } from "../contract.ts";

/** What a layer is called in messages: by what it says, else by its name. */
export const labelOf = ({ text, name }: UiWidget): string => text || name;

/** What a layer is for, with the sign that stands for it in lists. */
export const LAYER_ROLE_META: Readonly<
  Record<UiLayerRole, { readonly sign: string; readonly name: string }>
> = {
  frame: { sign: "框", name: "面板外框" },
  plate: { sign: "底", name: "空白底板" },
  icon: { sign: "图", name: "独立图标" },
  button: { sign: "钮", name: "按钮" },
  progress: { sign: "条", name: "进度条" },
  wordart: { sign: "字", name: "图片文字" },
  text: { sign: "T", name: "可编辑文字" },
  decoration: { sign: "饰", name: "装饰" },
};

interface RoleGroup {
  readonly id: string;
  readonly label: string;
  readonly roles: readonly UiLayerRole[];
}

/** What the layer list can be narrowed to. "all" and "issue" don't go by roles. */
export const LAYER_FILTERS: readonly RoleGroup[] = [
  { id: "all", label: "全部", roles: [] },
  { id: "plate", label: "底板", roles: ["frame", "plate", "progress"] },
  { id: "icon", label: "图标", roles: ["icon", "decoration"] },
  { id: "button", label: "按钮", roles: ["button"] },
  { id: "text", label: "文字", roles: ["text", "wordart"] },
  { id: "issue", label: "⚠ 待修正", roles: [] },
];

/** The kinds in which layers are offered as parents or as triggers of a page. */
export const LINK_WIDGET_TYPE_GROUPS: readonly (RoleGroup & { readonly name: string })[] = [
  { id: "button", label: "按钮", name: "按钮组件", roles: ["button"] },
  { id: "icon", label: "图标", name: "图标组件", roles: ["icon", "decoration"] },
  { id: "plate", label: "底板", name: "底板容器", roles: ["frame", "plate", "progress"] },
  { id: "text", label: "文字", name: "文字标题", roles: ["text", "wordart"] },
];

const ROLE_OF_TYPE: Readonly<Record<string, UiLayerRole>> = {
  "text-label": "text",
  button: "button",
  "icon-button": "button",
  "progress-bar": "progress",
  image: "icon",
  avatar: "icon",
  "effect-layer": "decoration",
};

type Kind = Pick<UiWidget, "layerRole" | "type" | "textMode">;

export function widgetLayerRole({ layerRole, type, textMode }: Kind): UiLayerRole {
  if (layerRole && Object.hasOwn(LAYER_ROLE_META, layerRole)) return layerRole;
  if (type === "text-label" && textMode === "image") return "wordart";
  return ROLE_OF_TYPE[type] ?? "plate";
}

export const resolveWidgetTypeGroupId = (widget: Kind): string =>
  LINK_WIDGET_TYPE_GROUPS.find(({ roles }) => roles.includes(widgetLayerRole(widget)))?.id ?? "plate";

/** Whether a filter of the layer list lets a layer through. */
export function matchesLayerFilter(widget: UiWidget, filter: string): boolean {
  if (filter === "all") return true;
  if (filter === "issue") return widget.reviewIssue !== "";
  const roles = LAYER_FILTERS.find(({ id }) => id === filter)?.roles;
  return roles?.includes(widgetLayerRole(widget)) ?? false;
}
