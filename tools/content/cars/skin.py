"""The outer skin: the smooth body with windows, lamps, grilles and wheel arches cut into it."""
import math

import bmesh
from mathutils import Vector
from mathutils.bvhtree import BVHTree

from cage import REAR_WINDOW, ROOF, SCREEN, SIDE, UNDERSIDE, Cage
from cutter import cut
from lines import Lines
from mesh import Surface, collapse, face_towards, is_folded
from outlines import lerp, round_corners
from swatches import ID, NAMES

VIEWS = {'front': (-1, 0, 0), 'rear': (1, 0, 0), 'side': (0, 1, 0), 'top': (0, 0, 1)}
CABIN = (SCREEN, SIDE, REAR_WINDOW, ROOF)
WINDOW = (ID['glass'], ID['border'])


def in_space(view, a, b):
    """A point of a drawing: front and rear give (y, z), side (x, z), top (x, y)."""
    return Vector(
        {'front': (0, a, b), 'rear': (0, a, b), 'side': (a, 0, b), 'top': (a, b, 0)}[view])


def grown(points, by):
    """A closed flat outline with its sides moved outwards."""
    area = sum(a[0] * b[1] - b[0] * a[1] for a, b in zip(points[-1:] + points[:-1], points))
    out = []
    for i, p in enumerate(points):
        a, b = Vector(points[i - 1]), Vector(points[(i + 1) % len(points)])
        p = Vector(p)
        normals = [Vector((d.y, -d.x)).normalized() for d in (p - a, b - p)]
        middle = normals[0] + normals[1]
        out.append(tuple(p
                         + middle * (math.copysign(by, area) * 2 / max(middle.length_squared, .5))))
    return out


def stroke(points, width):
    """The outline of an open line of that width."""
    left, right = [], []
    for i, p in enumerate(map(Vector, points)):
        ways = [d.normalized() for d in (p - Vector(points[max(i - 1, 0)]),
                                         Vector(points[min(i + 1, len(points) - 1)]) - p)
                if d.length]
        middle = sum(ways, Vector((0, 0))) / len(ways)
        aside = middle.orthogonal() * (width / 2 / max(middle.length_squared, .25))
        left.append(tuple(p + aside))
        right.append(tuple(p - aside))
    return left + right[::-1]


def outline_of(row):
    return stroke(row['line'], row['width']) if 'line' in row else row['points']


class Body:
    """The smooth shape of a car, from which its full and its light model are cut."""

    def __init__(self, car):
        self.car, self.lines = car, Lines(car)
        self.cage = Cage(self.lines)
        self.surface = Surface(self.cage.subdivided(4))


