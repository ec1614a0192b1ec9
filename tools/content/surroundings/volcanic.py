#!/usr/bin/python3
"""Rock formations: basalt columns with a waterfall for the north, a natural arch for the coast:
volcanic.py FOLDER"""
import math
import pathlib
import sys

import numpy as np

from kit import lods, polygon, write_material
from picture import Noise, mix, save, smooth
from shape import Shape, write

FOLDER = 'Surroundings/GreenLands/'
ROCK = 'Surroundings/Common/Rock'
MOSS = np.array((.16, .24, .06))


def columns(wide, deep, tall, seed, radius=1.1):
    """Hexagonal columns that step up towards the back, with moss on top."""
    shape, random = Shape(), np.random.RandomState(seed)
    for row, z in enumerate(np.arange(0, deep, radius * 1.5)):
        for x in np.arange(-wide / 2 + row % 2 * radius * .87, wide / 2, radius * 1.74):
            top = (tall * (1 - (2 * x / wide) ** 4 * .85) * (.3 + .7 * min(1, z / deep * 1.5))
                   * random.uniform(.85, 1.1))
            plan = polygon(radius, 6, x, -z)
            grey = np.array((.2, .2, .22)) * random.uniform(.7, 1.3)
            u = random.uniform()
            for a, b in zip(plan, plan[1:] + plan[:1]):
                shape.face(ROCK, ((a[0], -6, a[1]), (a[0], top, a[1]), (b[0], top, b[1]),
                                  (b[0], -6, b[1])),
                           ((u, 0), (u, top / 12 + .5), (u + .1, top / 12 + .5), (u + .1, 0)),
                           (grey * .4, grey, grey, grey * .4))
            for half in (plan[:4], plan[3:] + plan[:1]):
                shape.face(ROCK, [(px, top, pz) for px, pz in half], None,
                           MOSS * random.uniform(.7, 1.4), (0, 1, 0))
    return shape


def waterfall():
    shape = columns(84, 15, 36, 4, 2.6)
    course = (-11, 32), (-5, 30.5), (0, 25), (3, 16), (4.4, 6), (5, -3)
    for x, half in ((0, 5.5), (-15, 1.6), (12, 2.2)):
        for (z0, y0), (z1, y1) in zip(course, course[1:]):
            drop = 1 - abs(x) / 130
            shape.face(FOLDER + 'Foam',
                       [(x + side * half * (1.3 - y / 130), y * drop, z)
                        for side, y, z in ((1, y1, z1), (1, y0, z0), (-1, y0, z0), (-1, y1, z1))],
                       ((0, y1 / 30), (0, y0 / 30), (1, y0 / 30), (1, y1 / 30)),
                       normals=(0, .8, .6), both=True)
    return lods(shape, 1500)


def rock_arch():
    """Spans a road that runs along z."""
    shape, random = Shape(), np.random.RandomState(2)
    rings = []
    for a in np.linspace(-.45, math.pi + .45, 17):
        centre = np.array((19 * math.cos(a), 1 + 14.5 * math.sin(a), 0))
        out = np.array((math.cos(a), math.sin(a), 0))
        thick = 3.6 + 3.4 * math.cos(a) ** 2
        rings.append([centre + (out * math.cos(t) + (0, 0, 1.5 * math.sin(t))) * thick
                      * random.uniform(.8, 1.15) for t in np.linspace(0, 2 * math.pi, 9)[:-1]])
    for ring, after in zip(rings, rings[1:]):
        middle = np.mean(ring + after, 0)
        for k in range(8):
            for corners in ((ring[k - 1], ring[k], after[k]),
                            (ring[k - 1], after[k], after[k - 1])):
                normal = np.cross(corners[1] - corners[0], corners[2] - corners[0])
                normal *= np.sign(np.dot(normal, corners[0] - middle)) / np.linalg.norm(normal)
                uvs = [np.delete(p, np.argmax(abs(normal))) / 22 for p in corners]
                shape.face('Surroundings/Common/Crag', corners, uvs, (.62, .36, .2), normal)
    return lods(shape, 1200)


def main():
    folder = pathlib.Path(sys.argv[1])
    noise = Noise((256, 128), 3)
    streaks = noise.band(5, 1, (.1, 1)) + .5 * noise.band(3, .5)
    edge = 1 - abs(np.linspace(-1, 1, 128))[None, :]
    save(folder / 'Foam.png', mix((.12, .22, .30), (.70, .76, .80), smooth(-1.4, 1, streaks)),
         smooth(.1, .3, edge + .12 * streaks))
    write_material(folder / 'Foam.yaml', baseColorMap=FOLDER + 'Foam', tiled='true', cutout=.4,
                   receiveShadows='false')
    models = {'Columns1': lods(columns(14, 5, 8, 1), 450),
              'Columns2': lods(columns(10, 5, 5, 2), 450),
              'Waterfall': waterfall(), 'RockArch': rock_arch()}
    for name, forms in models.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
