#!/usr/bin/python3
"""Houses, hotels and quays of the town by the sea: city.py FOLDER"""
import math
import pathlib
import sys

import numpy as np
from PIL import ImageFont

from facade import Sheet, rgb, tone
from picture import to_light
from shape import Shape, unit, write

FOLDER, COMMON = 'Surroundings/OceanCity/', 'Surroundings/Common/'
WALLS, ROOF, STEEL, PAINT = FOLDER + 'City', COMMON + 'Tiles', COMMON + 'Steel', COMMON + 'Paint'
PX = 20  # pixels a metre
FONT = pathlib.Path(__file__).resolve().parents[3] / 'content/ui/fonts/Title.ttf'
TILES = ((.40, .17, .085), (.34, .13, .07), (.44, .22, .12))
WIDE, TALL = 12, 13.4  # m, of a house front: a shop and three floors

STYLES = [  # wall, shutters, awning, floors' trim
    ('F1E3C6', '3F6F7A', 'B23A2E', 'FFF8EA'), ('E9B89A', '3D5A45', '2E5E8C', 'F8EFE2'),
    ('F4F0E6', '2F5C8A', '2E7A5A', 'FFFFFF'), ('E6C873', '7A3B2E', '8A2F3C', 'FBF2DC'),
    ('C9D8D6', '45505A', 'C98A2A', 'F4F7F5'), ('DDA58E', '5A6B3A', '30404C', 'F6E8DC'),
    ('F6D9C4', '4A6A8A', 'A83A52', 'FFF6EC'), ('D9CBB2', '5B3A2E', '3C6E50', 'F4ECDC')]


def house_front(f, i):
    wall, shutter, awning, trim = (rgb(colour) for colour in STYLES[i])
    floor = (f.tall - 4.2 * PX) / 3
    f.wall(wall)
    f.box(0, 0, f.wide, 4.0 * PX, tone(wall, .86))
    f.box(0, 3.9 * PX, f.wide, 4.2 * PX, trim)
    f.box(0, f.tall - 7, f.wide, f.tall, trim)
    f.box(0, f.tall - 9, f.wide, f.tall - 7, tone(wall, .55))
    for x in (0, f.wide - 6):
        f.box(x, 0, x + 6, f.tall, tone(trim, .95))
    count = 4 if i % 3 else 5
    step = f.wide / count
    for level in range(3):
        y = 4.2 * PX + level * floor + floor * .20
        for k in range(count):
            x = (k + .5) * step - 9
            french = (i + level) % 2 == 0 and k in (1, 2) or i % 4 == 3 and level == 0
            tall = floor * (.66 if french else .52)
            f.window(x, y if french else y + 5, 18, tall, trim,
                     shutter if i % 4 != 2 else None, sill=not french)
            if french:
                f.balcony(x - 9, y, 36)
    left = 10 if i % 2 else f.wide * .45
    f.shop(left, f.wide * .5, 3.1 * PX, awning, tone(awning, .75))
    f.door((f.wide * .70 if i % 2 else 24), 22, 2.7 * PX, tone(shutter, .8), trim)


def hotel_front(f, wall, glass, rail):
    f.wall(rgb(wall))
    f.box(0, 0, f.wide, 76, rgb('4A4642'))
    for k in range(8):
        f.box(k * 30 + 3, 6, k * 30 + 28, 66, tone(rgb('8A8274'), .8 + .4 * f.random.uniform()))
    f.box(0, 70, f.wide, 80, rgb('F4F0E6'))
    floors = 6
    floor = (f.tall - 84) / floors
    for level in range(floors):
        y = 84 + level * floor
        f.box(0, y - 3, f.wide, y, rgb('FFFFFF'))
        f.box(0, y - 5, f.wide, y - 3, tone(rgb(wall), .45))
        for k in range(6):
            x = k * 40 + 5
            f.box(x, y, x + 30, y + floor * .78, tone(rgb(glass), f.random.uniform(.75, 1.2)))
            f.box(x, y, x + 10 * f.random.uniform(0, 1.6), y + floor * .78, rgb('D8D2C4'))
            f.box(x + 14, y, x + 15.5, y + floor * .78, rgb('F0EEE8'))
        f.box(0, y, f.wide, y + 7, tone(rgb(rail), 1))
        f.box(0, y + 7, f.wide, y + 8.5, rgb('F8F8F4'))


def glass_front(f):
    for level in range(10):
        for k in range(9):
            y, x = level * f.tall / 10, k * f.wide / 9
            blue = np.array((74, 104, 130)) * (.72 + .05 * level) * f.random.uniform(.85, 1.15)
            f.box(x + .7, y + 1.4, x + f.wide / 9, y + f.tall / 10,
                  tuple(int(c) for c in np.clip(blue, 0, 255)))


