"""Seats, dashboard and steering wheel: good enough for the driver's view."""
import math

import bmesh
from mathutils import Vector

from cage import BODY, SCREEN
from mesh import box, collapse, face_towards, join, lathe, tube, turned
from outlines import lerp
from skin import CABIN, WINDOW
from swatches import ID

WHEEL_RADIUS = .168
BOOT = .30  # m that its floor is higher than the cabin's
MIRROR_SLOPE = .23  # at which the seat view's camera looks up at it; higher up, it is cut off
STEERING_TILT = 22  # degrees, top towards the screen
# The dashboard's section, counted from its edge and the belt, with the swatch of the band that
# leads to each point.
DASHBOARD = [
    (-.07, -.042, 'interior'), (-.012, -.050, 'interior'), (-.007, -.052, 'stitch'),
    (.010, -.074, 'interior'), (-.010, -.084, 'gap'), (-.006, -.150, 'seat'),
    (.004, -.158, 'metal'), (-.010, -.250, 'interior'), (-.160, -.360, 'interior')]


def display(bm, swatch, foot, half, high, lean):
    """A picture that faces the driver; `foot` is the middle of its lower edge."""
    uv = bm.loops.layers.uv.verify()
    corners = ((0, 0), (1, 0), (1, 1), (0, 1))
    f = bm.faces.new([bm.verts.new(foot + Vector((-lean * t, half * (2 * s - 1), high * t)))
                      for s, t in corners])
    f.material_index = ID[swatch]
    for loop, corner in zip(f.loops, corners):
        loop[uv].uv = corner


