"""The opaque windows of closed opponents: they show a painted cabin, and the driver with a helmet in the car's colour.

Each window has the view from its own side, so that the driver seems to sit at one place behind all of them.
"""
import math

import bmesh
from mathutils import Vector

from cutter import Projection, cut
from swatches import CABIN_VIEWS, ID

# The slopes at which others look down: from their chase camera at the rear window, from a mirror at the windscreen.
FROM_BEHIND, FROM_AHEAD = .22, .06
SIDES = [Vector(v).normalized() for v in ((1, 0, FROM_BEHIND), (-1, 0, FROM_AHEAD), (0, 1, 0), (0, -1, 0))]
# Of the helmet, in m from the driver's eyes:
MIDDLE, HALF_WIDTH, HALF_HEIGHT = -.03, .118, .130
STRIPE = .026                                 # half its width
VISOR_LOW, VISOR_HIGH = -.06, .015
VISOR_HALF = .092                             # from in front
VISOR_ENDS = .04, .112                        # from the side, forwards
CORNERS = 10
SAME_PLANE = math.radians(1)
FLATTEST = .4   # cosine between a window's normal and the view; on a flatter one, a helmet would be a long streak


def rectangle(left, right, low, high):
    return [(left, low), (right, low), (right, high), (left, high)]


def driver(towards_eye):
    """(outline, swatch) of what is seen from there, around his eyes."""
    turns = [2 * math.pi * (k + .5) / CORNERS for k in range(CORNERS)]
    yield [(HALF_WIDTH * math.cos(a), MIDDLE + HALF_HEIGHT * math.sin(a)) for a in turns], 'paint'
    if towards_eye.y:
        forwards = math.copysign(1, towards_eye.y)             # on the picture
        yield rectangle(*(x * forwards for x in VISOR_ENDS), VISOR_LOW, VISOR_HIGH), 'gloss'
        return
    is_front = towards_eye.x < 0
    yield rectangle(-STRIPE, STRIPE, VISOR_HIGH if is_front else MIDDLE - HALF_HEIGHT, MIDDLE + HALF_HEIGHT), 'lens'
    if is_front:
        yield rectangle(-VISOR_HALF, VISOR_HALF, VISOR_LOW, VISOR_HIGH), 'gloss'


def show_cabin(bm, eyes):
    """Paints the windows of a whole skin. eyes: where the driver has them."""
    side = bm.faces.layers.int.new('side')                     # that a window is on, counted from 1
    behind_glass = bm.faces.layers.int.new('behind_glass')
    uv = bm.loops.layers.uv.verify()
    bm.normal_update()
    for f in bm.faces:
        if f.material_index == ID['glass']:
            f[side] = 1 + max(range(len(SIDES)), key=lambda k: f.normal.dot(SIDES[k]))
    for number, towards_eye in enumerate(SIDES, 1):
        seen = Projection(towards_eye)
        x, y = seen(eyes)
        facing = sum((f.normal * f.calc_area() for f in bm.faces if f[side] == number), Vector()).normalized()
        for outline, swatch in driver(towards_eye) if facing.dot(towards_eye) > FLATTEST else ():
            points = [seen.right * (x + a) + seen.up * (y + b) for a, b in outline]
            for f in cut(bm, points, towards_eye, lambda f, number=number: f[side] == number):
                f.material_index, f[behind_glass] = ID[swatch], 1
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
    verts, edges = ([part for part in dict.fromkeys(parts) if all(f in inside for f in part.link_faces)]
                    for parts in ((v for f in faces for v in f.verts), (e for f in faces for e in f.edges)))
    region = bmesh.ops.dissolve_limit(bm, angle_limit=SAME_PLANE, verts=verts, edges=edges,
                                      delimit={'MATERIAL'})['region']
    bmesh.ops.triangulate(bm, faces=region)
