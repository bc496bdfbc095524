"""The rooms that a sound can stand in, each made of first reflections and a tail that dies away by colour."""
import numpy as np

from dsp import bump, convolve, painted_noise, samples

# size stretches the asked decay; dark is the pitch above which the walls swallow; first reflections are
# (milliseconds, level, side); tones are pitches that the walls hold on to.
ROOMS = {
    "tight_room": dict(size=0.55, gap=3, dark=5200, low=0.8, first=((4, 0.7, -0.6), (7, 0.6, 0.7), (11, 0.45, -0.2), (17, 0.3, 0.4))),
    "bamboo_courtyard": dict(
        size=0.8, gap=9, dark=3000, low=0.6,
        first=((12, 0.6, -0.8), (19, 0.55, 0.8), (31, 0.42, -0.5), (43, 0.34, 0.6), (58, 0.24, -0.9)),
        tones=((640, 0.7), (1180, 0.5)),
    ),
    "metal_chamber": dict(
        size=1.15, gap=4, dark=9500, low=0.7,
        first=((5, 0.8, 0.5), (9, 0.7, -0.6), (14, 0.6, 0.7), (20, 0.5, -0.4)),
        tones=((410, 1.6), (970, 2.0), (1730, 1.8), (2890, 1.5), (4300, 1.1)),
    ),
    "hall": dict(size=1.5, gap=18, dark=4600, low=1.15, first=((21, 0.5, -0.7), (29, 0.45, 0.7), (41, 0.36, -0.3), (55, 0.3, 0.4))),
    "canyon": dict(
        size=1.7, gap=60, dark=2300, low=0.9, thin=0.35,
        first=((130, 0.75, -0.8), (245, 0.55, 0.8), (390, 0.38, -0.5), (560, 0.24, 0.6), (760, 0.14, -0.3)),
    ),
    "cavern": dict(
        size=2.0, gap=28, dark=2700, low=1.5,
        first=((33, 0.5, 0.7), (52, 0.45, -0.7), (84, 0.36, 0.4), (127, 0.28, -0.5)),
        tones=((150, 0.8), (310, 0.6)),
    ),
}  # fmt: skip


def room(kind, decay):
    """What the room answers to a single click, for both ears; the same room always answers the same."""
    form = ROOMS[kind]
    seconds = decay * form["size"]
    gap = samples(form["gap"] / 1000)
    last = max(time for time, _, _ in form["first"]) / 1000
    n = samples(min(6.0, max(seconds * 1.15, last + 0.05))) + gap
    tones = form.get("tones", ())

    def tail(t, f):
        life = seconds * np.where(f < 250, form["low"], 1.0) / (1 + (f / form["dark"]) ** 1.3)
        level = np.ones_like(f) + sum(3 * force * bump(f, hz, 0.03) for hz, force in tones)
        return level * 10 ** (-3 * t / np.maximum(life, 0.02))

    rng = np.random.default_rng(len(kind) * 7919 + ord(kind[0]))
    out = np.zeros((2, n))
    for ear in (0, 1):
        out[ear, gap:] = painted_noise(rng, n - gap, tail)[: n - gap]
    out /= np.sqrt((out**2).sum(axis=1, keepdims=True)) + 1e-9
    out *= form.get("thin", 0.8)
    soft = np.exp(-np.arange(40) / 6.0)
    soft /= soft.sum()
    for time, level, side in form["first"]:
        at = samples(time / 1000)
        for ear, share in ((0, 1 - max(0, side)), (1, 1 + min(0, side))):
            piece = out[ear, at : at + 40]
            piece += (soft * level * share)[: len(piece)]
    return out


def reverberate(x, kind, decay):
    """What the room adds to a sound, its tail included."""
    answer = room(kind, decay)
    return np.stack([convolve(x[ear], answer[ear]) for ear in (0, 1)])
