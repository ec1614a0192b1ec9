#!/usr/bin/python3
"""Farmland: crops, hedges, farm buildings and machines: farm.py FOLDER"""
import math
import sys

import numpy as np

from facade import rgb
from kit import Kit, lods, rectangle, write_material
from picture import Noise, grey, mix, save, smooth
from shape import Shape

RED, TRIM = '9C2E20', 'F0E8D8'


def furrows():
    """Rows of a crop, eight to a repeat; grey with a mean of 0.5, like all grounds."""
    noise = Noise(512, 5)
    rows = np.sin((np.arange(512)[None, :] + 2.5 * noise.band(40, 1)) * 2 * np.pi / 64)
    light = np.exp(.42 * rows + .16 * noise.band(3, .5) + .06 * noise.layers(80, 3))
    return grey(light * .5 / light.mean())


def hedge():
    noise = Noise((512, 256), 6)
    leaves = noise.band(6, 1.4) + .7 * noise.band(22, 1)
    colour = mix((.012, .026, .006), (.13, .18, .03), smooth(-1.6, 1.8, leaves))
    return colour * (.45 + .55 * smooth(0, .3, np.linspace(0, 1, 256)))[None, :, None]


def straw():
    """Four bales along the road, which runs down the texture."""
    noise = Noise(256, 7)
    along, up = np.mgrid[:256, :256] / 256
    row = np.floor(up * 6)
    bale = (along * 4 + row / 2) % 1
    gaps = (smooth(0, .05, np.minimum(bale, 1 - bale))
            * smooth(0, .1, np.minimum(up * 6 % 1, 1 - up * 6 % 1)))
    return grey((1 + .22 * noise.band(2, .8, (.3, 1))) * (.4 + .6 * gaps), (.46, .32, .09))


def boards(f):
    Kit.ribs(f, rgb(RED), 7)
    for x in (0, f.wide - 4):
        f.box(x, 0, x + 4, f.tall, rgb(TRIM))
    f.box(0, 0, f.wide, 12, rgb('8A8070'))
    f.window(50, 52, 28, 26, rgb(TRIM))


def stone_front(f):
    Kit.masonry(f, rgb('D2B484'), (15, 7), .75, .1)
    for x in (26, 82, 160, 216):
        for y in (26, 96):
            f.window(x, y, 20, 32, rgb(TRIM), rgb('5A7C94'))
    f.door(118, 26, 60, rgb('5A7C94'))


def paint(kit):
    kit.add('boards', 128, 128, boards)
    kit.add('stone', 260, 150, stone_front)
    kit.add('gable', 128, 128, lambda f: kit.masonry(f, rgb('D2B484'), (12, 9), .75, .1))
    kit.add('planks', 128, 128, lambda f: kit.ribs(f, rgb(RED), 5))
    kit.add('tiles', 128, 128, lambda f: kit.masonry(f, rgb('9A5232'), (5, 7)))
    kit.add('tin', 128, 128, lambda f: kit.ribs(f, rgb('8C9094'), 4))


def farmhouse(kit):
    shape, turned, plan = Shape(), Shape(), rectangle(-7, -8, 7, 0)
    kit.foundation(shape, 'A8906A', plan)
    kit.walls(shape, ('stone', 'gable'), plan, 0, 6.6)
    kit.roof(turned, 'tiles', 'gable', (-4, -7, 4, 7), 6.6, 3.2, .5)
    kit.block(shape, 'A8906A', (4.6, 8, -4.5), (5.8, 11, -3.5))
    return lods(shape.place(turned, (0, 0, -4), 90), 1200)


def barn(kit):
    shape, bounds = Shape(), (-6, -18, 6, 0)
    kit.foundation(shape, '8A8070', rectangle(*bounds))
    kit.walls(shape, 'boards', rectangle(*bounds), 0, 6, (6, 6))
    kit.roof(shape, 'tin', 'planks', bounds, 6, 4.6, .6)
    return lods(shape, 1200)


