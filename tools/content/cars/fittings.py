"""Parts attached to the body: mirrors, exhausts, round lamps, wings, lips, bars, letters. One
generator for each key of a car's table; each returns (kind, bmesh) of the right half."""
import math

import bmesh
from mathutils import Vector

from cage import ROOF
from mesh import box, join, lathe, tube, turned
from outlines import lerp
from swatches import ID
from wheels import wheel

WING = [(0, 0), (.02, .018), (.10, .028), (.22, .022), (.30, .0), (.22, .004), (.10, -.002),
        (.02, -.010)]
DEEPEST = .15  # m that a part's foot lies below the roof


def fittings(skin):
    car = skin.car
    for key, make in MAKERS.items():
        for row in car.get(key, []):
            if not (skin.light and row.get('fine')):
                yield make(skin, row)
    if 'apron' in car:
        yield apron(skin, car['apron'])
    if car.get('mirror', True) and not (skin.light and car['cabin'].get('open')):
        yield mirror(skin, car.get('mirror', {}))
    if not skin.light and not car.get('open_wheels'):
        yield wiper(skin)


def end_at_roof(bm, surface):
    """Cuts off below the skin what would hang through the roof into the cabin."""
    def part_above(v):
        x, y, z = v.co
        triangle = surface.tree.ray_cast((x, abs(y) + .001, z), (0, 0, 1), DEEPEST)[2]
        return None if triangle is None else surface.bm.faces[triangle].material_index
    reaching = [e for e in bm.edges if ROOF in map(part_above, e.verts)]
    if not reaching:
        return
    along = [v.co.x for e in reaching for v in e.verts]
    low, high = min(along), max(along)
    # Short enough to follow the roof's curve.
    pieces = int(max(e.calc_length() for e in reaching) / .1)
    for k in range(1, pieces):
        bmesh.ops.bisect_plane(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:],
                               plane_co=(lerp(low, high, k / pieces), 0, 0), plane_no=(1, 0, 0))
    below, ends = {v for v in bm.verts if part_above(v) is not None}, {}
    for e in bm.edges[:]:
        start, end = sorted(e.verts, key=below.__contains__)
        way = end.co - start.co
        on = surface.tree.ray_cast(start.co, way, way.length)[0]
        if on and start not in below and end in below:
            share = (on - start.co).length / way.length
            ends[bmesh.utils.edge_split(e, start, share)[1]] = True
    bmesh.ops.connect_verts(bm, verts=list(ends))
    for v in ends:
        v.co.z += .002  # out of the driver's sight
    hidden = [f for f in bm.faces if all(v in below or v in ends for v in f.verts)]
    bmesh.ops.delete(bm, geom=hidden, context='FACES')


def keep_right_half(bm):
    bmesh.ops.bisect_plane(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:], plane_co=(0, 0, 0),
                           plane_no=(0, -1, 0), clear_outer=True)
    return bm


def exhaust(skin, row):
    bm, r = bmesh.new(), row['radius']
    swatch = ID[row.get('swatch', 'chrome')]
    lathe(bm, [(r * .8, -.12), (r * .8, .0), (r * .88, .006), (r, .0), (r, -.16)],
          8 if skin.light else 18, [ID['gap'], swatch, swatch, swatch], flip=True)
    bmesh.ops.scale(bm, verts=bm.verts, vec=(row.get('wide', 1), 1, row.get('high', 1)))
    return 'details', turned(bm, -90, at=exhaust_end(skin, row))


def tail_at(skin, y, z):
    """How far back the car reaches there: with its skin, or with the apron under it."""
    top = skin.car.get('apron', {}).get('top', 0)
    return skin.surface.ray((skin.car['length'] + 3, y, max(z, top)), (-1, 0, 0))[0].x


def exhaust_end(skin, row):
    y, z = row['at']
    return tail_at(skin, y, z) + row.get('out', .045), y, z


