#!/usr/bin/python3
"""Materials that all surroundings use: common.py FOLDER"""
import pathlib
import sys

import numpy as np

from picture import Noise, grey, mix, save, smooth, to_light


def halved(colour):
    """Seen flat, a road's picture is as blurred as its finer direction makes it:
    along the road it needs fewer pixels."""
    return (colour[0::2] + colour[1::2]) / 2


def fine_cracks(noise):
    """1 where soft noise changes its sign, falling off to 0 at the sides."""
    return np.exp(-(abs(noise.layers(440, 5, .55)) / .012) ** 2)


def road(line_light=.62):
    """The whole width of a road, 12 m, and as much along it: edge lines, worn lanes, stones,
    cracks and patches."""
    size = 2048
    noise = Noise(size, 3)
    x = (np.arange(size) + .5)[None, :] / size * 12 - 6  # m to the right of the middle
    stones = noise.band(3.0, .6)
    light = .105 + .022 * stones + .012 * np.maximum(stones - 1.2, 0) * 3
    light = light * (1 + .09 * noise.layers(400, 4) + .06 * noise.band(120, 1, (.15, 1)))
    light = light * (1 - .10 * np.exp(-((abs(x) - 1.9) / .8) ** 2))  # where most cars drive
    light = light * (1 - .35 * np.exp(-(x / .015) ** 2))  # the seam in the middle
    crack = fine_cracks(noise) * smooth(1.0, 1.8, noise.band(520, 1))
    light = light * (1 - .45 * crack)
    colour = grey(light, (1.0, .995, .98))
    dust = smooth(4.9, 6.1, abs(x) + .18 * noise.layers(100, 3))
    colour = mix(colour, np.array([.16, .145, .115]) * (1 + .2 * stones[:, :, None]), .55 * dust)
    wear = smooth(-2.2, -.4, noise.layers(48, 3) + .6 * stones)
    line = smooth(.075, .06, abs(abs(x) - 5.62)) * (.45 + .55 * wear)
    colour = mix(colour, grey(line_light * (1 + .05 * stones)), line)
    return halved(colour)


def lanes(wide, tile, line_light=.62, dash=None, edges=True, tint=1., patches=0):
    """A street of `wide` m: old asphalt, lines between its lanes;
    the picture shows `tile` m along it."""
    rows, columns = tile * 128, wide * 128
    noise = Noise((rows, columns), 17 + int(wide))
    x = (np.arange(columns) + .5)[None, :] / columns * wide - wide / 2
    y = (np.arange(rows) + .5)[:, None] / rows * tile
    stones = noise.band(3.0, .6)
    light = tint * (.10 + .018 * stones + .010 * np.maximum(stones - 1.2, 0) * 3)
    light = light * (1 + .08 * noise.layers(400, 4) + .06 * noise.band(120, 1, (.15, 1)))
    random = np.random.RandomState(int(wide * 7))
    for _ in range(patches):  # where somebody has dug
        cx = random.uniform(-wide / 2, wide / 2)
        cy = random.uniform(1, tile - 1)
        w = random.uniform(.5, 1.6)
        h = random.uniform(.8, 3)
        inside = (abs(x - cx) < w) & (abs(y - cy) < h)
        edge = inside & ((abs(x - cx) > w - .05) | (abs(y - cy) > h - .06))
        light = np.where(inside, light * random.uniform(.72, 1.18), light)
        light = np.where(edge, light * .55, light)
    crack = fine_cracks(noise) * smooth(.8, 1.6, noise.band(400, 1))
    light = light * (1 - .45 * crack)
    colour = grey(light, (1, .99, .965))
    dust = smooth(wide / 2 - .9, wide / 2, abs(x) + .15 * noise.layers(100, 3))
    colour = mix(colour, np.array([.15, .14, .115]) * (1 + .2 * stones[:, :, None]), .5 * dust)
    wear = smooth(-2.0, -.2, noise.layers(48, 3) + .6 * stones)
    line = np.zeros_like(light)
    if edges:
        line = np.maximum(line, smooth(.085, .07, abs(abs(x) - (wide / 2 - .45))) * np.ones_like(y))
    for at, length, gap in dash or ():
        on = smooth(0, .08, y % (length + gap)) * smooth(length, length - .08, y % (length + gap))
        line = np.maximum(line, smooth(.075, .06, abs(x - at)) * on)
    return halved(mix(colour, grey(line_light * (1 + .05 * stones)), line * (.4 + .6 * wear)))