def great_barn(kit):
    """The road runs through it along z."""
    shape, half, deep = Shape(), 8.6, 20
    for side in (-1, 1):
        x0, x1 = sorted((side * half, side * 14))
        kit.walls(shape, 'boards', rectangle(x0, -deep, x1, deep), -1, 7, (6, 8))
        for z in (-deep - .1, deep + .1):
            kit.block(shape, TRIM, (side * half - .3, -1, z - .15),
                      (side * half + .3, 7, z + .15))
            kit.beam(shape, TRIM, ((side * 14.8, 6.5, z * 1.035), (0, 16.1, z * 1.035)), .3)
    kit.roof(shape, 'tin', 'planks', (-14, -deep, 14, deep), 7, 9, .8)
    for z in (-deep, deep):
        kit.block(shape, TRIM, (-14, 6.7, z - .25), (14, 7.3, z + .25))
        kit.block(shape, TRIM, (-1.7, 9, z - .12), (1.7, 12.4, z + .12))
        kit.block(shape, '3A2418', (-1.35, 9.3, z - .2), (1.35, 12.1, z + .2))
        inward = -np.sign(z) * .3
        kit.quad(shape, 'planks', ((14, 7, z + inward), (0, 16, z + inward),
                                   (-14, 7, z + inward)), .4, normals=(0, 0, np.sign(inward)))
    for z in np.linspace(-15, 15, 7):
        kit.block(shape, 'A87C48', (-half, 6.6, z - .2), (half, 7.1, z + .2))
        for side in (-1, 1):
            kit.beam(shape, 'A87C48', ((side * half, 4.4, z), (side * 6, 6.8, z), (0, 14, z)),
                     .2)
    return lods(shape, 1500)


def silo(kit):
    shape = Shape()
    kit.lathe(shape, 'tin', [(3.4, y) for y in (-3, 3, 9, 15, 20)], 12)
    kit.dome(shape, RED, 3.55, (0, 20, 0), 12, .8)
    return lods(shape, 1500)


def tractor(kit):
    shape = Shape()
    kit.block(shape, '2E7A34', (-.45, .8, 0), (.45, 1.7, 2), taper=.06)
    kit.block(shape, '2E7A34', (-.7, .7, -1.3), (.7, 1.6, 0))
    kit.block(shape, '2A3A44', (-.62, 1.6, -1.2), (.62, 2.6, -.05), taper=.06)
    kit.block(shape, TRIM, (-.72, 2.6, -1.3), (.72, 2.72, .1))
    kit.beam(shape, '22201E', ((.3, 1.7, 1.2), (.3, 2.7, 1.2)), .05)
    for side in (-1, 1):
        for z, radius in ((-.7, .85), (1.5, .5)):
            kit.beam(shape, '22201E', ((side * .65, radius, z), (side * 1.1, radius, z)),
                     radius, 10, True)
            kit.beam(shape, 'E8B020', ((side * .7, radius, z), (side * 1.13, radius, z)),
                     radius * .55, 8, True)
    return lods(shape, 250)


def wind_pump(kit):
    shape, hub = Shape(), np.array((0, 15, .8))
    for x, z in rectangle(-1, -1, 1, 1):
        kit.beam(shape, '8C9094', ((x * 2, -2, z * 2), (x * .2, 15, z * .2)), .1)
        for y in (3, 7, 11):
            r = 2 - 1.8 * (y + 2) / 17
            kit.beam(shape, '8C9094', ((x * r, y, z * r), (-z * r, y, x * r)), .07, 3)
    for a in np.linspace(0, 2 * math.pi, 17)[:-1]:
        kit.quad(shape, TRIM, [hub + (r * math.cos(a + turn), r * math.sin(a + turn), 0)
                               for r, turn in ((.8, 0), (3.2, 0), (3.2, .27), (.8, .27))],
                 both=True)
    kit.quad(shape, RED, ((0, 14.8, -.5), (0, 15.2, -.5), (0, 16, -4.4), (0, 14, -4.4)),
             both=True)
    return lods(shape, 900)


def power_pole(kit):
    shape = Shape()
    kit.beam(shape, '5A4630', ((0, -1, 0), (0, 8.5, 0)), (.15, .1), 5)
    kit.block(shape, '5A4630', (-.06, 7.6, -1), (.06, 7.75, 1))
    return lods(shape, 300)


def fence_post(kit):
    shape = Shape()
    kit.block(shape, 'D0C8B4', (-.07, -.5, -.07), (.07, 1.12, .07), without='b')
    return {'110': shape}


def main():
    kit = Kit(sys.argv[1], 'Farm', 6, 512)
    paint(kit)
    kit.finish({'FencePost': fence_post(kit), 'Farmhouse': farmhouse(kit), 'RedBarn': barn(kit),
                'GreatBarn': great_barn(kit), 'Silo': silo(kit), 'Tractor': tractor(kit),
                'WindPump': wind_pump(kit), 'Pole': power_pole(kit)})
    for name, picture in (('Furrows', furrows), ('Hedge', hedge), ('Straw', straw)):
        save(kit.folder / (name + '.jpg'), picture())
        write_material(kit.folder / (name + '.yaml'),
                       baseColorMap='Surroundings/CountrySide/' + name, tiled='true', smoothness=0)


if __name__ == '__main__':
    main()
