"""The opaque windows of closed opponents: they show a painted cabin and the driver's helmet.

Each window has the view from its own side, so that the driver seems to sit at one place behind all
of them.
"""
import math

import bmesh
from mathutils import Vector

from cutter import Projection, cut
from swatches import CABIN_VIEWS, ID

# The slopes at which others look down: from their chase camera at the rear window, from a mirror at
# the windscreen.
FROM_BEHIND, FROM_AHEAD = .22, .06
SIDES = [Vector(v).normalized()
         for v in ((1, 0, FROM_BEHIND), (-1, 0, FROM_AHEAD), (0, 1, 0), (0, -1, 0))]
# The helmet's outlines, in m from the driver's eyes; from the side, it looks to the right.
FROM_FRONT = [(.050, .100), (.094, .066), (.117, .005), (.114, -.070), (.090, -.134), (.050, -.160)]
OUTLINES = {
    'helmet_side': [(.040, .098), (.094, .062), (.120, .0), (.128, -.070), (.128, -.130),
                    (.100, -.160), (-.020, -.152), (-.088, -.120), (-.118, -.040), (-.104, .040),
                    (-.052, .092)],
    'helmet_front': FROM_FRONT + [(-x, z) for x, z in reversed(FROM_FRONT)],
}
OUTLINES['helmet_rear'] = OUTLINES['helmet_front']
HALF_WIDTH, LOWEST, HIGHEST = .13, -.16, .10
BELOW_ROOF = .02  # m between it and the upper edge of a window
# Metres that it is lowered at most where the roof would hide it: from the ends, from the side.
LOWERED, LOWERED_ASIDE = .5, .05
SAME_PLANE = math.radians(1)
# Cosine between a window's normal and the view; on a flatter one, a helmet would be a long streak.
FLATTEST = .4


def upper_edge(faces, seen, x):
    """Of a window, as seen, at a place from left to right."""
    ends = [[seen(v.co) for v in e.verts] for f in faces for e in f.edges]
    return max((a[1] + (b[1] - a[1]) * (x - a[0]) / (b[0] - a[0])
                for a, b in ends if (a[0] < x) != (b[0] < x)), default=math.inf)


def show_cabin(bm, eyes):
    """Paints the windows of a whole skin. eyes: where the driver has them."""
    side = bm.faces.layers.int.new('side')  # that a window is on, counted from 1
    behind_glass = bm.faces.layers.int.new('behind_glass')
    uv = bm.loops.layers.uv.verify()
    bm.normal_update()
    for f in bm.faces:
        if f.material_index == ID['glass']:
            f[side] = 1 + max(range(len(SIDES)), key=lambda k: f.normal.dot(SIDES[k]))
    for number, towards_eye in enumerate(SIDES, 1):
        seen = Projection(towards_eye)
        x, y = seen(eyes)
        window = [f for f in bm.faces if f[side] == number]
        roof = min(upper_edge(window, seen, x + aside)
                   for aside in (-HALF_WIDTH / 2, HALF_WIDTH / 2))
        too_high = max(y + HIGHEST + BELOW_ROOF - roof, 0)
        y -= min(too_high, LOWERED_ASIDE if towards_eye.y else LOWERED)
        facing = sum((f.normal * f.calc_area() for f in window), Vector()).normalized()
        if facing.dot(towards_eye) > FLATTEST:
            helmet = ('helmet_side' if towards_eye.y else 'helmet_front' if towards_eye.x < 0
                      else 'helmet_rear')
            way = -1 if towards_eye.y < 0 else 1
            points = [seen.right * (x + a * way) + seen.up * (y + b) for a, b in OUTLINES[helmet]]
            for f in cut(bm, points, towards_eye, lambda f, number=number: f[side] == number):
                f.material_index, f[behind_glass] = ID[helmet], 1
                for loop in f.loops:
                    a, b = seen(loop.vert.co)
                    loop[uv].uv = (((a - x) * way / HALF_WIDTH + 1) / 2,
                                   (b - y - LOWEST) / (HIGHEST - LOWEST))
        join_again(bm, [f for f in bm.faces if f[side] == number])

        view = 'cabin_side' if towards_eye.y else 'cabin_end'
        start, end, low, high = CABIN_VIEWS[view]
        for f in bm.faces:
            if f[side] == number and not f[behind_glass]:
                f.material_index = ID[view]
                for loop in f.loops:
                    p = loop.vert.co
                    along = p.x - eyes.x if towards_eye.y else p.y
                    places = (along - start) / (end - start), (seen(p)[1] - y - low) / (high - low)
                    loop[uv].uv = [min(max(place, 0), 1) for place in places]


def join_again(bm, faces):
    """Removes the needless edges that cutting left."""
    inside = set(faces)
    verts, edges = (
        [part for part in dict.fromkeys(parts) if all(f in inside for f in part.link_faces)]
        for parts in ((v for f in faces for v in f.verts), (e for f in faces for e in f.edges)))
    region = bmesh.ops.dissolve_limit(bm, angle_limit=SAME_PLANE, verts=verts, edges=edges,
                                      delimit={'MATERIAL'})['region']
    bmesh.ops.triangulate(bm, faces=region)
