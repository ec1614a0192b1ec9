#!/usr/bin/python3
"""Trees, bushes and stones: trees.py FOLDER"""
import math
import pathlib
import sys

import numpy as np
from PIL import Image

from impostor import Atlas
from shape import Shape, unit, write

FOLDER = 'Surroundings/GreenLands/'
NEAR, FAR = '58', '900 card'  # LOD names; see engine/render/Scatter.hpp
# Added to normals: leaves let light through, so the side away from the sun isn't black.
UPWARDS = np.array((0, .65, 0))


def crown(shape, material, middle, radii, cards, size, seed, light=1.):
    """Foliage cards over an ellipsoid, which gives their normals and shading: bright above,
    dark below and inside."""
    random = np.random.RandomState(seed)
    middle, radii = np.asarray(middle, float), np.asarray(radii, float)
    for i in range(cards):
        # Evenly around the egg, a little jittered.
        y = 1 - 2 * (i + .5) / cards
        a = i * 2.39996 + random.uniform(-.3, .3)
        out = np.array((math.cos(a) * math.sqrt(1 - y * y), y, math.sin(a) * math.sqrt(1 - y * y)))
        deep = random.uniform(.62, .86)
        place = middle + out * radii * deep
        facing = unit(out + random.normal(0, .35, 3))
        right = unit(np.cross((0, 1, 0) if abs(facing[1]) < .9 else (1, 0, 0), facing))
        up = np.cross(facing, right)
        turn = random.uniform(0, 2 * math.pi)
        right, up = (right * math.cos(turn) + up * math.sin(turn),
                     up * math.cos(turn) - right * math.sin(turn))
        half = size * random.uniform(.85, 1.15) / 2
        corners = [place - right * half - up * half, place - right * half + up * half,
                   place + right * half + up * half, place + right * half - up * half]
        shades, normals = [], []
        for corner in corners:
            off = (corner - middle) / radii
            level = np.clip(.55 + .45 * off[1], 0, 1)
            shades.append((light * (.38 + .62 * level) * np.clip(np.linalg.norm(off), .6, 1),) * 3)
            normals.append(unit(off + UPWARDS))
        shape.face(material, corners, None, shades, normals, both=True)


def filling(shape, material, middle, radii, seed, light=1., around=7, rows=4):
    """A lumpy ball of leaves inside a crown, so that nobody looks through it."""
    random = np.random.RandomState(seed)
    middle, radii = np.asarray(middle, float), np.asarray(radii, float)
    lumps = random.uniform(.62, .80, (rows + 1, around))

    def at(row, k):
        b, a = math.pi * (row / rows - .5), 2 * math.pi * (k + .5 * (row % 2)) / around
        out = np.array((math.cos(a) * math.cos(b), math.sin(b), math.sin(a) * math.cos(b)))
        return middle + out * radii * (lumps[row, 0] if row in (0, rows)
                                       else lumps[row, k % around])
    for row in range(rows):
        for k in range(around):
            corners = [at(row, k), at(row + 1, k), at(row + 1, k + 1), at(row, k + 1)]
            u, v = random.uniform(.24, .34, 2)  # the picture is dense in its middle
            uvs = [(u, v), (u, v + .42), (u + .42, v + .42), (u + .42, v)]
            left_out = 3 if row == 0 else 2 if row == rows - 1 else 4
            corners, uvs = ([one for i, one in enumerate(all) if i != left_out]
                            for all in (corners, uvs))
            offs = [(c - middle) / radii for c in corners]
            shades = [(light * .80 * (.38 + .62 * np.clip(.55 + .45 * off[1], 0, 1)),) * 3
                      for off in offs]
            shape.face(material, corners, uvs, shades, [unit(off + UPWARDS) for off in offs])


def ball(shape, material, middle, radii, colour, around=6, rows=4):
    """An ellipsoid, as a shadow proxy."""
    middle, radii = np.asarray(middle, float), np.asarray(radii, float)
    for row in range(rows):
        for k in range(around):
            corners = []
            for r, c in ((row, k), (row + 1, k), (row + 1, k + 1), (row, k + 1)):
                b, a = math.pi * (r / rows - .5), 2 * math.pi * c / around
                corners.append(np.array((math.cos(a) * math.cos(b), math.sin(b),
                                         math.sin(a) * math.cos(b))))
            shape.face(material, [middle + c * radii for c in corners[::-1]], None, colour,
                       corners[::-1])