def house_side(f):
    f.wall(rgb('F2EADB'))
    f.box(0, f.tall - 7, f.wide, f.tall, rgb('FFFFFF'))
    for level in range(4):
        for x in (40, 150):
            if f.random.uniform() < .7:
                f.window(x, 26 + level * 62, 14, 26, rgb('FFFFFF'))


def road_sign(f, words, is_exit):
    f.wall(rgb('F4F4F0'))
    f.box(3, 3, f.wide - 3, f.tall - 3, rgb('1B4F9C'))
    top = f.y + f.tall
    for i, text in enumerate(words):
        font = ImageFont.truetype(str(FONT), 26 * 2)
        f.sheet.draw.text(((f.x + 14) * 2, (top - f.tall + 12 + i * 36) * 2), text, font=font,
                          fill=(244, 244, 240))
    x, y = f.wide - 44, 16
    arrow = [(x + 10, y), (x + 20, y), (x + 20, y + 46), (x + 32, y + 46), (x + 15, y + 70),
             (x - 2, y + 46), (x + 10, y + 46)]
    if is_exit:
        arrow = [(px + (py - y) * .35 - 12, py) for px, py in arrow]
    f.polygon(arrow, rgb('F4F4F0'))


def sheet():
    made = Sheet(1024, 8)
    for i in range(len(STYLES)):
        made.add('house%d' % i, WIDE * PX, int(TALL * PX), lambda f, i=i: house_front(f, i))
    made.add('hotel0', 240, 268, lambda f: hotel_front(f, 'F4EFE4', '3E566A', '7E9CAA'))
    made.add('hotel1', 240, 268, lambda f: hotel_front(f, 'E8DCC8', '4A5A60', 'B8A88C'))
    made.add('glass', 200, 200, glass_front)
    made.add('side', 200, 268, house_side)
    for i, words in enumerate((('HARBOUR', 'OLD TOWN'), ('NORTH BAY', 'AIRPORT'),
                               ('BEACH', 'LIGHTHOUSE'))):
        made.add('sign%d' % i, 280, 100, lambda f, words=words, i=i: road_sign(f, words, i == 1))
    for name, colour in (('white', 'F4F1EA'), ('red', 'C0281E'), ('dark', '2A2A2E'),
                         ('blue', '2F6FA8'), ('wood', '8A6A48'), ('sand', 'D8C8A4'),
                         ('green', '2F6B4A'), ('yellow', 'E8B020')):
        made.add(name, 64, 64, lambda f, colour=colour: f.wall(rgb(colour)))
    return made