def motorway():
    return lanes(15, 16, dash=((-2.35, 5, 11), (2.35, 5, 11)), tint=1.1)


def street():
    return lanes(11, 24, dash=((0, 3, 3),), edges=False, tint=.92, patches=6)


def paving():
    """Slabs of half a metre, 4 m each way."""
    noise = Noise(512, 61)
    y, x = np.mgrid[0:512, 0:512] / 512 * 8
    x = x + .5 * (np.floor(y) % 2)
    joint = np.minimum(np.minimum(x % 1, 1 - x % 1), np.minimum(y % 1, 1 - y % 1))
    row, column = np.floor(y).astype(int) % 8, np.floor(x).astype(int) % 8
    each = np.random.RandomState(4).uniform(.84, 1.14, (8, 8))[row, column]
    light = (.5 * each * (1 + .05 * noise.band(2, .5) + .06 * noise.layers(100, 4))
             * (1 - .42 * smooth(.045, .015, joint)))
    return grey(light * .5 / light.mean())


def tiles():
    """Roof tiles, 2 m each way: half round, in rows."""
    size = 256
    noise = Noise(size, 15)
    y, x = np.mgrid[0:size, 0:size] / size * 8
    wave = abs(np.sin(np.pi * (x + .5 * (np.floor(y) % 2)))) ** .6
    step = 1 - .42 * smooth(.80, 1.0, y % 1) - .10 * (y % 1)
    row, column = np.floor(y).astype(int) % 8, np.floor(x).astype(int) % 8
    each = np.random.RandomState(2).uniform(.82, 1.15, (8, 9))[row, column]
    grain = 1 + .06 * noise.band(2, .5) + .06 * noise.layers(60, 3)
    light = (.35 + .65 * wave) * step * each * grain
    return grey(light * .5 / light.mean())


def sand():
    noise = Noise(512, 71)
    light = .5 * np.exp(.07 * noise.band(2, .3) + .06 * noise.band(14, 1, (1, .3))
                        + .05 * noise.layers(120, 3))
    return grey(light * .5 / light.mean())


def fence(path):
    """Wire mesh between posts, 4 m along, 3 m high, with holes."""
    from foliage import Canvas
    canvas = Canvas(256, 192, 1)
    for k in range(-192, 256, 10):
        for turn in (0, 1):
            x0, x1 = (k, k + 192) if turn else (k + 192, k)
            canvas.line(x0, 0, x1, 192, 1.25, (.30, .31, .32))
    for y in (3, 96, 189):
        canvas.line(0, y, 256, y, 3, (.35, .36, .37))
    canvas.line(2, 0, 2, 192, 7, (.33, .34, .35))
    canvas.line(254, 0, 254, 192, 7, (.33, .34, .35))
    canvas.save(path)


def asphalt():
    noise = Noise(512, 8)
    stones = noise.band(2.2, .3)
    light = .12 + .02 * stones + .008 * noise.layers(150, 3)
    return grey(light, (1, .99, .97))


def ground(seed, blades=1.):
    """Grey with a mean of half the light: the land's own colours come on top.
    Grass at a distance of some metres."""
    noise = Noise(512, seed)
    thin = noise.band(2.0, .6, (1, 1)) * .6 + noise.band(3.5, .8, (.45, 1)) * .7
    tufts = noise.layers(40, 3)
    light = .5 * np.exp(blades * (.30 * thin + .16 * tufts) - .05)
    light *= .5 / light.mean()
    tone = noise.layers(26, 3)[:, :, None] * np.array([.10, .02, -.08])
    return grey(light) * (1 + tone)


def gravel():
    noise = Noise(512, 21)
    stones = noise.band(5, 1.2) + .5 * noise.band(2.5, 1)
    light = .5 * np.exp(.28 * stones + .08 * noise.layers(90, 3))
    tone = noise.band(6, 1)[:, :, None] * np.array([.05, 0, -.06])
    return grey(light * .5 / light.mean()) * (1 + tone)


def rock():
    noise = Noise(512, 31)
    layers = noise.layers(90, 5, .6, (2.5, .6))
    cracks = np.exp(-(abs(noise.layers(70, 5, .6, (.7, 1.2))) / .10) ** 2)
    light = .5 * np.exp(.30 * layers + .10 * noise.band(2, .5)) * (1 - .5 * cracks)
    return grey(light * .5 / light.mean())