class Cabin:
    """parts: right halves; whole: over both sides. `seat` is the driver's hip point,
    `wheel` the hub he steers with."""

    def __init__(self, skin):
        self.skin, self.car, self.lines = skin, skin.car, skin.lines
        cabin = self.car['cabin']
        self.parts, self.whole, self.mirror = [], [], None
        floor = min(z for _, z in self.car['bottom']) + .06
        # Room for dashboard and wheel.
        hip = max(cabin.get('seat', cabin['ends'][0] + .38), self.car['cowl'] + 1.04)
        belt = self.lines.side(.12, 0).z - .01
        doors = [skin.surface.ray((hip + x, 3, belt - z), (0, -1, 0))[0].y
                 for x in (-.6, -.3, 0, .3) for z in (.05, .3)]
        wall = min(self.lines.side(.3, 0).y, *doors) - .03
        self.aside = wall * .50  # from the centre line to the middle of a seat
        seat_height = cabin.get('seat_height', floor + .10)
        top = min(self.lines.roof(hip + .3) - .12, seat_height + .80)
        self.eye = Vector((hip - .10, -self.aside, min(top + .02, self.lines.roof(hip) - .15)))
        self.wheel_point = Vector((hip - .50, -self.aside, min(belt - .06, seat_height + .50)))
        self.shell(floor, wall, belt, hip)
        self.dashboard(floor, wall, belt, hip)
        self.parts.append(self.seat(hip, seat_height, top))
        if 'bench' in cabin:
            rear = self.car['wheels'][1]  # the bench ends at their housings
            half = min(wall - .05, rear['y'] - rear['width'] - .20)
            self.parts.append(self.bench(cabin['bench'], half, floor + .22))
        self.seat_point = Vector((hip, -self.aside, seat_height + .13))
        self.wheel_radius, self.floor = WHEEL_RADIUS, floor

    def shell(self, floor, wall, belt, hip):
        """Floor, sides and the walls in front and behind."""
        car, lines, bm = self.car, self.lines, bmesh.new()
        start = car['cowl'] + .05
        end = min(car['deck'], car['cabin']['ends'][1] + car['cabin'].get('space', .55))
        behind = lines.side(.8, 0).z - .02
        axle = car['wheels'][1]
        # The boot is raised where it would hang out under the tail.
        boot = floor + (BOOT if end > axle['x'] + axle['radius'] else 0)

        high = belt - .20  # above it, the dashboard hides the wall in front
        for quad in ([(start, 0, floor), (end, 0, boot), (end, wall, boot), (start, wall, floor)],
                     [(start, 0, floor), (start, 0, high), (start, wall, high),
                      (start, wall, floor)]):
            bm.faces.new([bm.verts.new(p) for p in quad])
        face_towards(bm, bm.faces[:], self.eye)

        def on_wall(p, front, rear):
            """Next to a corner of the skin, at a height that runs from `front` to `rear`."""
            x = min(p.x, end)
            return x, min(p.y, wall), lerp(front, rear, (x - start) / (end - start))

        def top(p):
            return on_wall(p, belt - .06, behind)
        around = self.foot(is_screen=False)
        self.skirt(bm, around, self.unsunk, top)
        self.skirt(bm, around, top, lambda p: on_wall(p, floor, boot))
        housing = axle['x'] - axle['radius'] - axle['gap'] - .02  # of the rear wheel
        if housing < end:
            box(bm, (housing, axle['y'] - axle['width'] - .17, boot),
                (end, wall, 2 * axle['radius'] + axle['gap'] + .03), taper=(.03, 0))
        for f in bm.faces:
            f.material_index = ID['interior']
        if not car['cabin'].get('open'):  # door panels: an arm rest and a coloured insert
            box(bm, (hip - .55, wall - .05, belt - .30), (hip + .10, wall, belt - .24),
                ID['interior'], (.03, .0), .01)
            box(bm, (hip - .50, wall - .012, belt - .22), (hip + .08, wall, belt - .08), ID['seat'],
                (.03, .0))
        self.parts.append(bm)

    def foot(self, is_screen):
        """The edges of the skin on which the windscreen stands, or the rest of the cabin."""
        part, flat, edges = self.skin.part, self.skin.flat, []
        for e in self.skin.bm.edges:
            f, parts = e.link_faces[0], {f[part] for f in e.link_faces}
            # An open cabin leaves a hole in the body's upper side.
            is_hole = (e.is_boundary and f.normal.z > .5 and not f[flat]
                       and any(v.co.y > 1e-4 for v in e.verts))
            if BODY in parts and (is_hole or parts & {*CABIN}) and (SCREEN in parts) == is_screen:
                edges.append(e)
        return edges

    def unsunk(self, p):
        """A corner of the skin, or where it was before a vent was sunk there."""
        on, _ = self.skin.surface.nearest(p)
        return on if (on - p).length > .01 else p

    def skirt(self, bm, edges, start, end):
        """Faces along edges of the skin, between two places that depend on each corner."""
        rows = {v: (bm.verts.new(start(v.co)), bm.verts.new(end(v.co)))
                for v in dict.fromkeys(v for e in edges for v in e.verts)}
        faces = []
        for e in edges:
            (a, b), (c, d) = (rows[v] for v in e.verts)
            faces.append(bm.faces.new((a, b, d, c)))
            faces[-1].material_index = ID['interior']
        face_towards(bm, faces, self.eye)

    def dashboard(self, floor, wall, belt, hip):
        edge = hip - .66  # nearest to the driver
        far, top = self.car['cowl'] + .21, belt - .056  # its other edge
        side, rows = bmesh.new(), []
        for share in (0, .3, .55, .75, .9, 1):
            wrap = .07 * share ** 4  # it curves round into the doors
            section = [(far, (wall - .03) * share, top)]
            section += [(edge + x + wrap, wall * share, belt + z) for x, z, _ in DASHBOARD]
            rows.append([side.verts.new(p) for p in section])
        for a, b in zip(rows, rows[1:]):
            for k, (_, _, swatch) in enumerate(DASHBOARD):
                side.faces.new((a[k], a[k + 1], b[k + 1], b[k])).material_index = ID[swatch]

        def below_screen(p):
            screen, _ = self.skin.surface.ray((far, p.y, 3), (0, 0, -1))
            return far, p.y, min(top, screen.z - .010)
        self.skirt(side, self.foot(is_screen=True), self.unsunk, below_screen)
        vent = bmesh.new()
        lathe(vent, [(0, .006), (.010, .006), (.012, 0), (.026, 0), (.028, .012), (.034, .012),
                     (.036, -.04)],
              12, [ID[s] for s in ('metal', 'gap', 'gap', 'metal', 'metal', 'metal')], flip=True)
        self.parts += [side, turned(vent, -90, at=(edge + .042, wall * .88, belt - .118))]

        whole, dark = bmesh.new(), ID['interior']
        foot = Vector((edge + .02, -self.aside, belt - .072))
        self.instruments(whole, foot)
        self.dials = foot + Vector((-.01, 0, .05))  # their centre
        self.gear_lever = Vector((edge + .30, 0, floor + .375))
        box(whole, (edge - .01, -.122, belt - .135), (edge + .018, .122, belt - .005), ID['gloss'],
            (.004, .002))
        display(whole, 'screen', Vector((edge + .021, 0, belt - .126)), .112, .112, .002)
        for y in (-.07, 0, .07):  # knobs
            tube(whole, [(edge - .02, y, belt - .19), (edge + .016, y, belt - .185)], .016, 8,
                 ID['metal'])
        box(whole, (edge - .12, -.13, floor), (hip + .25, .13, floor + .26), dark, (.02, .03), .02)
        tube(whole, [(edge + .30, 0, floor + z) for z in (.25, .32, .33, .36, .375)],
             [.008, .008, .024, .024, .012], 8, ID['metal'])
        if not self.car['cabin'].get('open'):  # the mirror
            at = self.lines.screen(0, .94) + Vector((.05, 0, -.04))
            camera_x, camera_z = self.eye.x + .12, min(self.eye.z, self.wheel_point.z + .35)
            at.z = min(at.z, camera_z + MIRROR_SLOPE * (camera_x - at.x) - .018)
            self.mirror = at + Vector((.0135, 0, 0))
            box(whole, (at.x - .02, -.10, at.z - .026), (at.x + .012, .10, at.z + .026),
                ID['gloss'], (.002, .006), .008)
            box(whole, (at.x + .01, -.088, at.z - .018), (at.x + .0135, .088, at.z + .018),
                ID['chrome'], (0, .004))
            tube(whole, [at, self.skin.surface.nearest(at)[0] - Vector((0, 0, .008))], .008, 5,
                 ID['gloss'])
        self.whole.append(whole)

    @staticmethod
    def instruments(bm, foot):
        """The dials under their hood."""
        display(bm, 'dials', foot, .15, .10, .02)
        arch = [(math.copysign(abs(math.cos(a)) ** .45, math.cos(a)), max(math.sin(a), 0) ** .45)
                for a in (math.pi * k / 14 for k in range(15))]
        rings = [[bm.verts.new(foot + Vector((x, y * half, z * high - .01))) for y, z in arch]
                 for x, half, high in ((-.03, .15, .112), (-.008, .152, .112), (-.004, .157, .117),
                                       (-.012, .166, .126), (-.08, .17, .12), (-.24, .13, .02))]
        for a, b, swatch in zip(rings, rings[1:],
                                ('gap', 'metal', 'interior', 'interior', 'interior')):
            for k in range(len(arch) - 1):
                bm.faces.new((a[k], b[k], b[k + 1], a[k + 1])[::-1]).material_index = ID[swatch]

    def seat(self, hip, height, top):
        def cushion(low, high, swatch, taper, bevel):
            part = bmesh.new()
            box(part, low, high, ID[swatch], taper, bevel, 1 if self.skin.light else 2)
            return part
        tall = top - height
        back = [cushion((-.04, -.19, .08), (.07, .19, tall * .84), 'seat', (.015, .045), .035),
                cushion((-.035, -.11, tall * .86), (.055, .11, tall * 1.04), 'seat',
                        (.008, .02), .034)]
        parts = [cushion((-.47, -.17, 0), (.03, .17, .12), 'seat', (.02, .01), .03)]
        for side in (-1, 1):  # bolsters
            a, b = sorted((side * .25, side * .16))
            parts.append(cushion((-.45, a, 0), (.03, b, .17), 'interior', (.03, .015), .025))
            back.append(cushion((-.10, a, .12), (.06, b, tall * .72), 'interior',
                                (.03, .012), .028))
        return turned(join([*parts, turned(join(back), 16, 'Y')]), 0,
                      at=(hip + .05, self.aside, height))

    @staticmethod
    def bench(hip, half, height):
        bm = bmesh.new()
        box(bm, (hip - .40, 0, height), (hip + .08, half, height + .12), ID['seat'], (.03, .02))
        box(bm, (hip + .04, 0, height + .08), (hip + .20, half, height + .58), ID['seat'],
            (.04, .05))
        for v in bm.verts:
            v.co.x += max(v.co.z - height - .1, 0) * .3  # the back leans
        return bm

    def lining(self):
        """The roof and pillars from within: the skin again, turned inwards,
        without the screens' borders."""
        skin, bm, copies = self.skin, bmesh.new(), {}
        for f in skin.bm.faces:
            if f[skin.part] in CABIN and f.material_index not in WINDOW:
                for v in f.verts:
                    if v not in copies:
                        copies[v] = bm.verts.new(v.co)
                bm.faces.new([copies[v] for v in reversed(f.verts)])
        bm.verts.index_update()
        # The windows' edges stay as they are.
        inner = [v.index for v in bm.verts if not v.is_boundary]
        collapse(bm, 1 - .8 * len(inner) / len(bm.verts), inner)
        for f in bm.faces:
            f.material_index = ID['lining']
        return bm

    @staticmethod
    def steering_wheel(radius=WHEEL_RADIUS):
        """Around its own x axis, at its own hub."""
        bm = bmesh.new()
        steps = 32
        ring = [(0, radius * math.cos(a), radius * max(math.sin(a), -.86))  # flattened at the foot
                for a in (2 * math.pi * k / steps for k in range(steps))]
        tube(bm, ring, .015, 10, ID['interior'], True)
        for f in bm.faces:
            at = f.calc_center_median()
            if at.z > 0 and abs(at.y) < .03:
                f.material_index = ID['stitch']
        for side in (-1, 1):
            tube(bm, [(-.012, side * .03, 0), (-.006, side * .11, .004),
                      (0, side * (radius - .008), .004)], [.026, .019, .013], 6, ID['gloss'])
            tube(bm, [(-.004, side * .03, -.03), (0, side * .018, -radius * .84)], .007, 5,
                 ID['metal'])
            low, high = sorted((side * .10, side * .125))
            box(bm, (-.046, low, -.04), (-.04, high, .045), ID['metal'], (0, .004))  # paddles
        hub = bmesh.new()
        lathe(hub, [(0, .028), (.021, .028), (.024, .027), (.044, .022), (.054, .004), (.04, -.05),
                    (.035, -.16)], 16, [ID['gloss'], ID['metal'], *[ID['interior']] * 4], flip=True)
        display(bm, 'badge', Vector((.0295, 0, -.014)), .014, .028, 0)
        return join([bm, turned(hub, -90)])


class Cockpit:
    """What an open single-seater has in place of a cabin: a small wheel that carries the dials."""

    def __init__(self, skin):
        x, z = skin.car['cockpit']
        self.parts, self.whole = [], []
        self.dials = self.gear_lever = self.mirror = None
        self.wheel_radius, self.floor = .135, z - .60
        self.seat_point, self.wheel_point = Vector((x, 0, z - .55)), Vector((x - .47, 0, z - .12))
        self.eye = Vector((x - .08, 0, z + .07))

    @staticmethod
    def steering_wheel():
        bm = bmesh.new()
        box(bm, (-.014, -.13, -.055), (.014, .13, .065), ID['carbon'], (0, .015), .012)
        display(bm, 'dials', Vector((.016, 0, .008)), .075, .05, 0)
        for side in (-1, 1):
            tube(bm, [(0, side * y, z) for y, z in ((.11, -.07), (.135, -.03), (.135, .04),
                                                    (.115, .075))], .017, 8, ID['rubber'])
            for y, swatch in ((.022, 'lens'), (.055, 'amber'), (.088, 'stitch')):  # knobs
                tube(bm, [(.01, side * y, -.022), (.024, side * y, -.022)], .010, 8, ID[swatch])
        return bm