def apron(skin, row):
    """The dark lower part of the tail, which rises from the floor.
    Exhausts end in it and `fins` hang under it."""
    bm, half, top, low = bmesh.new(), row['half'], row['top'], row['low']
    floor = min(z for _, z in skin.car['bottom']) + .03
    start = skin.car['wheels'][1]['x'] + skin.car['wheels'][1]['radius'] + .08
    out = .025 * skin.light  # or the coarser body would show through
    shares = (0, .5, .84, 1) if skin.light else (0, .17, .34, .5, .62, .74, .84, .92, 1)
    swatches = ('carbon', 'carbon', 'trim', row.get('swatch', 'trim'), 'under', 'under')
    rows = []
    for share in shares:
        y = half * share
        corner = max(share - .84, 0) / .16  # the ends slope down and run into the body
        x, high = tail_at(skin, y, top) + out - .045 * corner, lerp(top, low + .05, corner)
        rows.append([bm.verts.new((a, y, b))
                     for a, b in ((x - .10, high + .02), (x + .016, high), (x + .016, high - .022),
                                  (x - .004, high - .03), (x - .004, low + .012), (x + .012, low),
                                  (min(start, x - .12), floor))])
    for a, b in zip(rows, rows[1:]):
        for k, swatch in enumerate(swatches):
            bm.faces.new((a[k], a[k + 1], b[k + 1], b[k])).material_index = ID[swatch]
    bm.faces.new(rows[-1]).material_index = ID['trim']
    fins = []
    for y in row.get('fins', []):
        x, foot = tail_at(skin, y, top) + out, max(floor, low - .06)
        outline = [(start, floor), (x - .02, foot), (x + .03, low + .01), (x + .012, top - .03),
                   (x - .04, top - .03)]
        fins.append(plate(skin, dict(points=outline, at=[y], swatch='carbon'))[1])
    return 'details', join([bm, *fins])


def round_lamp(skin, row):
    """A head lamp's lens in a bright bowl. It looks straight ahead, or as far along the skin's own
    direction as `follow` says (0 to 1)."""
    bm, r, steps = bmesh.new(), row['radius'], 12 if skin.light else 24
    on, normal = skin.surface.ray((-3, row['y'], row['z']), (1, 0, 0))
    lamp, ring = ID['lamp_front'], ID[row.get('ring', 'chrome')]
    lathe(bm, [(0, .014), (r * .45, .010), (r * .5, .0), (r * .94, .012), (r, .014),
               (r * 1.08, .010), (r * 1.1, -.05)],
          steps, [lamp, lamp, ID['reflector'], ring, ring, ring], flip=True)
    facing = Vector((-1, 0, 0)).lerp(normal, row.get('follow', 0)).normalized()
    bmesh.ops.rotate(bm, verts=bm.verts, cent=(0, 0, 0),
                     matrix=Vector((0, 1, 0)).rotation_difference(facing).to_matrix())
    sunk = -.014 if skin.light else row.get('sunk', 0)  # light models have no hollows
    bmesh.ops.translate(bm, verts=bm.verts, vec=on - facing * sunk)
    return 'details', bm


def wing(skin, row):
    bm = bmesh.new()
    steps = 4 if skin.light else 8
    chord, half, x, z = row.get('chord', 1.), row['half'], row['x'], row['z']
    swatch = ID[row.get('swatch', 'paint')]
    rows = []
    for k in range(steps):
        y = k / (steps - 1)
        bow = 1 - y ** 2
        front, height = x - row.get('sweep', .0) * bow, z + row.get('arch', .02) * bow
        rows.append([bm.verts.new((front + a * chord, half * y,
                                   height + (b + a * row.get('pitch', .12)) * chord))
                     for a, b in WING])
    for a, b in zip(rows, rows[1:]):
        for k in range(len(WING)):
            bm.faces.new((a[k], a[k - 1], b[k - 1], b[k])).material_index = swatch
    bm.faces.new(rows[-1]).material_index = swatch
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    plate = row.get('plate', .10)
    if plate:
        box(bm, (x - .03, half, z - plate),
            (x + .32 * chord, half + .012, z + row.get('plate_up', .07)),
            ID[row.get('end', 'gloss')], (.03, 0))
    for y in row.get('posts', [.45]):
        under, _ = skin.surface.ray((x + .12, y, 3), (0, 0, -1))
        foot = (under.z if under else z - .2) - .02
        box(bm, (x + .05 - row.get('rake', 0), y - .009, foot), (x + .20, y + .009, z + .03),
            ID['gloss'], (.02, 0))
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
        rows.append([bm.verts.new(p) for p in ((inner, y, z), (outer, y, z), (outer, y, z + thick),
                                               (inner, y, z + thick))])
    for a, b in zip(rows, rows[1:]):
        for k in range(3):
            bm.faces.new((a[k], a[k + 1], b[k + 1], b[k]))
    bm.faces.new(rows[-1])
    for f in bm.faces:
        f.material_index = ID[row.get('swatch', 'carbon')]
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    return 'details', bm


