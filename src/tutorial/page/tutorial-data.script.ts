// All that the tutorial's dialog shows, in the order of its tabs. The hall's cards read it too.
import { action } from "./lessons/action.ts";
import { audio } from "./lessons/audio.ts";
import { effects } from "./lessons/effects.ts";
import { map } from "./lessons/map.ts";
import { skeleton } from "./lessons/skeleton.ts";
import { published } from "./lessons/published.ts";
import { ui } from "./lessons/ui.ts";

const workshops = [ui, effects, skeleton, action, audio, map].map(published);

Object.assign(globalThis, {
  TovikTutorialData: {
    workshops,
    byId: Object.fromEntries(workshops.map((workshop) => [workshop.id, workshop])),
  },
});
