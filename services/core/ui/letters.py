"""Tells letters in a painted design from what they are written on."""
import numpy as np
from scipy import ndimage

from outlines import SQUARE, along, grown, nearest
from soft import smooth


def closed(mask, by):
    """Without gaps that are narrower than twice as much."""
    by = min(by, 9)
    y, x = np.ogrid[-by : by + 1, -by : by + 1]
    return ndimage.binary_closing(np.pad(mask, 9), x * x + y * y <= by * by + 1)[9:-9, 9:-9]


def behind(picture, board, box, hole, seen, high):
    """What lies behind letters, place by place whatever explains most of what is `seen`: the board below in the design's
    tones, what shows between them, or what runs on from one end of the box to the other."""
    change = (picture - board).clip(-60, 60)
    filled = smooth(np.dstack([picture, change]), hole | ~grown(box, 4))
    columns, wide = np.flatnonzero(box.any(0)), picture.shape[1]
    ends = max(1, columns[0] - 2), min(wide - 2, columns[-1] + 2)
    left, right = (picture[:, x - 1 : x + 2].mean(1, keepdims=True) for x in ends)
    across = left + (right - left) * np.linspace(0, 1, wide)[:, None]
    grounds = np.stack([board + filled[..., 3:], filled[..., :3], across])
    near = 2 * round(0.05 * high) + 1
    unlike = smooth(np.moveaxis(np.abs(picture - grounds).max(-1).clip(0, 60), 0, -1), ~seen)
    best = ndimage.uniform_filter(unlike, (near, near, 0)).argmin(-1)
    return np.take_along_axis(grounds, best[None, ..., None], 0)[0]


def outlined(picture, board, ground, box, solid, widest, others):
    """How opaque light letters with a line round them are; 0 if they have none. Where the ground is black, as most lines
    are, `others` of the design tell: how wide their lines are beside the widest, 0 without one."""
    far, outside = ndimage.distance_transform_edt(~solid), box & ~closed(solid, widest)
    ring = outside & (far > 1) & (far < 2.4)
    if not solid.any() or not ring.any():
        return 0
    colour, change = np.median(picture[ring], 0), picture - ground
    way = colour - ground
    length = np.sqrt((way**2).sum(-1))
    towards = (change * way).sum(-1) / np.maximum(length, 1)

    def share(where):
        return towards[where].sum() / max(length[where].sum(), where.sum(), 1)

    def steady(change):  # grain is darker here and lighter there, a line is the same all along
        usual = np.median(change, 0)
        return np.abs(usual).max() / (2 + np.median(np.abs(change - usual)))

    opaque = 1
    line = widest * np.median(others or [0]) * (colour.mean() < 30 or steady((picture - board)[ring]) > 1.2)
    if steady(change[ring]) > 0.4:
        steps = [share(outside & (far > step - 0.6) & (far <= step + 0.4)) for step in range(2, 2 + widest)]
        steps = np.clip(steps, 0, 1)
        line = max(line, 1 + (steps * np.cumprod(steps > 0.2)).sum())
        unlike = np.abs(change).max(-1) / np.abs(way).max(-1).clip(1)
        opaque = np.where(far < 2, 1, 1.5 * unlike).clip(0, 1)  # the ground shines through its soft shadow
    others.append(line / widest)
    return opaque * (line + 1 - far).clip(0, 1) if line else 0


def within(mask, box):
    """The pieces in a box without those that run on above or below it, unless these are most of them."""
    marks = ndimage.label(mask & box, SQUARE)[0]
    rim = box & ~ndimage.binary_erosion(box, np.ones((5, 1)))
    whole = (marks > 0) & ~np.isin(marks, marks[rim])
    return whole if whole.sum() > 0.6 * (marks > 0).sum() else marks > 0


def inked(picture, mask, size, light, box):
    """The pieces of a mask that are nearer to the ink than to the ground, from which they are `size` off, with all other
    ink: light letters may reach onto `light` < 0, a lighter ground. What lies mostly beyond the box is none."""
    if not mask.any():
        return mask
    usual, purest = np.percentile(size[mask], [50, 90])
    ink = np.median(picture[mask & (size >= purest)], 0)  # the rest are edges and what shines on icons
    sure = (mask & (np.abs(picture - ink).max(-1) < 0.7 * usual))[..., None] * 1.0
    seen, much = (ndimage.gaussian_filter1d(part.sum(1), 0.1 * box.any(1).sum(), 0) for part in (picture * sure, sure))
    ink = ((seen + 5 * ink) / (much + 5))[:, None]  # it may change from the top down
    off = np.abs(picture - ink).max(-1)
    marks = ndimage.label(off < 0.45 * usual, SQUARE)[0]
    pure = box & (marks > 0) & (np.bincount(marks.ravel(), box.ravel() - 0.5) > 0)[marks]
    surely = pure & (off < 0.3 * size) & (mask | (light < 0))
    return ndimage.binary_propagation(surely, SQUARE, mask & (off < size) | pure)


def letters(picture, board, box, others):
    """How opaque the letters in a box are; `board` is what lies below, as far as it is known, and `others` says which of
    the design's light letters have a line round them."""
    high = np.ptp(np.flatnonzero(box.any(1))) + 1
    thin = (2 * round(0.08 * high) + 3,) * 2 + (1,)
    above = picture - ndimage.grey_opening(picture, thin)
    size = np.maximum(above, ndimage.grey_closing(picture, thin) - picture).max(-1)
    for reach, is_rough in ((0.2, True), (0.07, False)):  # first what is thin, then what differs from the ground
        ink = box & (size > 0.6 * np.percentile(size[box], 92))
        hole = grown(ink, round(1 + reach * high)) & box
        ground = behind(picture, board, box, hole, ~grown(ink, round(1 + 0.04 * high)) | is_rough, high)
        size = np.abs(picture - ground).max(-1)
    strong = np.percentile(size[box], 92)
    light = (picture - ground).mean(-1)
    low, top = np.percentile(light[box], [4, 96])
    lit = inked(picture, within(light > 0.4 * top, box), size, light, box)
    is_light = top > -0.2 * low
    line = outlined(picture, board, ground, box, lit, 1 + round(0.1 * high), others) if is_light else 0
    solid = lit if is_light else inked(picture, box & (size > 0.4 * strong), size, light, box)
    if not solid.any():
        return np.zeros(box.shape)
    pure = solid & (size >= np.median(size[solid]))
    change, way = picture - ground, picture[nearest(pure)] - ground
    mixed = along(change, way, 900)
    alpha = np.maximum(line, mixed.clip(0, 1) * grown(solid, 2))
    if is_light and not np.any(line):  # all else is grain
        return alpha * grown(box, 2)
    other = ((change - mixed[..., None] * way) ** 2).sum(-1) / 100  # no mixture of ink and ground
    inner = closed(alpha > 0.5, 1 + round(0.07 * high)) & (size > 20)
    near = max(1, round(0.07 * high))  # gold is like parchment here and there
    return np.maximum(alpha, ndimage.grey_closing(inner * other.clip(0, 1), (near, near))) * grown(box, 2)
