#!/usr/bin/python3
"""Draws each chapter's background as a contour map: chapter_maps.py FOLDER"""
import pathlib
import sys

import numpy as np
from PIL import Image, ImageColor, ImageOps
from scipy import ndimage

WIDTH, HEIGHT = 2048, 1080
CARD_SIZE = (232, 480)  # the crop that the chapter list shows
CARD_CENTRE = (.6, .5)
STEPS = 22  # lines from the lowest place to the highest
SMOOTHING = 6  # shades between a line and the land beside it
LANDS = [  # seed, share under water, how rugged; colours of water, valleys, peaks
    (11, .16, .42, '0F3248', '223E38', '56704E'),
    (4, .07, .36, '123A4A', '33422A', '77753E'),
    (23, .36, .44, '0C3550', '2C4744', '7A7356'),
    (8, .05, .50, '15353F', '4A3526', '8F6238'),
    (15, .06, .56, '142C44', '2A3947', '7C8B99'),
    (31, .24, .50, '0D1830', '2B2540', '6E3F55'),
]


def heights(seed, rugged):
    """From 0 to 1."""
    random, land = np.random.default_rng(seed), np.zeros((HEIGHT, WIDTH))
    rows, columns = np.mgrid[:HEIGHT, :WIDTH] / HEIGHT
    for octave in range(4):
        cells = 3 << octave
        knots = random.random((cells + 4, 2 * cells + 4))
        land += (rugged ** octave
                 * ndimage.map_coordinates(knots, [rows * cells + 1.5, columns * cells + 1.5]))
    return (land - land.min()) / np.ptp(land)


def draw(seed, wet, rugged, *colours):
    """Terraces of one colour each: few colours keep the file small."""
    water, low, high = (np.array(ImageColor.getrgb('#' + c)) for c in colours)
    land = heights(seed, rugged) * STEPS
    land -= np.quantile(land, wet)
    terrace, nearest = np.floor(land), np.round(land)
    to_line = np.abs(land - nearest) / (np.hypot(*np.gradient(land)) + 1e-6)  # pixels
    is_shore = nearest == 0
    ink = np.round(np.clip(np.where(is_shore, 2.2, 1.3) - to_line, 0, 1) * SMOOTHING) / SMOOTHING
    ink *= np.where(is_shore, .42, np.where(land < 0, .07, .16))
    terrace = terrace[..., None]
    ground = np.where(terrace < 0, water * (1 + .06 * terrace),
                      low + (high - low) * terrace / terrace.max())
    colour = ground + (np.array([200, 220, 214]) - ground) * ink[..., None]
    return Image.fromarray(colour.round().astype(np.uint8)).quantize(256, dither=Image.Dither.NONE)


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for number, land in enumerate(LANDS, 1):
        picture = draw(*land)
        picture.save(folder / ('ChapterMap%d.png' % number), optimize=True)
        card = ImageOps.fit(picture.convert('RGB'), CARD_SIZE, Image.LANCZOS, centering=CARD_CENTRE)
        card.save(folder / ('ChapterMap%d_Card.jpg' % number), quality=90)


if __name__ == '__main__':
    main()
