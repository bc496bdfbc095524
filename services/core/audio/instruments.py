"""The instruments of scores: which voice of a General MIDI sound font plays each, and our own players for machines
without one. Own players take a pitch, a length and a force and give a mono note with its release."""
import numpy as np

from dsp import RATE, band, drive, equalise, painted_noise, samples, seconds_axis, tone, wander
from voices import burst, pluck, ring, settle


def struck(ratios, levels, life, fall=0.7, knock=0.06, hard=0.5):
    """Hammers and mallets: partials that die away, high ones first, brighter when hit harder."""
    ratios, levels = np.array(ratios, float), np.array(levels, float)

    def play(rng, hz, seconds, force):
        ringing = life * (262 / hz) ** 0.45
        n = samples(min(ringing * 5, max(seconds, 0.05) + 0.5 + ringing * 0.6))
        decay = ringing / ratios**fall
        level = levels * ratios ** (hard * (force - 0.8) * 2)
        x = ring(n, hz * ratios * (1 + rng.normal(0, 0.0006, len(ratios))), level, decay)
        x += settle(burst(rng, n, 300, 5000, 0.004), knock * force * float(np.abs(level).sum()) * 0.5)
        return damp(x * np.minimum(1, np.arange(n) / 48), seconds, 0.16 + ringing * 0.1)

    return play


def strung(loss, bright, touch=0.19, body=(180, 4)):
    def play(rng, hz, seconds, force):
        n = samples(min(4.5, seconds + 0.9))
        x = pluck(rng, n, hz, loss ** (hz / 262) ** -0.4, bright * (0.5 + force * 0.7), touch)
        return damp(settle(equalise(x, ("peak", *body), ("highpass", 70))), seconds, 0.3)

    return play


def sustained(slope, voices=1, attack=0.05, release=0.14, breath=0.0, vibrato=0.2, odd=1.0, dark=6000):
    """Bows, breath and choirs: harmonics that hold, one player or a section."""

    def play(rng, hz, seconds, force):
        n = samples(seconds + release)
        t = seconds_axis(n)
        count = int(min(28, 15000 / hz))
        out = np.zeros(n)
        for _ in range(voices):
            drift = 1 + wander(rng, n, 3, 0.0012 if voices == 1 else 0.003) + rng.normal(0, 0.0025 if voices > 1 else 0)
            shake = vibrato * 0.011 * np.sin(2 * np.pi * (5.2 * t + rng.random())) * np.clip((t - 0.18) * 4, 0, 1)
            turn = 2 * np.pi * (np.cumsum(hz * (drift + shake)) / RATE + rng.random())
            once, last, now = 2 * np.cos(turn), np.zeros(n), np.sin(turn)
            for harmonic in range(1, count + 1):  # sin(k x) from the two before it: far cheaper than as many sines
                level = harmonic**-slope * (odd if harmonic % 2 == 0 else 1) / (1 + (hz * harmonic / (dark * (0.5 + 0.6 * force))) ** 2)
                out += now * level
                last, now = now, once * now - last
        out = settle(out)
        if breath:
            air = painted_noise(rng, n, lambda t, f: band(f, hz * 0.9, min(hz * 6, 9000)) * (0.5 + np.exp(-t / 0.05)))
            out += settle(air, breath)
        rise = np.minimum(1, t / (attack * (1.4 - 0.5 * force)))
        return damp(out * rise * rise * (3 - 2 * rise), seconds, release)

    return play


def deep(rng, hz, seconds, force):
    n = samples(seconds + 0.12)
    t = seconds_axis(n)
    x = drive(tone(hz, n) * np.minimum(1, t / 0.006) + 0.15 * tone(hz * 2, n), 0.25)
    return damp(x * (0.75 + 0.25 * np.exp(-t / 0.25)), seconds, 0.1)


def damp(x, seconds, release):
    """Lets the note go at its end."""
    start = samples(seconds)
    left = len(x) - start
    if left > 0:
        x[start:] *= np.exp(-np.arange(left) / max(1, release * RATE * 0.35)) * np.linspace(1, 0, left) ** 0.5
    return x


def kit(rng, note, force):
    """One hit of the drum kit, by its General MIDI number."""
    name = DRUMS.get(note, "tom")
    if name == "kick":
        n = samples(0.34)
        t = seconds_axis(n)
        return drive(tone(46 + 130 * np.exp(-t / 0.022), n) * np.exp(-t / 0.1), 0.4) + settle(burst(rng, n, 900, 5000, 0.004), 0.25)
    if name in ("snare", "clap"):
        n = samples(0.3)
        t = seconds_axis(n)
        wires = settle(burst(rng, n, 1300, 10000, 0.07 if name == "snare" else 0.1), 0.75)
        skin = (tone(186, n) + 0.6 * tone(331, n)) * np.exp(-t / 0.045) if name == "snare" else 0
        return wires + skin * 0.6
    if name in ("closed", "open", "crash", "ride"):
        life = {"closed": 0.032, "open": 0.2, "crash": 0.85, "ride": 0.5}[name]
        n = samples(life * 4.5)
        plate = np.array([1, 1.34, 1.78, 2.11, 2.53, 2.93, 3.61, 4.4]) * (3100 if name != "ride" else 2600)
        metal = ring(n, plate, 1, life * rng.uniform(0.5, 1, 8), rng.uniform(0, 6, 8))
        return settle(metal, 0.35) + settle(burst(rng, n, 5200, 15000, life), 0.55)
    if name == "stick":
        return struck([1, 2.6, 4.6], [1, 0.5, 0.2], 0.02)(rng, 900, 0.05, force)
    n = samples(0.6)
    t = seconds_axis(n)
    pitch = 70 + max(0, note - 41) * 11
    return tone(pitch * (1 + 0.5 * np.exp(-t / 0.03)), n) * np.exp(-t / 0.15) + settle(burst(rng, n, 300, 3500, 0.006), 0.2)


