#!/usr/bin/python3
"""The river town at dusk: its two bridges, brick houses with lit windows, lamps and boats:
river.py FOLDER"""
import sys

import numpy as np

from facade import rgb, tone
from kit import Kit, lods, rectangle, write_material
from oldtown import cathedral, paint_lancet
from shape import Shape
from towers import paint_offices, towers

BRICKS = ('9A4A34', '6E3A30', 'B88C5C', '5C5460', 'A8603C')
BULB, IRON, SANDSTONE = 'FFE0A0!', '24262C', 'C8B494'
HALF = 10.2  # m from the road's centre to the bridges' structure


def paint(kit):
    def window(f, x, y, wide, tall, lit):
        kit.arched(f, x - 2, y - 2, wide + 4, tall + 4, rgb('E0D4BC'))
        if f.random.uniform() < lit:
            colour = tone(rgb('FFC470'), f.random.uniform(.6, 1))
            kit.glowing(lambda: kit.arched(f, x, y, wide, tall, colour))
        else:
            kit.arched(f, x, y, wide, tall, rgb('303850'))
        kit.glow(f, x + wide / 2 - .7, y, x + wide / 2 + .7, y + tall, (40, 30, 24))
        kit.glow(f, x, y + tall * .6, x + wide, y + tall * .6 + 1.4, (40, 30, 24))
    for i, brick in enumerate(BRICKS):
        def front(f, brick=rgb(brick)):
            kit.masonry(f, brick, (8, 3.5), .85, .1)
            for y in (70, f.tall - 8):
                f.box(0, y, f.wide, y + 6, rgb('E0D4BC'))
            for x in range(14, 230, 58):
                window(f, x, 8, 38, 54, .8)
                for y in (90, 146, 202, 258):
                    window(f, x + 7, y, 24, 38, .45)
        kit.add('front%d' % i, 240, 320, front)
    kit.add('slate', 128, 128, lambda f: kit.masonry(f, rgb('444C5C'), (6, 6), .75))
    kit.add('stone', 128, 128, lambda f: kit.masonry(f, rgb(SANDSTONE), (21, 9), .75, .08))
    kit.add('colonnade', 64, 160,
            lambda f: (f.wall(rgb(SANDSTONE)), kit.glow(f, 0, 0, 64, 160, rgb('6A5030')),
                       f.wall(rgb(SANDSTONE)),
                       window(f, 16, 20, 32, 116, 1)))
    kit.add('saloon', 128, 32, lambda f: (f.wall(rgb('ECE6D8')),
                                          [window(f, x, 8, 14, 18, 1) for x in range(4, 120, 21)]))
    paint_lancet(kit, 'E8A850')
    paint_offices(kit, 240, 336)


def house(kit, i):
    shape, tall, bounds = Shape(), (18, 20, 17, 21, 19)[i], (-7, -14, 7, 0)
    kit.foundation(shape, '6A6058', rectangle(*bounds))
    kit.walls(shape, 'front%d' % i, rectangle(*bounds), 0, tall)
    kit.roof(shape, 'slate', BRICKS[i], bounds, tall, 5.6, .05)
    for step in range(4):  # a stepped gable
        half = 7 - step * 1.8
        kit.block(shape, BRICKS[i], (-half, tall + step * 1.7, -.5),
                  (half, tall + step * 1.7 + 1.7, .05), without='b')
    kit.block(shape, 'E8B060!', (-.7, tall + 1.4, 0), (.7, tall + 3.4, .12), without='bk')
    return lods(shape, 1300)


def bulb(kit, shape, at, size=.3):
    kit.lathe(shape, BULB, ((0, -size), (size, 0), (0, size)), 4, at)


def suspension_bridge(kit, span=300., side_span=120., tall=64.):
    """The deck's surface is at 0 and runs along z."""
    shape, red = Shape(), 'C8381E'

    def cable(z):
        if abs(z) <= span / 2:
            return 4 + (tall - 4) * (2 * z / span) ** 2
        rest = 1 - (abs(z) - span / 2) / side_span
        return tall * (.55 * rest + .45 * rest * rest)
    stations = np.arange(-span / 2 - side_span, span / 2 + side_span + 1, 10)
    for x in (-HALF, HALF):
        kit.beam(shape, red, [(x, cable(z), z) for z in stations], .42)
        kit.block(shape, red, (x - .9, -3.4, stations[0]), (x + .9, -.2, stations[-1]))
        for z in stations[1:-1]:
            kit.beam(shape, red, ((x, -.3, z), (x, cable(z), z)), .1, 3)
            bulb(kit, shape, (x, cable(z) + .8, z), .5)
    for z in (-span / 2, span / 2):
        for x in (-HALF - 1, HALF + 1):
            kit.block(shape, red, (x - 1.7, -4, z - 2.2), (x + 1.7, tall + 3, z + 2.2), taper=.45)
            kit.block(shape, 'FF3018!', (x - .5, tall + 3, z - .5), (x + .5, tall + 4, z + .5))
        for y in (14, 31, 46, 59):
            kit.block(shape, red, (-HALF, y, z - 1.3), (HALF, y + 4, z + 1.3))
            kit.block(shape, 'FFA050!', (-HALF + .6, y - .25, z - 1.35), (HALF - .6, y, z + 1.35))
        kit.walls(shape, 'stone', rectangle(-15, z - 5, 15, z + 5), -24, -3, (10, 10))
    return lods(shape, 2500)


