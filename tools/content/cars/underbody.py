"""Dark wheel housings and the floor: nobody looks through a wheel arch into the cabin."""
import math

import bmesh

from mesh import face_towards
from outlines import lerp
from swatches import ID

STEPS = 12


def underbody(skin):
    bm = bmesh.new()
    lines, surface = skin.lines, skin.surface
    floor = min(z for _, z in skin.car['bottom'])
    wheels = skin.car['wheels']
    for wheel in wheels:
        radius, outer = wheel['radius'] + wheel['gap'] + .004, wheel['y'] - .04
        inner = outer - wheel['width'] - .12
        rings = []
        for y in (inner, outer):
            ring = []
            for k in range(STEPS + 1):
                a = math.pi * k / STEPS
                r = radius * 1.02 * (1 + wheel.get('square', 0.) * math.sin(2 * a) ** 2)
                x = wheel['x'] + r * math.cos(a)
                z = max(wheel['radius'] + r * math.sin(a) - (.12 if k in (0, STEPS) else 0),
                        floor + .04)
                above, _ = surface.ray((x, y, 3), (0, 0, -1))
                z = min(z, above.z - .02) if above else z  # never through the bonnet
                beside, _ = surface.ray((x, 3, z), (0, -1, 0))
                follows = beside and y == outer  # the edge follows the side, so no slit opens
                side = max(beside.y - .045, inner + .02) if follows else y
                ring.append(bm.verts.new((x, side, z)))
            rings.append(ring)
        faces = [bm.faces.new((rings[0][k], rings[0][k + 1], rings[1][k + 1], rings[1][k]))
                 for k in range(STEPS)]
        face_towards(bm, faces + [bm.faces.new(rings[0])],
                     (wheel['x'], outer - .02, wheel['radius']))

    def half_width(x):
        beside, _ = surface.ray((x, 3, lines.bottom(x) + .06), (0, -1, 0))
        return max(beside.y if beside else .1, .07) - .02
    reach = [(w['x'] - w['radius'] - w['gap'], w['x'] + w['radius'] + w['gap']) for w in wheels]
    ends = [.12, *reach[0], *reach[1], skin.car['length'] - .12]
    for i, (start, end) in enumerate(zip(ends, ends[1:])):
        pieces = 1 if i in (1, 3) else 3
        for k in range(pieces):
            edges = [lerp(start, end, (k + d) / pieces) for d in (0, 1)]
            widths = ([wheels[i // 2]['y'] - .36] * 2 if pieces == 1
                      else [half_width(x) for x in edges])
            (x0, x1), (y0, y1) = edges, widths
            z0, z1 = (lines.bottom(x) + .035 for x in edges)
            quad = [(x0, 0, z0), (x0, y0, z0), (x1, y1, z1), (x1, 0, z1)]
            face_towards(bm, [bm.faces.new([bm.verts.new(p) for p in quad])], (x0, 0, -9))
    for f in bm.faces:
        f.material_index = ID['under']
    return bm
