#!/usr/bin/python3
"""Alpha-tested foliage textures: foliage.py FOLDER"""
import math
import pathlib
import sys

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

from picture import to_srgb

FINE = 4  # supersampling factor


class Canvas:
    def __init__(self, width, height, seed):
        self.size = width, height
        self.image = Image.new('RGBA', (width * FINE, height * FINE))
        self.draw = ImageDraw.Draw(self.image)
        self.random = np.random.RandomState(seed)

    def polygon(self, points, light):
        colour = tuple(int(c * 255 + .5) for c in to_srgb(np.asarray(light)))
        self.draw.polygon([(x * FINE, y * FINE) for x, y in points], fill=colour + (255,))

    def leaf(self, x, y, angle, length, wide, light):
        """Two halves, one lighter, so that light seems to come from above."""
        c, s = math.cos(angle), math.sin(angle)
        steps = [(t / 6, math.sin(math.pi * (t / 6) ** .8)) for t in range(7)]
        for side in (-1, 1):
            edge = [(t * length, side * w * wide / 2) for t, w in steps] + [(length, 0), (0, 0)]
            shade = 1.12 if side * c < 0 else .88
            self.polygon([(x + c * a - s * b, y + s * a + c * b) for a, b in edge],
                         np.asarray(light) * shade)

    def line(self, x0, y0, x1, y1, wide, light):
        colour = tuple(int(c * 255 + .5) for c in to_srgb(np.asarray(light)))
        self.draw.line([(x0 * FINE, y0 * FINE), (x1 * FINE, y1 * FINE)], fill=colour + (255,),
                       width=max(1, int(wide * FINE)))

    def save(self, path):
        """Dilates colours into transparent texels, or mipmaps would get dark fringes."""
        image = self.image.resize(self.size, Image.LANCZOS)
        pixels = np.asarray(image, float) / 255
        alpha = pixels[:, :, 3:]
        colour, weight = pixels[:, :, :3] * alpha, alpha.copy()
        for radius in (2, 5, 12, 40):
            sharp = Image.fromarray((np.dstack([colour, weight]) * 255).astype(np.uint8), 'RGBA')
            blurred = np.asarray(sharp.filter(ImageFilter.GaussianBlur(radius)), float) / 255
            empty = weight < .02
            fill = blurred[:, :, :3] / np.maximum(blurred[:, :, 3:], 1e-3)
            has = empty & (blurred[:, :, 3:] > .01)
            colour = np.where(has, fill, colour)
            weight = np.where(has, 1., weight)
        colour = np.where(alpha > .02, pixels[:, :, :3], colour)
        filled = (np.dstack([colour, alpha]) * 255 + .5).astype(np.uint8)
        Image.fromarray(filled, 'RGBA').save(path, optimize=True)


def leaves(path, size, seed, dark, light, leaf=(21, 11), count=900, round_=1.,
           twig=(.05, .035, .02), decorate=None):
    """A ball of leaves on twigs that come from its middle."""
    canvas = Canvas(size, size, seed)
    random, half = canvas.random, size / 2
    for _ in range(14):
        a, r = random.uniform(0, 2 * math.pi), half * random.uniform(.5, .85)
        canvas.line(half, half, half + r * math.cos(a), half + r * math.sin(a), 1.5, twig)
    for i in range(count):  # from behind to the front
        depth = i / count
        a = random.uniform(0, 2 * math.pi)
        r = half * .86 * math.sqrt(random.uniform(0, 1)) * (1 - .25 * depth)
        r *= 1 + .10 * math.sin(3 * a + seed) + .08 * math.sin(7 * a)
        x, y = half + r * math.cos(a) * round_, half + r * math.sin(a)
        up = (half - y) / half * .25
        mix = np.clip(.15 + .6 * depth + up + random.uniform(-.15, .25), 0, 1)
        colour = np.asarray(dark) * (1 - mix) + np.asarray(light) * mix
        angle = math.atan2(y - half, x - half) + random.normal(0, .7)
        canvas.leaf(x, y, angle, leaf[0] * random.uniform(.7, 1.2),
                    leaf[1] * random.uniform(.7, 1.1), colour)
    if decorate:
        decorate(canvas)
    canvas.save(path)