def crag():
    """Broken rock for whole cliffs: ridged noise, with its relief shaded from above."""
    noise = Noise(1024, 33)
    height = -sum(abs(noise.band(300 / 2 ** i, 1, (.7, 1))) * .55 ** i for i in range(6))
    slope = np.roll(height, 2, 0) - height
    light = np.exp(-.42 * np.tanh(slope / slope.std())
                   - .22 * (height - height.mean()) / height.std() + .08 * noise.band(2, .5))
    return grey(light * .5 / light.mean())


def hazard():
    """Diagonal warning stripes."""
    y, x = np.mgrid[0:256, 0:128] / 128
    stripe = smooth(.22, .28, abs((y + x * .8) % 1 - .5))
    return (mix((.025, .025, .028), (.62, .38, .02), stripe)
            * (1 + .12 * Noise((256, 128), 2).layers(30, 4))[:, :, None])


def cladding():
    """Corrugated sheet, ribbed across the road's direction."""
    y = np.arange(256)[:, None] / 256
    light = (1 + .25 * np.sin(y * 2 * np.pi * 12)) * (1 + .07 * Noise(256, 4).layers(60, 3))
    return grey(light * np.where(y < .06, .35, 1), (.2, .29, .34))


def kerb():
    """Across and along; one red and one white stone."""
    rows, columns = 256, 64
    noise = Noise((rows, columns), 5)
    y = (np.arange(rows) + .5)[:, None] / rows
    red = (y < .5) & np.ones((1, columns), bool)
    dirt = smooth(.2, 2.2, noise.layers(40, 4))
    colour = np.where(red[:, :, None], np.array([.42, .022, .016]), np.array([.62, .61, .57]))
    colour = colour * (1 + .05 * noise.band(2, .5)[:, :, None])
    joint = (np.exp(-(np.minimum(abs(y - .5), np.minimum(y, 1 - y)) / .008) ** 2)
             * np.ones((1, columns)))
    return mix(mix(colour, [.10, .095, .085], .5 * dirt), [.05, .05, .05], .7 * joint)


def stones():
    """A wall of field stones, 3 m each way."""
    size = 512
    noise = Noise(size, 51)
    random = np.random.RandomState(7)
    y, x = np.mgrid[0:size, 0:size] / size
    light, joint = np.zeros((size, size)), np.zeros((size, size))
    rows = 14
    for row in range(rows):
        edges = np.sort(random.uniform(0, 1, 11))
        inside = (y * rows).astype(int) % rows == row
        number = np.searchsorted(edges, x) % len(edges)
        left, right = edges[number - 1], edges[number]
        across = np.minimum((x - left) % 1, (right - x) % 1)
        up = np.minimum(y * rows % 1, 1 - y * rows % 1) / rows
        edge = np.minimum(across, up) + .0016 * noise.band(12, 1)
        light = np.where(inside, random.uniform(.62, 1.25, len(edges))[number], light)
        joint = np.where(inside, smooth(.0085, .002, edge), joint)
    # Its rows run along the road, which is down the picture.
    light = (.27 * light * (1 + .10 * noise.band(3, .5) + .10 * noise.layers(40, 3))
             * (1 - .72 * joint))
    return grey(light.T, (1, .96, .88))


def chequers():
    size = 128
    y, x = np.mgrid[0:size, 0:size] * 2 // size
    noise = Noise(size, 19)
    return grey(np.where((x + y) % 2, .028, .62)
                * (1 + .06 * noise.band(2, .5) + .08 * noise.layers(30, 3)))


def concrete():
    """Two slabs along the road: their joints and the rain's streaks fly past."""
    noise = Noise(512, 41)
    light = .34 * np.exp(.05 * noise.band(2, .5) + .07 * noise.layers(120, 4)
                         + .045 * noise.band(16, 1, (1, .1)))
    slabs = (np.arange(512) + .5)[:, None] / 256
    light = (light * np.where(slabs < 1, 1.06, .92)
             * (1 - .7 * smooth(.030, .012, abs((slabs + .5) % 1 - .5))))
    return grey(light, (1, .975, .92))


