"""Exports a car's attachment points as text: wheels, lamps, cameras and colliders."""
from mathutils import Vector

from fittings import exhaust_end

HEAD = ('# Places on {name}, in metres as the game counts: x to the right, y up, z forwards. '
        'The origin lies on the ground in the\n'
        '# middle between the axles. Written by tools/content/build.py from the car\'s design: '
        'change that, not this file.\n')
CLEARANCE = .10  # of the colliders above the car's floor: kerbs don't catch them


class Places:
    def __init__(self, model):
        self.model, self.car, self.skin = model, model.car, model.skin

    def point(self, p):
        return [round(p[1], 3) + 0., round(p[2], 3) + 0., round(self.model.middle - p[0], 3) + 0.]

    def pair(self, p):
        """Left and right."""
        right = self.point((p[0], abs(p[1]), p[2]))
        return [right] if abs(right[0]) < .02 else [[-right[0], *right[1:]], right]

    def lamps(self, name):
        """The lit place on each side that lies nearest to the middle of all that is lit there."""
        corners = self.model.nodes.get(name, {}).get(name, [])
        patches = []  # middle and area
        for i in range(0, len(corners), 3):
            a, b, c = (Vector(corner[0]) for corner in corners[i:i + 3])
            if (a + b + c).x < 0:  # the right one; x points left in the model
                patches.append(((a + b + c) / 3, (b - a).cross(c - a).length))
        if not patches:
            return []
        total = sum(area for _, area in patches)
        middle = sum((at * area for at, area in patches), Vector()) / total
        nearest = min((at for at, _ in patches), key=lambda at: (at - middle).length)
        x, y, z = (round(k, 3) for k in nearest)
        return [[x, y, z], [-x, y, z]]

    def ring(self, x):
        """Points of the skin on both sides at one place along the car."""
        lines, out = self.skin.lines, []
        low, high = lines.bottom(x) + CLEARANCE, lines.shoulder(x) - .03
        for z in (low, (low + high) / 2, high):
            side, _ = self.skin.surface.ray((x, 3, z), (0, -1, 0))
            if side:
                out += self.pair((x, side.y, z))
        return out

    def end(self, x, towards):
        """Points of the nose or the tail, half way out to the sides."""
        lines, out = self.skin.lines, []
        y = lines.half * lines.plan(x) * .55
        for z in (lines.bottom(x) + CLEARANCE, lines.shoulder(x) - .05):
            on, _ = self.skin.surface.ray((x - towards * 3, y, z), (towards, 0, 0))
            if on:
                out += self.pair(on)
        return out

    def hulls(self):
        """Front and rear half of the body, and the cabin."""
        car, lines = self.car, self.skin.lines
        length, cabin = car['length'], car['cabin']
        halves = [[self.end(0, 1), *(self.ring(x) for x in (.32, length * .30, length * .52))],
                  [*(self.ring(x) for x in (length * .52, length * .75, length - .28)),
                   self.end(length, -1)]]
        front, rear = (sum(rings, []) for rings in halves)
        if car.get('open_wheels'):
            # Upright sides round the wheels and wings: others must not drive in between, nor wedge
            # underneath.
            for hull, wheel, tip in zip((front, rear), car['wheels'], (0, length)):
                for z in (.6, 2):
                    height = z * wheel['radius']
                    hull += self.pair((tip, wheel['y'] / 2, height))
                    hull += self.pair((length * .52, wheel['y'], height))
                    for x in (-.8, .8):
                        hull += self.pair((wheel['x'] + x * wheel['radius'], wheel['y'], height))
            return dict(front=front, rear=rear)
        corners = (((0, 0), (0, .9), (.25, 0)) if cabin.get('open')
                   else ((0, 0), (0, 1), (1, 1), (1, 0)))
        return dict(front=front, rear=rear,
                    cabin=sum((self.pair(lines.side(u, r)) for u, r in corners), []))

    def table(self):
        car, model = self.car, self.model
        width = max(car['width'], 2 * car['wheels'][1]['y'])
        table = dict(size=[round(width, 3), max(z for _, z in car['cabin']['roof']), car['length']],
                     mass=car['mass'],
                     centre_of_mass=self.point((model.middle + car.get('balance', 0), 0,
                                                car.get('balance_height', .42))))
        table['wheels'] = {end + side: dict(at=self.point((w['x'], sign * w['y'], w['radius'])),
                                            radius=w['radius'], width=w['width'])
                           for w, end in zip(car['wheels'], 'FR')
                           for sign, side in ((-1, 'L'), (1, 'R'))}
        table['lamps'] = {name: self.lamps('lamp_' + name)
                          for name in ('front', 'brake', 'reverse')}
        table['exhausts'] = [p for row in car.get('exhausts', [])
                             for p in self.pair(exhaust_end(self.skin, row))]
        if car.get('plate'):
            normal = model.plate_normal
            table['plate'] = dict(at=self.point(model.plate_point),
                                  towards=[round(k, 3) + 0.
                                           for k in (normal.y, normal.z, -normal.x)],
                                  width=.52, height=.112)
        cabin = model.cabin
        table['seat'] = self.point(cabin.seat_point)
        table['steering_wheel'] = self.point(cabin.wheel_point)
        table['cabin'] = dict(open=model.is_open, floor=round(cabin.floor, 3),
                              wheel_radius=cabin.wheel_radius, max_rpm=1000 * (car['redline'] + 1),
                              max_speed=car['top_speed'])
        # A single-seater has none; its dials are on the wheel.
        for name in ('dials', 'gear_lever', 'mirror'):
            if getattr(cabin, name):
                table['cabin'][name] = self.point(getattr(cabin, name))
        for kind in ('arms', 'springs'):  # of the right side: from the body to the wheel
            if kind in car:
                table[kind] = [self.point(inner) + self.point(outer) for inner, outer in car[kind]]
        bonnet, _ = self.skin.surface.ray((car['cowl'] - .35, 0, 3), (0, 0, -1))
        table['cameras'] = dict(driver=self.point(model.cabin.eye),
                                bonnet=self.point((car['cowl'] - .35, 0, bonnet.z + .16)),
                                nose=self.point((-.06, 0, .45)),
                                rear=self.point((car['length'] + .1, 0, 1.0)))
        table['hulls'] = self.hulls()
        return table

    def write(self, path, name):
        with open(path, 'w', encoding='utf-8') as file:
            file.write(HEAD.format(name=name))
            for line in as_yaml(self.table()):
                file.write(line + '\n')


def as_yaml(value, indent=''):
    """Tables as blocks, with lists of numbers in one line."""
    for key, v in value.items():
        if isinstance(v, dict) and any(isinstance(x, (dict, list))
                                       for x in v.values()) and 'at' not in v:
            yield f'{indent}{key}:'
            yield from as_yaml(v, indent + '  ')
        elif isinstance(v, dict):
            yield f'{indent}{key}: {{{", ".join(f"{k}: {x}" for k, x in v.items())}}}'
        elif isinstance(v, list) and v and isinstance(v[0], list):
            yield f'{indent}{key}:'
            yield from (f'{indent}  - {row}' for row in v)
        else:
            yield f'{indent}{key}: {v}'
