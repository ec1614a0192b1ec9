"""Paints facades (walls, windows, doors, shops) into a texture atlas."""
import numpy as np
from PIL import Image, ImageDraw

from picture import Noise, to_light, to_srgb

FINE = 2


def rgb(code):
    return tuple(int(code[i:i + 2], 16) for i in (0, 2, 4))


def tone(colour, factor):
    return tuple(int(min(255, c * factor)) for c in colour)


class Sheet:
    """A shelf-packed atlas; `places` holds each facade's rectangle."""

    def __init__(self, size, seed=1):
        self.size = size
        self.image = Image.new('RGB', (size * FINE, size * FINE), (120, 116, 108))
        self.draw = ImageDraw.Draw(self.image)
        self.random = np.random.RandomState(seed)
        self.places, self.x, self.y, self.row = {}, 0, 0, 0

    def add(self, name, wide, tall, paint):
        """paint(front) gets a Front to draw on, in its own pixels."""
        if self.x + wide > self.size:
            self.x, self.y, self.row = 0, self.y + self.row, 0
        assert self.y + tall <= self.size, name
        front = Front(self, self.x, self.y, wide, tall)
        paint(front)
        self.places[name] = (self.x, self.y, wide, tall)
        self.x, self.row = self.x + wide, max(self.row, tall)

    def cell(self, name, left=0., right=1., low=0., high=1.):
        """UVs of a facade, or a part of it, from the lower left corner on."""
        x, y, wide, tall = self.places[name]
        edge = .6
        u = [(x + edge + (wide - 2 * edge) * t) / self.size for t in (left, right)]
        v = [1 - (y + tall - edge - (tall - 2 * edge) * t) / self.size for t in (low, high)]
        return (u[0], v[0]), (u[0], v[1]), (u[1], v[1]), (u[1], v[0])

    def save(self, path):
        """Weather comes last: fine grain, and dirt that runs down."""
        pixels = np.asarray(self.image.resize((self.size, self.size), Image.LANCZOS), float) / 255
        noise = Noise(self.size, 77)
        dirt = (.03 * noise.band(2, .5) + .05 * noise.layers(60, 4)
                + .04 * noise.band(30, 1, (.12, 1)))
        light = to_light(pixels) * (1 + dirt[:, :, None])
        image = Image.fromarray((to_srgb(light) * 255 + .5).astype(np.uint8))
        image.save(path, quality=88, subsampling=0)


class Front:
    def __init__(self, sheet, x, y, wide, tall):
        self.sheet, self.x, self.y, self.wide, self.tall = sheet, x, y, wide, tall
        self.random = sheet.random

    def box(self, x0, y0, x1, y1, colour):
        """y counts from the ground up."""
        top = self.y + self.tall
        across = sorted(((self.x + x0) * FINE, (self.x + x1) * FINE - 1))
        down = sorted(((top - y1) * FINE, (top - y0) * FINE - 1))
        self.sheet.draw.rectangle([*zip(across, down)], fill=colour)

    def polygon(self, points, colour):
        top = self.y + self.tall
        self.sheet.draw.polygon([((self.x + x) * FINE, (top - y) * FINE) for x, y in points],
                                fill=colour)

    def wall(self, colour, foot=None):
        self.box(0, 0, self.wide, self.tall, colour)
        if foot:
            self.box(0, 0, self.wide, self.tall * .045, foot)

    def window(self, x, y, wide, tall, frame=(236, 232, 224), shutters=None, glass=(58, 74, 92),
               sill=True, curtain=.25, arch=False):
        """A window whose lower left corner lies at x, y."""
        shade = 1.2
        # The hollow's shadow.
        self.box(x - shade, y - 1, x + wide + shade, y + tall + shade * 1.6, tone(frame, .55))
        self.box(x, y, x + wide, y + tall, frame)
        b = max(1., wide * .07)
        dark = self.random.uniform(.75, 1.15)
        steps = 6
        for i in range(steps):  # the sky's light from above
            low, high = y + b + (tall - 2 * b) * i / steps, y + b + (tall - 2 * b) * (i + 1) / steps
            self.box(x + b, low, x + wide - b, high, tone(glass, dark * (.75 + .65 * i / steps)))
        if self.random.uniform() < curtain:
            side = self.random.uniform(.2, .45)
            for k in (0, 1):
                a = x + b if k == 0 else x + wide - b - (wide - 2 * b) * side
                self.box(a, y + b, a + (wide - 2 * b) * side, y + tall - b, (206, 200, 188))
        self.box(x + wide / 2 - b / 2, y, x + wide / 2 + b / 2, y + tall, frame)
        if tall > wide * 1.25:
            self.box(x, y + tall * .62, x + wide, y + tall * .62 + b, frame)
        if shutters:
            for k in (-1, 1):
                a = x - wide * .46 - .5 if k < 0 else x + wide + .5
                self.box(a, y - .5, a + wide * .46, y + tall + .5, shutters)
                for j in range(int(tall / 2.4)):
                    self.box(a + 1, y + 1 + j * 2.4, a + wide * .46 - 1, y + 1.9 + j * 2.4,
                             tone(shutters, .78))
        if sill:
            self.box(x - 2, y - 2, x + wide + 2, y, tone(frame, .92))
            self.box(x - 2, y - 3, x + wide + 2, y - 2, tone(frame, .5))

    def door(self, x, wide, tall, colour, frame=(226, 220, 208)):
        self.box(x - 1.5, 0, x + wide + 1.5, tall + 1.5, frame)
        self.box(x, 0, x + wide, tall, colour)
        for k in (0, 1):
            for j in (.12, .55):
                self.box(x + wide * (.12 + .44 * k), tall * j, x + wide * (.44 + .44 * k),
                         tall * (j + .34), tone(colour, .72))

    def shop(self, x, wide, tall, awning, sign=None):
        """A shop window with its awning."""
        self.box(x, 0, x + wide, tall, (44, 40, 38))
        panes = max(2, int(wide / 18))
        for i in range(panes):
            a, b = x + 1.5 + i * (wide - 3) / panes, x + (i + 1) * (wide - 3) / panes
            for k in range(5):
                warm = self.random.uniform(.85, 1.1)
                self.box(a, 3 + (tall - 8) * k / 5, b, 3 + (tall - 8) * (k + 1) / 5,
                         tone((112, 104, 88), warm * (.7 + .12 * k)))
        if sign:
            self.box(x, tall - 6, x + wide, tall, sign)
        if awning:
            stripes = max(4, int(wide / 6))
            for i in range(stripes):
                a, b = x - 2 + i * (wide + 4) / stripes, x - 2 + (i + 1) * (wide + 4) / stripes
                self.box(a, tall - 3, b, tall + 6, awning if i % 2 else (238, 234, 226))
            self.box(x - 2, tall - 4.5, x + wide + 2, tall - 3, (40, 36, 34))

    def balcony(self, x, y, wide, rail=(52, 52, 56), slab=(214, 208, 198)):
        self.box(x, y - 3, x + wide, y, slab)
        self.box(x, y - 4.5, x + wide, y - 3, tone(slab, .5))
        self.box(x, y + 8, x + wide, y + 9.2, rail)
        for i in range(int(wide / 2.6)):
            self.box(x + i * 2.6, y, x + i * 2.6 + .9, y + 8, rail)
