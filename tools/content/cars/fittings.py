"""What is fixed to the skin: mirrors, exhausts, round lamps, wings, lips, bars, letters. One maker for each key of a
car's table; each returns (kind, bmesh) of the right half."""
import math

import bmesh
from mathutils import Matrix, Vector

from mesh import box, lathe, tube
from outlines import lerp
from swatches import ID
from wheels import wheel

WING = [(0, 0), (.02, .018), (.10, .028), (.22, .022), (.30, .0), (.22, .004), (.10, -.002), (.02, -.010)]


def fittings(skin):
    car = skin.car
    for key, make in MAKERS.items():
        for row in car.get(key, []):
            if not (skin.light and row.get('fine')):
                yield make(skin, row)
    if car.get('mirror', True) and not (skin.light and car['cabin'].get('open')):
        yield mirror(skin, car.get('mirror', {}))


def turned(bm, degrees, axis='Z', at=(0, 0, 0)):
    bmesh.ops.rotate(bm, verts=bm.verts, cent=(0, 0, 0), matrix=Matrix.Rotation(math.radians(degrees), 3, axis))
    bmesh.ops.translate(bm, verts=bm.verts, vec=at)
    return bm


def keep_right_half(bm):
    bmesh.ops.bisect_plane(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:], plane_co=(0, 0, 0), plane_no=(0, -1, 0),
                           clear_outer=True)
    return bm


def exhaust(skin, row):
    bm, r = bmesh.new(), row['radius']
    swatch = ID[row.get('swatch', 'chrome')]
    lathe(bm, [(r * .8, -.12), (r * .8, .0), (r * .88, .006), (r, .0), (r, -.16)], 8 if skin.light else 18,
          [ID['gap'], swatch, swatch, swatch], flip=True)
    bmesh.ops.scale(bm, verts=bm.verts, vec=(row.get('wide', 1), 1, row.get('high', 1)))
    return 'details', turned(bm, -90, at=row['at'])


def round_lamp(skin, row):
    """A lens in a bright bowl."""
    bm, r = bmesh.new(), row['radius']
    lamp, bowl, ring = (ID[row.get(k, d)] for k, d in (('lamp', 'lamp_front'), ('bowl', 'reflector'), ('ring', 'chrome')))
    if row.get('halo'):                                        # light only in a ring around a dark lens
        lathe(bm, [(0, .010), (r * .5, .004), (r * .74, .0), (r * .80, .006), (r * .97, .006), (r, .010), (r * 1.10, .006), (r * 1.12, -.05)],
              12 if skin.light else 28, [ID['gloss'], bowl, bowl, lamp, ring, ring, ring], flip=True)
    else:
        lathe(bm, [(0, .014), (r * .45, .010), (r * .5, .0), (r * .94, .012), (r, .014), (r * 1.10, .010), (r * 1.12, -.05)],
              12 if skin.light else 28, [lamp, lamp, bowl, ring, ring, ring], flip=True)
    end = 90 if row['at'][0] < skin.car['length'] / 2 else -90
    if row.get('lean'):
        turned(bm, -row['lean'], 'X')
    return 'details', turned(bm, end - row.get('toe', 0) * math.copysign(1, end), at=row['at'])


def wing(skin, row):
    bm = bmesh.new()
    steps = 4 if skin.light else 8
    chord, half, x, z = row.get('chord', 1.), row['half'], row['x'], row['z']
    rows = []
    for k in range(steps):
        y = k / (steps - 1)
        bow = 1 - y ** 2
        rows.append([bm.verts.new((x + a * chord - row.get('sweep', .0) * bow, half * y,
                                   z + b * chord + a * chord * row.get('pitch', .12) + row.get('arch', .02) * bow)) for a, b in WING])
    for a, b in zip(rows, rows[1:]):
        for k in range(len(WING)):
            bm.faces.new((a[k], a[k - 1], b[k - 1], b[k])).material_index = ID[row.get('swatch', 'paint')]
    bm.faces.new(rows[-1]).material_index = ID[row.get('swatch', 'paint')]
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    plate = row.get('plate', .10)
    if plate:
        box(bm, (x - .03, half, z - plate), (x + .32 * chord, half + .012, z + row.get('plate_up', .07)), ID[row.get('end', 'gloss')], (.03, 0))
    for y in row.get('posts', [.45]):
        under, _ = skin.surface.ray((x + .12, y, 3), (0, 0, -1))
        foot = (under.z if under else z - .2) - .02
        box(bm, (x + .05 - row.get('rake', 0), y - .009, foot), (x + .20, y + .009, z + .03), ID['gloss'], (.02, 0))
    return 'details', bm


