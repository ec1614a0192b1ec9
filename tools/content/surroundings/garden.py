#!/usr/bin/python3
"""Flowering and autumn trees, orchard trees and crops, with their impostors: garden.py FOLDER"""
import math
import pathlib
import sys

import numpy as np
from PIL import Image

import foliage
import trees
from impostor import Atlas
from kit import write_material
from shape import write

FOLDER = 'Surroundings/Garden/'
LEAVES = {  # linear colours of the darkest and the lightest leaves
    'Violet': ((.025, .035, .04), (.27, .17, .52)),
    'Pink': ((.015, .035, .008), (.09, .15, .03)),
    'Lime': ((.03, .05, .008), (.22, .27, .04)),
    'Amber': ((.14, .035, .008), (.62, .27, .025)),
    'Olive': ((.03, .045, .02), (.19, .24, .12)),
    'Apple': ((.02, .04, .008), (.15, .21, .035)),
}


def disc(canvas, x, y, radius, colour):
    canvas.polygon([(x + radius * math.cos(a), y + radius * math.sin(a))
                    for a in np.linspace(0, 2 * math.pi, 10)], colour)


def apples(canvas):
    for _ in range(34):
        x, y = 128 + canvas.random.normal(0, 42, 2).clip(-80, 80)
        disc(canvas, x, y, 6, (.55, .03, .015))
        disc(canvas, x - 1.5, y - 1.5, 2.6, (.8, .22, .06))


def blossoms(canvas):
    for _ in range(22):
        centre = 128 + canvas.random.normal(0, 44, 2).clip(-78, 78)
        for _ in range(16):
            x, y = centre + canvas.random.normal(0, 9, 2)
            disc(canvas, x, y, 4, np.array((.6, .04, .2)) * canvas.random.uniform(.45, 1.15))


def sunflowers(path):
    canvas = foliage.Canvas(256, 128, 5)
    random = canvas.random
    for i in range(26):
        x, y = random.uniform(14, 242), random.uniform(12, 50)
        canvas.line(x, y, x + random.uniform(-4, 4), 128, 2, (.06, .11, .02))
        for height in np.arange(y + 16, 124, 13):
            canvas.leaf(x, height, random.uniform(0, 6.3), 15, 11,
                        np.array((.07, .13, .02)) * (.5 + i / 30))
        disc(canvas, x, y, 10, (.85, .48, .01))
        disc(canvas, x, y, 4.6, (.07, .03, .01))
    canvas.save(path)


def recoloured(forms, old, new):
    for shape in forms.values():
        shape.parts = {FOLDER + new if name == trees.FOLDER + old else name: part
                       for name, part in shape.parts.items()}
    return forms


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for seed, (name, (dark, light)) in enumerate(LEAVES.items()):
        foliage.leaves(folder / (name + '.png'), 256, seed, dark, light, (17, 10),
                       decorate={'Apple': apples, 'Pink': blossoms}.get(name))
        write_material(folder / (name + '.yaml'), baseColorMap=FOLDER + name, smoothness=0,
                       cutout=.35, receiveShadows='false')
    foliage.grass(folder / 'Wheat.png', 4, (.26, .15, .03), (.70, .48, .14),
                  flowers=((.74, .52, .16),))
    sunflowers(folder / 'Sunflowers.png')
    for name in ('Wheat', 'Sunflowers'):
        write_material(folder / (name + '.yaml'), baseColorMap=FOLDER + name, smoothness=0,
                       cutout=.4)

    def tree(leaves, *size, **more):
        return recoloured(trees.broad(*size, **more), 'Leaves', leaves)

    def crop(name, wide, height):
        return {'75': recoloured(trees.tuft(wide, height, 1), 'Tufts', name)['44']}
    made = {
        'Jacaranda1': tree('Violet', 10, 9.5, 1, stem=.4, cards=22),
        'Jacaranda2': tree('Violet', 8.5, 8, 2, stem=.42, cards=20),
        'Maple1': tree('Amber', 12, 9.5, 3, cards=24), 'Maple2': tree('Amber', 9, 7.5, 4, cards=20),
        'OliveTree': tree('Olive', 5.5, 6.4, 5, cards=16),
        'AppleTree': tree('Apple', 5.2, 5.4, 6, stem=.26, cards=16),
        'Poplar': recoloured(trees.cypress(21, 5, 7), 'Leaves', 'Lime'),
        'PinkBush': recoloured(trees.bush(2.6, 3.2, 1), 'Leaves', 'Pink'),
        'Lavender': recoloured(trees.bush(.9, 1.9, 2), 'Leaves', 'Violet'),
        'WheatTuft': crop('Wheat', 3, 1.1), 'SunflowerTuft': crop('Sunflowers', 3.6, 2),
    }
    textures = {FOLDER + name: Image.open(folder / (name + '.png')).convert('RGBA')
                for name in LEAVES}
    textures[trees.FOLDER + 'Bark'] = Image.new('RGBA', (8, 8), (84, 74, 62, 255))
    atlas = Atlas(FOLDER + 'FarTrees', columns=4)
    cards = {name: atlas.add(forms[trees.NEAR], textures)
             for name, forms in made.items() if trees.NEAR in forms}
    rows = atlas.save(folder / 'FarTrees.png')
    write_material(folder / 'FarTrees.yaml', baseColorMap=FOLDER + 'FarTrees', smoothness=0,
                   cutout=.4, receiveShadows='false')
    for name, card in cards.items():
        made[name][trees.FAR] = card(rows)
    made['MapleWood'] = trees.wood([made[name][trees.FAR] for name in ('Maple1', 'Maple2')], 3)
    for name, forms in made.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
