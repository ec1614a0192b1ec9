"""Wheels and brakes, around the y axis: the outer face looks to +y and lies at y = 0."""
import math

import bmesh
from mathutils import Vector

from mesh import lathe
from outlines import lerp
from swatches import ID

RIMS = {  # spokes: number, half widths at hub and rim, split into two, twisted
    'five': dict(spokes=5, widths=(.046, .038), dish=.05, depth=.04),
    'split_five': dict(spokes=5, widths=(.030, .024), split=11, dish=.045),
    'split_seven': dict(spokes=7, widths=(.026, .018), split=9, dish=.035),
    'turbine': dict(spokes=14, widths=(.015, .017), twist=22, dish=.03),
    'ten': dict(spokes=10, widths=(.020, .016), twist=10, dish=.035),
    'crossed': dict(spokes=10, widths=(.016, .013), split=17, dish=.03, hub=.05),
    'deep': dict(spokes=6, widths=(.032, .036), dish=.0, inset=.055),
    'mesh': dict(spokes=12, widths=(.012, .010), split=14, dish=.022, inset=.03, hub=.055),
    'three': dict(spokes=3, widths=(.060, .050), split=16, dish=.03, depth=.04),
    'blade': dict(spokes=9, widths=(.030, .012), twist=-16, dish=.05, depth=.035),
    'cover': dict(spokes=4, widths=(.075, .10), dish=.012, depth=.02, hub=.10),
}


def wheel(radius, width, style, sidewall, light=False, swatch='rim'):
    bm = bmesh.new()
    rim_radius = radius - sidewall
    segments = 16 if light else 36
    tyre(bm, radius, rim_radius, width, segments)
    shape = RIMS[style]
    rim, dark = ID[swatch], ID['rim_dark']
    profile = [(rim_radius + .001, -.006), (rim_radius - .010, -.003), (rim_radius - .022, -.020),
               (rim_radius - .028, -.05),
               (rim_radius - .045, -width * .8), (0, -width * .82)]
    lathe(bm, profile, segments, [rim, rim, rim, dark, dark])
    # Seen from within.
    lathe(bm, [(0, -width * .83), (rim_radius, -width + .012)], segments, ID['under'])
    spokes(bm, shape, rim_radius, rim, 1 if light else 4)
    middle, hub = -shape['dish'] - shape.get('inset', 0.), shape.get('hub', .062)
    if light:
        lathe(bm, [(0, middle + .002), (hub, middle - .008)], 8, dark, flip=True)
        return bm
    lathe(bm, [(0, middle + .006), (hub * .42, middle + .006), (hub * .5, middle - .002),
               (hub, middle - .006), (hub + .006, middle - .05)],
          20, [dark, dark, rim, rim], flip=True)
    for k in range(5):  # nuts
        a = 2 * math.pi * (k + .5) / 5
        nut = bmesh.new()
        lathe(nut, [(0, .004), (.007, .003), (.009, -.01)], 6, dark, flip=True)
        bmesh.ops.translate(nut, verts=nut.verts,
                            vec=(hub * .75 * math.cos(a), middle - .002, hub * .75 * math.sin(a)))
        add(bm, nut)
    disc = rim_radius * .80
    lathe(bm, [(disc, -.105), (disc, -.09), (disc * .55, -.09), (disc * .5, -.07), (0, -.07)], 28,
          [ID['disc'], ID['disc'], ID['hub'], ID['hub']])
    return bm


def add(bm, other):
    copies = {v: bm.verts.new(v.co) for v in other.verts}
    for f in other.faces:
        bm.faces.new([copies[v] for v in f.verts]).material_index = f.material_index
    other.free()


def tyre(bm, radius, rim_radius, width, segments):
    shoulder = .022
    profile = [(rim_radius - .004, -.012), (rim_radius + .012, -.002),
               (lerp(rim_radius, radius, .55), .002), (radius - shoulder, -.006),
               (radius - .004, -shoulder - .008), (radius, -shoulder - .03),
               (radius, -width + shoulder + .03), (radius - shoulder, -width + .005),
               (rim_radius, -width + .012)]
    lathe(bm, profile, segments, ID['tyre'], flip=True,
          uv_rows=[1, .95, .72, .54, .50, .46, .04, .5, 1], repeats=2)


def spokes(bm, shape, rim_radius, swatch, rows):
    count, (wide, narrow) = shape['spokes'], shape['widths']
    twist, split = math.radians(shape.get('twist', 0)), math.radians(shape.get('split', 0))
    dish, inset, depth = shape['dish'], shape.get('inset', 0.), shape.get('depth', .03)
    foot = shape.get('hub', .062) * .8

    def spoke(start, end, at_hub, at_rim):
        before = None
        for k in range(rows + 1):
            t = k / rows
            r, a = lerp(foot, rim_radius - .018, t), lerp(start, end, t)
            y = -.012 - inset - dish * (1 - t ** 1.8)
            w = lerp(at_hub, at_rim, t)
            if k == rows:  # the tip runs into the lip
                r, y, w = r + .012, y - .020, w + .008
            out = Vector((math.cos(a), 0, math.sin(a)))
            along = Vector((-math.sin(a), 0, math.cos(a)))
            row = [bm.verts.new(out * r + along * (w * side) + Vector((0, y - down, 0)))
                   for side, down in ((-1, depth), (-.86, .004), (-.62, 0), (.62, 0), (.86, .004),
                                      (1, depth))]
            if before:
                for i in range(5):
                    bm.faces.new((before[i], before[i + 1], row[i + 1], row[i])).material_index = (
                        swatch)
            before = row
    for i in range(count):
        a = 2 * math.pi * i / count
        if split:
            for side in (-1, 1):
                spoke(a + side * split * .25, a + twist + side * split, wide * .62, narrow * .7)
        else:
            spoke(a, a + twist, wide, narrow)


def caliper(radius, sidewall):
    """Holds the disc behind the axle; turns with the steering, not with the wheel."""
    bm = bmesh.new()
    disc = (radius - sidewall) * .80
    rows = []
    for k in range(7):
        a = math.radians(-34 + 68 * k / 6)
        out = Vector((math.cos(a), 0, math.sin(a)))
        rows.append([bm.verts.new(out * r + Vector((0, y, 0)))
                     for r, y in ((disc * 1.06, -.125), (disc * 1.06, -.072), (disc * .98, -.062),
                                  (disc * .72, -.062), (disc * .70, -.125))])
    for a, b in zip(rows, rows[1:]):
        for k in range(4):
            bm.faces.new((a[k], a[k + 1], b[k + 1], b[k]))
    bm.faces.new(rows[0][::-1])
    bm.faces.new(rows[-1])
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    for f in bm.faces:
        f.material_index = ID['caliper']
    return bm
