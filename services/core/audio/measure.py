"""What a sound measures: level, loudness, colour, tempo, key and chords."""
import numpy as np

from dsp import HEARD, RATE, decibels, fast_length, pieces


def waveform(x, points=144):
    """Peaks for drawing, from 0 to 1."""
    n = x.shape[-1]
    edges = np.minimum(np.linspace(0, n, points + 1).astype(int), n - 1)
    peaks = [float(np.max(np.abs(x[:, a : max(a + 1, b)]))) for a, b in zip(edges, edges[1:])]
    return [round(min(1.0, peak), 3) for peak in peaks]


def spectrum(x):
    """Average power over frequency."""
    window = 4096
    mono = x.mean(axis=0) + 0.0
    padded = np.pad(mono, (0, max(0, window - len(mono)) + window // 2))
    hop = max(window // 2, len(padded) // 1500)
    frames = np.lib.stride_tricks.sliding_window_view(padded, window)[::hop]
    power = (np.abs(np.fft.rfft(frames * np.hanning(window), axis=1)) ** 2).sum(axis=0)
    return np.fft.rfftfreq(window, 1 / RATE), power


def share(hz, power, low, high):
    total = float(power.sum())
    return round(100 * float(power[(hz >= low) & (hz < high)].sum()) / total, 1) if total > 0 else 0.0


def centroid(hz, power):
    total = float(power.sum())
    return round(float((hz * power).sum()) / total) if total > 0 else 0


def rms_of(x):
    return float(np.sqrt(sum(np.vdot(side, side) for side in np.atleast_2d(x)) / x.size))


def levels(x):
    peak, rms = float(max(x.max(), -x.min())), rms_of(x)
    return {
        "durationSec": round(x.shape[-1] / RATE, 3),
        "peakDb": round(decibels(peak), 2),
        "rmsDb": round(decibels(rms), 2),
    }


def sound(x):
    """The analysis of a sound effect."""
    hz, power = spectrum(x)
    return {
        **levels(x),
        "brightnessHz": centroid(hz, power),
        "bandEnergy": {
            "lowPct": share(hz, power, 0, 250),
            "midPct": share(hz, power, 250, 4000),
            "highPct": share(hz, power, 4000, RATE),
        },
        "waveform": waveform(x),
    }


def weigh(x):
    """Filters a sound to what the ear takes for loud."""
    size = fast_length(x.shape[-1] + RATE // 4)
    z1 = np.exp(-2j * np.pi * np.arange(size // 2 + 1) / size)
    head = (1.53512485958697 - 2.69169618940638 * z1 + 1.19839281085285 * z1**2) / (
        1 - 1.69065929318241 * z1 + 0.73248077421585 * z1**2
    )
    low = (1 - 2 * z1 + z1**2) / (1 - 1.99004745483398 * z1 + 0.99007225036621 * z1**2)
    return np.fft.irfft(np.fft.rfft(x, size) * head * low, size)[:, : x.shape[-1]]


def loudness(x):
    """Integrated loudness in LUFS after ITU-R BS.1770: weighted, in blocks of 0.4 s, gated twice."""
    step = RATE // 10
    weighted = pieces(x, weigh, HEARD)
    energy = np.concatenate([np.add.reduceat((part**2).sum(axis=0), np.arange(0, part.shape[-1], step)) for part in weighted])
    steps = x.shape[-1] // step
    if steps < 4:
        power = np.array([energy.sum() / x.shape[-1]])
    else:
        power = np.convolve(energy[:steps], np.ones(4), "valid") / (4 * step)
    scale = -0.691 + 10 * np.log10(power + 1e-12)
    heard = power[scale > -70]
    if len(heard) == 0:
        return -70.0
    gate = -0.691 + 10 * np.log10(heard.mean()) - 10
    heard = heard[-0.691 + 10 * np.log10(heard) > gate]
    return round(float(-0.691 + 10 * np.log10(heard.mean())), 2)


NAMES = ["C", "C#", "D", "Eb", "E", "F", "F#", "G", "Ab", "A", "Bb", "B"]
# How often each step of a scale sounds in tonal music (Albrecht and Shanahan, 2013).
MAJOR = np.array([0.238, 0.006, 0.111, 0.006, 0.137, 0.094, 0.016, 0.214, 0.009, 0.080, 0.008, 0.081])
MINOR = np.array([0.220, 0.006, 0.104, 0.123, 0.019, 0.103, 0.012, 0.214, 0.062, 0.022, 0.061, 0.052])


COLUMN = 8192  # samples from one column of the chroma to the next


def chroma(mono):
    """How strong each of the twelve pitch classes is, over time (about six columns a second)."""
    window, hop = 2 * COLUMN, COLUMN
    padded = np.pad(mono, (0, max(0, window - len(mono)) + window // 2))
    frames = np.lib.stride_tricks.sliding_window_view(padded, window)[::hop]
    hz = np.fft.rfftfreq(window, 1 / RATE)
    used = (hz > 60) & (hz < 2200)
    note = 69 + 12 * np.log2(hz[used] / 440)
    nearest = np.rint(note)
    weight = np.exp(-0.5 * ((note - nearest) / 0.22) ** 2) / np.sqrt(hz[used])
    fold = np.zeros((used.sum(), 12))
    fold[np.arange(used.sum()), nearest.astype(int) % 12] = weight
    shape = np.hanning(window)
    out = np.empty((len(frames), 12))
    for start in range(0, len(frames), 64):  # a few at a time: long pieces have many
        part = np.abs(np.fft.rfft(frames[start : start + 64] * shape, axis=1))[:, used]
        out[start : start + 64] = np.sqrt(part) @ fold
    return out


def key_of(classes, home):
    """The key whose scale fits best, quiet moments counting like loud ones; a piece that begins on a chord probably
    calls it home."""
    total = (classes / np.maximum(classes.max(axis=1, keepdims=True), 1e-6)).sum(axis=0)
    if np.ptp(total) <= 1e-6:
        return "C大调"
    best = max(
        (float(np.corrcoef(np.roll(profile, tonic), total)[0, 1]) + 0.16 * (home == NAMES[tonic] + minor), tonic, mode)
        for profile, mode, minor in ((MAJOR, "大调", ""), (MINOR, "小调", "m"))
        for tonic in range(12)
    )
    return NAMES[best[1]] + best[2]


def chords_of(classes, beat, seconds):
    """The chord of each bar, at most eight, without repeats in a row."""
    out = []
    span = max(1.0, beat * 4)
    for start in np.arange(0, max(span, seconds - span / 2), span)[:16]:
        first = int(start * RATE / COLUMN)
        part = classes[first : max(first + 1, int((start + span) * RATE / COLUMN))].sum(axis=0)
        if part.sum() <= 1e-6:
            continue
        part = part / part.max()
        best = max(
            (part[root] * 1.15 + part[(root + third) % 12] + part[(root + 7) % 12], root, minor)
            for root in range(12)
            for third, minor in ((4, ""), (3, "m"))
        )
        name = NAMES[best[1]] + best[2]
        if not out or out[-1] != name:
            out.append(name)
    return out[:8]


def repeats(changes):
    """How much a curve of changes resembles itself some steps later, from one at no distance."""
    n = len(changes)
    again = np.fft.irfft(np.abs(np.fft.rfft(changes, fast_length(2 * n))) ** 2)[:n]
    again = again / np.maximum(n - np.arange(n), n / 5)  # fewer pairs lie far apart
    return again / max(float(again[0]), 1e-12)


def tempo(mono, classes):
    """Beats a minute from how the onsets repeat. They do so at half and double the beat too; the harmony, which mostly
    changes with the bar, tells which it is."""
    window, hop = 1024, 512
    if len(mono) < RATE:
        return 0
    frames = np.lib.stride_tricks.sliding_window_view(mono[: RATE * 120], window)[::hop]
    shape = np.hanning(window)
    level = np.concatenate(
        [np.log1p(60 * np.abs(np.fft.rfft(frames[at : at + 512] * shape, axis=1))[:, :340]) for at in range(0, len(frames), 512)]
    )
    onset = np.maximum(0, np.diff(level, axis=0)).sum(axis=1)
    onset = onset - np.convolve(onset, np.ones(43) / 43, "same")
    if not np.any(np.abs(onset) > 1e-9):
        return 0
    pairs = classes[1:] + classes[:-1]
    pairs = pairs / np.maximum(np.linalg.norm(pairs, axis=1, keepdims=True), 1e-9)
    harmony = 1 - (pairs[2:] * pairs[:-2]).sum(axis=1)

    def at(curve, steps):
        return np.interp(steps, np.arange(len(curve)), curve, right=0)

    bpm = np.arange(50, 200, 0.25)
    beat = RATE / hop * 60 / bpm
    again = repeats(onset)
    score = np.mean([at(again, beat * times) for times in (1, 2, 3, 4)], axis=0)
    score += 0.5 * at(repeats(harmony - harmony.mean()), beat * 4 * hop / COLUMN)
    score = np.maximum(score, 0) * np.exp(-0.5 * (np.log2(bpm / 124) / 1.2) ** 2)
    return int(round(float(bpm[np.argmax(score)])))


def music(x, bpm=None):
    """The analysis of a piece, with what mastering should do about it."""
    hz, power = spectrum(x)
    mono = x.mean(axis=0)
    classes = chroma(mono)
    pace = bpm or tempo(mono, classes)
    chords = chords_of(classes, 60 / (pace or 108), x.shape[-1] / RATE)
    size = levels(x)
    loud = loudness(x)
    crest = round(size["peakDb"] - size["rmsDb"], 1)
    clipped = int(np.count_nonzero(x >= 0.9995) + np.count_nonzero(x <= -0.9995))
    width = round(rms_of((x[0] - x[1]) / 2) / max(1e-9, rms_of(mono)), 2)
    bands = {
        "sub": share(hz, power, 0, 60),
        "low": share(hz, power, 60, 250),
        "mid": share(hz, power, 250, 2500),
        "high": share(hz, power, 2500, 8000),
        "air": share(hz, power, 8000, RATE),
    }
    silent = size["peakDb"] < -90
    tilt = [0.0, 0.0, 0.0] if silent else tonal_balance(hz, power)
    dynamic = "动态偏大，可适度压缩" if crest > 18 else "动态偏小，已被明显压缩" if crest < 8 else "良好"
    return {
        **size,
        "brightnessHz": centroid(hz, power),
        "waveform": waveform(x, 240),
        "bpm": pace,
        "key": key_of(classes, chords[0] if chords else ""),
        "chords": chords,
        "bands": bands,
        "lufsEst": loud,
        "crestFactorDb": crest,
        "clippingSamples": clipped,
        "stereoWidthRatio": width,
        "dynamicStatus": "没有声音" if silent else dynamic,
        "spectralStatus": "没有声音" if silent else balance_text(tilt),
        "peakStatus": "已削波" if clipped > 3 else "贴近满刻度" if size["peakDb"] > -0.3 else "安全",
        "recommendedMaster": recommend(tilt, loud, crest, width),
    }


def tonal_balance(hz, power):
    """How far bass, middle and treble lie from music that sounds even, which falls by about 4.5 dB an octave."""
    even = 1 / np.maximum(hz, 30) ** 1.5
    parts = []
    for low, high in ((60, 300), (300, 3000), (3000, 12000)):
        used = (hz >= low) & (hz < high)
        parts.append(10 * np.log10(float(power[used].sum()) + 1e-12) - 10 * np.log10(float(even[used].sum())))
    middle = float(np.mean(parts))
    return [part - middle for part in parts]


def balance_text(tilt):
    low, _, high = tilt
    if low > 4:
        return "低频偏重"
    if low < -5:
        return "低频偏轻"
    if high > 4:
        return "高频偏亮"
    return "高频偏暗" if high < -5 else "均衡"


def recommend(tilt, loud, crest, width):
    def nudge(value, most):
        return round(float(np.clip(-value * 0.35, -most, most)) * 2) / 2

    ratio = 3.0 if crest > 18 else 1.5 if crest < 9 else 2.2
    return {
        "lowShelfDb": nudge(tilt[0], 3),
        "midPeakDb": nudge(tilt[1], 2),
        "highShelfDb": nudge(tilt[2], 3),
        "thresholdDb": int(np.clip(round(loud - 2), -30, -8)),
        "ratio": ratio,
        "attackMs": 25,
        "releaseMs": 160,
        "monoBass": True,
        "stereoWidth": round(float(np.clip(1 + (0.32 - width) * 0.6, 0.85, 1.25)) * 20) / 20,
    }
