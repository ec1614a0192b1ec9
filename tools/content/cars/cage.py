"""The body as a subdivision surface: a control cage of about 200 quads per half, built from the
profile curves.

A box for the body with a second box for the cabin on top: valence-3 vertices fall at the lamps,
where they do no harm. Semi-sharp creases along shoulder, pillars and roof make it look like pressed
steel.
"""
import math

import bmesh
import bpy
from mathutils import Vector

from lines import COLUMNS
from mesh import creases
from outlines import curve, lerp, smooth

# Carried through subdivision as material numbers.
BODY, SCREEN, SIDE, REAR_WINDOW, ROOF, UNDERSIDE = range(6)
ROWS = 2  # of the cabin, from belt to roof
ENDS = .8  # metres over which nose and tail lean back

CREASES = dict(shoulder=.3, nose=.3, tail=.4, belt=.55, cowl=.6, deck=.45, front_pillar=.45,
               rear_pillar=.4, rail=.38, header=.25, rear_header=.25, sill=.5)


class Cage:
    def __init__(self, lines):
        self.lines, self.car = lines, lines.car
        self.bm = bmesh.new()
        self.crease = creases(self.bm, new=True)
        self.at = {}  # (kind, numbers...): vertex
        self.top = len(self.car['levels']) - 1
        self.last = len(lines.x) - 1
        self.sides()
        self.ends()
        self.bonnet_and_deck()
        self.underside()
        self.cabin()
        self.sharpen()
        self.mirror()

    def put(self, key, p):
        if key not in self.at:
            self.at[key] = self.bm.verts.new(p)

    def quad(self, keys, part):
        corners = [self.at[k] for k in keys]
        if len(set(corners)) == 4:
            self.bm.faces.new(corners).material_index = part

    def lean(self, level, x):
        """How far a level stands back near the nose and the tail."""
        length = self.car['length']
        back = 0.
        if x < ENDS:
            back += self.car['nose_lean'][level] * (1 - x / ENDS) ** 2
        if length - x < ENDS:
            back -= self.car['tail_lean'][level] * (1 - (length - x) / ENDS) ** 2
        return back

    def sides(self):
        lines = self.lines
        for i, x in enumerate(lines.x):
            for j in range(self.top + 1):
                self.put(('side', j, i),
                         (x + self.lean(j, x), lines.width(j, x), lines.height(j, x)))
        for j in range(self.top):
            for i in range(self.last):
                self.quad([('side', j, i), ('side', j + 1, i), ('side', j + 1, i + 1),
                           ('side', j, i + 1)], BODY)

    def ends(self):
        car, lines = self.car, self.lines
        length, first, last = car['length'], lines.x[0], lines.x[-1]
        for j in range(self.top + 1):
            for k in range(1, COLUMNS + 1):
                f = lines.across[k]
                level = car['levels'][j]
                edge = [lerp(lines.centre(x), lines.shoulder(x), f * f) if j == self.top
                        else lines.shoulder(x) for x in (first, last)]
                self.put(('nose', j, k),
                         (first * f ** car.get('nose_power', 2.2) + car['nose_lean'][j],
                          lines.width(j, first) * f,
                          lerp(lines.bottom(0), edge[0], level)
                          + (1 - f * f) * car.get('nose_drop', 0.) * level * (j < self.top)))
                rounding = (length - last) * f ** car.get('tail_power', 2.6)
                self.put(('tail', j, k),
                         (length - rounding - car['tail_lean'][j],
                          lines.width(j, last) * f, lerp(lines.bottom(length), edge[1], level)))
            self.at['nose', j, 0] = self.at['side', j, 0]
            self.at['tail', j, 0] = self.at['side', j, self.last]
        for j in range(self.top):
            for k in range(COLUMNS):
                self.quad([('nose', j, k), ('nose', j, k + 1), ('nose', j + 1, k + 1),
                           ('nose', j + 1, k)], BODY)
                self.quad([('tail', j, k), ('tail', j + 1, k), ('tail', j + 1, k + 1),
                           ('tail', j, k + 1)], BODY)

    def bow(self, i):
        """The rows of the top curve from the line of the nose to those of the screens and the
        tail."""
        lines = self.lines
        front, rear = self.car.get('bow_front', .22), self.car.get('bow_rear', .12)
        if i <= lines.cowl:
            return -lerp(lines.x[0], front, i / lines.cowl)
        if i >= lines.deck:
            return lerp(rear, self.car['length'] - lines.x[-1],
                        (i - lines.deck) / max(1, self.last - lines.deck))
        return lerp(-front, rear, (i - lines.cowl) / (lines.deck - lines.cowl))

    def bonnet_and_deck(self):
        car, lines = self.car, self.lines
        bulge = curve(car['bulge']) if 'bulge' in car else None  # raised middle of the bonnet
        for i, x in enumerate(lines.x):
            for k in range(COLUMNS + 1):
                f = lines.across[k]
                if i in (0, self.last):
                    self.at['top', i, k] = self.at['tail' if i else 'nose', self.top, k]
                elif k == 0:
                    self.at['top', i, 0] = self.at['side', self.top, i]
                else:
                    at = x + self.bow(i) * (1 - f ** 2)
                    z = lerp(lines.centre(at), lines.shoulder(x), f ** car.get('crown_power', 2.))
                    if bulge and k >= car.get('bulge_column', 2) and i <= lines.cowl:
                        z += bulge(x)
                    self.put(('top', i, k), (at, lines.width(self.top, x) * f, z))
        for i in range(self.last):
            for k in range(COLUMNS):
                if not (lines.cowl <= i < lines.deck and k):
                    self.quad([('top', i, k), ('top', i, k + 1), ('top', i + 1, k + 1),
                               ('top', i + 1, k)], BODY)

    def underside(self):
        lines = self.lines
        for i, x in enumerate(lines.x):
            for k in range(COLUMNS + 1):
                if k == 0:
                    self.at['under', i, 0] = self.at['side', 0, i]
                elif i in (0, self.last):
                    self.at['under', i, k] = self.at['tail' if i else 'nose', 0, k]
                else:
                    self.put(('under', i, k),
                             (x, lines.width(0, x) * lines.across[k], lines.bottom(x)))
        for i in range(self.last):
            for k in range(COLUMNS):
                self.quad([('under', i, k), ('under', i + 1, k), ('under', i + 1, k + 1),
                           ('under', i, k + 1)], UNDERSIDE)

    def cabin(self):
        lines, cabin = self.lines, self.car['cabin']
        cowl, deck = lines.cowl, lines.deck
        for i in range(cowl, deck + 1):
            u = (lines.x[i] - lines.x[cowl]) / (lines.x[deck] - lines.x[cowl])
            for k in range(1, COLUMNS + 1):
                f = lines.across[k] / lines.across[1]
                at = lerp(*cabin['ends'], u)
                bow = lerp(-cabin.get('bow_front', .10), cabin.get('bow_rear', .06), u)
                roof = Vector((at + bow * (1 - f * f),
                               lines.half * lerp(*cabin['rail'], u) * f,
                               lines.roof(at) - cabin.get('crown', .045) * f * f))
                self.at['cabin', 0, i, k] = self.at['top', i, k]
                self.put(('cabin', ROWS, i, k), roof)
                if k > 1 and i not in (cowl, deck):
                    continue
                for r in range(1, ROWS):
                    p = self.at['top', i, k].co.lerp(roof, r / ROWS)
                    if k == 1:
                        p.y += cabin.get('side_bulge', .025)
                    if i == cowl:
                        p += Vector((-.6, 0, .8)) * cabin.get('screen_bulge', .02)
                    if i == deck:
                        p += Vector((.6, 0, .8)) * cabin.get('rear_bulge', .03)
                    self.put(('cabin', r, i, k), p)

        def panel(r, i, k, right, part):  # right: one step along x, or towards the centre
            di, dk = right
            self.quad([('cabin', r, i, k), ('cabin', r + 1, i, k), ('cabin', r + 1, i + di, k + dk),
                       ('cabin', r, i + di, k + dk)], part)
        for r in range(ROWS):
            for i in range(cowl, deck):
                panel(r, i, 1, (1, 0), SIDE)
            for k in range(1, COLUMNS):
                panel(r, cowl, k, (0, 1), SCREEN)
                panel(r, deck, k, (0, 1), REAR_WINDOW)
        for i in range(cowl, deck):
            for k in range(1, COLUMNS):
                self.quad([('cabin', ROWS, i, k), ('cabin', ROWS, i, k + 1),
                           ('cabin', ROWS, i + 1, k + 1), ('cabin', ROWS, i + 1, k)], ROOF)

    def sharpen(self):
        lines, top = self.lines, self.top
        amounts = CREASES | self.car.get('crease', {})
        along, across = range(self.last + 1), range(COLUMNS + 1)
        cabin, inner = range(lines.cowl, lines.deck + 1), range(1, COLUMNS + 1)

        def sharp(keys, amount):
            for a, b in zip(keys, keys[1:]):
                edge = self.at[a] is not self.at[b] and self.bm.edges.get((self.at[a], self.at[b]))
                if edge:
                    edge[self.crease] = max(edge[self.crease], amount)

        def ring(level, side, nose, tail):
            sharp([('side', level, i) for i in along], side)
            sharp([('nose', level, k) for k in across], nose)
            sharp([('tail', level, k) for k in across], tail)
        ring(top, amounts['shoulder'], amounts['nose'], amounts['tail'])
        ring(0, amounts['sill'], amounts['sill'], amounts['sill'])
        for level, amount in amounts.get('level', {}).items():
            ring(level, amount, amount, amount)
        for column, amount in amounts.get('bonnet', {}).items():
            sharp([('top', i, column) for i in range(lines.cowl + 1)], amount)
        for i, foot, pillar, header in ((lines.cowl, 'cowl', 'front_pillar', 'header'),
                                        (lines.deck, 'deck', 'rear_pillar', 'rear_header')):
            sharp([('cabin', 0, i, k) for k in inner], amounts[foot])
            sharp([('cabin', r, i, 1) for r in range(ROWS + 1)], amounts[pillar])
            sharp([('cabin', ROWS, i, k) for k in inner], amounts[header])
        sharp([('cabin', 0, i, 1) for i in cabin], amounts['belt'])
        sharp([('cabin', ROWS, i, 1) for i in cabin], amounts['rail'])

    def mirror(self):
        bm = self.bm
        copy = bmesh.ops.duplicate(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:])['geom']
        for v in copy:
            if isinstance(v, bmesh.types.BMVert):
                v.co.y = -v.co.y
        bmesh.ops.reverse_faces(bm, faces=[f for f in copy if isinstance(f, bmesh.types.BMFace)])
        bmesh.ops.remove_doubles(bm, verts=[v for v in bm.verts if abs(v.co.y) < 1e-6], dist=1e-5)
        bmesh.ops.recalc_face_normals(bm, faces=bm.faces[:])

    def subdivided(self, times):
        """The smooth surface, blistered over the wheels."""
        mesh = bpy.data.meshes.new('cage')
        self.bm.to_mesh(mesh)
        for _ in range(6):
            mesh.materials.append(None)
        ob = bpy.data.objects.new('cage', mesh)
        bpy.context.scene.collection.objects.link(ob)
        m = ob.modifiers.new('subdivide', 'SUBSURF')
        m.levels = m.render_levels = times
        m.quality = 6
        m.boundary_smooth = 'PRESERVE_CORNERS'
        evaluated = ob.evaluated_get(bpy.context.evaluated_depsgraph_get())
        out = bmesh.new()
        out.from_mesh(evaluated.to_mesh())
        evaluated.to_mesh_clear()
        bpy.data.objects.remove(ob)
        bpy.data.meshes.remove(mesh)
        for v in out.verts:
            if abs(v.co.y) > .55 * self.lines.half:
                self.flare(v)
        return out

    def flare(self, v):
        """Widens the side around a wheel; fades out below the shoulder so that its highlight stays
        straight."""
        widen = 0.
        for wheel in self.car['wheels']:
            reach = wheel.get('reach', 1.75)
            away = (math.hypot(v.co.x - wheel['x'], v.co.z - wheel['radius'])
                    / (wheel['radius'] + wheel['gap']))
            t = min(max((reach - away) / (reach - .95), 0.), 1.)
            widen = max(widen, wheel['flare'] * t ** 3 * (t * (6 * t - 15) + 10))
        if widen > 0:
            below = smooth((self.lines.shoulder(v.co.x) - .01 - v.co.z) / .22)
            outside = smooth((abs(v.co.y) / self.lines.half - .55) / .3)
            v.co.y += math.copysign(widen * below * outside, v.co.y)
