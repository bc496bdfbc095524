import { layoutsOf } from "./definition.ts";

export const worldmapLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "worldmap" }, []);
