"""A car's materials.

Paint, glass, lamps and the number plate are materials of their own, because the game changes them.
Everything else shares one material, `details`, with one small texture atlas per car: each swatch is
a cell of it, so that all parts that never move take one draw call.
"""
import contextlib
import io
import math

import numpy as np
from PIL import Image, ImageDraw, ImageFont

SIZE = 512  # of the picture, in pixels
FINER = 4  # how much larger patterns are drawn
FIELD = 16  # of a plain swatch
FONT = 'content/ui/fonts/Title.ttf'
SILVER = (214, 218, 224)

MATERIALS = {  # colour, roughness, metal, further glTF properties
    'paint': ('B01818', .32, .35, dict(extensions={'KHR_materials_clearcoat': {
        'clearcoatFactor': 1., 'clearcoatRoughnessFactor': .03}})),
    'glass': ('FFFFFF', .04, 0, dict(alphaMode='BLEND')),
    'lamp_front': ('E8EEF6', .12, 0, dict(emissiveFactor=[.95, .97, 1.])),
    'lamp_brake': ('C01414', .12, 0, dict(emissiveFactor=[.45, .01, .01])),
    'lamp_reverse': ('D8D8D8', .12, 0, dict(emissiveFactor=[.12, .12, .12])),
    'plate': ('FFFFFF', .4, 0, {}),
}
PLAIN = {  # colour, roughness, metal
    'accent': ('202022', .18, 0), 'trim': ('27272A', .75, 0), 'gloss': ('0C0C0D', .08, 0),
    'gap': ('060606', .9, 0), 'chrome': ('DDE0E4', .12, .8), 'metal': ('8A8C90', .35, .7),
    'carbon': ('212226', .62, .2), 'under': ('141414', .95, 0), 'rim': ('C4C8CC', .3, .55),
    'rim_dark': ('45474D', .3, .5), 'rubber': ('141415', .85, 0), 'hub': ('3A3B3E', .4, .8),
    'disc': ('8E8C88', .35, 1), 'caliper': ('C81E1E', .3, 0), 'reflector': ('A8AEB6', .18, .9),
    'amber': ('D06A08', .15, 0), 'red': ('520708', .12, 0), 'dark_glass': ('07090B', .05, 0),
    'border': ('0C0C0D', .08, 0), 'lens': ('FAFCFF', .3, 0), 'livery': ('ECEAE2', .18, 0),
    'interior': ('34353A', .8, 0), 'lining': ('85858A', .95, 0), 'seat': ('2A2526', .7, 0),
    'stitch': ('8C1C1C', .7, 0),
}
PATTERNS = {  # left, top, width, height in the picture
    'tyre': (0, 32, 512, 112), 'grille': (0, 144, 320, 176), 'lettering': (320, 144, 192, 32),
    'badge': (320, 176, 64, 64), 'screen': (320, 256, 192, 96), 'number': (0, 320, 256, 56),
    'dials': (0, 376, 408, 136),
    'cabin_side': (0, 376, 272, 136),
    'cabin_end': (272, 376, 136, 136),  # in closed opponents, in place of dials
    'helmet_side': (320, 256, 64, 96),
    'helmet_front': (384, 256, 64, 96),  # and in place of the screen
    'helmet_rear': (448, 256, 64, 96),
}
CABIN_VIEWS = {  # what they show: from, to, low and high, m from the driver's head
    'cabin_side': (-1.1, 1.7, -.45, .25),  # from the nose to the tail
    'cabin_end': (-.8, .8, -.45, .25),  # from left to right, counted from the car's middle
}
NAMES = list(MATERIALS) + list(PLAIN) + list(PATTERNS)
ID = {name: i for i, name in enumerate(NAMES)}
PIXELS_PER_METRE = 500  # of the grille, which repeats over any surface
# The grilles and their periods in pixels.
GRILLES = {'honeycomb': (14, 24), 'slats': (16, 11), 'bars': (16, 16), 'mesh': (12, 12)}


def colour(hexadecimal):
    return tuple(int(hexadecimal[i:i + 2], 16) for i in (0, 2, 4))


