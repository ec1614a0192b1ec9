"""Cuts outlines into a surface, so that windows, lamps and stripes have edges of their own."""
import math

import bmesh
from mathutils import Vector

from outlines import is_inside, lerp

NEAR = 1e-5


class Projection:
    """A flat drawing of space, seen against a direction."""

    def __init__(self, towards_eye):
        self.towards_eye = Vector(towards_eye).normalized()
        up = Vector((0, 0, 1)) if abs(self.towards_eye.z) < .9 else Vector((1, 0, 0))
        self.right = up.cross(self.towards_eye).normalized()
        self.up = self.towards_eye.cross(self.right)

    def __call__(self, p):
        return self.right.dot(p), self.up.dot(p)


def cut(bm, outline, towards_eye, accept=lambda f: True, facing=.12):
    """Cuts a closed outline (points in space), seen from a direction. Returns the faces inside it.

    Only faces that look towards the eye by more than `facing` and that `accept` takes are touched.
    Afterwards each of them lies wholly inside or wholly outside.
    """
    seen = Projection(towards_eye)
    polygon = [seen(Vector(p)) for p in outline]
    low = [min(p[k] for p in polygon) - 1e-4 for k in (0, 1)]
    high = [max(p[k] for p in polygon) + 1e-4 for k in (0, 1)]
    near = {}  # face: its corners in the drawing

    def consider(f):
        corners = [seen(v.co) for v in f.verts]
        if all(max(c[k] for c in corners) >= low[k] and min(c[k] for c in corners) <= high[k]
               for k in (0, 1)):
            near[f] = corners
    bm.normal_update()
    for f in bm.faces:
        if f.normal.dot(seen.towards_eye) > facing and accept(f):
            consider(f)

    for a, b in zip(polygon, polygon[1:] + polygon[:1]):
        length = math.dist(a, b)
        if length < 1e-6:
            continue
        along = ((b[0] - a[0]) / length, (b[1] - a[1]) / length)
        crossed = [f for f, corners in near.items() if crosses(corners, a, along, length)]
        if not crossed:
            continue
        # Ordered: a set would change the result.
        edges = dict.fromkeys(e for f in crossed for e in f.edges)
        verts = dict.fromkeys(v for f in crossed for v in f.verts)
        made = bmesh.ops.bisect_plane(bm, geom=crossed + list(edges) + list(verts), dist=NEAR,
                                      plane_co=seen.right * a[0] + seen.up * a[1],
                                      plane_no=seen.up * along[0] - seen.right * along[1])
        for f in made['geom']:
            if isinstance(f, bmesh.types.BMFace):
                near.pop(f, None)
                consider(f)
        for v in made['geom_cut']:  # neighbours got new corners
            if isinstance(v, bmesh.types.BMVert):
                for f in v.link_faces:
                    if f in near:
                        consider(f)
    return [f for f in near if f.is_valid and is_inside(*seen(f.calc_center_median()), polygon)]


def crosses(corners, start, along, length):
    """Whether a stretch of a line runs through a face."""
    side = [(p[1] - start[1]) * along[0] - (p[0] - start[0]) * along[1] for p in corners]
    if max(side) < NEAR or min(side) > -NEAR:
        return False
    enter, leave = math.inf, -math.inf
    for k, (s1, q) in enumerate(zip(side, corners)):
        s0, p = side[k - 1], corners[k - 1]
        if s0 * s1 <= 0 and s0 != s1:
            t = s0 / (s0 - s1)
            at = ((lerp(p[0], q[0], t) - start[0]) * along[0]
                  + (lerp(p[1], q[1], t) - start[1]) * along[1])
            enter, leave = min(enter, at), max(leave, at)
    return leave > NEAR and enter < length - NEAR