def fir(path, seed, dark, light, width=512, height=192):
    """Branches that hang side by side; they continue beyond the sides, and fray out below."""
    canvas = Canvas(width, height, seed)
    random = canvas.random
    for layer in range(3):
        for i in range(17):
            x = (i + random.uniform(-.3, .3) + layer / 3) * width / 17
            tall = height * random.uniform(.62, .99) * (.82, .92, 1)[layer]
            start = random.uniform(0, .10) * height
            lean = random.normal(0, .10)
            for k in range(int(tall / 2.6)):
                t = k * 2.6 / tall
                wide = 15 * (1 - t) ** .6 * min(1, .35 + 3 * t) * (1 + .25 * math.sin(t * 40 + i))
                y = start + t * (tall - start)
                mix = np.clip((.05, .28, .5)[layer] + .45 * t + random.uniform(-.12, .2), 0, 1)
                colour = np.asarray(dark) * (1 - mix) + np.asarray(light) * mix
                for side in (-1, 1):
                    for turn in (-width, 0, width):
                        px = x + lean * y + turn
                        canvas.line(px, y, px + side * wide, y + wide * .75, 2.2, colour)
    canvas.save(path)


def grass(path, seed, dark, light, width=256, height=128, flowers=()):
    """Blades that grow from the lower edge."""
    canvas = Canvas(width, height, seed)
    random = canvas.random
    for i in range(230):
        depth = i / 230
        x = width * (.5 + .46 * random.uniform(-1, 1))
        tall = height * random.uniform(.45, .96) * (1 - .5 * abs(x / width * 2 - 1) ** 3)
        lean = random.normal(0, .22) * tall
        mix = np.clip(.1 + .7 * depth + random.uniform(-.2, .2), 0, 1)
        colour = np.asarray(dark) * (1 - mix) + np.asarray(light) * mix
        wide = random.uniform(1.4, 2.6)
        canvas.polygon([(x - wide, height), (x + lean * .4 - wide * .6, height - tall * .55),
                        (x + lean, height - tall), (x + lean * .4 + wide * .6, height - tall * .55),
                        (x + wide, height)], colour)
        if flowers and random.uniform() < .34:
            petal = np.asarray(flowers[random.randint(len(flowers))])
            for k in range(int(5 + 9 * random.uniform())):
                y = height - tall + k * 2.4
                r = 2.2 + .25 * k
                canvas.polygon([(x + lean - r, y), (x + lean, y - 2.4), (x + lean + r, y),
                                (x + lean, y + 2.4)], petal * random.uniform(.7, 1.2))
    canvas.save(path)


def bark(path, seed, dark, light, stripes=False):
    from picture import Noise, mix, save, smooth
    noise = Noise((256, 128), seed)
    ridges = noise.band(7, 1, (.25, 1)) + .5 * noise.band(3, .5, (.4, 1))
    colour = mix(dark, light, .5 + .28 * ridges)
    if stripes:
        colour = mix(colour, [.02, .018, .016], smooth(1.2, 1.7, noise.band(9, 1, (1.6, .35))))
    save(path, colour)


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    leaves(folder / 'Leaves.png', 256, 4, (.016, .032, .006), (.125, .175, .028))
    leaves(folder / 'LightLeaves.png', 256, 9, (.035, .055, .010), (.24, .27, .045), leaf=(16, 9),
           count=1000)
    fir(folder / 'Fir.png', 2, (.012, .026, .012), (.075, .115, .036))
    grass(folder / 'Tufts.png', 3, (.030, .048, .010), (.22, .25, .06))
    grass(folder / 'Lupins.png', 8, (.028, .052, .018), (.11, .17, .06),
          flowers=((.20, .10, .42), (.30, .16, .50), (.42, .30, .55)))
    bark(folder / 'Bark.jpg', 5, (.035, .027, .020), (.16, .13, .10))
    for name, cutout in (('Leaves', .35), ('LightLeaves', .35), ('Fir', .35), ('Tufts', .4),
                         ('Lupins', .4), ('Bark', 0)):
        lines = ['baseColorMap: Surroundings/%s/%s' % (folder.name, name), 'smoothness: 0']
        lines += ['cutout: %s' % cutout] if cutout else []
        lines += ['receiveShadows: false'] if name in ('Leaves', 'LightLeaves', 'Fir') else []
        lines += ['tiled: true'] if name in ('Fir', 'Bark') else []
        (folder / (name + '.yaml')).write_text('\n'.join(lines) + '\n')


if __name__ == '__main__':
    main()
