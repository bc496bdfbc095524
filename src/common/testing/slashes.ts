import path from "node:path";

/** A path as tests write it, with the same separators on every system. */
export const slashes = (place: string): string => place.replaceAll(path.sep, "/");
