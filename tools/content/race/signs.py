"""Draws the race overlay textures and the cabin's small gauges: signs.py FOLDER. Shapes are
polygons in a square from 0 to 1, y down."""
import math
import pathlib
import sys

from PIL import Image, ImageDraw

FINE = 4  # drawn so many times as large, for smooth edges


def box(left, top, right, bottom):
    return [(left, top), (right, top), (right, bottom), (left, bottom)]


def star(corners, outer, inner):
    radii = [outer, inner] * corners
    return [(0.5 + r * math.sin(math.pi * i / corners), 0.5 - r * math.cos(math.pi * i / corners))
            for i, r in enumerate(radii)]


def stripes(upright, *colours):
    edges = [i / len(colours) for i in range(len(colours))]
    return [(colour, box(edge, 0, 1, 1) if upright else box(0, edge, 1, 1))
            for colour, edge in zip(colours, edges)]


def cross(ground, colour):
    return [(ground, box(0, 0, 1, 1)), (colour, box(0.3, 0, 0.44, 1)),
            (colour, box(0, 0.4, 1, 0.6))]


DISC = star(32, 0.48, 0.48)
CHEVRON = [(0.5, 0.06), (0.96, 0.56), (0.96, 0.94), (0.5, 0.44), (0.04, 0.94), (0.04, 0.56)]
ARROWHEAD = [(0.5, 0.04), (0.92, 0.96), (0.5, 0.72), (0.08, 0.96)]
MARKS = {
    'Chevron': [('white', CHEVRON)],
    'Arrowhead': [('white', ARROWHEAD)],
    'Disc': [('white', DISC)],
    'Box': [('white', box(0, 0, 1, 0.07)), ('white', box(0, 0, 0.07, 0.6)),
            ('white', box(0.93, 0, 1, 0.6))],
    'Chequer': [('white' if (x + y) % 2 else '#14171B', box(x / 8, y / 2, (x + 1) / 8, (y + 1) / 2))
                for y in range(2) for x in range(8)],
}
FLAGS = {
    'Austria': stripes(False, '#C8102E', 'white', '#C8102E'),
    'Belgium': stripes(True, 'black', '#FDDA24', '#EF3340'),
    'Denmark': cross('#C8102E', 'white'),
    'Finland': cross('white', '#002F6C'),
    'France': stripes(True, '#0055A4', 'white', '#EF4135'),
    'Germany': stripes(False, 'black', '#DD0000', '#FFCE00'),
    'Ireland': stripes(True, '#169B62', 'white', '#FF883E'),
    'Italy': stripes(True, '#009246', 'white', '#CE2B37'),
    'Netherlands': stripes(False, '#AE1C28', 'white', '#21468B'),
    'Nigeria': stripes(True, '#008751', 'white', '#008751'),
    'Poland': stripes(False, 'white', '#DC143C'),
    'Sweden': cross('#006AA7', '#FECC02'),
}


def badge(colour, shape):
    return [(colour, DISC), ('white', [(0.2 + 0.6 * x, 0.2 + 0.6 * y) for x, y in shape])]


TEAMS = {
    'Quillon': badge('#D9362F', CHEVRON),
    'Harrowby': badge('#1F6F9B', star(4, 0.6, 0.18)),
    'Brisker': badge('#2B9A5A', ARROWHEAD),
    'Tamsin': badge('#E08A00', star(8, 0.58, 0.34)),
    'Veldane': badge('#6B3BC0', star(2, 0.58, 0.36)),
    'Corrow': badge('#14171B',
                    [(0.62, 0), (0.15, 0.58), (0.45, 0.58), (0.38, 1), (0.85, 0.42), (0.55, 0.42)]),
}


def sector(first, last, inner):
    """Part of a gauge's scale, between two angles in degrees clockwise from the top."""
    angles = [math.radians(first + (last - first) * i / 6) for i in range(7)]

    def arc(radius):
        return [(0.5 + radius * math.sin(a), 0.5 - radius * math.cos(a)) for a in angles]

    return arc(0.42) + arc(inner)[::-1]


def gauge(red_zone, *symbol):
    ticks = [('white', sector(angle - 4, angle + 4, 0.35 if angle % 80 else 0.30))
             for angle in range(-80, 81, 40)]
    return [('#D6DAE0', DISC), (DIAL, star(32, 0.455, 0.455)), ('#FF3224', sector(*red_zone, 0.34)),
            *ticks, *symbol]


DIAL = '#181B20'
GAUGES = {
    'Fuel': gauge((-80, -40), ('white', box(0.39, 0.62, 0.56, 0.86)),
                  (DIAL, box(0.42, 0.65, 0.53, 0.72)), ('white', box(0.59, 0.66, 0.63, 0.83)),
                  ('white', box(0.56, 0.8, 0.6, 0.83))),
    'Heat': gauge((40, 80), ('white', box(0.47, 0.6, 0.53, 0.8)),
                  ('white', box(0.44, 0.77, 0.56, 0.87)), ('white', box(0.53, 0.63, 0.6, 0.66)),
                  ('white', box(0.53, 0.7, 0.6, 0.73))),
}


def draw(path, size, shapes):
    width, height = (FINE * side for side in size)
    picture = Image.new('RGBA', (width, height), (255, 255, 255, 0))
    for colour, points in shapes:
        ImageDraw.Draw(picture).polygon([(x * width, y * height) for x, y in points], fill=colour)
    path.parent.mkdir(parents=True, exist_ok=True)
    # Band by band, so that what is clear stays white and leaves no dark fringe.
    Image.merge('RGBA', [band.reduce(FINE) for band in picture.split()]).save(path, optimize=True)


for folder, size, pictures in (('', (128, 128), MARKS), ('Flags', (72, 48), FLAGS),
                               ('Teams', (64, 64), TEAMS), ('Gauges', (64, 64), GAUGES)):
    for name, shapes in pictures.items():
        draw(pathlib.Path(sys.argv[1], folder, name + '.png'), size, shapes)
