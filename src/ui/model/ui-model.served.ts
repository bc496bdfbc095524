// The model as one file: host, pages, stage and exporters import it by name, so that all of them share one copy.
export * from "../../common/model/style-presets.ts";
export * from "./actions.ts";
export * from "./art-styles.ts";
export * from "./cascades.ts";
export * from "./effects.ts";
export * from "./fonts.ts";
export * from "./icons.ts";
export * from "./image-spec.ts";
export * from "./layer-names.ts";
export * from "./layer-tree.ts";
export * from "./layout-classes.ts";
export * from "./login-page.ts";
export * from "./page.ts";
export * from "./project.ts";
export * from "./resolutions.ts";
export * from "./screens.ts";
export * from "./shown-art.ts";
export * from "./sounds.ts";
export * from "./split-layer.ts";
export * from "./style-presets.ts";
export * from "./subpage.ts";
export * from "./text-layout.ts";
export * from "./themes.ts";
export * from "./widget.ts";
export * from "./widget-modules.ts";
export * from "./wizard.ts";
export {
  assembleNextLayout,
  buildBuiltinLayouts,
  buildBuiltinTemplates,
  builtinLayoutsJson,
} from "./layouts/library.ts";
