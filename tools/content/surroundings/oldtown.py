#!/usr/bin/python3
"""The walled town: cobbles, half-timbered houses, towers, gates and the cathedral:
oldtown.py FOLDER"""
import sys

import numpy as np
from scipy.spatial import cKDTree

from facade import rgb, tone
from kit import Kit, lods, rectangle, write_material
from picture import Noise, grey, save, smooth
from shape import Shape

STONE = 'A89878'
HOUSES = (('EFE3C8', '4A2E1E'), ('E2B868', '4A2E1E'), ('F0EBE0', '8A2C20'), ('B8C8C4', '33363C'),
          ('DCA088', '4A2E1E'), ('EFE3C8', '2C4A3C'))


def cobbles():
    """Setts in staggered rows, 5 m square; grey with a mean of 0.5."""
    size, across, along = 512, 24, 28
    random, noise = np.random.RandomState(3), Noise(size, 9)
    rows, columns = np.mgrid[:along, :across]
    centres = np.dstack([(columns + .5 * (rows % 2)) / across, rows / along]).reshape(-1, 2)
    centres = (centres + random.normal(0, .003, centres.shape)) % 1
    pixels = np.dstack(np.mgrid[:size, :size][::-1]) / size
    distance, nearest = cKDTree(centres, boxsize=1).query(pixels, 2, p=5)
    stone = smooth(0, .011, distance[..., 1] - distance[..., 0])
    light = (random.uniform(.72, 1.25, len(centres))[nearest[..., 0]] * (.42 + .58 * stone)
             * (1 + .07 * noise.layers(120, 3)))
    warmth = random.normal(0, .045, len(centres))[nearest[..., 0]]
    return grey(light * .5 / light.mean()) * (1 + warmth[..., None] * np.array((1, 0, -1.2)))


def ashlar():
    """Dressed stone in 14 courses, which run down the texture, as the road does."""
    random, noise = np.random.RandomState(5), Noise(512, 4)
    along, up = np.mgrid[:512, :512] / 512
    course = (up * 14).astype(int)
    block = along * 7 + random.uniform(0, 1, 14)[course]
    joint = np.minimum(np.minimum(block % 1, 1 - block % 1) * 2,
                       np.minimum(up * 14 % 1, 1 - up * 14 % 1))
    light = (random.uniform(.72, 1.2, (14, 7))[course, block.astype(int) % 7]
             * (.45 + .55 * smooth(.02, .1, joint)))
    return grey(light * (1 + .1 * noise.layers(90, 5, .7)), (.33, .27, .18))


def paint_lancet(kit, light=None):
    """The wall of a church, with a pointed window that may be lit."""
    def pointed(f, inset, colour):
        f.polygon([(26 + inset, 30), (70 - inset, 30), (70 - inset, 140), (48, 182 - inset * 2),
                   (26 + inset, 140)], rgb(colour))

    def lancet(f):
        kit.masonry(f, rgb('C4A484'), (12, 6), .8, .07)
        pointed(f, 0, 'E0D0B4')
        if light:
            kit.glowing(lambda: pointed(f, 5, light))
        else:
            pointed(f, 5, '2A3454')
        for x in (41, 53):
            f.box(x, 30, x + 2, 156, rgb('E0D0B4'))
    kit.add('lancet', 96, 200, lancet)