def linear(hexadecimal):
    return [round((c / 255 / 12.92 if c <= 10 else ((c / 255 + .055) / 1.055) ** 2.4), 5)
            for c in colour(hexadecimal)]


def field(name):
    """(left, top, width, height) of a swatch in the picture."""
    if name in PATTERNS:
        return PATTERNS[name]
    i = list(PLAIN).index(name)
    per_row = SIZE // FIELD
    return i % per_row * FIELD, i // per_row * FIELD, FIELD, FIELD


def texture_corners(name, grille, corners, own):
    """Texture coordinates of a face. corners: positions with a normal in common;
    own: coordinates set by its maker."""
    left, top, width, height = field(name)
    if name == 'grille':
        period = GRILLES[grille]
        flat = [(a * PIXELS_PER_METRE, b * PIXELS_PER_METRE) for a, b in corners]
        start = [math.floor(min(p[k] for p in flat) / period[k]) * period[k] for k in (0, 1)]
        at = [(left + min(a - start[0], width), top + min(b - start[1], height)) for a, b in flat]
    elif name in PATTERNS:
        at = [(left + a * width, top + (1 - b) * height) for a, b in own]
    else:
        at = [(left + width / 2, top + height / 2)] * len(corners)
    return [(a / SIZE, b / SIZE) for a, b in at]


def write(draw, middle, words, ink, size, widest=9999):
    font = ImageFont.truetype(FONT, size)
    size = min(size, int(size * widest / draw.textlength(words, font)))
    draw.text(middle, words, ink, ImageFont.truetype(FONT, size), 'mm')


