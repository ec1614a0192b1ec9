"""What the parts of a car are made of.

Paint, glass, lamps and the number plate are materials of their own, because the game changes them. Everything else
shares one material, `details`, with one small picture per car: each swatch is a field of it, so that all parts that
never move are drawn at once.
"""
import io
import math

import numpy as np
from PIL import Image, ImageDraw, ImageFont

SIZE = 512                                    # of the picture, in pixels
FIELD = 16                                    # of a plain swatch
FONT = '/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf'

MATERIALS = {                                 # colour, roughness, metal, further glTF properties
    'paint': ('B01818', .32, .35, dict(extensions={'KHR_materials_clearcoat': {
        'clearcoatFactor': 1., 'clearcoatRoughnessFactor': .03}})),
    'glass': ('FFFFFF', .04, 0, dict(alphaMode='BLEND')),
    'lamp_front': ('E8EEF6', .12, 0, dict(emissiveFactor=[.95, .97, 1.])),
    'lamp_brake': ('C01414', .12, 0, dict(emissiveFactor=[.45, .01, .01])),
    'lamp_reverse': ('D8D8D8', .12, 0, dict(emissiveFactor=[.12, .12, .12])),
    'plate': ('E4E4DC', .4, 0, {}),
}
PLAIN = {                                     # colour, roughness, metal
    'accent': ('202022', .18, 0), 'trim': ('1E1E20', .62, 0), 'gloss': ('0C0C0D', .08, 0), 'gap': ('060606', .9, 0),
    'chrome': ('DDE0E4', .12, 1), 'metal': ('8A8C90', .35, 1), 'carbon': ('17181A', .3, .3),
    'under': ('141414', .95, 0), 'rim': ('C4C8CC', .28, .9), 'rim_dark': ('26272A', .35, .8),
    'rubber': ('141415', .85, 0), 'hub': ('3A3B3E', .4, .8), 'disc': ('8E8C88', .35, 1), 'caliper': ('C81E1E', .3, 0),
    'reflector': ('A8AEB6', .18, .9), 'amber': ('D06A08', .15, 0), 'red': ('7A0A0A', .12, 0),
    'dark_glass': ('07090B', .05, 0), 'blank': ('E4E4DC', .4, 0),
    'interior': ('2A2B2F', .8, 0), 'lining': ('46474B', .95, 0), 'seat': ('2A2526', .7, 0), 'stitch': ('8C1C1C', .7, 0),
    'helmet': ('E8C81C', .12, 0), 'suit': ('E4E6E8', .8, 0),
}
PATTERNS = {                                  # left, top, width, height in the picture
    'tyre': (0, 32, 512, 112), 'grille': (0, 144, 320, 176), 'dials': (320, 144, 192, 80),
    'lettering': (320, 224, 192, 32), 'badge': (320, 256, 64, 64),
}
NAMES = list(MATERIALS) + list(PLAIN) + list(PATTERNS)
ID = {name: i for i, name in enumerate(NAMES)}
PIXELS_PER_METRE = 500                        # of the grille, which repeats over any surface
GRILLES = {'honeycomb': (14, 24), 'slats': (16, 11), 'bars': (16, 16), 'mesh': (12, 12)}    # and their periods


def colour(hexadecimal):
    return tuple(int(hexadecimal[i:i + 2], 16) for i in (0, 2, 4))


def linear(hexadecimal):
    return [round((c / 255 / 12.92 if c <= 10 else ((c / 255 + .055) / 1.055) ** 2.4), 5) for c in colour(hexadecimal)]


def field(name):
    """(left, top, width, height) of a swatch in the picture."""
    if name in PATTERNS:
        return PATTERNS[name]
    i = list(PLAIN).index(name)
    per_row = SIZE // FIELD
    return i % per_row * FIELD, i // per_row * FIELD, FIELD, FIELD


def texture_corners(name, grille, corners, own):
    """Texture coordinates of a face. corners: positions with a normal in common; own: coordinates set by its maker."""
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