def lip(skin, row):
    """A thin plate along the lower nose or tail."""
    bm = bmesh.new()
    out = -1 if row['end'] == 'front' else 1
    thick, z = row.get('thick', .014), row['z'] - row.get('drop', .03)
    rows = []
    for k in range(9):
        y = row['half'] * k / 8
        edge, _ = skin.surface.ray((skin.car['length'] / 2 + out * 5, y, row['z']), (-out, 0, 0))
        if edge is None:
            break
        outer, inner = edge.x + out * row.get('out', .03), edge.x - out * .18
        rows.append([bm.verts.new(p) for p in ((inner, y, z), (outer, y, z), (outer, y, z + thick), (inner, y, z + thick))])
    for a, b in zip(rows, rows[1:]):
        for k in range(3):
            bm.faces.new((a[k], a[k + 1], b[k + 1], b[k]))
    bm.faces.new(rows[-1])
    for f in bm.faces:
        f.material_index = ID[row.get('swatch', 'gloss')]
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    return 'details', bm


def block(skin, row):
    bm = bmesh.new()
    low, high = Vector(row['low']), Vector(row['high'])
    if row.get('sits'):                                        # heights count from the skin at this share of its length
        on, _ = skin.surface.ray((lerp(low.x, high.x, row['sits']), (low.y + high.y) / 2 if low.y else 0, 3), (0, 0, -1))
        low.z, high.z = low.z + on.z, high.z + on.z
    whole = low.y == 0                                         # spans the centre line
    box(bm, (low.x, -high.y if whole else low.y, low.z), high, ID[row['swatch']], row.get('taper', (0, 0)), row.get('bevel', 0))
    for v in bm.verts:
        v.co.z -= row.get('pitch', 0) * (v.co.x - low.x)
        v.co.x += row.get('slant', 0) * (v.co.z - low.z)
        v.co.x += row.get('swept', 0) * (v.co.y / high.y) ** 2
    return 'details', keep_right_half(bm) if whole else bm


def pipe(skin, row):
    bm = bmesh.new()
    tube(bm, row['points'], row['radius'], 4 if skin.light else row.get('sides', 6), ID[row['swatch']])
    return 'details', bm


def fins(skin, row):
    """A row of upright plates under the tail."""
    bm = bmesh.new()
    (x0, z0), (x1, z1) = row['low'], row['high']
    for y in row['at']:
        box(bm, (x0, y - .006, z0), (x1, y + .006, z1), ID[row.get('swatch', 'trim')], (row.get('taper', .06), 0))
    return 'details', bm


def picture(skin, row):
    """A badge or letters from the car's picture, laid on nose or tail over the centre line."""
    bm = bmesh.new()
    uv = bm.loops.layers.uv.verify()
    out = -1 if row['end'] == 'front' else 1
    half, middle, high = row['half'], row['z'], row['high'] / 2
    steps = 1 if skin.light else row.get('steps', 6)
    columns = []
    for k in range(steps + 1):
        y = half * (2 * k / steps - 1)
        column = []
        for z in (middle - high, middle + high):
            on, _ = skin.surface.ray((skin.car['length'] / 2 + out * 6, y, z), (-out, 0, 0))
            column.append(bm.verts.new((on.x + out * row.get('out', .004), y, z)))
        columns.append(column)
    for a, b in zip(columns, columns[1:]):
        f = bm.faces.new((a[0], b[0], b[1], a[1]))
        f.material_index = ID[row['swatch']]
        for loop in f.loops:                                   # who looks at the nose has the car's right on his left
            loop[uv].uv = ((1 + out * loop.vert.co.y / half) / 2, loop.vert.co.z > middle)
    bm.normal_update()
    bmesh.ops.reverse_faces(bm, faces=[f for f in bm.faces if f.normal.x * out < 0])
    return 'whole', bm


def spare(skin, row):
    bm = turned(wheel(row['radius'], .20, row['rim'], row['sidewall'], True, row.get('swatch', 'rim')), -90, at=row['at'])
    return 'whole', bm


def mirror(skin, row):
    at = Vector(row['at']) if 'at' in row else skin.lines.side(row.get('u', .09), row.get('r', .12)) \
        + Vector((0, row.get('out', .12), row.get('up', .02)))
    bm = bmesh.new()
    bmesh.ops.create_cube(bm, size=1.)
    bmesh.ops.subdivide_edges(bm, edges=bm.edges[:], cuts=1 if skin.light else 3, use_grid_fill=True)
    round_ = row.get('round', .65)
    for v in bm.verts:
        q = v.co * 2
        q = q.normalized() * round_ + q * (1 - round_)
        v.co = Vector((q.x * (.060 if q.x < 0 else .03) + abs(q.y) * .012, q.y * .100 + q.x * -.01, q.z * .060 * (1 - .14 * q.y)))
    bmesh.ops.scale(bm, verts=bm.verts, vec=[row.get('size', 1)] * 3)
    bmesh.ops.translate(bm, verts=bm.verts, vec=at)
    bm.normal_update()
    for f in bm.faces:
        f.material_index = ID['chrome' if f.normal.x > .9 else row.get('swatch', 'paint')]
    if not skin.light:
        tube(bm, [at + Vector((.0, -.05, -.035)), at + Vector((.01, -.16, -.055))], [.013, .020], 6, ID['gloss'])
    return 'details', bm


MAKERS = {'exhausts': exhaust, 'round_lamps': round_lamp, 'wings': wing, 'lips': lip, 'blocks': block, 'pipes': pipe,
          'fins': fins, 'pictures': picture, 'spares': spare}