class Pictures:
    """Draws the two pictures of the material `details`: colour, and roughness with metal."""

    def __init__(self, car, name, light=False):
        self.colour = Image.new('RGB', (SIZE, SIZE), (24, 24, 25))
        self.finish = Image.new('RGB', (SIZE, SIZE), (255, 160, 0))
        (self.brand, self.model), self.light = name.split('_'), light
        for swatch, (shade, roughness, metal) in PLAIN.items():
            self.fill(swatch, car.get('colours', {}).get(swatch, shade), roughness, metal)
        for swatch in PATTERNS:
            roughness = .15 if swatch in ('lettering', 'badge') else .95
            self.fill(swatch, PLAIN['rubber'][0], roughness, 0)
        self.grille(car.get('grille', 'honeycomb'))
        self.letters()
        self.number = self.number_plate()
        if not light:
            self.tyre()
            self.dials(car['redline'], car['top_speed'])
            self.screen()

    @contextlib.contextmanager
    def drawing(self, swatch, ground):
        """Of a field, larger than it ends up, which smooths the edges.
        Gives a pen, a width and a height."""
        left, top, width, height = PATTERNS[swatch]
        big = Image.new('RGB', (width * FINER, height * FINER), ground)
        yield (ImageDraw.Draw(big), *big.size)
        self.colour.paste(big.resize((width, height), Image.LANCZOS), (left, top))

    def fill(self, name, shade, roughness, metal):
        """One finish for a whole field: the game reads it at the corners of triangles only."""
        left, top, width, height = field(name)
        area = (left, top, left + width - 1, top + height - 1)
        ImageDraw.Draw(self.colour).rectangle(area, colour(shade))
        finish = (255, round(roughness * 255), round(metal * 255))
        ImageDraw.Draw(self.finish).rectangle(area, finish)

    def grille(self, kind):
        """Dark holes between bars with a lighter upper edge."""
        left, top, width, height = PATTERNS['grille']
        px, py = GRILLES[kind]
        x, y = np.meshgrid(np.arange(width) + .5, np.arange(height) + .5)
        if kind == 'honeycomb':
            def away(cx, cy):  # distance from the middle of a hexagon
                u = np.abs((x - cx + px / 2) % px - px / 2)
                v = np.abs((y - cy + py / 2) % py - py / 2)
                return np.maximum(u, u * .5 + v * .866)
            bar = np.clip((np.minimum(away(0, 0), away(px / 2, py / 2)) - px * .36) / 1.2, 0, 1)
        elif kind == 'slats':
            bar = np.clip(1.6 - np.abs((y % py) - 3) * .8, 0, 1)
        elif kind == 'bars':
            bar = np.clip(3.4 - np.abs((x % px) - px / 2), 0, 1)
        else:
            u, v = (x + y) % px, (x - y) % px
            bar = np.clip(1.8 - np.minimum(np.minimum(u, px - u), np.minimum(v, px - v)), 0, 1)
        shade = (5 + bar * 40)[..., None] * np.array([1, 1, 1.05])
        self.colour.paste(Image.fromarray(shade.astype(np.uint8)), (left, top))

    def tyre(self):
        """From the rim outwards: sidewall with the maker's name, shoulder, tread.
        Each half turn shows it once."""
        left, top, width, _ = PATTERNS['tyre']
        draw = ImageDraw.Draw(self.colour)
        for y, shade in ((5, 30), (6, 13), (44, 30), (45, 13)):
            draw.line((left, top + y, left + width, top + y), (shade,) * 3)
        font = ImageFont.truetype(FONT, 17)
        for x, words in ((70, 'KESTRUM'), (310, 'GRIP ONE')):
            draw.text((left + x, top + 14), words, (128, 128, 124), font)
        tread = top + 56
        for x in range(0, width, 16):  # blocks
            draw.line((left + x, tread - 8, left + x + 5, tread + 14), (8, 8, 8), 2)
            draw.line((left + x + 8, tread + 20, left + x + 14, tread + 38), (8, 8, 8), 2)
            draw.line((left + x, tread + 44, left + x + 5, tread + 56), (8, 8, 8), 2)
        for y in (16, 28, 42):  # grooves
            draw.rectangle((left, tread + y, left + width, tread + y + 2), (7, 7, 7))

    def dials(self, redline, top_speed):
        """The faces of rev counter and speedometer; the game adds needles,
        gear and shift lights."""
        with self.drawing('dials', (9, 10, 12)) as (draw, width, height):
            r, y = height * .47, height / 2
            speed_step = 40 if top_speed <= 280 else 80
            rpm_step = 1 if redline < 12 else 2
            for x, last, step, red, unit in ((width * .27, redline + 1, rpm_step, redline, 'RPM'),
                                             (width * .73, top_speed, speed_step, 999, 'KM/H')):
                def at(value, out):
                    a = math.radians(140 + 260 * value / last)
                    return x + math.cos(a) * r * out, y + math.sin(a) * r * out
                draw.ellipse((x - r, y - r, x + r, y + r), (24, 27, 32), SILVER, 10)
                for k in range(last * 2 // step + 1):
                    value = k * step / 2
                    ink = (255, 50, 36) if value >= red else (255, 255, 255)
                    draw.line((at(value, .86 if k % 2 else .80), at(value, .93)), ink,
                              7 if k % 2 else 12)
                    if k % 2 == 0:
                        write(draw, at(value, .62), '%d' % value, ink, 54, r * .36)
                write(draw, (x, y + r * .66), unit, SILVER, 36)

    def write_dials(self, path):
        """The game lays them over the model's, unlit, as if they had a backlight."""
        left, top, width, height = PATTERNS['dials']
        dials = self.colour.crop((left, top, left + width, top + height))
        dials.quantize(48).save(path, optimize=True)

    def screen(self):
        """Between the seats: a lap on a map."""
        with self.drawing('screen', (16, 36, 48)) as (draw, width, height):
            lap = [(width * (.62 + math.cos(a) * (.25 + .05 * math.sin(3 * a))),
                    height * (.5 + math.sin(a) * (.30 + .09 * math.cos(2 * a + 1))))
                   for a in np.linspace(0, 2 * math.pi, 60)]
            draw.line(lap, (245, 243, 238), 14, 'curve')
            draw.regular_polygon((*lap[9], 28), 3, fill=(236, 46, 43))
            for row in range(4):
                draw.rounded_rectangle((30, 34 + row * 84, 170, 98 + row * 84), 12,
                                       (44, 74, 92) if row else (236, 46, 43))

    def cabin(self):
        """What closed opponents' windows show: seats before the daylight from the other side."""
        shade, seat, daylight = (10, 12, 15), (18, 19, 22), (62, 70, 78)
        shapes = dict(
            cabin_side=[((-.75, -.22, .22, .13), daylight), ((.32, -.22, 1.15, .13), daylight),
                        ((.10, -.60, .30, -.08), seat), ((.14, -.12, .25, .07), seat),
                        ((.92, -.60, 1.12, -.10), seat)],
            cabin_end=[((-.60, -.24, .60, .13), daylight),
                       *[((y - half, -.60, y + half, high), seat)
                         for y in (-.35, .35) for half, high in ((.22, -.10), (.12, .06))]])
        for swatch, (start, end, low, high) in CABIN_VIEWS.items():
            with self.drawing(swatch, shade) as (draw, width, height):
                for (x0, z0, x1, z1), ink in shapes[swatch]:
                    draw.rounded_rectangle(
                        ((x0 - start) / (end - start) * width, (high - z1) / (high - low) * height,
                         (x1 - start) / (end - start) * width, (high - z0) / (high - low) * height),
                        height * .06, ink)
            left, top, width, height = PATTERNS[swatch]
            self.finish.paste((255, round(PLAIN['dark_glass'][1] * 255), 0),
                              (left, top, left + width, top + height))

    def helmets(self, shade):
        """Of closed opponents' drivers, shaded like a ball that is lit from above.
        The side looks to the right."""
        visor = (44, 52, 64)
        shapes = dict(
            helmet_side=[((.58, .36, 1.0, .66), visor)],
            helmet_front=[((.42, .0, .58, .36), SILVER), ((.10, .36, .90, .66), visor)],
            helmet_rear=[((.42, .0, .58, 1.0), SILVER)])
        for swatch, marks in shapes.items():
            with self.drawing(swatch, colour(shade)) as (draw, width, height):
                for (x0, y0, x1, y1), ink in marks:
                    draw.rounded_rectangle((x0 * width, y0 * height, x1 * width, y1 * height),
                                           height * .06, ink)
            left, top, width, height = PATTERNS[swatch]
            y, x = np.mgrid[-1:1:height * 1j, -1:1:width * 1j]
            dome = np.sqrt(np.clip(1 - .7 * (x * x + y * y), 0, 1))
            light = np.clip(.2 + .8 * dome - .45 * y, .25, 1)
            area = left, top, left + width, top + height
            lit = np.array(self.colour.crop(area)) * light[..., None]
            self.colour.paste(Image.fromarray(lit.astype(np.uint8)), area)
            self.finish.paste((255, 80, 0), area)

    def letters(self):
        """The maker's name for the tail, and the badge: its first letter in a ring."""
        with self.drawing('lettering', colour(PLAIN['gloss'][0])) as (draw, width, height):
            write(draw, (width / 2, height / 2), ' '.join(self.brand.upper()), SILVER, 110,
                  width * .94)
        with self.drawing('badge', colour(PLAIN['gloss'][0])) as (draw, width, height):
            draw.ellipse((8, 8, width - 8, height - 8), (14, 15, 18), SILVER, 18)
            write(draw, (width / 2, height / 2), self.brand[0], SILVER, 150)

    def number_plate(self):
        """As the car leaves the works. Returns it as a picture of its own too."""
        with self.drawing('number', (16, 16, 18)) as (draw, width, height):
            draw.rounded_rectangle((10, 10, width - 10, height - 10), 18, (232, 231, 224))
            for k in range(0, 5, 2):  # a kerb
                draw.rectangle((10, 10 + (height - 20) * k / 5, 64,
                                10 + (height - 20) * (k + 1) / 5), (214, 40, 36))
            write(draw, (width / 2 + 28, height / 2), self.model.upper(), (20, 23, 27), 170,
                  width * .84)
        left, top, width, height = PATTERNS['number']
        return self.colour.crop((left, top, left + width, top + height))

    def png(self, picture):
        # Finishes are plain fields.
        shrink = 4 if picture is self.finish else 2 if self.light else 1
        data = io.BytesIO()
        picture.reduce(shrink).save(data, 'PNG', optimize=True)
        return data.getvalue()