class City:
    def __init__(self, made):
        self.made = made

    def walls(self, shape, cells, low, high, foot=3., shades=(1,) * 4):
        """Of front, right, back and left."""
        (x0, y0, z0), (x1, y1, z1) = low, high
        corners = ((x1, z1), (x0, z1), (x0, z0), (x1, z0))
        for i, cell in enumerate(cells):
            a, b = corners[i], corners[(i + 1) % 4]
            tint = np.ones(3) * shades[i] if np.ndim(shades[i]) == 0 else np.asarray(shades[i])
            shape.face(WALLS, ((a[0], y0, a[1]), (a[0], y1, a[1]), (b[0], y1, b[1]),
                               (b[0], y0, b[1])), cell, (tint * .78, tint, tint, tint * .78))
            if foot:
                shape.face(WALLS, ((a[0], y0 - foot, a[1]), (a[0], y0, a[1]), (b[0], y0, b[1]),
                                   (b[0], y0 - foot, b[1])), [self.plain('sand')[0]] * 4, (.5,) * 3)

    def plain(self, name):
        return self.made.cell(name, .2, .8, .2, .8)

    def block(self, shape, name, low, high, colour=(1, 1, 1), **more):
        """A box of one plain colour."""
        part = Shape().box(WALLS, low, high, colour, **more)
        uv = self.plain(name)[0]
        for corners in part.parts.values():
            for i, (place, normal, _, shade) in enumerate(corners):
                corners[i] = (place, normal, uv, shade)
        shape.place(part)

    def house(self, style, deep=11., roof='tiles', extra=0.):
        near, far = Shape(), Shape()
        half, tall = WIDE / 2, TALL + extra
        wall = np.array(rgb(STYLES[style][0])) / np.array(rgb('F2EADB'))
        wall = tuple(np.clip(wall, 0, 1) ** 2.2)
        for shape in (near, far):
            front, side = self.made.cell('house%d' % style), self.made.cell('side')
            self.walls(shape, (front, side, front, side), (-half, 0, -deep), (half, tall, 0),
                       shades=(1, wall, 1, wall))
            if roof == 'tiles':
                over, rise = .45, 2.3
                a, b = (-half - over, -deep - over), (half + over, over)
                ridge = ((-half * .45, tall + rise, -deep / 2),
                         (half * .45, tall + rise, -deep / 2))
                colour = TILES[style % 3]
                p = ((b[0], tall, b[1]), (a[0], tall, b[1]), (a[0], tall, a[1]), (b[0], tall, a[1]))
                shape.face(ROOF, (p[0], ridge[1], ridge[0], p[1]),
                           ((0, 0), (1.8, 3), (4.6, 3), (6.4, 0)), colour)
                shape.face(ROOF, (p[2], ridge[0], ridge[1], p[3]),
                           ((0, 0), (1.8, 3), (4.6, 3), (6.4, 0)), colour)
                shape.face(ROOF, (p[1], ridge[0], p[2]), ((0, 0), (3, 2), (6, 0)), colour)
                shape.face(ROOF, (p[3], ridge[1], p[0]), ((0, 0), (3, 2), (6, 0)), colour)
            else:
                self.block(shape, 'sand', (-half, tall - .1, -deep), (half, tall, 0), (.9,) * 3,
                           without='lrbfk')
                self.block(shape, 'white', (-half - .15, tall - .1, -.35),
                           (half + .15, tall + .8, .15))
                self.block(shape, 'white', (-half - .15, tall - .1, -deep - .15),
                           (half + .15, tall + .8, -deep + .3))
        if roof != 'tiles':  # a terrace
            self.block(near, 'wood', (-2, tall, -5), (2, tall + .1, -2))
            self.block(near, 'green', (-4.5, tall + .6, -1.3), (4.5, tall + 1.5, -.6))
            self.block(near, 'white', (1.5, tall, -9), (4.5, tall + 2.6, -6))
        floor = (TALL - 4.2) / 3
        for level in range(3):
            if (style + level) % 2 == 0:
                y = 4.2 + level * floor + floor * .20
                self.block(near, 'white', (-2.9, y - .25, 0), (2.9, y - .05, .95), without='k')
                self.block(near, 'dark', (-2.9, y + .75, .88), (2.9, y + .82, .95), without='k')
                for x in np.linspace(-2.85, 2.8, 13):
                    near.face(WALLS, ((x + .05, y - .05, .92), (x + .05, y + .78, .92),
                                      (x, y + .78, .92), (x, y - .05, .92)),
                              [self.plain('dark')[0]] * 4, both=True)
        awning = {0: 'red', 1: 'blue', 2: 'green', 3: 'red', 4: 'yellow', 5: 'dark', 6: 'red',
                  7: 'green'}[style]
        x0, x1 = (half - .4, half - 6.4) if style % 2 else (half - 5.4, -half + .6)
        near.face(WALLS, ((x0, 2.75, 1.5), (x0, 3.5, .02), (x1, 3.5, .02), (x1, 2.75, 1.5)),
                  [self.plain(awning)[0]] * 4, both=True)
        return {'75': near, '1200': far, 'shadow': far}

    def villa(self, style, wide=13., deep=9.5):
        """Two floors with windows all around, a terrace and a low roof."""
        near, far = Shape(), Shape()
        half, floor = wide / 2, (TALL - 4.2) / 3
        front = self.made.cell('house%d' % style, low=(4.2 + .02) / TALL,
                               high=(4.2 + 2 * floor) / TALL)
        side = self.made.cell('house%d' % style, right=.75, low=(4.2 + .02) / TALL,
                              high=(4.2 + 2 * floor) / TALL)
        tall = 2 * floor + .2
        for shape in (near, far):
            self.walls(shape, (front, side, front, side), (-half, 0, -deep), (half, tall, 0))
            over, rise = .8, 1.9
            a, b = (-half - over, -deep - over), (half + over, over)
            ridge = ((-half * .4, tall + rise, -deep / 2), (half * .4, tall + rise, -deep / 2))
            p = ((b[0], tall - .1, b[1]), (a[0], tall - .1, b[1]), (a[0], tall - .1, a[1]),
                 (b[0], tall - .1, a[1]))
            long_, short = ((0, 0), (2.2, 3), (4.6, 3), (7, 0)), ((0, 0), (3, 2), (6, 0))
            shape.face(ROOF, (p[0], ridge[1], ridge[0], p[1]), long_, TILES[style % 3])
            shape.face(ROOF, (p[2], ridge[0], ridge[1], p[3]), long_, TILES[style % 3])
            shape.face(ROOF, (p[1], ridge[0], p[2]), short, TILES[style % 3])
            shape.face(ROOF, (p[3], ridge[1], p[0]), short, TILES[style % 3])
            shape.face(ROOF, p, ((0, 0),) * 4, (.25,) * 3)
            self.block(shape, 'white', (half - 3, tall, -deep * .7),
                       (half - 2.2, tall + 2.4, -deep * .7 + .8))
        self.block(near, 'sand', (-half - 2, -2.5, 0), (half + 2, .25, 4.5), without='b')
        for x in np.linspace(-half + .4, half - .4, 4):
            self.block(near, 'white', (x - .16, .25, 3.2), (x + .16, 2.75, 3.5), without='bt')
        self.block(near, 'white', (-half, 2.75, 0), (half, 3.0, 3.7), without='k')
        return {'110': near, '1200': far, 'shadow': far}

    def hotel(self, style, wide=24., deep=14., floors=2):
        """The same front several times above each other; balconies are painted,
        their slabs are real."""
        near, far = Shape(), Shape()
        tall = 13.4
        cell = self.made.cell('hotel%d' % style)
        upper = self.made.cell('hotel%d' % style, low=84 / 268 - .012)
        half = wide / 2
        for shape in (near, far):
            y = 0.
            for level in range(floors):
                here = cell if level == 0 else upper
                high = tall if level == 0 else tall * (1 - 84 / 268 + .012)
                for x in (-half, 0):
                    self.walls(shape, (here, here, here, here), (x, y, -deep),
                               (x + half, y + high, 0), 3. if level == 0 else 0)
                y += high
            self.block(shape, 'white', (-half - .4, y, -deep - .4), (half + .4, y + .5, .9))
            self.block(shape, 'white', (-half * .4, y + .5, -deep * .8),
                       (half * .3, y + 3.6, -deep * .3))
        step = (268 - 84) / 6 / PX
        for level in range(6 + 6 * (floors - 1)):
            y = 84 / PX + level * step
            self.block(near, 'white', (-half, y - .22, 0), (half, y - .04, 1.1), without='k')
        return {'140': near, '1500': far, 'shadow': far}

    def tower(self, wide, tall):
        shape = Shape()
        half = wide / 2
        step = 20.
        for y in np.arange(0, tall, step):
            self.walls(shape, (self.made.cell('glass'),) * 4, (-half, y, -wide),
                       (half, min(tall, y + step), 0), 3. if y == 0 else 0, (1, .9, .8, .9))
        self.block(shape, 'white', (-half - .3, tall, -wide - .3), (half + .3, tall + 1.2, .3))
        self.block(shape, 'white', (-half * .4, tall + 1, -wide * .7),
                   (half * .4, tall + 5, -wide * .3))
        for x in (-half, half):
            for z in (0, -wide):
                self.block(shape, 'white', (x - .4, -1, z - .4), (x + .4, tall, z + .4))
        return {'1500': shape, 'shadow': shape}

    def lighthouse(self):
        shape = Shape()
        self.block(shape, 'sand', (-5, -4, -5), (5, 1.2, 5), taper=.4)
        rings = [(3.1 - 1.3 * i / 7, 1.2 + i * 3.2) for i in range(8)]
        for i, ((r0, y0), (r1, y1)) in enumerate(zip(rings, rings[1:])):
            uv = [self.plain('red' if i % 2 else 'white')[0]] * 4
            for k in range(12):
                a, b = 2 * math.pi * k / 12, 2 * math.pi * (k + 1) / 12
                p = [(r * math.cos(t), y, r * math.sin(t))
                     for r, y, t in ((r0, y0, b), (r1, y1, b), (r1, y1, a), (r0, y0, a))]
                shape.face(WALLS, p, uv, (1,) * 3,
                           [unit((math.cos(t), .08, math.sin(t))) for t in (b, b, a, a)])
        top = rings[-1][1]
        self.block(shape, 'dark', (-2.4, top, -2.4), (2.4, top + .3, 2.4))
        self.block(shape, 'yellow', (-1.1, top + .3, -1.1), (1.1, top + 2.6, 1.1))
        self.block(shape, 'red', (-1.5, top + 2.6, -1.5), (1.5, top + 4, 1.5), taper=1.2)
        return {'1500': shape, 'shadow': shape}

    def hull(self, shape, name, length, wide, deck, z=0.):
        """A boat's body: pointed at the front, +z."""
        uv = [self.plain(name)[0]] * 4
        stations = [(-.5, .82), (-.2, 1.), (.15, .95), (.35, .62), (.5, .02)]
        for side in (-1, 1):
            for (t0, w0), (t1, w1) in zip(stations, stations[1:]):
                p = [(side * w0 * wide / 2, deck, z + t0 * length),
                     (side * w1 * wide / 2, deck + (t1 > .2) * .25, z + t1 * length),
                     (side * w1 * wide * .36, -.5, z + t1 * length * .93),
                     (side * w0 * wide * .36, -.5, z + t0 * length * .96)]
                shape.face(WALLS, p if side > 0 else p[::-1], uv)
        for (t0, w0), (t1, w1) in zip(stations, stations[1:]):
            shape.face(WALLS, ((-w0 * wide / 2, deck, z + t0 * length),
                               (-w1 * wide / 2, deck, z + t1 * length),
                               (w1 * wide / 2, deck, z + t1 * length),
                               (w0 * wide / 2, deck, z + t0 * length)), [self.plain('wood')[0]] * 4)
        shape.face(WALLS, ((-.41 * wide, -.5, z - length / 2), (-.41 * wide, deck, z - length / 2),
                           (.41 * wide, deck, z - length / 2), (.41 * wide, -.5, z - length / 2)),
                   uv)

    def yacht(self, length=18.):
        shape = Shape()
        self.hull(shape, 'white', length, length * .27, 1.9)
        w = length * .1
        self.block(shape, 'white', (-w, 1.9, -length * .38), (w, 3.6, length * .18), taper=.15)
        self.block(shape, 'dark', (-w - .03, 2.5, -length * .30), (w + .03, 3.2, length * .15))
        self.block(shape, 'white', (-w * .8, 3.6, -length * .30), (w * .8, 4.9, length * .04),
                   taper=.2)
        self.block(shape, 'dark', (-w * .8 - .02, 4.0, -length * .2),
                   (w * .8 + .02, 4.6, length * .03))
        self.block(shape, 'blue', (-length * .1351, .5, -length * .45),
                   (length * .1351, .75, length * .1))
        return {'700': shape, 'shadow': shape}

    def sailboat(self):
        shape = Shape()
        self.hull(shape, 'white', 10., 3., 1.1)
        self.block(shape, 'white', (-.8, 1.1, -1.5), (.8, 1.7, 1.8), taper=.2)
        self.block(shape, 'white', (-.06, 1.1, .9), (.06, 14, 1.02))
        self.block(shape, 'white', (-.05, 2.3, -3.6), (.05, 2.42, .9))
        self.block(shape, 'blue', (-.16, 2.42, -3.5), (.16, 2.75, .8))
        return {'600': shape, 'shadow': shape}

    def wheel(self):
        """A wheel with cabins, 46 m high."""
        near, hub, radius = Shape(), np.array((0, 24., 0)), 21.

        def beam(a, b, thick):
            near.tube(PAINT, (a, b), thick, 3, (.85,) * 3, caps=False)
        for z in (-1.3, 1.3):
            axle = hub + (0, 0, z)
            outs = [np.array((math.sin(a), math.cos(a), 0))
                    for a in np.linspace(0, 2 * math.pi, 29)]
            for a, b in zip(outs, outs[1:]):
                beam(axle + a * radius, axle + b * radius, .34)
                beam(axle + a * radius * .82, axle + b * radius * .82, .2)
            for out in outs[:-1:2]:
                beam(axle, axle + out * radius, .12)
            for x in (-8, 8):
                beam(axle + (0, 0, z), (x, 0, z * 4), .6)
        beam(hub - (0, 0, 3), hub + (0, 0, 3), 1.2)
        # Painted, because other towns have this wheel too, and needn't load the atlas for it.
        cabins = [to_light(np.divide(rgb(code), 255))
                  for code in ('C0281E', 'E8B020', '2F6FA8', '2F6B4A')]
        for k in range(14):
            a = 2 * math.pi * k / 14
            x, y = radius * math.sin(a), 24 + radius * math.cos(a)
            near.box(PAINT, (x - 1, y - 2.6, -1.1), (x + 1, y - .5, 1.1), cabins[k % 4])
        near.box(PAINT, (-9, -2, -6), (9, .6, 6), (.88,) * 3)
        return {'1500': near, 'shadow': near}

    def crane(self):
        """Lifts containers from ships."""
        shape = Shape()
        for x in (-9, 9):
            for z in (-6, 6):
                self.block(shape, 'blue', (x - .7, -2, z - .7), (x + .7, 32, z + .7))
            self.block(shape, 'blue', (x - .5, 14, -6), (x + .5, 15.4, 6))
        for z in (-6, 6):
            self.block(shape, 'blue', (-9, 31, z - .6), (9, 33, z + .6))
        self.block(shape, 'blue', (-22, 33, -1.6), (44, 35, 1.6))
        self.block(shape, 'white', (-14, 35, -2.4), (-5, 39, 2.4))
        self.block(shape, 'blue', (-1, 35, -.6), (.4, 50, .6))
        for x in (20, 42, -20):
            a, b = np.array((0, 50., 0)), np.array((x, 35., 0))
            near = np.array((0, 0, .18))
            shape.face(WALLS, (a - near, b - near, b + near, a + near), [self.plain('blue')[0]] * 4,
                       both=True)
        self.block(shape, 'red', (22, 24, -3), (24.4, 26.4, 3))
        for z in (-1.2, 1.2):
            self.block(shape, 'dark', (23.1, 26.4, z - .1), (23.3, 33, z + .1))
        return {'1500': shape, 'shadow': shape}

    def containers(self, seed):
        shape, random = Shape(), np.random.RandomState(seed)
        for row in range(3):
            for level in range(random.randint(1, 4)):
                self.block(shape, ('red', 'blue', 'green', 'yellow', 'white')[random.randint(5)],
                           (-6, level * 2.6 - (level == 0), row * 2.7),
                           (6, level * 2.6 + 2.55, row * 2.7 + 2.45), (.75,) * 3)
        return {'500': shape, 'shadow': shape}

    def cafe(self):
        """Tables under parasols."""
        shape = Shape()
        for i, colour in enumerate(('red', 'white', 'blue')):
            x = (i - 1) * 3.6
            self.block(shape, 'white', (x - .04, 0, -.04), (x + .04, 2.6, .04))
            for k in range(8):
                a, b = 2 * math.pi * k / 8, 2 * math.pi * (k + 1) / 8
                rim = [(x + 1.6 * math.cos(t), 2.15, 1.6 * math.sin(t)) for t in (a, b)]
                shape.face(WALLS, (rim[1], (x, 2.75, 0), rim[0]),
                           [self.plain(colour if k % 2 else 'white')[0]] * 3, both=True)
            self.block(shape, 'white', (x - .5, .68, -.5), (x + .5, .74, .5))
            for s in (-1, 1):
                self.block(shape, 'dark', (x + s * .9 - .2, 0, -.2), (x + s * .9 + .2, .45, .2))
        return {'150': shape, 'shadow': shape}

    def dome(self):
        """The church of the old town: front, dome and two small towers."""
        shape = Shape()
        self.walls(shape, (self.made.cell('side'),) * 4, (-9, 0, -24), (9, 14, 0),
                   shades=((.72, .5, .3),) * 4)
        self.block(shape, 'white', (-9.6, 14, -24.4), (9.6, 15, .5))
        shape.face(WALLS, ((9.4, 15, .4), (0, 19.5, .4), (-9.4, 15, .4)),
                   [self.plain('white')[0]] * 3)
        for x in (-7.4, 7.4):
            self.block(shape, 'sand', (x - 2, -3, -2), (x + 2, 23, 2), (.8, .68, .55))
            for y in (7, 14, 22.2):
                self.block(shape, 'white', (x - 2.2, y, -2.2), (x + 2.2, y + .6, 2.2))
            self.block(shape, 'dark', (x - .35, 9.5, 2), (x + .35, 12, 2.05), without='k')
            self.block(shape, 'dark', (x - .7, 17, 2), (x + .7, 20.5, 2.05), without='k')
            self.block(shape, 'red', (x - 2.2, 23, -2.2), (x + 2.2, 26.5, 2.2), taper=2.1)
        self.block(shape, 'dark', (-1.6, 0, .02), (1.6, 5, .1), without='k')
        for x in (-4, -2.2, 2.2, 4):
            self.block(shape, 'white', (x - .3, 0, .1), (x + .3, 14, .6), without='k')
        self.block(shape, 'white', (-4.3, 5.6, .1), (4.3, 6.3, .8), without='k')
        # A round window.
        for radius, z, colour in ((1.9, .15, (.8,) * 3), (1.55, .25, (.02, .05, .14))):
            shape.tube(PAINT, ((0, 10, 0), (0, 10, z)), radius, 12, colour)
        middle = np.array((0, 15., -14.))
        rings = [(6.4, 0), (6.4, 4)] + [(6.6 * math.cos(a), 4 + 6.6 * math.sin(a))
                                        for a in np.linspace(.05, 1.5, 6)]
        for i, ((r0, y0), (r1, y1)) in enumerate(zip(rings, rings[1:])):
            uv = [self.plain('white' if i == 0 else 'green')[0]] * 4
            for k in range(14):
                a, b = 2 * math.pi * k / 14, 2 * math.pi * (k + 1) / 14
                p = [middle + (r * math.cos(t), y, r * math.sin(t))
                     for r, y, t in ((r0, y0, b), (r1, y1, b), (r1, y1, a), (r0, y0, a))]
                rise = 0 if i == 0 else (i - .5) * .35
                shape.face(WALLS, p, uv, (.8,) * 3,
                           [unit((math.cos(t), rise, math.sin(t))) for t in (b, b, a, a)])
        self.block(shape, 'white', (-.7, 25.4, -14.7), (.7, 28.4, -13.3))
        self.block(shape, 'yellow', (-.08, 28.4, -14.08), (.08, 31, -13.92))
        return {'1500': shape, 'shadow': shape}

    def signs(self):
        """Over an expressway; its front looks back to those who come."""
        shape, half = Shape(), 10.6
        for side in (-1, 1):
            self.block(shape, 'white', (side * half - .25, -1, -.25), (side * half + .25, 7.9, .25),
                       (.62,) * 3)
        for y in (6.2, 7.6):
            self.block(shape, 'white', (-half, y, -.2), (half, y + .2, .2), (.62,) * 3)
        for i, x in enumerate((-6.3, 0, 6.3)):
            shape.face(WALLS, ((x + 2.9, 5.7, .34), (x + 2.9, 7.9, .34), (x - 2.9, 7.9, .34),
                               (x - 2.9, 5.7, .34)), self.made.cell('sign%d' % i))
            shape.face(WALLS, ((x - 2.9, 5.7, .30), (x - 2.9, 7.9, .30), (x + 2.9, 7.9, .30),
                               (x + 2.9, 5.7, .30)), [self.plain('white')[0]] * 4, (.4,) * 3)
        return {'600': shape, 'shadow': shape}

    def pylon(self):
        """One of a bridge's two masts, with the cables that carry the road; the road runs along z,
        its surface at 0."""
        shape = Shape()
        uv = [self.plain('white')[0]] * 4
        for side in (-1, 1):
            for (x0, y0), (x1, y1) in (((11.5, -14), (11.5, 2)), ((11.5, 2), (3.2, 46)),
                                       ((3.2, 46), (2.2, 62))):
                for z, order in ((1.3, 1), (-1.3, -1)):
                    p = ((side * x0 + 1, y0, z), (side * x1 + .8, y1, z), (side * x1 - .8, y1, z),
                         (side * x0 - 1, y0, z))
                    shape.face(WALLS, p[::order], uv)
                for x, order in ((1, -1), (-1, 1)):
                    p = ((side * x0 + x, y0, 1.3), (side * x1 + x * .8, y1, 1.3),
                         (side * x1 + x * .8, y1, -1.3), (side * x0 + x, y0, -1.3))
                    shape.face(WALLS, p[::order], uv, (.8,) * 3)
            for k in range(9):
                for way in (-1, 1):
                    top = np.array((side * 2.6, 60 - k * 2.6, way * .6))
                    foot = np.array((side * 9.6, -1.5, way * (88 - k * 9)))
                    thick = np.array((.09, 0, 0))
                    shape.face(WALLS, (foot - thick, top - thick, top + thick, foot + thick), uv,
                               (.9,) * 3, both=True)
        self.block(shape, 'white', (-11, -2.6, -1.2), (11, -1.3, 1.2))
        self.block(shape, 'white', (-5.5, 33, -1), (5.5, 35.5, 1))
        self.block(shape, 'red', (-3, 62, -1.4), (3, 63, 1.4))
        return {'1800': shape, 'shadow': shape}


