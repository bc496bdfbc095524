import { layoutsOf } from "./definition.ts";

export const profileLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "profile" }, []);
