"""Seats, dashboard and steering wheel: good enough for the driver's view."""
import math

import bmesh
from mathutils import Matrix, Vector

from cage import REAR_WINDOW, ROOF, SCREEN, SIDE
from mesh import box, collapse, face_towards, join, tube

from swatches import ID

STEERING_TILT = 22                            # degrees, top towards the screen


class Cabin:
    """parts: right halves; whole: over both sides. `seat` is the driver's hip point, `wheel` the hub he steers with."""

    def __init__(self, skin):
        self.skin, self.car, self.lines = skin, skin.car, skin.lines
        cabin = self.car['cabin']
        self.parts, self.whole = [], []
        floor = min(z for _, z in self.car['bottom']) + .06
        hip = max(cabin.get('seat', cabin['ends'][0] + .38), self.car['cowl'] + 1.04)    # room for dashboard and wheel
        belt = self.lines.side(.12, 0).z - .01
        doors = [skin.surface.ray((hip + x, 3, belt - z), (0, -1, 0))[0].y
                 for x in (-.6, -.3, 0, .3) for z in (.05, .3)]
        wall = min(self.lines.side(.3, 0).y, *doors) - .03
        self.aside = wall * .50                                # from the centre line to the middle of a seat
        seat_height = cabin.get('seat_height', floor + .10)
        top = min(self.lines.roof(hip + .3) - .12, seat_height + .80)
        self.shell(floor, wall, belt, hip)
        self.dashboard(floor, wall, belt, hip)
        self.parts.append(self.seat(hip, seat_height, top))
        if 'bench' in cabin:
            rear = self.car['wheels'][1]                       # the bench ends at their housings
            self.parts.append(self.bench(cabin['bench'], min(wall - .05, rear['y'] - rear['width'] - .20), floor + .22))
        if not cabin.get('open'):
            self.parts.append(self.lining())
        self.seat_point = Vector((hip, -self.aside, seat_height + .13))
        self.eye = Vector((hip - .10, -self.aside, min(top + .02, self.lines.roof(hip) - .13)))
        self.wheel_point = Vector((hip - .50, -self.aside, min(belt - .02, seat_height + .50)))

    def shell(self, floor, wall, belt, hip):
        """Floor, sides and the walls in front and behind."""
        car, lines, bm = self.car, self.lines, bmesh.new()
        start, end = car['cowl'] + .05, min(car['deck'], car['cabin']['ends'][1] + car['cabin'].get('space', .55))
        behind = lines.side(.8, 0).z - .02
        v = [bm.verts.new(p) for p in (
            (start, 0, floor), (end, 0, floor), (end, wall, floor), (start, wall, floor),
            (start, 0, belt - .06), (end, 0, behind), (end, wall, behind), (start, wall, belt - .06))]
        for quad in ((0, 1, 2, 3), (3, 2, 6, 7), (1, 5, 6, 2), (0, 3, 7, 4)):
            bm.faces.new([v[i] for i in quad])
        face_towards(bm, bm.faces[:], ((start + end) / 2, 0, floor + .35))
        if car['deck'] > end + .1:                             # shelf behind the seats
            last = lines.side(.97, 0)
            shelf = [(end, 0, behind), (car['deck'], 0, last.z - .03), (car['deck'], last.y - .06, last.z - .03),
                     (end, wall, behind)]
            face_towards(bm, [bm.faces.new([bm.verts.new(p) for p in shelf])], (end, 0, 9))
        sill = []                                              # closes the gap between door panel and window
        for k in range(9):
            p = lines.side(k / 8 * .93, 0)
            t = min(max((p.x - start) / (end - start), 0), 1)
            sill.append([bm.verts.new(q) for q in ((p.x, wall, belt - .06 + (behind - belt + .06) * t),
                                                   (p.x, p.y - .008, p.z - .006))])
        face_towards(bm, [bm.faces.new((a[0], a[1], b[1], b[0])) for a, b in zip(sill, sill[1:])], (hip, 0, 9))
        for f in bm.faces:
            f.material_index = ID['interior']
        if not car['cabin'].get('open'):                       # door panels: an arm rest and a coloured insert
            box(bm, (hip - .55, wall - .05, belt - .30), (hip + .10, wall, belt - .24), ID['interior'], (.03, .0), .01)
            box(bm, (hip - .50, wall - .012, belt - .22), (hip + .08, wall, belt - .08), ID['seat'], (.03, .0))
        self.parts.append(bm)

    def dashboard(self, floor, wall, belt, hip):
        car = self.car
        edge = hip - .66                                       # nearest to the driver
        dark, aside = ID['interior'], self.aside
        side = bmesh.new()
        box(side, (car['cowl'] + .21, 0, belt - .34), (edge, wall - .03, belt - .055), dark, (.05, .02), .02)
        self.shelf(side, wall, belt)
        for y in (.30, .62):                                   # vents
            box(side, (edge - .02, wall * y + .06, belt - .13), (edge + .004, wall * y + .17, belt - .085), ID['gloss'],
                (.004, .004))
        self.parts.append(side)

        whole = bmesh.new()
        box(whole, (edge - .25, -aside - .19, belt - .06), (edge + .03, -aside + .19, belt + .018), dark, (.05, .03),
            .015)
        self.dials(whole, edge, belt)
        box(whole, (edge - .02, -.17, belt - .21), (edge + .015, .17, belt - .02), ID['gloss'], (.012, .01))
        box(whole, (edge + .012, -.145, belt - .165), (edge + .019, .145, belt - .04), ID['dark_glass'], (.002, .002))
        box(whole, (edge - .05, -.13, floor), (hip + .25, .13, floor + .26), dark, (.02, .03), .02)
        box(whole, (edge + .28, -.02, floor + .26), (edge + .32, .02, floor + .33), ID['chrome'], (.005, .005))
        box(whole, (edge + .27, -.028, floor + .32), (edge + .33, .028, floor + .36), ID['seat'], (.008, .008), .008)
        if not car['cabin'].get('open'):                       # the mirror
            at = self.lines.screen(0, .86) + Vector((.07, 0, -.045))
            box(whole, (at.x - .02, -.11, at.z - .03), (at.x + .012, .11, at.z + .03), ID['gloss'], (.004, .012), .008)
            box(whole, (at.x + .010, -.095, at.z - .022), (at.x + .0135, .095, at.z + .022), ID['chrome'], (0, .008))
        self.whole.append(whole)

    def shelf(self, bm, wall, belt):
        """From the foot of the windscreen to the dashboard, everywhere below the skin."""
        rows = []
        for behind, bow, high in ((-.04, 1, 9), (-.03, 1, belt - .055), (.12, 1, belt - .055), (.34, 0, belt - .055)):
            row = []
            for k in range(5):
                y = (wall + .07) * k / 4
                x = self.car['cowl'] + behind - bow * self.car.get('bow_front', .22) * (1 - (k / 4) ** 2)
                above, _ = self.skin.surface.ray((x, y, 3), (0, 0, -1))
                row.append(bm.verts.new((x, y, min(high, above.z - .010))))
            rows.append(row)
        faces = [bm.faces.new((a[k], a[k + 1], b[k + 1], b[k])) for a, b in zip(rows, rows[1:]) for k in range(4)]
        for f in faces:
            f.material_index = ID['interior']
        face_towards(bm, faces, (self.car['cowl'] + 1, 0, 9))

    def dials(self, bm, edge, belt):
        uv = bm.loops.layers.uv.verify()
        aside = self.aside
        corners = [(-.145, -.056, 0, 0), (.145, -.056, 1, 0), (.145, .010, 1, 1), (-.145, .010, 0, 1)]
        v = [bm.verts.new((edge + .034 - .012 * t, -aside + y, belt + z)) for y, z, _, t in corners]
        f = bm.faces.new(v)
        f.material_index = ID['dials']
        for loop, (_, _, s, t) in zip(f.loops, corners):
            loop[uv].uv = (s, t)                               # the driver looks forwards, so right is right
        face_towards(bm, [f], (edge + 1, -aside, belt))

    def seat(self, hip, height, top):
        bm, swatch = bmesh.new(), ID['seat']
        aside = self.aside
        box(bm, (hip - .42, aside - .17, height), (hip + .08, aside + .17, height + .12), swatch, (.02, .01), .03)
        for side in (-1, 1):                                   # bolsters
            a, b = sorted((aside + side * .25, aside + side * .16))
            box(bm, (hip - .40, a, height), (hip + .08, b, height + .17), ID['interior'], (.03, .015), .025)
        scale = (top - height) / .88
        for x, low, high, half, depth, swatch_ in ((0, .08, .72, .17, .06, 'seat'),
                                                   (-.012, .10, .62, .24, .05, 'interior'), (.10, .72, .88, .13, .05,
                                                                                             'seat')):
            back = bmesh.new()
            box(back, (-.05, -half, 0), (depth, half, (high - low) * scale), ID[swatch_], (.015, .03), .03)
            bmesh.ops.rotate(back, verts=back.verts, cent=(0, 0, 0), matrix=Matrix.Rotation(math.radians(16), 3, 'Y'))
            bmesh.ops.translate(back, verts=back.verts, vec=(hip + .05 + x, aside, height + low * scale))
            bm = join([bm, back])
        return bm

    @staticmethod
    def bench(hip, half, height):
        bm = bmesh.new()
        box(bm, (hip - .40, 0, height), (hip + .08, half, height + .12), ID['seat'], (.03, .02))
        box(bm, (hip + .04, 0, height + .08), (hip + .20, half, height + .58), ID['seat'], (.04, .05))
        for v in bm.verts:
            v.co.x += max(v.co.z - height - .1, 0) * .3        # the back leans
        return bm

    def lining(self):
        """The roof and pillars from within: the skin again, turned inwards."""
        skin, bm, copies = self.skin, bmesh.new(), {}
        skin.bm.normal_update()
        for f in skin.bm.faces:
            if f[skin.part] in (SCREEN, SIDE, REAR_WINDOW,
                                ROOF) and f.material_index != ID['glass'] and not f[skin.flat]:
                for v in f.verts:
                    if v not in copies:
                        copies[v] = bm.verts.new(v.co - v.normal * .012 * (v.co.y > 1e-4) - Vector((0, 0, .008)))
                bm.faces.new([copies[v] for v in reversed(f.verts)])
        collapse(bm, .30)
        for f in bm.faces:
            f.material_index = ID['lining']
        return bm

    @staticmethod
    def steering_wheel(radius=.178):
        """Around its own x axis, at its own hub."""
        bm = bmesh.new()
        dark, steps = ID['interior'], 24
        ring = []
        for k in range(steps):
            a = 2 * math.pi * k / steps
            flat = .86 if math.sin(a) < -.8 else 1             # flattened at the foot
            ring.append((0, radius * math.cos(a), radius * math.sin(a) * flat))
        tube(bm, ring, .0155, 6, dark, True)
        for degrees in (0, 180, 270):
            a = math.radians(degrees)
            end = (radius - .012) * (.86 if degrees == 270 else 1)
            tube(bm, [(.02, 0, 0), (.012, end * .5 * math.cos(a), end * .5 * math.sin(a)),
                      (0, end * math.cos(a), end * math.sin(a))],
                 [.024, .015, .011], 5, ID['gloss'] if degrees != 270 else ID['metal'])
        hub = bmesh.new()
        box(hub, (-.005, -.055, -.045), (.036, .055, .045), dark, (.0, .012), .014)
        mark = bmesh.new()
        box(mark, (-.014, -.008, radius - .014), (.014, .008, radius + .017), ID['stitch'])
        return join([bm, hub, mark])