def lamp():
    """A street lamp; its arm reaches over the road, +z."""
    shape, grey = Shape(), (.42, .44, .46)
    shape.tube(PAINT, ((0, -.5, 0), (0, 8.2, 0), (0, 8.9, .7), (0, 9.0, 2.2)), (.11, .07, .06, .05),
               5, grey, caps=False)
    shape.box(PAINT, (-.16, 8.92, 1.7), (.16, 9.06, 2.7), (.6, .6, .58))
    return {'220': shape, 'shadow': shape}


def bunting(half=8.3):
    """Strings of pennants that zigzag over a street, from pole to pole; the street runs along z."""
    shape = Shape()
    colours = (.62, .03, .02), (.8, .78, .7), (.02, .12, .5), (.85, .5, .02)
    poles = [np.array((half * (-1) ** i, 7.4, (i - 2) * 7.)) for i in range(5)]
    for top in poles:
        shape.tube(PAINT, (top - (0, 8.6, 0), top + (0, .2, 0)), .06, 4, (.6,) * 3, caps=False)
    for a, b in zip(poles, poles[1:]):
        string = [a + (b - a) * t - (0, 4.4 * t * (1 - t), 0) for t in np.linspace(0, 1, 25)]
        for k, (p, q) in enumerate(zip(string, string[1:])):
            shape.face(PAINT, (p, q, (p + q) / 2 - (0, .75, 0)), ((0, 0),) * 3, colours[k % 4],
                       (0, 1, 0), both=True)
    return {'260': shape, 'shadow': shape}


