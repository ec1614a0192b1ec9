"""Curves and outlines."""
import bisect

from mathutils import Vector


def lerp(a, b, t):
    return a + (b - a) * t


def smooth(t):
    t = min(max(t, 0.), 1.)
    return t * t * (3 - 2 * t)


def curve(points):
    """Monotone cubic through (x, y) points. It never overshoots, so a profile line cannot dent."""
    points = sorted(points)
    x, y = [float(p[0]) for p in points], [float(p[1]) for p in points]
    if len(points) == 1:
        return lambda _: y[0]
    step = [b - a for a, b in zip(x, x[1:])]
    rise = [(b - a) / h for a, b, h in zip(y, y[1:], step)]
    slope = [rise[0]] + [0.] * (len(x) - 2) + [rise[-1]]
    for i in range(1, len(x) - 1):
        if rise[i - 1] * rise[i] > 0:
            before, after = 2 * step[i] + step[i - 1], step[i] + 2 * step[i - 1]
            slope[i] = (before + after) / (before / rise[i - 1] + after / rise[i])

    def at(q):
        q = min(max(q, x[0]), x[-1])
        i = min(max(bisect.bisect_left(x, q) - 1, 0), len(x) - 2)
        h = step[i]
        t = (q - x[i]) / h
        return ((1 + 2 * t) * (1 - t) ** 2 * y[i] + t * (1 - t) ** 2 * h * slope[i]
                + t * t * (3 - 2 * t) * y[i + 1] + t * t * (t - 1) * h * slope[i + 1])
    return at


def round_corners(points, radius, steps=3):
    """Rounds a closed outline in space. radius: one number, or one for each corner."""
    out = []
    for i, p in enumerate(points):
        r = radius[i] if isinstance(radius, (list, tuple)) else radius
        before, p, after = Vector(points[i - 1]), Vector(p), Vector(points[(i + 1) % len(points)])
        if r <= 0:
            out.append(p)
            continue
        to_before, to_after = before - p, after - p
        start = p + to_before * (min(r, to_before.length * .45) / to_before.length)
        end = p + to_after * (min(r, to_after.length * .45) / to_after.length)
        for k in range(steps + 1):
            t = k / steps
            out.append(start * (1 - t) ** 2 + p * (2 * t * (1 - t)) + end * t * t)
    return out


def is_inside(x, y, outline):
    inside = False
    for (x0, y0), (x1, y1) in zip(outline[-1:] + outline[:-1], outline):
        if (y0 > y) != (y1 > y) and x < x0 + (y - y0) * (x1 - x0) / (y1 - y0):
            inside = not inside
    return inside
