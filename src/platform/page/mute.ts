// oxlint-disable typescript/unbound-method -- the browser's own methods are kept aside and called on what they were called on
/** Silences everything the page plays: media elements, also those outside the document, and audio graphs. The
 * browser can mute only whole windows. */
export function muteSwitch(): (muted: boolean) => void {
  let muted = false;
  const elements = new Set<WeakRef<HTMLMediaElement>>();
  const volumes = new Set<WeakRef<GainNode>>();

  const forEachAlive = <Kept extends WeakKey>(refs: Set<WeakRef<Kept>>, act: (kept: Kept) => void) => {
    for (const ref of refs) {
      const kept = ref.deref();
      if (kept) act(kept);
      else refs.delete(ref);
    }
  };

  // Media elements: the page's own choice of `muted` comes back afterwards.
  const own = new WeakMap<HTMLMediaElement, boolean>();
  const follow = (element: HTMLMediaElement) => {
    if (muted && !own.has(element)) {
      own.set(element, element.muted);
      element.muted = true;
    } else if (!muted && own.has(element)) {
      element.muted = own.get(element) ?? false;
      own.delete(element);
    }
  };
  const known = new WeakSet<HTMLMediaElement>();
  const meet = (element: HTMLMediaElement) => {
    if (!known.has(element)) {
      known.add(element);
      elements.add(new WeakRef(element));
      if (elements.size % 256 === 0) forEachAlive(elements, () => undefined); // forgets those that are gone
    }
    follow(element);
  };
  const play = HTMLMediaElement.prototype.play;
  HTMLMediaElement.prototype.play = function (this: HTMLMediaElement) {
    meet(this);
    return play.call(this);
  };
  addEventListener("play", (event) => event.target instanceof HTMLMediaElement && meet(event.target), true);

  // Audio graphs: one volume of ours stands before each context's destination.
  const volumeOf = new WeakMap<AudioNode, GainNode>();
  const { connect, disconnect } = AudioNode.prototype;
  const detour = (target: unknown): unknown => {
    if (!(target instanceof AudioDestinationNode) || target.context instanceof OfflineAudioContext)
      return target;
    let volume = volumeOf.get(target);
    if (!volume) {
      volume = new GainNode(target.context, { gain: muted ? 0 : 1 });
      (connect as (this: AudioNode, target: AudioNode) => AudioNode).call(volume, target);
      volumeOf.set(target, volume);
      volumes.add(new WeakRef(volume));
    }
    return volume;
  };
  const reroute = (method: (...args: never[]) => unknown) =>
    function (this: AudioNode, ...args: unknown[]): unknown {
      const [target, ...rest] = args;
      const answer = method.call(this, ...([...args.slice(0, 1).map(detour), ...rest] as never[]));
      return answer === undefined ? undefined : target; // connect answers what it was given
    };
  Object.assign(AudioNode.prototype, { connect: reroute(connect), disconnect: reroute(disconnect) });

  return (now) => {
    muted = now;
    for (const element of document.querySelectorAll<HTMLMediaElement>("audio, video")) meet(element);
    forEachAlive(elements, follow);
    forEachAlive(volumes, (volume) => void (volume.gain.value = muted ? 0 : 1));
  };
}
