"""Where things are on a car, as a readable file: for the wheels, lamps, cameras and colliders of the driving car."""
from mathutils import Vector

HEAD = """\
# Places on {name}, in metres as the game counts: x to the right, y up, z forwards; the origin lies on the ground in the
# middle between the axles. Written by tools/content/build_cars.py: change the car's design there, not this file.
"""
CLEARANCE = .10                               # of the colliders above the car's floor: kerbs don't catch them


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
        """The middle of the lit surface on each side."""
        corners = self.model.nodes.get(name, {}).get(name, [])
        total, middle = 0., Vector()
        for i in range(0, len(corners), 3):
            a, b, c = (Vector(corner[0]) for corner in corners[i:i + 3])
            if (a + b + c).x < 0:                              # the right one; x points left in the model
                area = (b - a).cross(c - a).length
                total, middle = total + area, middle + (a + b + c) / 3 * area
        if not total:
            return []
        x, y, z = (round(k, 3) for k in middle / total)
        return [[x, y, z], [-x, y, z]]

    def ring(self, x, heights):
        """Points of the skin on both sides at one place along the car."""
        out = []
        for z in heights:
            side, _ = self.skin.surface.ray((x, 3, z), (0, -1, 0))
            if side:
                out += self.pair((x, side.y, z))
        return out

    def hulls(self):
        """Front and rear half of the body, and the cabin."""
        car, lines = self.car, self.skin.lines
        length, cabin = car['length'], car['cabin']
        cuts = [.06, .35, length * .30, length * .52, length * .75, length - .30, length - .05]

        def body(part):
            points = []
            for x in part:
                low, high = lines.bottom(x) + CLEARANCE, lines.shoulder(x)
                points += self.ring(x, (low, (low + high) / 2, high - .03))
            return points
        hulls = dict(front=body(cuts[:4]), rear=body(cuts[3:]))
        if not car.get('open_wheels'):
            top = []
            for u, r in ((0, 0), (0, 1), (1, 1), (1, 0)) if not cabin.get('open') else ((0, 0), (0, .9), (.25, 0)):
                top += self.pair(lines.side(u, r))
            hulls['cabin'] = top
        return hulls

    def table(self):
        car, model = self.car, self.model
        rear = car['length']
        high = max(lines_top for lines_top in (self.skin.lines.roof(x) for x in car['cabin']['ends']))
        table = dict(size=[car['width'], round(high, 3), car['length']], mass=car['mass'],
                     centre_of_mass=self.point((sum(w['x'] for w in car['wheels']) / 2 + car.get('balance', 0), 0,
                                                car.get('balance_height', .42))))
        table['wheels'] = {
            end + side: dict(at=self.point((w['x'], sign * w['y'], w['radius'])), radius=w['radius'], width=w['width'])
            for w, end in zip(car['wheels'], 'FR') for sign, side in ((-1, 'L'), (1, 'R'))}
        table['lamps'] = {name: self.lamps('lamp_' + name) for name in ('front', 'brake', 'reverse')}
        table['exhausts'] = [p for row in car.get('exhausts', []) for p in self.pair(row['at'])]
        if car.get('plate'):
            table['plate'] = dict(at=self.point(model.plate_point),
                                  towards=[round(model.plate_normal.y, 3), round(model.plate_normal.z, 3),
                                           round(-model.plate_normal.x, 3)],
                                  width=.52, height=.112)
        table['seat'] = self.point(model.cabin.seat_point)
        table['steering_wheel'] = self.point(model.cabin.wheel_point)
        bonnet, _ = self.skin.surface.ray((car['cowl'] - .35, 0, 3), (0, 0, -1))
        table['cameras'] = dict(driver=self.point(model.cabin.eye),
                                bonnet=self.point((car['cowl'] - .35, 0, bonnet.z + .16)),
                                nose=self.point((-.06, 0, .45)), rear=self.point((rear + .1, 0, 1.0)))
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
        if isinstance(v, dict) and any(isinstance(x, (dict, list)) for x in v.values()) and 'at' not in v:
            yield f'{indent}{key}:'
            yield from as_yaml(v, indent + '  ')
        elif isinstance(v, dict):
            yield f'{indent}{key}: {{{", ".join(f"{k}: {x}" for k, x in v.items())}}}'
        elif isinstance(v, list) and v and isinstance(v[0], list):
            yield f'{indent}{key}:'
            yield from (f'{indent}  - {row}' for row in v)
        else:
            yield f'{indent}{key}: {v}'