def palm(height, seed, fronds=13):
    """A bent stem with hanging leaves."""
    random = np.random.RandomState(seed)
    near, far, shadow = Shape(), Shape(), Shape()
    lean = random.normal(0, .05, 2) * height
    stem = [np.array((lean[0] * t * t, height * t - .6 * (t == 0), lean[1] * t * t))
            for t in (0, .12, .4, .7, 1)]
    for shape, sides in ((near, 7), (far, 4), (shadow, 4)):
        shape.tube(FOLDER + 'PalmBark', stem, (.30, .21, .17, .15, .17), sides, (.9,) * 3, 1.2,
                   caps=False)
    top = stem[-1]

    def leaves(shape, count, pieces, length):
        for i in range(count):
            a = i * 2.39996 + seed
            rise = (.95, .55, .15, -.25)[i * 4 // count] + random.uniform(-.1, .1)
            out = np.array((math.cos(a), 0, math.sin(a)))
            side = np.array((-math.sin(a), 0, math.cos(a))) * length * .19
            points = []
            for k in range(pieces + 1):
                t = k / pieces
                points.append(top + out * length * (t * .92)
                              + (0, length * (rise * t - (.55 + .35 * rise) * t * t), 0))
            for k in range(pieces):
                shade = [(.45 + .55 * min(1, t * 1.6),) * 3 for t in (k / pieces, (k + 1) / pieces)]
                u = (k / pieces, (k + 1) / pieces)
                p = (points[k] - side, points[k + 1] - side, points[k + 1] + side, points[k] + side)
                shape.face(FOLDER + 'Palm', p, ((0, u[0]), (0, u[1]), (1, u[1]), (1, u[0])),
                           (shade[0], shade[1], shade[1], shade[0]), unit(out * .5 + (0, .9, 0)),
                           both=True)
    leaves(near, fronds, 3, 3.4)
    leaves(far, 8, 2, 3.6)
    for k in range(10):
        a = 2 * math.pi * k / 10 + random.uniform(-.15, .15)
        leaf = [top + (r * math.cos(a + off), y, r * math.sin(a + off))
                for r, y, off in ((0, 0, 0), (1.6, .4, -.2), (3.1, -.6 - .6 * (k % 2), 0),
                                  (1.6, .4, .2))]
        shadow.face(FOLDER + 'Palm', leaf)
    return {'45': near, '600': far, 'shadow': shadow}


def palm_picture(path):
    from foliage import Canvas
    canvas = Canvas(96, 256, 3)
    random = canvas.random
    dark, light = np.array((.022, .045, .010)), np.array((.16, .20, .045))
    for i in range(64):
        t = i / 64
        y = 254 - t * 246
        for side in (-1, 1):
            length = (46 * math.sin(math.pi * min(1, .14 + .86 * t)) ** .7
                      * random.uniform(.9, 1.05) + 3)
            mix = np.clip(.3 + .4 * t + random.uniform(-.25, .3), 0, 1)
            tip = (48 + side * length, y - length * .72)
            canvas.polygon([(48, y), (48 + side * length * .5, y - length * .44), tip,
                            (48 + side * length * .45, y - length * .22), (48, y + 4)],
                           dark * (1 - mix) + light * mix)
    canvas.line(48, 255, 48, 12, 2.2, (.20, .20, .07))
    canvas.save(path)


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    made = sheet()
    made.save(folder / 'City.jpg')
    (folder / 'City.yaml').write_text('baseColorMap: %s\nsmoothness: 0.2\n' % WALLS)
    palm_picture(folder / 'Palm.png')
    (folder / 'Palm.yaml').write_text(
        'baseColorMap: %sPalm\nsmoothness: 0.1\ncutout: 0.35\n' % FOLDER)
    from foliage import bark
    bark(folder / 'PalmBark.jpg', 9, (.06, .045, .03), (.24, .19, .13))
    (folder / 'PalmBark.yaml').write_text(
        'baseColorMap: %sPalmBark\nsmoothness: 0.05\ntiled: true\n' % FOLDER)
    city = City(made)
    extra = 0, .8, 0, -.6, .5, 0, -.4, .3  # m
    all_ = {'House%d' % (i + 1): city.house(i, roof='flat' if i in (2, 4) else 'tiles',
                                            extra=extra[i])
            for i in range(8)}
    all_.update({'Hotel1': city.hotel(0), 'Hotel2': city.hotel(1, 28, 15, 3),
                 'Flats1': city.hotel(1, 24, 13, 1),
                 'Villa1': city.villa(0), 'Villa2': city.villa(2, 15), 'Villa3': city.villa(5),
                 'Tower1': city.tower(18, 62), 'Tower2': city.tower(22, 88),
                 'Lighthouse': city.lighthouse(), 'Yacht1': city.yacht(), 'Yacht2': city.yacht(27),
                 'Sailboat': city.sailboat(),
                 'Wheel': city.wheel(), 'Crane': city.crane(), 'Containers1': city.containers(1),
                 'Containers2': city.containers(5),
                 'Cafe': city.cafe(), 'Church': city.dome(), 'Pylon': city.pylon(),
                 'RoadSigns': city.signs(), 'Lamp': lamp(),
                 'Bunting': bunting(), 'Palm1': palm(8.5, 1), 'Palm2': palm(6.5, 2),
                 'Palm3': palm(10.5, 3)})
    for name, forms in all_.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