def broad(height, wide, seed, leaves='Leaves', stem=.30, cards=28, light=1.):
    """A tree with a round crown."""
    leaves, bark = FOLDER + leaves, FOLDER + 'Bark'
    middle = (0, height * (stem + 1) / 2 + .02 * height, 0)
    radii = (wide / 2, height * (1 - stem) / 2, wide / 2)
    random = np.random.RandomState(seed)

    near, shadow = Shape(), Shape()
    lean = random.normal(0, .02, 2) * height
    fork = np.array((lean[0], height * stem * 1.15, lean[1]))
    near.tube(bark, ((0, -.6, 0), (0, height * .06, 0), fork, fork + (0, height * .25, 0)),
              (height * .036, height * .024, height * .017, height * .006), 7, (.75,) * 3, 1.5,
              caps=False)
    for i in range(4):
        a = i * 2.4 + seed
        end = fork + np.array((math.cos(a) * wide * .27, height * .20, math.sin(a) * wide * .27))
        near.tube(bark, (fork - (0, height * .03, 0), end), (height * .011, height * .004), 4,
                  (.6,) * 3, 1.5, caps=False)
    crown(near, leaves, middle, radii, cards, wide * .52, seed, light)
    filling(near, leaves, middle, radii, seed, light)
    ball(shadow, leaves, middle, np.multiply(radii, .88), (1,) * 3)
    shadow.tube(bark, ((0, 0, 0), (0, height * .5, 0)), height * .022, 4, caps=False)
    return {NEAR: near, 'shadow': shadow}


def fir(height, wide, seed):
    """Skirts of hanging branches, one over the other."""
    needles, bark = FOLDER + 'Fir', FOLDER + 'Bark'

    near, shadow, count, around = Shape(), Shape(), 9, 9
    near.tube(bark, ((0, -.6, 0), (0, height * .3, 0)), (height * .020, height * .014), 6,
              (.6,) * 3, 1.5, caps=False)
    random = np.random.RandomState(seed)
    for i in range(count):
        t = i / count
        low = height * (.09 + .84 * t ** .95)
        high = height * min(1.0, .09 + .84 * ((i + 1.75) / count) ** .95 + .015)
        wider, narrow = wide / 2 * (1 - t) ** .85 + .10, wide * .04 * (1 - t)
        rim = wider * random.uniform(.86, 1.10, around + 1)
        drop = height * .02 * random.uniform(-1, 1, around + 1)
        rim[-1], drop[-1], turn = rim[0], drop[0], random.uniform(0, 6)
        repeats = max(1, round(3 * (1 - t)))
        for k in range(around):
            places, normals, uvs = [], [], []
            for j, top in ((k + 1, 0), (k + 1, 1), (k, 1), (k, 0)):
                a = 2 * math.pi * j / around + turn
                out = np.array((math.cos(a), 0, math.sin(a)))
                places.append(out * (narrow if top else rim[j])
                              + (0, high if top else low + drop[j], 0))
                normals.append(unit(out + (0, 1.2, 0)))
                uvs.append((j * repeats / around, .98 if top else .02))
            foot, top = (.72 + .28 * t,) * 3, (.34,) * 3
            near.face(needles, places, uvs, (foot, top, top, foot), normals)
    for i in range(3):
        y, radius = height * (.10 + .26 * i), wide * .48 * (1 - .27 * i)
        rim = [(radius * math.cos(a), y, radius * math.sin(a))
               for a in np.linspace(0, 2 * math.pi, 6) + i]
        for a, b in zip(rim, rim[1:]):
            shadow.face(needles, (a, (0, y + height * (.54 - .04 * i), 0), b))
    return {NEAR: near, 'shadow': shadow}


def cypress(height, wide, seed):
    """A dark flame of small crowns."""
    near, shadow = Shape(), Shape()
    near.tube(FOLDER + 'Bark', ((0, -.6, 0), (0, height * .3, 0)), height * .016, 5, (.6,) * 3, 1.5,
              caps=False)
    for i, (up, share) in enumerate(((.2, .9), (.37, 1), (.54, .88), (.7, .68), (.83, .46),
                                     (.93, .26))):
        radii = np.array((wide * share / 2, height * (.05 + .1 * share), wide * share / 2))
        crown(near, FOLDER + 'Leaves', (0, height * up, 0), radii * .8, 9,
              wide * (.16 + .62 * share), seed + i, .5)
    ball(shadow, FOLDER + 'Leaves', (0, height * .5, 0), (wide * .45, height * .48, wide * .45),
         (1,) * 3, 6)
    return {NEAR: near, 'shadow': shadow}


def bush(height, wide, seed, leaves='Leaves'):
    near, far = Shape(), Shape()
    middle, radii = (0, height * .42, 0), (wide / 2, height * .62, wide / 2)
    crown(near, FOLDER + leaves, middle, radii, 12, wide * .75, seed)
    crown(far, FOLDER + leaves, middle, radii, 5, wide * .95, seed)
    return {'40': near, '170': far}


