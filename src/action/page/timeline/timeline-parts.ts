import type { Casting } from "../casting.ts";
import type { Editor } from "../editor.ts";
import type { Posing } from "../posing.ts";
import type { TimelineGestures } from "./timeline-gestures.ts";
import type { TimelineRows } from "./timeline-rows.ts";
import type { TrackCommands } from "./track-commands.ts";
import type { Transport } from "./transport.ts";

/** What the timeline's views show and act on. */
export interface TimelineParts {
  readonly editor: Editor;
  readonly transport: Transport;
  readonly posing: Posing;
  readonly casting: Casting;
  readonly commands: TrackCommands;
  readonly gestures: TimelineGestures;
  readonly rows: TimelineRows;
}