def ripples():
    """No colours but the slopes of water, to the east and the north; a half is level."""
    height = Noise(256, 81).layers(11, 3, .45, (1, .6))
    east, north = (np.roll(height, 1, axis) - np.roll(height, -1, axis) for axis in (1, 0))
    return to_light(np.clip(.5 + np.dstack([east, north, east * 0]) * .2 / north.std(), 0, 1))


def tunnel_lamps(path):
    """One lamp and the gap to the next."""
    lit = (np.arange(32) < 11)[:, None] * np.ones((1, 4))
    save(path, grey(np.ones(lit.shape)), lit)


def tyres():
    """Piles of tyres side by side, painted in two colours by turns: 4 m along, three tyres high."""
    rows, columns = 512, 192  # along the road runs down the picture
    y = (np.arange(rows) + .5)[:, None] / rows * 8  # piles
    x = (np.arange(columns) + .5)[None, :] / columns * 3  # tyres
    across = abs(y % 1 - .5) * 2
    up = abs(x % 1 - .5) * 2
    round_ = np.sqrt(np.clip(1 - across ** 2, 0, 1)) * np.sqrt(np.clip(1 - up ** 4 * .92, 0, 1))
    noise = Noise((rows, columns), 9)
    treads = .5 + .5 * np.sin(x * np.pi * 14)
    light = round_ * (.8 + .2 * treads) * (1 + .10 * noise.layers(30, 3))
    pile = (y // 1).astype(int) % 8
    paint = np.where((pile < 4)[:, :, None], np.array([.34, .02, .016]), np.array([.50, .50, .48]))
    bare = np.array([.022, .022, .024])
    return (np.where((x < 1)[:, :, None] | (x > 3)[:, :, None], bare, paint) * light[:, :, None]
            + .002)


MATERIALS = {
    'Road': (road, dict(smoothness=.35)),
    'Motorway': (motorway, dict(smoothness=.35)),
    'Street': (street, dict(smoothness=.35)),
    'Paving': (paving, dict(smoothness=.15)),
    'Tiles': (tiles, dict(smoothness=.15)),
    'Sand': (sand, dict(smoothness=.05)),
    'Asphalt': (asphalt, dict(smoothness=.3)),
    'Grass': (lambda: ground(12), dict(smoothness=.05)),
    'Gravel': (gravel, dict(smoothness=.05)),
    'Rock': (rock, dict(smoothness=.1)),
    'Crag': (crag, dict(smoothness=.05)),
    'Hazard': (hazard, dict(smoothness=.2)),
    'Cladding': (cladding, dict(smoothness=.25)),
    'Kerb': (kerb, dict(smoothness=.3)),
    'Concrete': (concrete, dict(smoothness=.15)),
    'Stones': (stones, dict(smoothness=.1)),
    'Chequers': (chequers, dict(smoothness=.3)),
    'Tyres': (tyres, dict(smoothness=.2)),
}
WATER = dict(baseColorMap='Surroundings/Common/Ripples', tiled='true', smoothness=.92)
PLAIN = {
    'StartLamp': dict(color='5A0A08', emissionColor='FF2010', emission='false', smoothness=.4),
    'Lamps': dict(baseColorMap='Surroundings/Common/Lamps', tiled='true', cutout=.4,
                  emissionColor='FFF2D8'),
    'Sea': dict(WATER, color='0C4058', ripples=.36),
    'Lake': dict(WATER, color='16343C', ripples=.22),
    'Fjord': dict(WATER, color='0E2C3C', ripples=.35),
    'Steel': dict(color='A4A9AE', smoothness=.45),
    'Paint': dict(smoothness=.3),
}


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for name, (draw, values) in MATERIALS.items():
        save(folder / (name + '.jpg'), draw())
        lines = ['baseColorMap: Surroundings/%s/%s' % (folder.name, name), 'tiled: true']
        lines += ['%s: %s' % item for item in values.items()]
        (folder / (name + '.yaml')).write_text('\n'.join(lines) + '\n')
    save(folder / 'Ripples.jpg', ripples())
    tunnel_lamps(folder / 'Lamps.png')
    fence(folder / 'Fence.png')
    (folder / 'Fence.yaml').write_text(
        'baseColorMap: Surroundings/Common/Fence\ntiled: true\ntransparent: true\n')
    for name, values in PLAIN.items():
        lines = ['%s: %s' % item for item in values.items()]
        (folder / (name + '.yaml')).write_text('\n'.join(lines) + '\n')


if __name__ == '__main__':
    main()
