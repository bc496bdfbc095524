// The player as a plain script, for pages that open from a file.
import { Player } from "./player.ts";

Object.assign(globalThis, { TovikExportPlayer: Player });