class Cockpit:
    """What an open single-seater has in place of a cabin: a driver's helmet, a head rest and a small wheel."""

    def __init__(self, skin):
        x, z = skin.car['cockpit']
        bm = bmesh.new()
        bmesh.ops.create_icosphere(bm, subdivisions=2 if skin.light else 3, radius=.135)
        bmesh.ops.scale(bm, verts=bm.verts, vec=(1.08, .92, 1.))
        for f in bm.faces:
            at = f.calc_center_median()
            f.material_index = ID['dark_glass' if at.x < -.045 and -.03 < at.z < .055 else 'helmet']
        bmesh.ops.translate(bm, verts=bm.verts, vec=(x, 0, z))
        body = bmesh.new()
        box(body, (x - .14, -.19, z - .40), (x + .14, .19, z - .13), ID['suit'], (.03, .08), .05)
        for side in (-1, 1):                                   # arms, reaching for the wheel
            tube(body, [(x - .02, side * .17, z - .20), (x - .24, side * .20, z - .30), (x - .44, side * .12, z - .22)],
                 [.05, .045, .035], 6, ID['suit'])
        self.parts, self.whole = [], [bm, body]
        self.seat_point, self.wheel_point = Vector((x, 0, z - .55)), Vector((x - .47, 0, z - .22))
        self.eye = Vector((x - .08, 0, z + .02))

    @staticmethod
    def steering_wheel():
        bm = bmesh.new()
        box(bm, (-.014, -.13, -.055), (.014, .13, .065), ID['carbon'], (0, .015), .012)
        box(bm, (.012, -.055, -.005), (.019, .055, .045), ID['dark_glass'], (.002, .002))
        for k in range(3):
            for side in (-1, 1):
                box(bm, (.012, side * .085 - .010, -.035 + k * .030), (.022, side * .085 + .010, -.018 + k * .030),
                    ID[('red', 'amber', 'stitch')[k]])
        return bm
