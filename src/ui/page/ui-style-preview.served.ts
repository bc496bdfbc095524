// Pictures that pages draw by themselves, in one file that all of them share.
export * from "./layout-blueprint.ts";