def spoiler(skin, row):
    """An edge that stands up along the top of the tail and fades out towards its corners."""
    bm, length, rows = bmesh.new(), skin.car['length'], []
    for share in (0, .5, .85, 1) if skin.light else (0, .2, .4, .6, .75, .87, .95, 1):
        y, high = row['half'] * share, row['high'] * (1 - .7 * share ** 8)
        end = tail_at(skin, y, skin.lines.shoulder(length) - .09)
        foot, edge = (skin.surface.ray((end - back, y, 3), (0, 0, -1))[0]
                      for back in (row.get('chord', .2), .06))
        rows.append([bm.verts.new(p)
                     for p in ((foot.x, y, foot.z - .002), (edge.x, y, edge.z + high * .7),
                               (end + .02, y, edge.z + high), (end + .02, y, edge.z + high - .012),
                               (end - .04, y, edge.z - .03))])
    for a, b in zip(rows, rows[1:]):
        for k in range(4):
            bm.faces.new((a[k], a[k + 1], b[k + 1], b[k]))
    bm.faces.new(rows[-1])
    for f in bm.faces:
        f.material_index = ID[row.get('swatch', 'carbon')]
    return 'details', bm


def block(skin, row):
    """A box, with its heights counted from the skin if it `sits` there (at this share of its
    length); one across the centre line bends with the skin."""
    bm = bmesh.new()
    low, high = Vector(row['low']), Vector(row['high'])
    whole, sits = low.y == 0, row.get('sits')
    box(bm, (low.x, -high.y if whole else low.y, low.z), high, ID[row['swatch']],
        row.get('taper', (0, 0)), row.get('bevel', 0), 1 if skin.light else row.get('steps', 1))
    if whole:
        keep_right_half(bm)
    if sits:
        at, cuts = lerp(low.x, high.x, sits), 6 if whole and not skin.light else 1
        for k in range(1, cuts):
            bmesh.ops.bisect_plane(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:],
                                   plane_co=(0, high.y * k / cuts, 0), plane_no=(0, 1, 0))
        for v in bm.verts:
            y = min(v.co.y, skin.lines.width(-1, at) - .02) if whole else (low.y + high.y) / 2
            v.co.z += skin.surface.ray((at, y, 3), (0, 0, -1))[0].z
    for v in bm.verts:
        v.co.z -= row.get('pitch', 0) * (v.co.x - low.x)
        v.co.x += row.get('swept', 0) * (v.co.y / high.y) ** 2
    return 'details', bm


def pipe(skin, row):
    bm = bmesh.new()
    tube(bm, row['points'], row['radius'], 4 if skin.light else row.get('sides', 6),
         ID[row['swatch']])
    return 'details', bm


def plate(skin, row):
    """Thin upright plates, drawn from the side: fins under a tail, a sail on its back."""
    bm = bmesh.new()
    thick = row.get('thick', .006)
    for y in row['at']:
        near, far = ([bm.verts.new((x, y + t, z)) for x, z in row['points']]
                     for t in (thick, -thick))
        faces = [bm.faces.new(near), bm.faces.new(far[::-1])]
        faces += [bm.faces.new((far[i - 1], far[i], near[i], near[i - 1]))
                  for i in range(len(near))]
        for f in faces:
            f.material_index = ID[row.get('swatch', 'trim')]
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])
    return ('whole' if row['at'] == [0] else 'details'), bm


def picture(skin, row):
    """Letters from the car's picture, laid on nose or tail over the centre line."""
    bm = bmesh.new()
    uv = bm.loops.layers.uv.verify()
    out = -1 if row['end'] == 'front' else 1
    half, middle, high = row['half'], row['z'], row['high'] / 2
    lift = .008 if skin.light else row.get('out', .004)
    # With fewer steps, a curved tail would hide the middle.
    steps = 4 if skin.light else row.get('steps', 6)
    columns = []
    for k in range(steps + 1):
        y = half * (2 * k / steps - 1)
        column = []
        for z in (middle - high, middle + high):
            on, _ = skin.surface.ray((skin.car['length'] / 2 + out * 6, y, z), (-out, 0, 0))
            column.append(bm.verts.new((on.x + out * lift, y, z)))
        columns.append(column)
    for a, b in zip(columns, columns[1:]):
        f = bm.faces.new((a[0], b[0], b[1], a[1]))
        f.material_index = ID[row['swatch']]
        for loop in f.loops:  # who looks at the nose has the car's right on his left
            loop[uv].uv = ((1 + out * loop.vert.co.y / half) / 2, loop.vert.co.z > middle)
    bm.normal_update()
    bmesh.ops.reverse_faces(bm, faces=[f for f in bm.faces if f.normal.x * out < 0])
    return 'whole', bm