class Pictures:
    """Draws the two pictures of the material `details`: colour, and roughness with metal."""

    def __init__(self, car, brand, light=False):
        self.colour = Image.new('RGB', (SIZE, SIZE), (24, 24, 25))
        self.finish = Image.new('RGB', (SIZE, SIZE), (255, 160, 0))
        self.brand, self.light = brand, light
        for name, (shade, roughness, metal) in PLAIN.items():
            self.fill(name, car.get('colours', {}).get(name, shade), roughness, metal)
        for name, roughness in dict(tyre=.88, grille=.75, dials=.25, lettering=.15, badge=.15).items():
            self.fill(name, PLAIN['rubber'][0], roughness, 0)
        self.grille(car.get('grille', 'honeycomb'))
        if not light:
            self.tyre()
            self.dials(car.get('redline', 7), car.get('top_speed', 320))
            self.letters()

    def fill(self, name, shade, roughness, metal):
        """One finish for a whole field: the game reads it at the corners of triangles only."""
        left, top, width, height = field(name)
        area = (left, top, left + width - 1, top + height - 1)
        ImageDraw.Draw(self.colour).rectangle(area, colour(shade))
        ImageDraw.Draw(self.finish).rectangle(area, (255, round(roughness * 255), round(metal * 255)))

    def grille(self, kind):
        """Dark holes between bars with a lighter upper edge."""
        left, top, width, height = PATTERNS['grille']
        px, py = GRILLES[kind]
        x, y = np.meshgrid(np.arange(width) + .5, np.arange(height) + .5)
        if kind == 'honeycomb':
            def away(cx, cy):                 # distance from the middle of a hexagon
                u, v = np.abs((x - cx + px / 2) % px - px / 2), np.abs((y - cy + py / 2) % py - py / 2)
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
        """From the rim outwards: sidewall with the maker's name, shoulder, tread. Each half turn shows it once."""
        left, top, width, height = PATTERNS['tyre']
        draw = ImageDraw.Draw(self.colour)
        for y, shade in ((5, 30), (6, 13), (44, 30), (45, 13)):
            draw.line((left, top + y, left + width, top + y), (shade,) * 3)
        font = ImageFont.truetype(FONT, 19)
        for x, words in ((70, 'KESTRUM'), (310, 'GRIP ONE')):
            draw.text((left + x, top + 14), words, (128, 128, 124), font)
        tread = top + 56
        for x in range(0, width, 16):                          # blocks
            draw.line((left + x, tread - 8, left + x + 5, tread + 14), (8, 8, 8), 2)
            draw.line((left + x + 8, tread + 20, left + x + 14, tread + 38), (8, 8, 8), 2)
            draw.line((left + x, tread + 44, left + x + 5, tread + 56), (8, 8, 8), 2)
        for y in (16, 28, 42):                                 # grooves
            draw.rectangle((left, tread + y, left + width, tread + y + 2), (7, 7, 7))

    def dials(self, redline, top_speed):
        """Rev counter and speedometer, as they stand at idle."""
        left, top, width, height = PATTERNS['dials']
        big = Image.new('RGB', (width * 4, height * 4), (9, 10, 12))
        draw = ImageDraw.Draw(big)
        for middle, last, step, red, name in ((170, redline + 1, 1, redline, 'x1000'),
                                              (600, top_speed, 40, top_speed, 'km/h')):
            r = 140
            box = (middle - r, 165 - r, middle + r, 165 + r)
            draw.ellipse(box, (20, 22, 26), (150, 156, 164), 5)
            for i in range(int(last / step) + 1):
                a = math.radians(140 + 260 * i * step / last)
                c, s = math.cos(a), math.sin(a)
                ink = (230, 40, 30) if i * step >= red else (235, 238, 242)
                draw.line((middle + c * 118, 165 + s * 118, middle + c * 134, 165 + s * 134), ink, 7)
                draw.text((middle + c * 94, 165 + s * 94), str(i * step), ink, ImageFont.truetype(FONT, 26), 'mm')
            draw.text((middle, 250), name, (150, 156, 164), ImageFont.truetype(FONT, 20), 'mm')
            a = math.radians(140 + (260 * .9 / last if step == 1 else 0))
            draw.line((middle, 165, middle + math.cos(a) * 104, 165 + math.sin(a) * 104), (255, 70, 20), 9)
            draw.ellipse((middle - 18, 147, middle + 18, 183), (50, 52, 56))
        draw.text((385, 60), 'N', (90, 200, 120), ImageFont.truetype(FONT, 64), 'mm')
        self.colour.paste(big.resize((width, height), Image.LANCZOS), (left, top))

    def letters(self):
        """The maker's name for the tail, and the badge: its first letter in a ring."""
        for name, words, size, factor in (('lettering', ' '.join(self.brand.upper()), 88, 4),
                                          ('badge', self.brand[0], 150, 4)):
            left, top, width, height = PATTERNS[name]
            big = Image.new('RGB', (width * factor, height * factor), colour(PLAIN['gloss'][0]))
            draw = ImageDraw.Draw(big)
            middle = (width * factor / 2, height * factor / 2)
            if name == 'badge':
                draw.ellipse((8, 8, width * factor - 8, height * factor - 8), (14, 15, 18), (214, 218, 224), 18)
            font = ImageFont.truetype(FONT, size)
            while draw.textlength(words, font) > width * factor * .94:
                size -= 4
                font = ImageFont.truetype(FONT, size)
            draw.text(middle, words, (214, 218, 224), font, 'mm')
            self.colour.paste(big.resize((width, height), Image.LANCZOS), (left, top))

    def png(self, picture):
        if self.light:                        # seen from afar, plain fields do
            picture = picture.resize((SIZE // 8,) * 2, Image.BOX)
        data = io.BytesIO()
        picture.save(data, 'PNG', optimize=True)
        return data.getvalue()
