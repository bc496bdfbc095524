// Pictures that pages draw by themselves, in one file that all of them share.
export * from "./art-style-preview.ts";
export * from "./layout-blueprint.ts";