DRUMS = {
    35: "kick", 36: "kick", 37: "stick", 38: "snare", 39: "clap", 40: "snare", 42: "closed", 44: "closed", 46: "open",
    49: "crash", 51: "ride", 52: "crash", 53: "ride", 55: "crash", 57: "crash", 59: "ride", 75: "stick", 76: "stick",
}  # fmt: skip

PIANO = struck([1, 2.001, 3.003, 4.008, 5.015, 6.025, 7.04, 8.06, 10.1], [1, 0.62, 0.36, 0.26, 0.17, 0.12, 0.08, 0.06, 0.03], 1.5)
BELL = struck([0.5, 1, 1.19, 1.5, 2, 2.51, 3.01, 4.17], [0.5, 0.8, 0.5, 0.35, 1, 0.35, 0.3, 0.2], 2.2, knock=0.02)
GLASS = struck([1, 2.76, 5.4, 8.9], [1, 0.3, 0.12, 0.05], 0.9, knock=0.03)
DRUM = struck([1, 1.5, 1.98, 2.44, 2.9], [1, 0.5, 0.35, 0.2, 0.12], 0.42, knock=0.2)
BLOCK = struck([1, 2.57, 4.64], [1, 0.4, 0.15], 0.05, knock=0.2)
FLUTE = sustained(1.9, attack=0.06, breath=0.10, vibrato=0.35)
BAMBOO = sustained(1.35, attack=0.045, breath=0.16, vibrato=0.45, odd=0.8)
BOWED = sustained(1.05, attack=0.07, vibrato=0.6, dark=3800)
SECTION = sustained(1.1, voices=4, attack=0.12, release=0.3, vibrato=0.3, dark=3200)
SLOW = sustained(1.25, voices=4, attack=0.35, release=0.6, vibrato=0.3, dark=2400)
HORNS = sustained(0.95, voices=3, attack=0.05, release=0.16, vibrato=0.1, dark=2300)
PAD = sustained(1.3, voices=4, attack=0.5, release=0.9, vibrato=0.15, dark=1500)
LEAD = sustained(0.9, voices=2, attack=0.012, release=0.1, vibrato=0.3, dark=4200)
CHOIR = sustained(1.5, voices=4, attack=0.25, release=0.45, breath=0.05, vibrato=0.45, dark=1700)

# id: (program of the sound font, its level and that of our own player in dB, the lowest frequency worth keeping,
# our own player). The levels make equal notes equally loud.
INSTRUMENTS = {
    "piano": (0, 4, -8, 45, PIANO),
    "epiano": (4, -2, -6, 60, struck([1, 2, 3, 14], [1, 0.2, 0.1, 0.08], 1.2, knock=0.02)),
    "guzheng": (107, 4, 3, 70, strung(0.9975, 9000, 0.12)),
    "dizi": (72, -2, -9, 250, BAMBOO),
    "strings": (48, 0, -2, 60, SECTION),
    "cello": (42, 2, -6, 50, BOWED),
    "acoustic_guitar": (25, 2, 4, 70, strung(0.9955, 6500)),
    "brass": (56, 1, -4, 90, HORNS),
    "synth_lead": (81, 1, -5, 90, LEAD),
    "warm_pad": (89, 6, -1, 80, PAD),
    "bass": (33, 0, -1, 30, strung(0.9965, 1500, 0.3, (90, 3))),
    "drums": (None, 3, 2, 25, kit),
    "taiko": (116, 3, -5, 28, DRUM),
    "kalimba": (108, 4, -7, 120, GLASS),
    "pipa": (106, 7, 3, 90, strung(0.992, 9000, 0.09)),
    "harp": (46, 2, 1, 50, strung(0.9975, 4200, 0.35)),
    "flute": (73, -5, -9, 200, FLUTE),
    "xiao": (77, -2, -8, 150, BAMBOO),
    "erhu": (110, 0, -7, 150, BOWED),
    "fiddle": (40, 0, -7, 150, BOWED),
    "slow_strings": (49, -2, -3, 60, SLOW),
    "brass_section": (61, 0, -4, 70, HORNS),
    "choir": (52, 2, -2, 90, CHOIR),
    "timpani": (47, 7, -7, 30, DRUM),
    "woodblock": (115, 6, -1, 200, BLOCK),
    "pad": (88, 3, -1, 90, PAD),
    "bell": (14, -2, -13, 90, BELL),
    "chime": (9, -1, -9, 250, GLASS),
    "sub_bass": (None, 0, -6, 22, deep),
    "percussion": (None, 6, 2, 30, kit),
}
DRUM_KITS = {"drums": 0, "percussion": 48}  # the second is the orchestra's