def badge(skin, row):
    """The maker's sign: a round plate on nose or tail."""
    bm = bmesh.new()
    uv = bm.loops.layers.uv.verify()
    out = -1 if row['end'] == 'front' else 1
    on, normal = skin.surface.ray((skin.car['length'] / 2 + out * 6, 0, row['z']), (-out, 0, 0))
    up = (Vector((0, 0, 1)) - normal * normal.z).normalized()
    r, steps = row.get('radius', .036), 8 if skin.light else 20
    rim = [2 * math.pi * k / steps for k in range(steps)]
    middle = on + normal * (0 if skin.light else row.get('out', 0))

    def ring(lift):
        return [bm.verts.new(middle + normal * lift + Vector((0, r * math.cos(a), 0))
                             + up * (r * math.sin(a)))
                for a in rim]
    front, back = ring(.007), ring(-.01)
    centre = bm.verts.new(middle + normal * .007)
    places = {v: (.5 + out * math.cos(a) * .47, .5 + math.sin(a) * .47) for v, a in zip(front, rim)}
    for k in range(steps):
        bm.faces.new((front[k - 1], back[k - 1], back[k], front[k])).material_index = ID['gloss']
        f = bm.faces.new((centre, front[k - 1], front[k]))
        f.material_index = ID['badge']
        for loop in f.loops:
            loop[uv].uv = places.get(loop.vert, (.5, .5))
    if out < 0:  # who looks at the nose has the car's right on his left
        bmesh.ops.reverse_faces(bm, faces=bm.faces[:])
    return 'whole', bm


def spare(skin, row):
    bm = turned(wheel(row['radius'], .20, row['rim'], row['sidewall'], True,
                      row.get('swatch', 'rim')), -90, at=row['at'])
    return 'whole', bm


def mirror(skin, row):
    at = (Vector(row['at']) if 'at' in row
          else skin.lines.side(row.get('u', .09), row.get('r', .12))
          + Vector((0, row.get('out', .12), row.get('up', .02))))
    bm = bmesh.new()
    bmesh.ops.create_cube(bm, size=1.)
    bmesh.ops.subdivide_edges(bm, edges=bm.edges[:], cuts=1 if skin.light else 3,
                              use_grid_fill=True)
    round_ = row.get('round', .65)
    for v in bm.verts:
        q = v.co * 2
        q = q.normalized() * round_ + q * (1 - round_)
        v.co = Vector((q.x * (.060 if q.x < 0 else .03) + abs(q.y) * .012, q.y * .100 + q.x * -.01,
                       q.z * .060 * (1 - .14 * q.y)))
    bmesh.ops.scale(bm, verts=bm.verts, vec=[row.get('size', 1)] * 3)
    bmesh.ops.translate(bm, verts=bm.verts, vec=at)
    bm.normal_update()
    for f in bm.faces:
        f.material_index = ID['chrome' if f.normal.x > .9 else row.get('swatch', 'paint')]
    if not skin.light:
        foot = Vector(row.get('foot', (.01, -.17, -.06)))
        tube(bm, [at + Vector((.0, -.05, -.035)), at + foot], [.013, .020], 6, ID['gloss'])
        if 'foot' not in row:  # it ends at the side window
            on, normal = skin.surface.ray(at, foot)
            bmesh.ops.bisect_plane(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:],
                                   plane_co=on + normal * .003, plane_no=normal, clear_inner=True)
    return 'details', bm


def wiper(skin):
    """An arm and a blade, resting at the foot of the windscreen."""
    place = skin.lines.screen
    bm = bmesh.new()
    for points, radius in (([(.03, -.02), (.30, .06)], .006),
                           ([(.06, .05), (.34, .065), (.70, .05)], .005)):
        on_glass = [skin.surface.nearest(place(f, r)) for f, r in points]
        tube(bm, [p + normal * .008 for p, normal in on_glass], radius, 4, ID['gap'])
    return 'details', bm


MAKERS = {'exhausts': exhaust, 'round_lamps': round_lamp, 'wings': wing, 'lips': lip,
          'blocks': block, 'pipes': pipe, 'spoilers': spoiler, 'plates': plate, 'pictures': picture,
          'badges': badge, 'spares': spare}
