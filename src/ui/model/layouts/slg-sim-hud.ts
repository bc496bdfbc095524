import { layoutsOf } from "./definition.ts";

export const slgSimHudLayouts = layoutsOf({ screenType: "slg-sim-hud" }, []);