def paint(kit):
    for i, (plaster, wood) in enumerate(HOUSES):
        plaster, wood = rgb(plaster), rgb(wood)

        def frame(f, low, floors, plaster=plaster, wood=wood):
            """Timber framing: six bays a floor, braced at the ends."""
            bay, floor = f.wide / 6, (f.tall - low) / floors
            f.box(0, low, f.wide, f.tall, plaster)
            for level in range(floors):
                y = low + level * floor
                f.box(0, y, f.wide, y + 5, wood)
                f.box(0, y + floor * .34, f.wide, y + floor * .34 + 2.5, wood)
                for k in range(6):
                    x = k * bay
                    f.box(x, y, x + 3, y + floor, wood)
                    if k in (0, 5):
                        a, b = (x, x + bay - 4) if k == 0 else (x + bay - 4, x)
                        f.polygon([(a, y), (a + 4, y), (b + 4, y + floor), (b, y + floor)], wood)
                        continue
                    f.window(x + 8, y + floor * .42, bay - 13, floor * .46, rgb('F4EEE0'),
                             sill=False)
                    for a, b in ((x, x + bay - 3), (x + bay - 3, x)):
                        f.polygon([(a, y), (a + 3, y), (b + 3, y + floor * .34),
                                   (b, y + floor * .34)], wood)
                    if level == 0:  # geraniums
                        for _ in range(14):
                            px = x + f.random.uniform(6, bay - 6)
                            py = y + floor * f.random.uniform(.33, .45)
                            f.box(px, py, px + 2.5, py + 2.5,
                                  rgb(f.random.choice(('D02828', 'E04060', '3A6A2A'))))
            f.box(f.wide - 3, low, f.wide, f.tall, wood)

        def front(f, wood=wood, frame=frame):
            kit.masonry(f, rgb(STONE), (16, 8), .72, .1)
            for x, wide, y, colour in ((16, 46, 16, (50, 56, 64)), (82, 32, 0, wood),
                                       (134, 46, 16, (96, 80, 54))):
                kit.arched(f, x - 3, y, wide + 6, 65 - y, rgb('D8CCB4'))
                kit.arched(f, x, y, wide, 62 - y, colour)
                f.box(x + wide / 2 - 1, y, x + wide / 2 + 1, 61, tone(wood, .7))
            frame(f, 76, 2)
        kit.add('front%d' % i, 198, 208, front)
        kit.add('gable%d' % i, 140, 140, lambda f, frame=frame: frame(f, 0, 3))
    kit.add('stone', 128, 128, lambda f: kit.masonry(f, rgb(STONE), (16, 8), .68, .13))
    kit.add('slit', 128, 128, lambda f: (kit.masonry(f, rgb(STONE), (16, 8), .68, .13),
                                         kit.arched(f, 58, 44, 12, 42, rgb('26221E'))))
    kit.add('tiles', 160, 160, lambda f: kit.masonry(f, rgb('A04A2C'), (5, 6)))
    kit.add('slate', 128, 128, lambda f: kit.masonry(f, rgb('4C5666'), (6, 6), .75))

    paint_lancet(kit)

    def banner(f):
        f.wall(rgb('B01E24'))
        f.polygon([(0, 40), (24, 62), (48, 40), (48, 56), (24, 78), (0, 56)], rgb('F0C030'))
        f.box(0, 0, 48, 8, rgb('F0C030'))
    kit.add('banner', 48, 110, banner)


