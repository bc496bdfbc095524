"""The synthesisers of sound recipes: eleven instruments that are played by length, parameters and chance.

Each voice gets a source of chance, its length in samples and `get(name, default, low, high)`, and gives stereo
sound with a peak near one. What makes a voice louder than that is a parameter of its own, not an accident.
"""
import numpy as np

from dsp import (
    RATE,
    band,
    bump,
    convolve,
    curve,
    drive,
    equalise,
    fade,
    painted_noise,
    place,
    resample,
    samples,
    seconds_axis,
    tone,
    wander,
)


def ring(n, hz, gain, decay, phase=0.0):
    """A sum of dying sines. The powers of each sine's step come as one matrix product, which is many times faster
    than as many sines."""
    hz, gain, decay, phase = np.broadcast_arrays(*(np.atleast_1d(np.asarray(v, float)) for v in (hz, gain, decay, phase)))
    heard = (hz > 15) & (hz < 19000)
    if n <= 0 or not heard.any():
        return np.zeros(max(0, n))
    hz, gain, decay, phase = hz[heard], gain[heard], np.maximum(decay[heard], 1e-4), phase[heard]
    step = (-1 / decay + 2j * np.pi * hz) / RATE
    block = 256
    within = np.exp(step[:, None] * np.arange(block))
    start = np.exp(step[None, :] * (np.arange(-(-n // block)) * block)[:, None]) * (gain * np.exp(1j * phase))
    return (start @ within).imag.reshape(-1)[:n]


def burst(rng, n, low, high, decay, attack=0.0008):
    """A short puff of noise between two frequencies."""
    t = seconds_axis(n)
    noise = equalise(rng.standard_normal(n), ("highpass", low), ("lowpass", high))
    return noise * np.exp(-t / decay) * np.minimum(1, (t + 1e-5) / attack)


def sparks(rng, n, density, low=2500, high=13000, length=0.0016, kinds=7):
    """Many tiny snaps at random times. `density` is their number a second, at each sample or for all."""
    chance = np.broadcast_to(np.asarray(density, float) / RATE, (n,))
    hits = rng.random(n) < chance
    force = np.where(hits, rng.lognormal(-0.6, 0.8, n), 0.0)
    kind = rng.integers(0, kinds, n)
    out = np.zeros((2, n))
    size = samples(length * 5)
    t = seconds_axis(size)
    for index in range(kinds):
        body = length * rng.uniform(0.4, 1.6)
        centre = low * (high / low) ** rng.uniform(0.1, 0.95)
        snap = np.exp(-t / body) * (tone(centre, size, rng.random()) * 0.6 + rng.standard_normal(size) * 0.55)
        out += place(convolve(np.where(kind == index, force, 0.0), snap)[:n], rng.uniform(-0.85, 0.85))
    return equalise(out, ("highpass", low * 0.6))


def settle(x, peak=1.0):
    return x * (peak / max(1e-9, float(np.max(np.abs(x)))))


def whoosh(rng, n, get):
    seconds = n / RATE
    low, top, end = get("startHz", 240, 40, 8000), get("peakHz", 3200, 80, 14000), get("endHz", 300, 40, 8000)
    at = get("peakPosition", 0.4, 0.05, 0.95) * seconds
    narrow = get("resonance", 2.1, 0.3, 12)
    edge = get("bladeEdge", 0.3, 0, 1)
    sweep = get("panSweep", 0.65, -1, 1)

    def centre(t):
        return 2 ** curve(t, [(0, np.log2(low)), (at, np.log2(top)), (seconds, np.log2(end))])

    def swell(t):
        width = np.where(t < at, at * 0.46, (seconds - at) * 0.40)
        return np.exp(-0.5 * ((t - at) / np.maximum(width, 0.004)) ** 2)

    flutter = wander(rng, n, 34, 0.16)

    def air(t, f):
        c = centre(t)
        body = bump(f, c, 0.62 / np.sqrt(narrow)) + 0.34 * bump(f, c * 0.42, 0.7) + 0.16 * bump(f, c * 2.1, 0.6)
        return body * swell(t) ** 1.15 * (900 / c) ** 0.25

    def blade(t, f):  # the edge sings: thin tones that ride on the sweep
        c = centre(t)
        lines = bump(f, c * 1.62, 0.035) + 0.8 * bump(f, c * 2.71, 0.03) + 0.55 * bump(f, c * 4.07, 0.028)
        return lines * swell(t) ** 2.2 * 4.5 + bump(f, 9500, 0.5) * swell(t) ** 4 * 0.5

    middle = painted_noise(rng, n, air)
    out = np.stack([middle + 0.45 * painted_noise(rng, n, air), middle + 0.45 * painted_noise(rng, n, air)])
    if edge > 0:
        out = settle(out) + settle(painted_noise(rng, n, blade, 2048)) * 0.85 * edge
    t = seconds_axis(n)
    out *= 1 + flutter
    pan = sweep * np.tanh((t - at) / max(0.02, seconds * 0.22))
    angle = (pan + 1) * np.pi / 4
    return settle(out * np.stack([np.cos(angle), np.sin(angle)]))


# Partials of struck bodies: ratios to the pitch, their levels, how long the pitch rings (in seconds), how much
# faster high partials die, and the noise of the contact: low and high edge, length, level.
MATERIALS = {
    "steel_blade": dict(
        ratios=[1, 1.004, 1.872, 2.756, 2.769, 3.94, 3.958, 5.404, 5.43, 7.12, 8.933, 8.97, 13.34, 18.64],  # bends and twists
        levels=[0.6, 0.5, 0.35, 1, 0.8, 0.5, 0.4, 0.85, 0.7, 0.35, 0.6, 0.5, 0.4, 0.25],
        ring=0.34, damping=0.42, contact=(2800, 15000, 0.006, 0.9), thump=0.15,
    ),
    "heavy_armor": dict(
        ratios=[1, 1.52, 1.58, 2.14, 2.65, 2.92, 3.61, 4.06, 4.9, 5.8, 6.7, 8.2, 9.9],
        levels=[1, 0.9, 0.8, 0.85, 0.7, 0.75, 0.6, 0.55, 0.5, 0.4, 0.35, 0.25, 0.2],
        ring=0.13, damping=0.5, contact=(700, 9000, 0.012, 0.9), thump=0.8, rattle=(0.019, 0.034, 0.055),
    ),
    "crystal": dict(
        ratios=[1, 1.006, 2.32, 2.335, 4.25, 4.28, 6.63, 9.38, 12.2],
        levels=[1, 0.7, 0.8, 0.5, 0.6, 0.4, 0.45, 0.3, 0.2],
        ring=0.5, damping=0.55, contact=(5000, 16000, 0.004, 0.5), thump=0.0, rattle=(0.028, 0.047, 0.083, 0.12),
    ),
    "bronze_bell": dict(
        ratios=[0.5, 0.502, 1, 1.003, 1.183, 1.506, 2, 2.008, 2.514, 2.662, 3.011, 4.166, 5.433, 6.796],
        levels=[0.7, 0.5, 0.8, 0.6, 0.75, 0.4, 1, 0.7, 0.4, 0.45, 0.5, 0.4, 0.3, 0.2],
        ring=1.6, damping=0.75, contact=(900, 7000, 0.009, 0.45), thump=0.25,
    ),
    "wood_block": dict(
        ratios=[1, 1.02, 2.572, 4.644, 6.984, 9.723],
        levels=[1, 0.5, 0.7, 0.35, 0.2, 0.1],
        ring=0.045, damping=0.5, contact=(500, 6500, 0.004, 0.5), thump=0.35,
    ),
    "stone_crack": dict(
        ratios=[1, 1.31, 1.47, 2.09, 2.56, 3.3, 4.1, 4.9, 6.3, 7.7],
        levels=[1, 0.9, 0.8, 0.8, 0.6, 0.6, 0.5, 0.4, 0.35, 0.3],
        ring=0.03, damping=0.35, contact=(300, 9000, 0.022, 1.5), thump=0.9, rattle=(0.012, 0.027, 0.051, 0.09, 0.14),
    ),
}


# Whoever names a material by what it is means one of these.
NEAR = (
    ("wood", "wood_block"), ("bamboo", "wood_block"), ("bell", "bronze_bell"), ("bronze", "bronze_bell"), ("gong", "bronze_bell"),
    ("ice", "crystal"), ("glass", "crystal"), ("jade", "crystal"), ("stone", "stone_crack"), ("rock", "stone_crack"),
    ("armor", "heavy_armor"), ("shield", "heavy_armor"),
)  # fmt: skip


def body_of(name, default):
    name = str(name).lower()
    near = next((known for word, known in NEAR if word in name), default)
    return MATERIALS.get(name, MATERIALS[near])


def modal_impact(rng, n, get):
    body = body_of(get("material", ""), "steel_blade")
    pitch = get("pitchHz", 780, 40, 6000)
    length = get("decay", 0.8, 0.05, 4)
    bright = get("brightness", 0.9, 0, 1.5)
    strike = get("strikeNoise", 0.4, 0, 2)
    ratios = np.array(body["ratios"])
    hz = pitch * ratios * (1 + rng.normal(0, 0.0025, len(ratios)))
    decay = body["ring"] * length / 0.8 / np.maximum(ratios, 0.3) ** body["damping"]
    level = np.array(body["levels"]) * np.maximum(ratios, 1) ** ((bright - 0.9) * 1.1)

    def hit(size, force, shift=1.0):
        spread = rng.uniform(0.55, 1, (2, len(ratios)))  # each ear hears the partials in another mix
        phase = rng.uniform(0, 0.6, len(ratios))
        return np.stack([ring(size, hz * shift, level * spread[ear], decay, phase) for ear in (0, 1)]) * force

    out = settle(hit(n, 1.0))
    for late in body.get("rattle", ()):
        start = samples(late * rng.uniform(0.8, 1.3))
        if start < n:
            out[:, start:] += settle(hit(n - start, 1.0, rng.uniform(0.94, 1.5)), rng.uniform(0.1, 0.34))
    low, high, puff, loud = body["contact"]
    noise = burst(rng, n, low, high * min(1.2, 0.5 + bright * 0.5), puff)
    out += place(settle(noise, loud * strike), rng.uniform(-0.15, 0.15))
    if body["thump"]:
        t = seconds_axis(n)
        weight = min(150.0, max(58.0, pitch * 0.33))
        knock = tone(weight * (1 + 0.8 * np.exp(-t / 0.006)), n) * np.exp(-t / 0.026)
        small = min(1.0, (420 / pitch) ** 1.3)  # a coin has no weight to thump with
        out += knock * body["thump"] * (0.35 + strike * 0.6) * small
    return settle(out)


def sub_boom(rng, n, get):
    start, end = get("startHz", 185, 30, 600), get("endHz", 35, 18, 300)
    drop, punch = get("dropSec", 0.13, 0.01, 1.5), get("punch", 0.85, 0, 2)
    t = seconds_axis(n)
    seconds = n / RATE
    fall = end + (start - end) * np.exp(-t / drop * 2.2)
    swell = np.minimum(1, t / 0.003) * np.exp(-t / (seconds * 0.34))
    body = drive(tone(fall, n) * swell, 0.25 + 0.25 * punch)
    body += 0.22 * tone(fall * 2.01, n, 0.2) * swell**1.6
    knock = burst(rng, n, 140, 3200, 0.007) * 0.5 + tone(start * 2.4 * np.exp(-t / 0.03) + 70, n) * np.exp(-t / 0.022) * 1.4
    rumble = np.stack(
        [painted_noise(rng, n, lambda t, f: band(f, end * 0.8, end * 3.5) * np.exp(-t / (seconds * 0.3)) * np.minimum(1, t / 0.02)) for _ in (0, 1)]
    )
    return settle(fade(settle(body) + settle(knock, 0.62 * punch) + settle(rumble, 0.24), 0, seconds * 0.45))


def fire_burst(rng, n, get):
    force, crackles = get("intensity", 0.95, 0.1, 2), get("crackles", 0.85, 0, 2)
    seconds = n / RATE
    peak = min(0.09, seconds * 0.16)

    def roar(t, f):
        rise = np.minimum(1, t / peak) ** 1.4
        low = band(f, 55, 420) * np.exp(-np.maximum(t - peak, 0) / (seconds * 0.42)) * 1.5
        middle = band(f, 380, 2600) * np.exp(-np.maximum(t - peak, 0) / (seconds * 0.26)) * 0.75
        high = band(f, 2600, 9500) * np.exp(-np.maximum(t - peak, 0) / (seconds * 0.14)) * (0.22 + 0.2 * force)
        return rise * (low + middle + high)

    lick = np.exp(wander(rng, n, 13, 0.34 + 0.1 * force) + wander(rng, n, 37, 0.2))
    out = np.stack([painted_noise(rng, n, roar) for _ in (0, 1)])
    out = drive(settle((out + 0.8 * out[::-1]) * lick), 0.18 + 0.22 * force)
    t = seconds_axis(n)
    snaps = sparks(rng, n, (28 + 95 * np.exp(-t / (seconds * 0.4))) * crackles * (0.6 + 0.4 * force), 900, 8500, 0.0022)
    thump = tone(52 + 90 * np.exp(-t / 0.03), n) * np.exp(-t / 0.11) * np.minimum(1, t / 0.004)
    out = settle(out) + settle(snaps, 0.42 * min(1.4, crackles)) + thump * 0.5 * force
    return settle(fade(out, 0, seconds * 0.35)) * min(1.2, 0.55 + 0.45 * force)


def magic_shimmer(rng, n, get):
    pitch, density = get("pitchHz", 528, 60, 4000), get("density", 32, 2, 160)
    force = get("intensity", 1, 0.2, 2)
    seconds = n / RATE
    out = np.zeros((2, n))
    steps = np.array([1, 1.5, 2, 2.25, 3, 3.375, 4, 4.5, 6, 8])
    count = int(max(3, density * max(0.25, seconds) * (0.7 + 0.3 * force)))
    starts = np.sort(rng.beta(1.1, 2.1, count)) * seconds * 0.86
    for index, start in enumerate(starts):
        first = samples(start)
        size = min(n - first, samples(rng.uniform(0.22, 0.6)))
        climb = index / count  # later grains reach higher
        hz = pitch * steps[min(len(steps) - 1, int(rng.beta(1.4, 2.2) * 7 + climb * 3.4))] * rng.uniform(0.997, 1.003)
        decay = rng.uniform(0.05, 0.17) * (1200 / (hz + 600)) ** 0.3
        bell = ring(size, [hz, hz * 2.76, hz * 5.4, hz * 1.003], [1, 0.28, 0.1, 0.5], [decay, decay * 0.5, decay * 0.25, decay])
        bell *= np.minimum(1, np.arange(size) / 90) * rng.uniform(0.35, 1) * (900 / (hz + 500)) ** 0.35
        out[:, first : first + size] += place(bell, rng.uniform(-0.95, 0.95))

    def halo(t, f):
        lines = sum(bump(f, pitch * ratio, 0.016) * level for ratio, level in ((1, 1), (1.5, 0.8), (2, 0.9), (3, 0.6), (4, 0.4)))
        glow = np.sin(np.pi * np.clip(t / seconds, 0, 1)) ** 1.3
        return (lines * 3 + 0.10 * bump(f, 7500, 0.7)) * glow

    air = np.stack([painted_noise(rng, n, halo, 4096 if n > 9000 else 1024) for _ in (0, 1)])
    return settle(settle(out) + settle(air, 0.34 * force))


def electric_arc(rng, n, get):
    force, mode = get("intensity", 1.15, 0.1, 2), str(get("mode", "crack"))
    t = seconds_axis(n)
    part = t / max(1e-3, n / RATE)
    if mode == "buildup":
        shape, rate, hum = 0.12 + part**2.4, 60 + 900 * part**2, 0.55 + 0.45 * part
    elif mode == "tail":
        shape, rate, hum = np.exp(-part * 3.2), 40 + 330 * np.exp(-part * 4), 0.35 * np.exp(-part * 5)
    else:
        shape, rate, hum = np.exp(-part * 5.2) + 0.12 * np.exp(-part * 1.6), 120 + 1500 * np.exp(-part * 7), np.exp(-part * 4)
    gate = np.clip(0.5 + wander(rng, n, 46, 0.75), 0.04, 1.6)
    snaps = sparks(rng, n, rate * force, 2500, 14000, 0.0011) * gate
    beat = 104 * (1 + 0.03 * wander(rng, n, 9)) * (1 + (0.45 * part if mode == "buildup" else 0))
    pulse = np.maximum(0, tone(beat, n)) ** 9  # an arc strikes anew with every wave of the current
    sizzle = np.stack([painted_noise(rng, n, lambda t, f: band(f, 2400, 12500), 256) for _ in (0, 1)]) * (pulse * 1.4 + 0.10)
    out = drive(settle(snaps), 0.75) * shape * 1.3 + drive(settle(sizzle), 0.6) * shape * hum
    if mode not in ("buildup", "tail"):
        snap = burst(rng, n, 1800, 15000, 0.005, 0.0002) + 0.6 * burst(rng, n, 500, 3500, 0.009, 0.0004)
        out = settle(out) + drive(settle(np.stack([snap, np.roll(snap, 9)])), 0.5) * 0.8
    return settle(drive(out, 0.35)) * min(1.2, 0.55 + 0.4 * force)


def thunder_blast(rng, n, get):
    force, punch, crackle = get("intensity", 1.2, 0.1, 2), get("punch", 1.1, 0, 2), get("crackle", 1.15, 0, 2)
    t = seconds_axis(n)
    seconds = n / RATE
    whip = np.zeros((2, n))
    for stroke in range(5):  # a bolt is several strokes within a few hundredths of a second
        start = samples(0.0 if stroke == 0 else rng.uniform(0.006, 0.05 + 0.03 * force))
        if start < n:
            snap = burst(rng, n - start, 650, 15000, rng.uniform(0.004, 0.013), 0.00015)
            whip[:, start:] += place(settle(snap, 1.0 if stroke == 0 else rng.uniform(0.3, 0.8)), rng.uniform(-0.5, 0.5))

    def tear(t, f):  # the air along the bolt rips
        return band(f, 420, 8000) * np.exp(-t / (0.04 + 0.025 * force)) * np.minimum(1, t / 0.002)

    def peal(t, f):
        low = band(f, 62, 240, 3) * np.exp(-t / (seconds * 0.36)) * 1.4
        body = band(f, 220, 1500) * np.exp(-t / (0.06 + seconds * 0.14))
        return (low + body) * np.minimum(1, t / 0.006)

    rip = np.stack([painted_noise(rng, n, tear, 512) for _ in (0, 1)]) * np.exp(wander(rng, n, 85, 0.8))
    rumble = np.stack([painted_noise(rng, n, peal) for _ in (0, 1)])
    rumble = settle((rumble + 0.6 * rumble[::-1]) * np.exp(wander(rng, n, 7, 0.5)))  # it rolls
    boom = drive(tone(50 + 130 * np.exp(-t / 0.035), n) * np.exp(-t / 0.1) * np.minimum(1, t / 0.002), 0.55)
    spray = sparks(rng, n, (30 + 900 * np.exp(-t / 0.09)) * crackle, 2800, 14000, 0.0013) * np.exp(-t / (seconds * 0.3))
    out = drive(settle(whip), 0.7) * (0.9 + 0.1 * force) + drive(settle(rip), 0.5) * 0.7 * force
    out += drive(rumble, 0.3) * 0.62 * force + settle(boom, 0.36 * punch) + drive(settle(spray), 0.6) * 0.34 * crackle
    out = drive(equalise(out, ("highpass", 38)), 0.25)
    return settle(fade(out, 0, seconds * 0.45)) * min(1.2, 0.6 + 0.33 * force)


def water_splash(rng, n, get):
    spray, force = get("sprayHz", 3400, 400, 12000), get("intensity", 1, 0.2, 2)
    seconds = n / RATE
    out = np.zeros((2, n))
    for _ in range(int(2 + (38 + 90 * seconds) * force**1.5)):  # each bubble sings higher as it nears the surface
        first = samples(rng.beta(1.1, 2.6) * seconds * 0.9)
        hz = spray * 0.13 * 2 ** abs(rng.normal(1.2, 0.9))
        life = 0.006 * (1500 / hz) ** 0.5 * rng.uniform(0.5, 1.9)
        size = min(n - first, samples(life * 7))
        t = seconds_axis(size)
        drop = tone(hz * (1 + t / life * rng.uniform(0.05, 0.16)), size) * np.exp(-t / life) * np.minimum(1, t / 0.0012)
        out[:, first : first + size] += place(drop * rng.uniform(0.2, 1) * (700 / (hz + 300)) ** 0.4, rng.uniform(-0.8, 0.8))

    def mist(t, f):
        wide = bump(f, spray * np.exp(-t * 0.9), 0.85) * np.exp(-t / (seconds * 0.22)) * np.minimum(1, t / 0.012)
        return wide + 1.3 * band(f, 180, 3500) * np.exp(-t / 0.035)

    rain = np.stack([painted_noise(rng, n, mist, 512) for _ in (0, 1)]) * np.exp(wander(rng, n, 70, 0.45))
    t = seconds_axis(n)
    plop = tone(130 + 260 * np.minimum(1, t / 0.06), n) * np.exp(-t / 0.035) * np.minimum(1, t / 0.003)
    return settle(settle(out, 0.7) + settle(rain, 0.95 * force) + plop * 0.35 * force)


def pluck(rng, n, pitch, damping, bright=5200, touch=0.19):
    """A string as a loop of one period that loses a little each time round."""
    period = max(4, int(RATE / pitch - 0.5))
    rate = (period + 0.5) / (RATE / pitch)  # the loop holds whole samples; playing it faster or slower tunes it
    size = int(n * rate) + 64
    shape = equalise(rng.standard_normal(period * 2), ("lowpass", bright))[:period]
    shape -= np.roll(shape, int(period * touch))  # where the finger sits, that partial is silent
    string = np.zeros(size + 2 * period)
    string[:period] = shape - shape.mean()
    for start in range(period, size, period):
        last = string[start - period : start]
        before = np.concatenate([[string[start - period - 1] if start > period else 0.0], last[:-1]])
        string[start : start + period] = damping * (0.5 * last + 0.5 * before)
    string = resample(string[:size], rate)
    return np.pad(string, (0, max(0, n - len(string))))[:n]


def bow_string(rng, n, get):
    pitch, damping = get("pitchHz", 261.6, 30, 3000), get("damping", 0.995, 0.9, 0.9999)
    force = get("intensity", 1, 0.2, 2)
    string = pluck(rng, n, pitch, damping ** (pitch / 261.6) ** -0.35, min(16000, 2600 + 2600 * force))
    body = equalise(string, ("peak", 118, 5, 1.6), ("peak", 236, 4, 2), ("peak", 430, 3, 2.4), ("highpass", 60))
    finger = burst(rng, n, 700, 5000, 0.006)
    out = np.stack([body, equalise(body, ("peak", 900, 2.5, 1), ("peak", 2600, -2.5, 1))])
    return settle(settle(out) + settle(finger, 0.12 * force))


def wind_ambience(rng, n, get):
    centre, pace = get("centerHz", 620, 60, 6000), get("lfoHz", 1.2, 0.02, 12)
    force = get("intensity", 1, 0.2, 2)
    seconds = n / RATE
    gust = wander(rng, n, pace * 0.9 + 0.3, 0.35)

    def side(phase):
        def sky(t, f):
            sway = np.interp(t, seconds_axis(n), gust)
            c = centre * 2 ** (0.42 * np.sin(2 * np.pi * (pace * t + phase)) + sway * 0.8)
            whistle = bump(f, c * 2.05, 0.05) * 0.9 * force
            return (bump(f, c, 0.45) + 0.55 * bump(f, c * 0.4, 0.9) + whistle) * np.exp(sway * force)

        return painted_noise(rng, n, sky, 2048 if n > 6000 else 512)

    middle = side(0.1)
    out = np.stack([middle + 0.8 * side(0.0), middle + 0.8 * side(0.27)])
    return settle(fade(out, seconds * 0.22, seconds * 0.3))


def ui_glass(rng, n, get):
    pitch, interval = get("pitchHz", 960, 80, 6000), get("intervalRatio", 1.5, 0.25, 4)
    second, force = get("secondTapSec", 0.055, 0, 1), get("intensity", 1, 0.2, 2)
    out = np.zeros((2, n))
    for start, hz, level, pan in ((0.0, pitch, 0.8, -0.14), (second, pitch * interval, 1.0, 0.14)):
        first = samples(start)
        if first >= n or (start == 0 and second == 0 and level < 1):
            continue
        size = n - first
        ratios = np.array([1, 1.002, 2.01, 2.98, 4.27, 6.7])
        decay = 0.13 * (960 / hz) ** 0.35 / ratios**0.75
        glass = ring(size, hz * ratios, [1, 0.5, 0.24, 0.11, 0.09 * force, 0.05 * force], decay)
        glass *= np.minimum(1, np.arange(size) / 60)
        glass += settle(burst(rng, size, 3500, 12000, 0.0018), 0.10 * force)
        out[:, first:] += place(glass * level, pan + rng.uniform(-0.05, 0.05))
    return settle(out)


VOICES = {
    "whoosh": whoosh,
    "modal_impact": modal_impact,
    "sub_boom": sub_boom,
    "fire_burst": fire_burst,
    "magic_shimmer": magic_shimmer,
    "electric_arc": electric_arc,
    "thunder_blast": thunder_blast,
    "water_splash": water_splash,
    "bow_string": bow_string,
    "wind_ambience": wind_ambience,
    "ui_glass": ui_glass,
}
