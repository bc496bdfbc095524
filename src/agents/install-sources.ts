import { isPackaged } from "../common/build.ts";
import type { Source } from "./download.ts";
import published from "./install-sources.json";

type Sources = Readonly<Record<keyof typeof published, Source>>;

const own = isPackaged ? undefined : process.env.TOVIK_INSTALL_SOURCES;

/** Where the client gets the tools that it installs, and how each is known. A development run may name sources of its own, as JSON of the same form. */
export const installSources: Sources = { ...published, ...(own && (JSON.parse(own) as Partial<Sources>)) };
