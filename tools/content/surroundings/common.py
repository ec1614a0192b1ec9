#!/usr/bin/python3
"""Materials that all surroundings use: common.py FOLDER"""
import pathlib
import sys

import numpy as np

from picture import Noise, grey, mix, save, smooth, to_light


def road(line_light=.62):
    """The whole width of a road, 12 m, and as much along it: edge lines, worn lanes, stones, cracks and patches."""
    size = 1024
    noise = Noise(size, 3)
    x = (np.arange(size) + .5)[None, :] / size * 12 - 6  # m to the right of the middle
    y = (np.arange(size) + .5)[:, None] / size * 12
    stones = noise.band(2.2, .3)
    light = .105 + .022 * stones + .012 * np.maximum(stones - 1.2, 0) * 3
    light = light * (1 + .07 * noise.layers(200, 4) + .05 * noise.band(60, 1, (.15, 1)))
    light = light * (1 - .10 * np.exp(-((abs(x) - 1.9) / .8) ** 2))  # where most cars drive
    seam = abs(x - .35 * 0 - .04 * noise.band(90, 1)[:1, :] * 0)
    light = light * (1 - .35 * np.exp(-(seam / .015) ** 2))
    # Cracks: where soft noise changes its sign, but only in places.
    crack = np.exp(-(abs(noise.layers(220, 5, .55)) / .012) ** 2) * smooth(1.0, 1.8, noise.band(260, 1))
    light = light * (1 - .45 * crack)
    colour = grey(light, (1.0, .995, .98))
    dust = smooth(4.9, 6.1, abs(x) + .18 * noise.layers(50, 3))
    colour = mix(colour, np.array([.16, .145, .115]) * (1 + .2 * stones[:, :, None]), .55 * dust)
    wear = smooth(-2.2, -.4, noise.layers(24, 3) + .6 * stones)
    line = smooth(.075, .06, abs(abs(x) - 5.62)) * (.45 + .55 * wear)
    return mix(colour, grey(line_light * (1 + .05 * stones)), line)


def asphalt():
    noise = Noise(512, 8)
    stones = noise.band(2.2, .3)
    light = .12 + .02 * stones + .008 * noise.layers(150, 3)
    return grey(light, (1, .99, .97))


def ground(seed, blades=1.):
    """Grey with a mean of half the light: the land's own colours come on top. Grass at a distance of some metres."""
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
    return grey(light * .5 / light.mean()) * (1 + noise.band(6, 1)[:, :, None] * np.array([.05, 0, -.06]))


def rock():
    noise = Noise(512, 31)
    layers = noise.layers(90, 5, .6, (2.5, .6))
    cracks = np.exp(-(abs(noise.layers(70, 5, .6, (.7, 1.2))) / .10) ** 2)
    light = .5 * np.exp(.30 * layers + .10 * noise.band(2, .5)) * (1 - .5 * cracks)
    return grey(light * .5 / light.mean())


def kerb():
    """Across and along; one red and one white stone."""
    rows, columns = 256, 64
    noise = Noise((rows, columns), 5)
    y = (np.arange(rows) + .5)[:, None] / rows
    red = (y < .5) & np.ones((1, columns), bool)
    dirt = smooth(.2, 2.2, noise.layers(40, 4))
    colour = np.where(red[:, :, None], np.array([.42, .022, .016]), np.array([.62, .61, .57]))
    colour = colour * (1 + .05 * noise.band(2, .5)[:, :, None])
    joint = np.exp(-(np.minimum(abs(y - .5), np.minimum(y, 1 - y)) / .008) ** 2) * np.ones((1, columns))
    return mix(mix(colour, [.10, .095, .085], .5 * dirt), [.05, .05, .05], .7 * joint)


def concrete():
    noise = Noise(512, 41)
    light = .34 * np.exp(.05 * noise.band(2, .5) + .07 * noise.layers(120, 4) + .05 * noise.band(50, 1, (.1, 1)))
    return grey(light, (1, .985, .95))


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
    return np.where((x < 1)[:, :, None] | (x > 3)[:, :, None], bare, paint) * light[:, :, None] + .002


MATERIALS = {
    'Road': (road, dict(smoothness=.35)),
    'Asphalt': (asphalt, dict(smoothness=.3)),
    'Grass': (lambda: ground(12), dict(smoothness=.05)),
    'Gravel': (gravel, dict(smoothness=.05)),
    'Rock': (rock, dict(smoothness=.1)),
    'Kerb': (kerb, dict(smoothness=.3)),
    'Concrete': (concrete, dict(smoothness=.15)),
    'Tyres': (tyres, dict(smoothness=.2)),
}
PLAIN = {
    'Steel': dict(color='A4A9AE', smoothness=.45),
    'Paint': dict(smoothness=.3),
}


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for name, (draw, values) in MATERIALS.items():
        save(folder / (name + '.jpg'), draw())
        lines = ['picture: Surroundings/%s/%s' % (folder.name, name), 'tiled: true']
        lines += ['%s: %s' % item for item in values.items()]
        (folder / (name + '.yaml')).write_text('\n'.join(lines) + '\n')
    for name, values in PLAIN.items():
        (folder / (name + '.yaml')).write_text('\n'.join('%s: %s' % item for item in values.items()) + '\n')


if __name__ == '__main__':
    main()
