import type { Protocol } from "devtools-protocol";
import { unlessGone, type DevTools, type Session } from "./devtools.ts";
import type { Targets } from "./targets.ts";

type TargetInfo = Protocol.Target.TargetInfo;

interface Arrival {
  readonly session: Session;
  readonly info: TargetInfo;
}

/** New windows and pages of the browser. Each is expected by somebody, or closed at once. */
export class Arrivals {
  readonly #expected: { matches(info: TargetInfo): boolean; take(arrival: Arrival): void }[] = [];

  constructor(devtools: DevTools, targets: Targets) {
    const { root } = devtools;
    root.on("Target.attachedToTarget", ({ sessionId, targetInfo: info }) => {
      const own = devtools.session(sessionId);
      const place = this.#expected.findIndex((each) => each.matches(info));
      const [expected] = place >= 0 ? this.#expected.splice(place, 1) : [];
      if (expected) expected.take({ session: own, info });
      else if (info.type === "page")
        unlessGone("unexpected window", root.send("Target.closeTarget", { targetId: info.targetId }));
      else unlessGone(info.type, targets.takeShared(own, info.url));
    });
  }

  next(matches: (info: TargetInfo) => boolean): Promise<Arrival> {
    return new Promise((take) => this.#expected.push({ matches, take }));
  }
}