def tied_arch(kit, span=120., rise=24.):
    """One span of the steel bridge, with the pier at its start."""
    shape, green = Shape(), '4E9C94'
    stations = np.linspace(-span / 2, span / 2, 13)
    lower = [rise * (1 - (2 * z / span) ** 2) - 1 for z in stations]
    upper = [y * .92 + 5.5 for y in lower]
    for x in (-HALF, HALF):
        for chord in (lower, upper):
            kit.beam(shape, green, [(x, y, z) for y, z in zip(chord, stations)], .55)
        kit.block(shape, green, (x - .8, -3, -span / 2), (x + .8, -.2, span / 2))
        for k, z in enumerate(stations):
            kit.beam(shape, green, ((x, -1, z), (x, upper[k], z)), .2)
            bulb(kit, shape, (x * .93, max(lower[k], 2), z), .4)
            if k:
                before = (x, lower[k - 1], stations[k - 1])
                kit.beam(shape, green, (before, (x, upper[k], z)), .2, 3)
    for k in range(2, 11):
        kit.beam(shape, green, ((-HALF, upper[k], stations[k]), (HALF, upper[k], stations[k])), .3)
        if k < 10:
            for x in (-HALF, HALF):
                kit.beam(shape, green,
                         ((x, upper[k], stations[k]), (-x, upper[k + 1], stations[k + 1])), .16, 3)
    for z in (-span / 2, span / 2):
        kit.walls(shape, 'stone', rectangle(-13, z - 3, 13, z + 3 - .01 * np.sign(z)), -24, -2.4,
                  (10, 10))
    return lods(shape, 2500)


def bridge_towers(kit):
    shape = Shape()
    for x in (-13.4, 13.4):
        plan = rectangle(x - 3.2, -3.2, x + 3.2, 3.2)
        kit.walls(shape, 'stone', plan, -24, 12, (6, 6))
        kit.walls(shape, 'colonnade', plan, 12, 20, (3.2, 8), 1)
        kit.block(shape, SANDSTONE, (x - 3.7, 20, -3.7), (x + 3.7, 20.8, 3.7))
        kit.spire(shape, '4E9C94', plan, 20.8, 30)
    return lods(shape, 2000)


def city_hall(kit):
    """Floodlit, with a dome."""
    shape = Shape()
    kit.foundation(shape, SANDSTONE, rectangle(-42, -26, 42, 0))
    kit.walls(shape, 'colonnade', rectangle(-42, -26, 42, 0), 0, 17, (5.6, 17), 1)
    kit.block(shape, SANDSTONE, (-43, 17, -27), (43, 19, 1))
    kit.lathe(shape, 'colonnade', ((12, 19), (12, 33)), 16, (0, 0, -13))
    kit.dome(shape, '4E9C94', 12.8, (0, 33, -13), 16, 1.2)
    kit.lathe(shape, BULB, ((1.8, 48), (1.8, 52), (0, 58)), 6, (0, 0, -13))
    for x in (-36, 36):
        kit.lathe(shape, 'colonnade', ((4.5, 19), (4.5, 26)), 8, (x, 0, -6))
        kit.dome(shape, '4E9C94', 4.9, (x, 26, -6), 8, 1.3)
    return lods(shape, 2500)


def steamer(kit):
    shape = Shape()
    plan = (14, 4), (-20, 4), (-20, -4), (14, -4), (23, 0)
    kit.walls(shape, IRON, plan, -1, 1.6)
    kit.spire(shape, '8A6A48', plan, 1.6, 1.7)
    for low, half in ((1.6, 15), (4.2, 11)):
        kit.walls(shape, 'saloon', rectangle(-half - 2, -3.2, half - 2, 3.2), low, low + 2.4,
                  (9, 2.4), 1)
        kit.block(shape, 'ECE6D8', (-half - 3, low + 2.4, -3.8), (half - 1, low + 2.6, 3.8))
    kit.beam(shape, 'C8381E', ((2, 6.8, 0), (1.4, 11.5, 0)), .9, 8, True)
    return lods(shape, 1200)


def globe_lamp(kit):
    shape = Shape()
    kit.beam(shape, IRON, ((0, -.5, 0), (0, 1.4, 0), (0, 6.4, 0)), (.2, .09, .06))
    kit.beam(shape, IRON, ((0, 5.6, -.9), (0, 5.3, 0), (0, 5.6, .9)), .05, 3)
    for y, z in ((5.9, -.9), (6.7, 0), (5.9, .9)):
        kit.lathe(shape, BULB, ((0, -.32), (.28, -.16), (.28, .16), (0, .32)), 6, (0, y, z))
    return {'420': shape}


def main():
    kit = Kit(sys.argv[1], 'River', 9)
    paint(kit)
    models = {'Brick%d' % (i + 1): house(kit, i) for i in range(5)}
    models.update(SuspensionBridge=suspension_bridge(kit), TiedArch=tied_arch(kit),
                  BridgeTowers=bridge_towers(kit), CityHall=city_hall(kit), Steamer=steamer(kit),
                  GlobeLamp=globe_lamp(kit), Cathedral=cathedral(kit), **towers(kit))
    kit.finish(models, glows=True)
    write_material(kit.folder / 'Water.yaml', baseColorMap='Surroundings/Common/Ripples',
                   tiled='true', smoothness=.94, color='2A2C48', ripples=.16)


if __name__ == '__main__':
    main()
