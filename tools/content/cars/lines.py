"""A car's profile curves as interpolating functions.

Design space: x runs from the nose (0) backwards to the tail (length), y to the car's right, z up,
metres. Only the right half is built.
"""
from mathutils import Vector

from outlines import curve, lerp

COLUMNS = 4  # of the cage, from the edge of the bonnet to the centre line


class Lines:
    def __init__(self, car):
        self.car = car
        self.half = car['width'] / 2
        self.shoulder, self.centre, self.bottom, self.plan = (
            curve(car[k]) for k in ('shoulder', 'centre', 'bottom', 'plan'))
        self.tuck = curve(car.get('tuck', [(0, 1)]))
        self.sculpt = {level: curve(points) for level, points in car.get('sculpt', {}).items()}
        self.roof = curve(car['cabin']['roof'])
        # Columns of the top, shoulder to centre.
        self.across = car.get('across', [1, .90, .62, .32, 0])
        self._stations()

    def _stations(self):
        """Where the cross-sections stand along x;
        `cowl` and `deck` are those at the feet of the two screens."""
        length, cowl, deck = (self.car[k] for k in ('length', 'cowl', 'deck'))
        first, last = self.car.get('corner_front', .30), length - self.car.get('corner_rear', .22)
        bonnet = [lerp(first, cowl, t) for t in (0, .27, .52, .76)]
        cabin = [lerp(cowl, deck, t) for t in (0, .2, .4, .6, .8)]
        n = max(1, round((last - deck) / .42))
        self.x = bonnet + cabin + [lerp(deck, last, t / n) for t in range(n + 1)]
        self.cowl, self.deck = len(bonnet), len(bonnet) + len(cabin)

    def width(self, level, x):
        """Half width of the side section."""
        w = self.half * self.plan(x) * self.car['section'][level]
        if level in self.sculpt:
            w += self.sculpt[level](x)
        return w * self.tuck(x) if level in (-1, len(self.car['levels']) - 1) else w

    def height(self, level, x):
        return lerp(self.bottom(x), self.shoulder(x), self.car['levels'][level])

    # Places on the cabin: u runs from the foot of the windscreen to that of the rear window, r from
    # belt to roof.
    def side(self, u, r):
        cabin, across = self.car['cabin'], self.across[1]
        x = lerp(self.car['cowl'], self.car['deck'], u)
        belt = Vector(
            (x, self.half * self.plan(x) * self.car['section'][-1] * self.tuck(x) * across,
             lerp(self.centre(x), self.shoulder(x), across ** self.car.get('crown_power', 2.))))
        x = lerp(*cabin['ends'], u)
        rail = Vector((x, self.half * lerp(*cabin['rail'], u),
                       self.roof(x) - cabin.get('crown', .045)))
        return belt.lerp(rail, r)

    def screen(self, f, r):
        """On the windscreen; f runs from the centre line (0) to the pillar (1)."""
        return self._screen(0, f, r, -self.car.get('bow_front', .22),
                            -self.car['cabin'].get('bow_front', .10))

    def rear_window(self, f, r):
        return self._screen(1, f, r, self.car.get('bow_rear', .12),
                            self.car['cabin'].get('bow_rear', .06))

    def _screen(self, u, f, r, bow_foot, bow_roof):
        p = self.side(u, r)
        bulge = 1 - f * f
        return Vector((p.x + lerp(bow_foot, bow_roof, r) * bulge, p.y * f,
                       p.z + lerp(0, self.car['cabin'].get('crown', .045), r) * bulge))