def house(kit, i):
    half = (4.5, 4, 5, 4.2, 4.6, 4)[i]
    eaves = (9.4, 10.4, 9, 10.8, 9.8, 8.8)[i]
    rise = (6, 6.4, 6.6, 5.6, 6, 6.2)[i]
    far, bounds = Shape(), (-half, -11, half, 0)
    kit.foundation(far, '8A7C64', rectangle(*bounds))
    kit.walls(far, 'front%d' % i, rectangle(*bounds), 0, eaves)
    kit.roof(far, 'slate' if i == 3 else 'tiles', 'gable%d' % i, bounds, eaves, rise, .45)
    near = Shape().place(far)
    for y in (eaves * .365, eaves * .68, eaves):  # jetties
        kit.block(near, HOUSES[i][1], (-half, y - .1, 0), (half, y + .2, .3), without='k')
    kit.block(near, '8A5A44', (1.4, eaves + 2, -6), (2.3, eaves + rise + .6, -5))
    kit.beam(near, '26221E', ((half - 1, 4.6, 0), (half - 1, 4.6, 1.5)), .04, 3)
    if i % 2:
        kit.block(near, ('D8A828', '2C6A4C', '24488A')[i // 2], (half - 1.04, 3.6, .4),
                  (half - .96, 4.5, 1.4))
    else:
        kit.quad(near, 'banner', ((half - 1, 2.9, .35), (half - 1, 4.55, .35),
                                  (half - 1, 4.55, 1.4), (half - 1, 2.9, 1.4)), both=True)
    return lods(near, 900, far, 70)


def round_tower(kit, shape, at, radius, tall):
    rings = np.linspace(-6, tall, max(2, round(tall / 5) + 2))
    kit.lathe(shape, 'stone', [(radius, y) for y in rings], 10, at)
    kit.lathe(shape, 'slit', ((radius, tall), (radius + .7, tall + .8), (radius + .7, tall + 4)),
              10, at)
    kit.lathe(shape, 'tiles', ((radius + 1.3, tall + 3.8), (radius * .5, tall + 4 + radius),
                               (0, tall + 4 + radius * 2.5)), 10, at)
    x, y, z = np.add(at, (0, tall + 4 + radius * 2.5, 0))
    kit.beam(shape, '26221E', ((x, y - 1, z), (x, y + 3, z)), .07, 3)
    kit.quad(shape, 'B01E24', ((x, y + 1.6, z), (x, y + 3, z), (x + 3, y + 2.3, z + .4)), both=True)
    return shape


def gate(kit):
    """Twin towers and an arch; the road runs along z."""
    shape = Shape()
    kit.archway(shape, 'stone', 7.4, 4, 4.4, 9, 8)
    kit.walls(shape, 'slit', rectangle(-9, -4.1, 9, 4.1), 9, 15, (6, 6), 1)
    turned = Shape()
    kit.roof(turned, 'tiles', 'stone', (-4.1, -9, 4.1, 9), 15, 4.5)
    shape.place(turned, turn=90)
    for side in (-1, 1):
        x0, x1 = sorted((side * 7.4, side * 11))
        kit.walls(shape, 'stone', rectangle(x0, -4, x1, 4), -2, 9, (5, 5))
        round_tower(kit, shape, (side * 12.2, 0, 0), 4.4, 16)
        for z in (-4.25, 4.25):
            x = side * 4.6
            kit.quad(shape, 'banner', ((x + 1, 8.6, z), (x + 1, 13.6, z), (x - 1, 13.6, z),
                                       (x - 1, 8.6, z)), normals=(0, 0, np.sign(z)))
    return lods(shape, 1200)


def street_arch(kit):
    """A half-timbered bridge between the houses."""
    shape, turned = Shape(), Shape()
    kit.archway(shape, 'stone', 7.4, 3.6, 3.4, 7.4, 4)
    kit.walls(shape, 'gable0', rectangle(-10, -2.2, 10, 2.2), 7.4, 12.4, (5, 5), 1)
    kit.roof(turned, 'tiles', 'gable0', (-2.2, -10, 2.2, 10), 12.4, 2.8)
    for x in (-8.7, 8.7):
        kit.walls(shape, 'stone', rectangle(x - 1.3, -2, x + 1.3, 2), -2, 7.4, (4, 4))
    return lods(shape.place(turned, turn=90), 500)


def cathedral(kit):
    shape = Shape()
    kit.foundation(shape, '8A7C64', rectangle(-14, -52, 14, 0))
    kit.walls(shape, 'lancet', rectangle(-10, -52, 10, -1), 0, 22, (7, 22))
    kit.roof(shape, 'slate', 'stone', (-10, -52, 10, -1), 22, 13)
    for x in (-9.5, 9.5):
        plan = rectangle(x - 4.5, -9, x + 4.5, 0)
        kit.walls(shape, 'lancet', plan, 0, 45, (9, 15))
        for y in (15, 30, 45):
            kit.block(shape, 'E0D0B4', (x - 4.9, y - .4, -9.4), (x + 4.9, y + .4, .4))
        kit.spire(shape, '5E9C88', plan, 45.4, 72)
        for px, pz in plan:
            kit.spire(shape, 'E0D0B4', rectangle(px - .8, pz - .8, px + .8, pz + .8), 45, 52)
    for radius, z, colour in ((3.8, -.7, 'E0D0B4'), (3.2, -.6, '2A3454'), (.9, -.5, 'E0D0B4')):
        kit.beam(shape, colour, ((0, 24, -1.2), (0, 24, z)), radius, 14, True)
    return lods(shape, 2000)


def castle(kit):
    shape = Shape()
    plan = rectangle(-26, -16, 26, 16)
    kit.walls(shape, 'stone', plan, -12, 12, (8, 8))
    for x, z in plan:
        round_tower(kit, shape, (x, -2, z), 5, 19)
    kit.walls(shape, 'slit', rectangle(-9, -10, 9, 10), 0, 30, (6, 7))
    kit.roof(shape, 'tiles', 'stone', (-9, -10, 9, 10), 30, 11)
    return lods(round_tower(kit, shape, (12, 0, 4), 4.4, 42), 2500)


def merlon(kit):
    shape = Shape()
    kit.block(shape, STONE, (-.7, 7.9, -.9), (.7, 9.1, -.1), without='b')
    return lods(shape, 260)


def lantern(kit):
    shape = Shape()
    kit.beam(shape, '26221E', ((0, -.5, 0), (0, 1, 0), (0, 3.8, 0)), (.13, .06, .04))
    kit.lathe(shape, 'F4E4B0', ((.13, 3.8), (.26, 4.4)), 4)
    kit.lathe(shape, '26221E', ((.34, 4.4), (0, 4.8)), 4)
    return lods(shape, 130)


def main():
    kit = Kit(sys.argv[1], 'OldTown', 8)
    paint(kit)
    models = {'Timbered%d' % (i + 1): house(kit, i) for i in range(6)}
    models.update(WallTower=lods(round_tower(kit, Shape(), (0, 0, 0), 4.4, 13), 1200),
                  Gate=gate(kit), StreetArch=street_arch(kit), Cathedral=cathedral(kit),
                  Castle=castle(kit), Merlon=merlon(kit), Lantern=lantern(kit))
    kit.finish(models)
    road = np.tile(cobbles(), (1, 2, 1)) * (.27, .255, .235)  # the whole width of the road
    for name, texture, smoothness in (('Cobbles', cobbles(), .15), ('CobbledRoad', road, .35),
                                      ('Ashlar', ashlar(), .1)):
        save(kit.folder / (name + '.jpg'), texture)
        write_material(kit.folder / (name + '.yaml'), baseColorMap='Surroundings/ClassicalCity/'
                       + name, tiled='true', smoothness=smoothness)


if __name__ == '__main__':
    main()