def tuft(wide, height, seed, picture='Tufts'):
    """Three leaning pictures of blades."""
    shape, random = Shape(), np.random.RandomState(seed)
    for k in range(3):
        a = math.pi * (k + random.uniform(-.2, .2)) / 3
        right = np.array((math.cos(a), 0, math.sin(a))) * wide / 2
        off = np.array((-math.sin(a), 0, math.cos(a))) * random.uniform(-.2, .2) * wide
        up = np.array((0, height, 0)) + off * .6
        foot, top = (.62,) * 3, (1.,) * 3
        shape.face(FOLDER + picture, (off - right - (0, .05, 0), off - right + up, off + right + up,
                                      off + right - (0, .05, 0)),
                   None, (foot, top, top, foot), (0, 1, 0), both=True)
    return {'44': shape}


def stone(wide, height, seed, colour=(.85, .83, .78)):
    """A boulder with flat sides."""
    from scipy.spatial import ConvexHull
    random = np.random.RandomState(seed)
    points = random.normal(0, 1, (22, 3))
    points /= np.linalg.norm(points, axis=1)[:, None]
    points *= (np.array((wide / 2, height * .62, wide / 2 * random.uniform(.7, 1)))
               * random.uniform(.85, 1.1, (22, 1)))
    points[:, 1] += height * .3
    near = Shape()
    hull = ConvexHull(points)
    for face, plane in zip(hull.simplices, hull.equations):
        corners = [points[i] for i in face]
        if np.dot(np.cross(corners[1] - corners[0], corners[2] - corners[0]), plane[:3]) < 0:
            corners = corners[::-1]
        axis = int(np.argmax(np.abs(plane[:3])))
        uvs = [tuple(np.delete(c, axis) / 5) for c in corners]
        shades = [tuple(np.array(colour) * np.clip(.55 + .6 * c[1] / height, .4, 1.1))
                  for c in corners]
        near.face('Surroundings/Common/Rock', corners, uvs, shades)
    return {'250': near, 'shadow': near}


def wood(cards, seed):
    """Cards of trees in a huddle, for hills that nobody comes near; they stand deep,
    as the ground may slope."""
    shape, random = Shape(), np.random.RandomState(seed)
    for i in range(5):
        shape.place(cards[i % len(cards)], ((i - 2) * 5.5, -2.5, random.uniform(-9, 9)),
                    size=random.uniform(1, 1.4))
    return {'1300 card': shape}


def main():
    folder = pathlib.Path(sys.argv[1])
    made = {
        'Beech1': broad(13, 11, 1), 'Beech2': broad(15.5, 12, 2, cards=30),
        'Beech3': broad(10, 9.5, 3),
        'Birch1': broad(12, 6.2, 45, 'LightLeaves', .26, 22),
        'Birch2': broad(9.5, 5.2, 6, 'LightLeaves', .24, 20),
        'Fir1': fir(17, 6.8, 1), 'Fir2': fir(13, 5.6, 2), 'Fir3': fir(21, 7.6, 3),
        'Pine1': broad(11.5, 10.5, 7, stem=.62, cards=24, light=.72),
        'Pine2': broad(14.5, 11.5, 8, stem=.68, cards=24, light=.66),
        'Cypress1': cypress(11.5, 2.7, 4), 'Cypress2': cypress(8.5, 2.3, 5),
        'Bush1': bush(1.8, 2.6, 1), 'Bush2': bush(1.2, 2.0, 2, 'LightLeaves'),
        'Tuft1': tuft(1.3, .55, 1), 'Tuft2': tuft(1.0, .40, 2),
        'Lupins1': tuft(1.7, .95, 3, 'Lupins'), 'Lupins2': tuft(1.4, .8, 4, 'Lupins'),
        'Lava1': stone(2.4, 1.5, 11, (.20, .19, .20)),
        'Lava2': stone(1.4, 1.1, 12, (.24, .22, .22)),
        'Lava3': stone(4.2, 2.6, 13, (.17, .17, .18)),
        'Stone1': stone(2.6, 1.7, 1), 'Stone2': stone(1.5, 1.0, 2), 'Stone3': stone(4.5, 3.2, 3),
    }
    # The far LOD is an impostor.
    textures = {FOLDER + path.stem: Image.open(path).convert('RGBA')
                for path in folder.glob('*.???') if path.suffix != '.glb'}
    atlas = Atlas(FOLDER + 'FarTrees')
    cards = {name: atlas.add(forms[NEAR], textures)
             for name, forms in made.items() if NEAR in forms}
    rows = atlas.save(folder / 'FarTrees.png')
    (folder / 'FarTrees.yaml').write_text(
        'baseColorMap: %sFarTrees\nsmoothness: 0\ncutout: 0.4\nreceiveShadows: false\n' % FOLDER)
    for name, card in cards.items():
        made[name][FAR] = card(rows)
    for kind in ('Fir', 'Beech', 'Pine'):
        made[kind + 'Wood'] = wood([made[name][FAR] for name in cards if name.startswith(kind)],
                                   len(kind))
    for name, forms in made.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