class Skin:
    """The right half of the skin as `bm`; `parts` collects what else the cutting makes, as (kind,
    bmesh)."""

    def __init__(self, body, light=False):
        self.car, self.lines, self.surface, self.light = body.car, body.lines, body.surface, light
        bm = self.bm = body.cage.subdivided(2)
        bmesh.ops.delete(bm, geom=[f for f in bm.faces if f.calc_center_median().y < 0],
                         context='FACES')
        self.part = bm.faces.layers.int.new('part')
        self.flat = bm.faces.layers.int.new('flat')  # 1: a wall, keeps its own normal
        for f in bm.faces:
            f[self.part], f.material_index = f.material_index, ID['paint']
        if not self.car.get('open_wheels'):  # the floor comes with the wheel housings
            floor = [f for f in bm.faces if f[self.part] == UNDERSIDE and f.normal.z < -.93]
            bmesh.ops.delete(bm, geom=floor, context='FACES')
        for v in bm.verts:
            if v.co.y > 1e-4 and not v.is_boundary and not is_folded(bm, v):
                v.co = self.surface.nearest(v.co)[0]
        self.parts = []
        self.rims = []  # bright edges, laid on when the skin is done

    def build(self):
        self.windows()
        if self.car['cabin'].get('open'):
            self.open_roof()
        for feature in self.car.get('features', []):
            if not (self.light and feature.get('fine')):
                self.feature(feature)
        if 'sill' in self.car:
            (front, rear), (low, high) = (w['x'] for w in self.car['wheels']), self.car['sill']
            self.feature(dict(view='side', points=[(front, -.1), (rear, -.1), (rear, high),
                                                   (front, low)], swatch='trim', round=0))
        if not self.car.get('open_wheels'):
            for wheel in self.car['wheels']:
                self.arch(wheel)
        self.thin_out(.13 if self.light else .36)
        if not self.light:
            self.panel_lines()

    def paint(self, faces, swatch):
        for f in faces:
            if f.is_valid:
                f.material_index = ID[swatch]

    # ---- cabin
    def windows(self):
        cabin, lines, steps = self.car['cabin'], self.lines, 4 if self.light else 10

        def on_cabin(f):
            return f[self.part] in CABIN

        def side_outline(points, steps):
            pairs = zip(points, points[1:] + points[:1])
            return [lines.side(lerp(a[0], b[0], k / steps), lerp(a[1], b[1], k / steps))
                    for a, b in pairs for k in range(steps)]
        if 'roof_swatch' in cabin:
            roof = (ROOF, REAR_WINDOW) if cabin.get('hard_top') else (ROOF,)
            self.paint([f for f in self.bm.faces if f[self.part] in roof], cabin['roof_swatch'])
        if cabin.get('frame'):
            self.paint(cut(self.bm, side_outline(cabin['frame'], 1 if self.light else 4), (0, 1, 0),
                           on_cabin, .05), cabin.get('frame_swatch', 'gloss'))
        for pane in cabin.get('panes', []):
            self.paint(cut(self.bm, side_outline(pane, 1 if self.light else 3), (0, 1, 0), on_cabin,
                           .05), 'glass')
        for place, key, forwards in ((lines.screen, 'screen', -1),
                                     (lines.rear_window, 'rear_window', 1)):
            if not cabin.get(key):
                continue
            # The screen's widths at the foot and at the top, its lower and upper edge.
            foot, top, low, high = cabin[key]
            up = place(0, 1) - place(0, 0)
            towards_eye = Vector((forwards * up.z, 0, -forwards * up.x))
            for grow, swatch in ((.03, 'border'), (0, 'glass')):
                ends = (foot + grow, low - grow * 1.2), (top + grow, high + grow * 1.2)
                outline = ([place(lerp(-ends[0][0], ends[0][0], k / steps), ends[0][1])
                            for k in range(steps + 1)]
                           + [place(lerp(ends[1][0], -ends[1][0], k / steps), ends[1][1])
                              for k in range(steps + 1)])
                self.paint(cut(self.bm, outline, towards_eye, on_cabin, .2), swatch)

    def open_roof(self):
        """Of the cabin only the windscreen stays, seen from both sides."""
        bm = self.bm
        bmesh.ops.delete(bm, context='FACES',
                         geom=[f for f in bm.faces if f[self.part] in (SIDE, REAR_WINDOW)
                               or f[self.part] == ROOF and f.material_index not in WINDOW])
        back = bmesh.new()
        clear = back.faces.layers.int.new('clear')
        copies = {}
        for f in bm.faces:
            if f[self.part] in (SCREEN, ROOF):
                for v in f.verts:
                    if v not in copies:
                        copies[v] = back.verts.new(v.co + Vector((.012, 0, -.004)))
                glass = f.material_index == ID['glass']
                inner = back.faces.new([copies[v] for v in reversed(f.verts)])
                inner.material_index, inner[clear] = ID['glass' if glass else 'trim'], 1
        collapse(back, .5, [v.index for v in copies.values() if not v.is_boundary], len(NAMES))
        self.parts.append(('glass', back))

    # ---- outlines drawn in one view
    def feature(self, feature):
        """Cuts an outline: a swatch, perhaps sunk in,
        with smaller outlines inside and a clear cover over it."""
        view, bm = feature['view'], self.bm
        towards_eye = Vector(VIEWS[view])
        front, rear = (w['x'] for w in self.car['wheels'])
        low = rear - .3 if view == 'rear' else -1  # not the hips that ends show too
        high = feature.get('reach', front + .5) if view == 'front' else 99

        def on_skin(f):
            return (not f[self.flat] and f.material_index not in WINDOW
                    and low < f.calc_center_median().x < high)
        facing, accept = feature.get('facing', .08), on_skin
        if 'until' in feature:  # ends at this x, where it wraps round a corner
            until, facing = feature['until'], feature.get('facing', -.3)
            near = [f for f in bm.faces if on_skin(f)
                    and min(v.co.x for v in f.verts) < until < max(v.co.x for v in f.verts)]
            around = [*dict.fromkeys(e for f in near for e in f.edges),
                      *dict.fromkeys(v for f in near for v in f.verts)]
            bmesh.ops.bisect_plane(bm, geom=near + around, dist=1e-5, plane_co=(until, 0, 0),
                                   plane_no=(1, 0, 0))

            def on_near_side(f):
                at = f.calc_center_median()
                return on_skin(f) and (at.x < until) == (view == 'front') and at.y > 0
            accept = on_near_side
        points = outline_of(feature)
        if feature.get('centre'):  # drawn as a half, closed over the centre line
            points = points + [(-a, b) for a, b in reversed(points) if a > 1e-6]
        radius = feature.get('round', 0 if 'line' in feature else .02)
        outline = round_corners([in_space(view, *p) for p in points], radius,
                                1 if self.light else 3)
        faces = cut(bm, outline, towards_eye, accept, facing)
        self.paint(faces, feature['swatch'])
        for inner in feature.get('inner', []):
            if not self.light or inner['swatch'].startswith('lamp'):
                radius = inner.get('round', 0 if 'line' in inner or self.light else .008)
                shape = round_corners([in_space(view, *p) for p in outline_of(inner)], radius, 2)
                self.paint(cut(bm, shape, towards_eye, accept, facing), inner['swatch'])
        if self.light:
            return
        if feature.get('sunk'):
            faces = cut(bm, outline, towards_eye, accept, facing)
            if feature.get('cover'):
                self.cover(faces)
            self.sink(faces, -towards_eye * feature['sunk'], feature.get('wall', 'trim'))
        if feature.get('rim'):  # a bright edge
            swatch, width = feature['rim']
            a, b = dict(front=(1, 2), rear=(1, 2), side=(0, 2), top=(0, 1))[view]
            flat = [(p[a], p[b]) for p in outline]
            self.rims.append(dict(view=view, points=grown(flat, width * .4), width=width, lift=.004,
                                  swatch=swatch, closed=True))

    def cover(self, faces):
        """Clear glass: a copy of the skin over the hollow."""
        bm = bmesh.new()
        clear = bm.faces.layers.int.new('clear')
        copies = {}
        for f in faces:
            for v in f.verts:
                if v not in copies:
                    copies[v] = bm.verts.new(v.co)
            f = bm.faces.new([copies[v] for v in f.verts])
            f.material_index = ID['glass']
        bmesh.ops.dissolve_limit(bm, angle_limit=math.radians(7), verts=bm.verts[:],
                                 edges=bm.edges[:])
        bmesh.ops.triangulate(bm, faces=bm.faces[:])
        for f in bm.faces:
            f[clear] = 1
        self.parts.append(('glass', bm))

    def sink(self, faces, by, wall):
        """Sinks a region and closes the step with walls.
        The built-in extrusion numbers its parts at random."""
        bm = self.bm
        faces = [f for f in faces if f.is_valid]
        inside = set(faces)
        sunk = {}
        for f in faces:
            for v in f.verts:
                if v not in sunk:
                    sunk[v] = bm.verts.new(v.co + by)
        for f in faces:
            floor = bm.faces.new([sunk[v] for v in f.verts])
            floor.material_index = f.material_index
            floor[self.part], floor[self.flat] = f[self.part], f[self.flat]
            for loop in f.loops:
                a, b = loop.vert, loop.link_loop_next.vert
                is_inner = any(g in inside for g in loop.edge.link_faces if g is not f)
                if is_inner or abs(a.co.y) + abs(b.co.y) < 1e-5:
                    continue
                side = bm.faces.new((a, b, sunk[b], sunk[a]))
                side.material_index, side[self.part], side[self.flat] = ID[wall], f[self.part], 1
        bmesh.ops.delete(bm, geom=faces, context='FACES')

    # ---- wheels
    def arch(self, wheel):
        """Cuts the opening, turns its edge inwards, and finds where the wheel stands."""
        bm, half = self.bm, self.lines.half
        x = wheel['x']
        z = wheel['radius']
        radius = wheel['radius'] + wheel['gap']
        square = wheel.get('square', 0.)
        steps = 10 if self.light else 24
        outline = []
        for k in range(steps + 1):
            a = math.radians(lerp(-24, 204, k / steps))
            r = radius * (1 + square * math.sin(2 * a) ** 2)
            outline.append((x + r * math.cos(a), 0,
                            min(z + r * math.sin(a), wheel.get('covered', 9))))
        outline += [(x - radius * .96, 0, -.1), (x + radius * .96, 0, -.1)]
        cladding = wheel.get('cladding')  # its width as a share of the radius
        if cladding:
            wide = [(x + (a - x) * (1 + cladding), 0, z + (b - z) * (1 + cladding))
                    for a, _, b in outline]
            self.paint(cut(bm, wide, (0, 1, 0), lambda f: f.calc_center_median().y > .45 * half,
                           .02), 'trim')

        def on_side(f):
            at = f.calc_center_median()
            return at.y > .5 * half and not (f.normal.z > .8 and at.z > z)
        bmesh.ops.delete(bm, geom=cut(bm, outline, (0, 1, 0), on_side, -2), context='FACES')

        def on_edge(e):
            a, b = (v.co for v in e.verts)
            middle = (a + b) / 2
            is_long = abs(a.x - b.x) + abs(a.z - b.z) > 1e-4
            return (e.is_boundary and is_long and min(a.y, b.y) > .3 * half and min(a.z, b.z) > .02
                    and math.hypot(middle.x - x, middle.z - z) < radius * (1.12 + square))
        edges = [e for e in bm.edges if on_edge(e)]
        # A painted edge, then the dark of the housing.
        for depth, swatch in ((.020, None), (.036, 'under')):
            made = bmesh.ops.extrude_edge_only(bm, edges=edges)['geom']
            for v in made:
                if isinstance(v, bmesh.types.BMVert):
                    v.co += Vector(((v.co.x - x) * .01, -depth, (v.co.z - z) * .01))
            lips = [f for f in made if isinstance(f, bmesh.types.BMFace)]
            for f in lips:
                outer = [g.material_index for e in f.edges
                         for g in e.link_faces if not g[self.flat] and g not in lips]
                f.material_index = ID[swatch] if swatch else outer[0] if outer else ID['paint']
            for f in lips:
                f[self.flat] = 1
            face_towards(bm, lips, (x, lips[0].calc_center_median().y, z))
            edges = [e for e in made if isinstance(e, bmesh.types.BMEdge) and e.is_boundary
                     and all(v in made for v in e.verts)]
        above, _ = self.surface.ray((x, half * 1.5, z + radius + .02), (0, -1, 0))
        wheel['y'] = above.y - wheel.get('inset', .012)

    # ---- finish
    def thin_out(self, keep):
        """Fewer corners inside the panels: this share of them.
        Every outline stays as it was cut."""
        bm = self.bm
        bmesh.ops.remove_doubles(bm, verts=bm.verts[:], dist=2e-5)
        bmesh.ops.triangulate(bm, faces=bm.faces[:])
        free = [v.index for v in bm.verts if not v.is_boundary
                and len({(f.material_index, f[self.flat]) for f in v.link_faces}) == 1
                and not is_folded(bm, v)]
        collapse(bm, 1 - (1 - keep) * len(free) / len(bm.verts), free, len(NAMES))
        self.part, self.flat = bm.faces.layers.int['part'], bm.faces.layers.int['flat']

    def panel_lines(self):
        bm = self.bm.copy()
        bmesh.ops.triangulate(bm, faces=bm.faces[:])
        tree = BVHTree.FromBMesh(bm)
        bm.free()
        for line in [*self.car.get('lines', []), *self.rims]:
            self.band(line, tree)
        for x, z in self.car.get('handles', []):
            swatch = self.car.get('handle', 'paint')
            self.band(dict(view='side', points=[(x - .085, z), (x + .085, z + .004)], width=.034,
                           lift=.002), tree)
            self.band(dict(view='side', points=[(x - .075, z + .003), (x + .08, z + .007)],
                           width=.020, lift=.014, swatch=swatch), tree)

    def band(self, line, tree):
        """A thin strip that follows the skin: panel gap, trim, handle."""
        towards_eye = Vector(VIEWS[line['view']])
        width, lift, closed = line.get('width', .007), line.get('lift', .0024), line.get('closed')
        points = [in_space(line['view'], *p) for p in line['points']]
        if line.get('round'):
            points = round_corners(points, [0] + [line['round']] * (len(points) - 2) + [0], 4)
        run = []
        for a, b in zip(points, points[1:] + (points[:1] if closed else [])):
            n = max(1, int((b - a).length / .02))
            run += [a.lerp(b, k / n) for k in range(n)]
        run.append(points[0] if closed else points[-1])
        hits = []
        for i, p in enumerate(run):
            if abs(p.y) < 1e-4 or i and p.y * run[i - 1].y < 0:  # the strip reaches the centre line
                p = Vector((p.x, 1e-4, p.z))
            q, _, _, _ = tree.ray_cast(p + towards_eye * 9, -towards_eye)
            normal = self.surface.nearest(q)[1] if q else None
            if q and normal.dot(towards_eye) > .05:
                hits.append((q, normal))
        if len(hits) < 2:
            return
        hits = [hits[i] for i in straightened([q for q, _ in hits])]
        bm = bmesh.new()
        swatch = ID[line.get('swatch', 'gap')]
        before = None
        for i, (q, normal) in enumerate(hits):
            along = hits[min(i + 1, len(hits) - 1)][0] - hits[max(i - 1, 0)][0]
            across = normal.cross(along).normalized() * width / 2
            edge = [bm.verts.new(q + across * s + normal * lift) for s in (1, -1)]
            if before:
                bm.faces.new((*before, edge[1], edge[0])).material_index = swatch
            before = edge
        bm.normal_update()
        if sum(f.normal.dot(towards_eye) for f in bm.faces) < 0:
            bmesh.ops.reverse_faces(bm, faces=bm.faces[:])
        self.parts.append(('details', bm))


def straightened(points):
    """Numbers of the points that a line needs to stay within half a millimetre."""
    kept, i = [0], 0
    while i < len(points) - 1:
        j = i + 1
        while j + 1 < len(points) and j - i < 14:
            start, chord = points[i], points[j + 1] - points[i]
            squared = max(chord.length_squared, 1e-12)
            if max((p - start - chord * ((p - start).dot(chord) / squared)).length
                   for p in points[i + 1:j + 1]) > .0005:
                break
            j += 1
        kept.append(j)
        i = j
    return kept
