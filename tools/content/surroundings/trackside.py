#!/usr/bin/python3
"""Props shared by all tracks: boards, stands with people, gantries, posts: trackside.py FOLDER"""
import math
import pathlib
import sys

import numpy as np
from PIL import Image, ImageDraw, ImageFont

from shape import Shape, write

FONT = pathlib.Path(__file__).resolve().parents[3] / 'content/ui/fonts/Title.ttf'
FOLDER = 'Surroundings/Common/'
SIGNS, CROWD, PAINT, STEEL = (FOLDER + name for name in ('Signs', 'Crowd', 'Paint', 'Steel'))
CONCRETE = FOLDER + 'Concrete'
SIZE = 1024

# Banners by brand: ground, letters. All are makes of this game's own world.
BRANDS = [('TESSAVIN', '10141C', 'FF3B30'), ('KESTRUM', 'F4F1E8', '10141C'),
          ('TORVANE', '0B4FA8', 'FFFFFF'), ('AVERRO', 'C8102E', 'FFFFFF'),
          ('BRENNIC', '0E5A3A', 'F2E3B0'), ('MIZURO', 'FFFFFF', 'D3122A'),
          ('LIRENTO', 'F2B500', '15171C'), ('DRENNOK', '20242C', 'F2B500'),
          ('PELLARO', '8E1B2E', 'F7EBDD'), ('NORVIK', 'DCE3E8', '12385E'),
          ('MERCOURT', '14181F', 'C9D3DA'), ('ELLMARK', 'E4572E', '14181F')]
SHIRTS = ('B8202E', '28508E', 'E8E6DF', 'E0B030', '20242C', '5C80A8', '8A8F95', 'D9D2C0', '3E6B50',
          'C86038', 'E8E6DF', '30384A')
SKINS = ('E8C0A0', 'D09C78', 'A87250', '7A4E34', 'E0B08C')
HAIRS = ('2A1C14', '5A3A20', '14100E', 'A07840', '8A8580')


def rgb(code):
    return tuple(int(code[i:i + 2], 16) for i in (0, 2, 4))


def word(draw, box, text, colour, share=.62):
    """Letters that fill a box."""
    x0, y0, x1, y1 = box
    size = int((y1 - y0) * share)
    while True:
        font = ImageFont.truetype(str(FONT), size)
        left, top, right, bottom = draw.textbbox((0, 0), text, font=font)
        if right - left < (x1 - x0) * .88:
            break
        size -= 2
    draw.text(((x0 + x1 - left - right) / 2, (y0 + y1 - top - bottom) / 2), text, font=font,
              fill=colour)


def signs(path):
    sheet = Image.new('RGB', (SIZE, SIZE), (60, 62, 66))
    draw = ImageDraw.Draw(sheet)
    for i, (name, ground, letters) in enumerate(BRANDS):
        x, y = i % 2 * 512, i // 2 * 128
        draw.rectangle((x, y, x + 511, y + 127), fill=rgb(ground))
        draw.polygon([(x, y + 127), (x, y + 40), (x + 46, y + 127)], fill=rgb(letters))
        draw.polygon([(x + 511, y), (x + 511, y + 87), (x + 465, y)], fill=rgb(letters))
        word(draw, (x + 24, y, x + 488, y + 128), name, rgb(letters))
    for i in range(2):  # which way the road turns
        x, y = i * 256, 768
        draw.rectangle((x, y, x + 255, y + 127), fill=(244, 241, 232))
        for k in range(2):
            a = x + 26 + k * 112
            points = [(a, y + 14), (a + 44, y + 14), (a + 92, y + 64), (a + 44, y + 114),
                      (a, y + 114), (a + 48, y + 64)]
            if i == 0:
                points = [(2 * x + 255 - px, py) for px, py in points]
            draw.polygon(points, fill=(206, 22, 30))
    for i, metres in enumerate(('150', '100', '50')):
        x, y = 512 + i * 128, 768
        draw.rectangle((x, y, x + 127, y + 127), fill=(244, 241, 232))
        draw.rectangle((x + 6, y + 6, x + 121, y + 121), outline=(206, 22, 30), width=7)
        word(draw, (x + 8, y, x + 120, y + 128), metres, (16, 20, 28), .5)
    for x in range(8):  # a chequered band
        for y in range(2):
            draw.rectangle((x * 64, 896 + y * 64, x * 64 + 63, 896 + y * 64 + 63),
                           fill=((16, 18, 22), (240, 238, 232))[(x + y) % 2])
    draw.rectangle((512, 896, 767, 1023), fill=(9, 11, 15))  # a dark screen of lamps
    for x in range(512, 768, 8):
        for y in range(896, 1024, 8):
            draw.point((x + 4, y + 4), fill=(30, 34, 44))
    for i, colour in enumerate(('C8102E', '0B4FA8', 'F2B500', 'F4F1E8', '0E5A3A', '15171C',
                                'E4572E', '9AA3AB')):
        draw.rectangle((768 + i % 4 * 64, 896 + i // 4 * 64, 831 + i % 4 * 64, 959 + i // 4 * 64),
                       fill=rgb(colour))
    sheet.save(path, quality=92, subsampling=0)


def cell(x, y, wide, tall, edge=1.5):
    """UVs of a rectangle of the atlas, from the lower left corner on."""
    u0 = (x + edge) / SIZE
    u1 = (x + wide - edge) / SIZE
    v0 = 1 - (y + tall - edge) / SIZE
    v1 = 1 - (y + edge) / SIZE
    return (u0, v0), (u0, v1), (u1, v1), (u1, v0)


def banner(i):
    return cell(i % 2 * 512, i // 2 * 128, 512, 128)


COLOURS = {name: cell(768 + i % 4 * 64, 896 + i // 4 * 64, 64, 64, 20) for i, name in enumerate(
    ('red', 'blue', 'yellow', 'white', 'green', 'black', 'orange', 'grey'))}
SCREEN, CHEQUERS = cell(512, 896, 256, 128, 4), cell(0, 896, 512, 128)


def spectator(draw, random, x, top, light):
    """One figure from the hips up, in pixels of 1/3 cm; lit from the upper left."""
    def pick(colours):
        return np.array(rgb(colours[random.randint(len(colours))])) * light

    def paint(colour, shade=1.):
        return tuple(int(min(255, c * shade)) for c in colour) + (255,)

    def limb(points, colour, width):
        draw.line(points, fill=colour, width=width, joint='curve')
        for px, py in (points[0], points[-1]):
            draw.ellipse((px - width / 2, py - width / 2, px + width / 2, py + width / 2),
                         fill=colour)
    shirt, skin, hair = pick(SHIRTS), pick(SKINS), pick(HAIRS)
    half, head = random.uniform(46, 58), x + random.uniform(-8, 8)
    shoulder, hips = top + 92, top + 235
    draw.rectangle((x - half * .8, hips - 5, x + half * .8, hips + 300),
                   fill=paint(pick(('28344A', '22242A', '6A6252'))))
    limb([(head, top + 50), (x, shoulder)], paint(skin, .72), 28)
    outline = ((-.3, -14), (-.9, 0), (-1, 22), (-.78, 95), (-.84, 143), (.84, 143), (.78, 95),
               (1, 22), (.9, 0), (.3, -14), (0, 4))
    draw.polygon([(x + u * half, shoulder + v) for u, v in outline], fill=paint(shirt))
    draw.polygon([(x + u * half, shoulder + v) for u, v in outline[5:9] + ((.45, 50), (.1, 143))],
                 fill=paint(shirt, .74))
    cheering = random.uniform() < .2
    for side in (-1, 1):
        raised = cheering or random.uniform() < .08
        root = (x + side * half * .88, shoulder + 14)
        elbow = (root[0] + side * (30 if raised else 14), root[1] + (-52 if raised else 72))
        hand = (elbow[0] - side * (random.uniform(-12, 22) if raised else 42),
                elbow[1] - (68 if raised else random.uniform(-30, 36)))
        shade = 1 - .12 * side
        limb([root, elbow, hand], paint(skin, shade * .9), 21)
        limb([root, tuple(np.add(root, elbow) / 2)], paint(shirt, shade * .9), 30)
        if raised and random.uniform() < .2:
            draw.polygon([(hand[0] + u, hand[1] + v)
                          for u, v in ((0, 0), (0, -56), (76, -48), (72, 8))],
                         fill=paint(pick(SHIRTS[:4])))
    draw.ellipse((head - 28, top - 4, head + 28, top + random.choice((52, 52, 92))),
                 fill=paint(hair))
    draw.ellipse((head - 23, top + 10, head + 24, top + 70), fill=paint(skin, .8))
    draw.ellipse((head - 23, top + 10, head + 16, top + 66), fill=paint(skin))
    if random.uniform() < .3:  # a cap
        draw.pieslice((head - 29, top - 7, head + 29, top + 50), 180, 360, fill=paint(pick(SHIRTS)))
    draw.line([(head - 16, top + 35), (head + 16, top + 35)],
              fill=paint(skin, random.choice((.2, .62, .62))), width=7)


CROWD_WIDTH = 12.  # m
# Parts of the crowd's picture that nobody's arms reach out of.
GROUPS = ((0, 1 / 3), (1 / 3, .75), (.75, 1))


def crowd(path):
    """Two rows of spectators, tileable sideways, with a gap after each of the groups."""
    wide, tall, count = 4096, 512, 24
    image = Image.new('RGBA', (wide, tall), (70, 66, 66, 0))
    draw = ImageDraw.Draw(image)
    random = np.random.RandomState(6)
    for row in (0, 1):
        for i in range(count):
            x = (i + .5 * row + random.uniform(-.2, .2)) * wide / count
            top, seed = 105 + 60 * row + random.uniform(0, 50), random.randint(1 << 30)
            is_taken = random.uniform() < .9
            is_gap = any(abs((x / wide - end + .5) % 1 - .5) * wide < 105 for _, end in GROUPS)
            for shift in (-wide, 0, wide) if is_taken and not is_gap else ():
                spectator(draw, np.random.RandomState(seed), x + shift, top, .72 + .28 * row)
    Image.merge('RGBA', [band.resize((wide // 2, tall // 2), Image.LANCZOS)
                         for band in image.split()]).save(path, optimize=True)


GLASS = dict(colour=(.16, .30, .42), foot=.25)  # on white: the sky in a row of windows


def flat(shape, name, low, high, **more):
    """A box in one of the sheet's plain colours."""
    part = Shape().box(SIGNS, low, high, **more)
    for corners in part.parts.values():
        for i, (place, normal, _, shade) in enumerate(corners):
            corners[i] = (place, normal, COLOURS[name][0], shade)
    shape.place(part)


def board(shape, i, x, wide=6., tall=1.0, y=.25):
    """Leans a little, its front to the road."""
    shape.face(SIGNS, ((x + wide / 2, y, .06), (x + wide / 2, y + tall, -.06),
                       (x - wide / 2, y + tall, -.06), (x - wide / 2, y, .06)),
               banner(i % 12), (1, 1, 1))
    shape.face(SIGNS, ((x - wide / 2, y, .04), (x - wide / 2, y + tall, -.08),
                       (x + wide / 2, y + tall, -.08), (x + wide / 2, y, .04)),
               [COLOURS['grey'][0]] * 4, (.6,) * 3)


def panel(shape, half, low, high, z, uvs):
    """A sign with a grey back."""
    shape.face(SIGNS, ((half, low, z), (half, high, z), (-half, high, z), (-half, low, z)), uvs)
    shape.face(SIGNS, ((-half, low, z - .03), (-half, high, z - .03), (half, high, z - .03),
                       (half, low, z - .03)), [COLOURS['grey'][0]] * 4)


def boards(first):
    """Three in a row."""
    shape = Shape()
    for k in range(3):
        board(shape, first + k * 5, (k - 1) * 6.1)
    return {'500': shape}


def turn_board(i):
    """Tells from afar which way the road goes."""
    shape = Shape()
    panel(shape, 2.2, 1.3, 3.5, .05, cell(i * 256, 768, 256, 128))
    for x in (-1.7, 1.7):
        flat(shape, 'grey', (x - .06, -1, -.08), (x + .06, 3.4, 0))
    return {'400': shape, 'shadow': shape}


def brake_board(i):
    shape = Shape()
    panel(shape, .55, .9, 2.0, .03, cell(512 + i * 128, 768, 128, 128))
    flat(shape, 'grey', (-.05, -1, -.08), (.05, 1.9, 0))
    return {'200': shape}


def gantry(wide):
    """Over the start line. The dark screen in its middle is free for what a race writes there."""
    near, far = Shape(), Shape()
    half = wide / 2
    for side in (-1, 1):
        for x in (-.45, .45):
            for z in (-.45, .45):
                near.box(STEEL, (side * half + x - .06, -1, z - .06),
                         (side * half + x + .06, 7.4, z + .06), (.5,) * 3)
        for k in range(6):  # struts
            y = .2 + k * 1.15
            near.tube(STEEL, ((side * half - .45, y, -.45), (side * half + .45, y + 1.1, -.45)),
                      .035, 4, (.45,) * 3, caps=False)
            near.tube(STEEL, ((side * half + .45, y, .45), (side * half - .45, y + 1.1, .45)), .035,
                      4, (.45,) * 3, caps=False)
        flat(near, 'black', (side * half - .8, -1, -.8), (side * half + .8, .7, .8), taper=.1)
        flat(far, 'grey', (side * half - .5, -1, -.5), (side * half + .5, 7.4, .5))
    for shape in (near, far):
        flat(shape, 'black', (-half - .5, 5.9, -.5), (half + .5, 7.5, .5))
        flat(shape, 'red', (-half - .5, 5.75, -.54), (half + .5, 5.9, .54))
        flat(shape, 'red', (-half - .5, 7.5, -.54), (half + .5, 7.62, .54))
        for front in (-1, 1):  # the front looks back along the lap, to the grid
            z = front * .52

            def part(x0, x1, uvs, y0=5.95, y1=7.45):
                a, b = (x0, x1) if front < 0 else (x1, x0)
                shape.face(SIGNS, ((a, y0, z), (a, y1, z), (b, y1, z), (b, y0, z)), uvs)
            part(-3.6, 3.6, SCREEN)
            left = 3.9
            if wide > 21:
                part(-9.9, -3.9, banner(0))
                part(3.9, 9.9, banner(0))
                left = 10.1
            part(-half - .4, -left, CHEQUERS)
            part(left, half + .4, CHEQUERS)
    return {'120': near, '900': far, 'shadow': far}


def billboard(first):
    """A large sign with two brands."""
    shape = Shape()
    for i in (0, 1):
        y = 3.4 + i * 2.1
        shape.face(SIGNS, ((4.1, y, .2), (4.1, y + 2.05, .2), (-4.1, y + 2.05, .2), (-4.1, y, .2)),
                   banner(first + 5 * i))
    flat(shape, 'grey', (-4.2, 3.3, -.1), (4.2, 7.65, .17))
    for x in (-2.6, 2.6):
        flat(shape, 'grey', (x - .16, -3, -.2), (x + .16, 3.4, .1), without='bt')
    return {'700': shape, 'shadow': shape}


def footbridge(half=13.5, first=0):
    """People cross the lap on it; both its sides show a maker's name. The road runs along z."""
    shape = Shape()
    steps = 10

    def rise(x):
        return 6.1 + 1.5 * (1 - (x / half) ** 2)
    for k in range(steps):
        x0, x1 = -half + 2 * half * k / steps, -half + 2 * half * (k + 1) / steps
        for z, order in ((-1.5, 1), (1.5, -1)):
            p = ((x0, rise(x0), z), (x0, rise(x0) + 2.5, z), (x1, rise(x1) + 2.5, z),
                 (x1, rise(x1), z))
            t = (k / steps, (k + 1) / steps) if order > 0 else (1 - k / steps, 1 - (k + 1) / steps)
            if 2 <= k < 8:
                t = [(v - .2) / .6 for v in t]
                (u0, v0), (_, v1), (u1, _), _ = banner(first)
                uvs = [(u0 + (u1 - u0) * t[a], (v0, v1)[b])
                       for a, b in ((0, 0), (0, 1), (1, 1), (1, 0))]
            else:
                uvs = [COLOURS['red'][0]] * 4
            shape.face(SIGNS, p[::order], uvs[::order])
        shape.face(SIGNS, ((x0, rise(x0), -1.5), (x1, rise(x1), -1.5), (x1, rise(x1), 1.5),
                           (x0, rise(x0), 1.5)), [COLOURS['grey'][0]] * 4, (.4,) * 3)
        shape.face(SIGNS, ((x0, rise(x0) + 2.5, 1.5), (x1, rise(x1) + 2.5, 1.5),
                           (x1, rise(x1) + 2.5, -1.5), (x0, rise(x0) + 2.5, -1.5)),
                   [COLOURS['white'][0]] * 4)
    for side in (-1, 1):
        x = side * (half + 1.4)
        flat(shape, 'white', (x - 1.5, -3, -1.9), (x + 1.5, 9.4, 1.9), without='b')
        flat(shape, 'black', (x - 1.55, 1.2, -1.2), (x + 1.55, 8.2, 1.2), without='bt')
        flat(shape, 'red', (x - 1.7, 9.4, -2.1), (x + 1.7, 9.8, 2.1))
    return {'1000': shape, 'shadow': shape}


def stand(length=30., rows=9, roof=True):
    """Seats that rise to the back, and people on most of them. Its front looks to the road."""
    near, far, shadow = Shape(), Shape(), Shape()
    deep, rise = .85, .48
    back = -rows * deep
    half = length / 2
    for shape, step in ((near, 1), (far, 3)):
        flat(shape, 'blue', (-half, -1.5, -.02), (half, 1.5, .15), without='b')
        for row in range(0, rows, step):
            y, z = 1.4 + row * rise, -row * deep
            shape.face(CONCRETE, ((half, y, z), (half, y + rise * step, z - .05),
                                  (-half, y + rise * step, z - .05), (-half, y, z)),
                       ((0, 0), (0, .2), (length / 4, .2), (length / 4, 0)), (.55,) * 3)
            shape.face(CONCRETE,
                       ((half, y + rise * step, z), (half, y + rise * step, z - deep * step),
                        (-half, y + rise * step, z - deep * step), (-half, y + rise * step, z)),
                       ((0, 0), (0, .3), (length / 4, .3), (length / 4, 0)), (.7,) * 3)
            start = (row * .37) % 1
            u = length / CROWD_WIDTH
            tall = 1.5 if step == 1 else 1.9
            shape.face(CROWD,
                       ((half, y + rise * .6, z - .35), (half, y + rise * .6 + tall, z - .5),
                        (-half, y + rise * .6 + tall, z - .5), (-half, y + rise * .6, z - .35)),
                       ((start, 0), (start, 1), (start + u, 1), (start + u, 0)), (1,) * 3,
                       (0, .5, .8))
    top = 1.4 + rows * rise
    for shape in (near, far, shadow):
        flat(shape, 'white', (-half, -1.5, back - .3), (half, top + 1.1, back), without='b')
        for side in (-1, 1):
            x = side * half
            order = ((x, -1.5, 0), (x, 1.6, 0), (x, top + .4, back), (x, -1.5, back))
            shape.face(SIGNS, order[::-1] if side > 0 else order, [COLOURS['white'][0]] * 4,
                       (.9,) * 3, both=True)
        if roof:
            high = top + 4.2
            slab = Shape()
            slab.face(SIGNS, ((-half, high - .5, back - .8), (-half, high + .8, 1.2),
                              (half, high + .8, 1.2), (half, high - .5, back - .8)),
                      [COLOURS['white'][0]] * 4, (.95,) * 3, both=True)
            shape.place(slab)
            flat(shape, 'blue', (-half, high + .55, 1.15), (half, high + 1.0, 1.3))
            for x in np.linspace(-half + .4, half - .4, 5 if shape is near else 3):
                flat(shape, 'grey', (x - .13, 0, back - .55), (x + .13, high - .3, back - .3))
                if shape is near:
                    near.tube(STEEL, ((x, high - .5, back - .4), (x, high + .6, 1.)), .09, 4,
                              (.8,) * 3, caps=False)
    return {'130': near, '800': far, 'shadow': shadow}


def pits(bays=8):
    """Garages side by side, with a glazed floor above."""
    near, far = Shape(), Shape()
    wide = 6.
    half = bays * wide / 2
    for shape in (near, far):
        flat(shape, 'white', (-half, -1.5, -9), (half, 8.2, -.6), without='b')
        flat(shape, 'white', (-half, 4.6, -.6), (half, 7.0, -.45), without='bk', **GLASS)
        flat(shape, 'white', (-half - .4, 8.2, -9.4), (half + .4, 8.6, 1.2))
        flat(shape, 'red', (-half - .4, 8.25, 1.2), (half + .4, 8.55, 1.26))
        flat(shape, 'white', (-half - .2, 4.0, -.6), (half + .2, 4.5, .8))
        for i in range(bays):
            x = -half + (i + .5) * wide
            shape.face(SIGNS, ((x + 2.5, 0, -.57), (x + 2.5, 3.5, -.57), (x - 2.5, 3.5, -.57),
                               (x - 2.5, 0, -.57)),
                       [COLOURS[('red', 'grey', 'blue', 'grey', 'yellow')[i % 5]][0]] * 4,
                       ((.8,) * 3, (.35,) * 3, (.35,) * 3, (.8,) * 3))
            shape.face(SIGNS, ((x + 2.6, 3.58, -.5), (x + 2.6, 3.98, -.5), (x - 2.6, 3.98, -.5),
                               (x - 2.6, 3.58, -.5)), banner(i * 5 % 12))
    for i in range(bays + 1):
        x = -half + i * wide
        flat(near, 'grey', (x - .15, 0, -.6), (x + .15, 4.0, -.3))
        flat(near, 'white', (x - .06, 4.6, -.5), (x + .06, 7.0, -.38))
    return {'160': near, '900': far, 'shadow': far}


def fans(start, end):
    """A group of the crowd's picture, for behind a barrier. Lit from above,
    so that nobody turns black against the sun."""
    shape, half = Shape(), (end - start) * CROWD_WIDTH / 2
    # Heights in the picture; below the knees, trousers are drawn out to the ground.
    low, knee, high = .01, .06, .97
    for (y0, v0), (y1, v1) in (((-.1, low), (.46, knee)), ((.46, knee), (1.86, high))):
        shape.face(CROWD, ((half, y0, 0), (half, y1, 0), (-half, y1, 0), (-half, y0, 0)),
                   ((start, v0), (start, v1), (end, v1), (end, v0)), (.95,) * 3, (0, 1, .25))
    return {'170': shape}


def marshals():
    """A small hut with a flag."""
    shape = Shape()
    flat(shape, 'orange', (-1.1, -.6, -1.0), (1.1, 1.1, 0), without='b')
    flat(shape, 'white', (-1.3, 2.5, -1.25), (1.3, 2.65, .35))
    for x in (-1.05, 1.05):
        for z in (-.95, -.05):
            flat(shape, 'grey', (x - .05, 1.1, z - .05), (x + .05, 2.5, z + .05))
    flat(shape, 'grey', (1.25, -.5, -.05), (1.31, 4.4, .01))
    shape.face(SIGNS, ((1.3, 3.5, 0), (1.3, 4.35, 0), (2.55, 4.2, .15), (2.55, 3.4, .12)),
               [COLOURS['green'][0]] * 4, both=True)
    return {'350': shape, 'shadow': shape}


def flags():
    """A row of poles."""
    shape = Shape()
    for i, colour in enumerate(('red', 'white', 'blue', 'yellow', 'red')):
        x = (i - 2) * 3.
        flat(shape, 'grey', (x - .04, -1, -.04), (x + .04, 7.6, .04))
        previous = None
        for k in range(4):
            a = x + .04 + k * .62
            z = .16 * math.sin(k * 1.7 + i)
            here = ((a, 5.3 - .05 * k, z), (a, 7.4 - .05 * k, z))
            if previous:
                shape.face(SIGNS, (previous[0], previous[1], here[1], here[0]),
                           [COLOURS[colour][0]] * 4, (.85 + .15 * (k % 2),) * 3, both=True)
            previous = here
    return {'250': shape, 'shadow': shape}


def lights():
    """A tall post with lamps, for the paddock."""
    shape = Shape()
    shape.tube(STEEL, ((0, -1, 0), (0, 16, 0)), (.2, .11), 6, (.7,) * 3, caps=False)
    flat(shape, 'grey', (-1.6, 15.2, -.1), (1.6, 15.4, .1))
    for x in (-1.3, -.45, .45, 1.3):
        flat(shape, 'white', (x - .3, 15.3, .05), (x + .3, 15.9, .3))
    return {'350': shape, 'shadow': shape}


def tower():
    """From here one sees the whole start."""
    shape = Shape()
    flat(shape, 'white', (-3, -1.5, -3), (3, 13, 3), without='b')
    flat(shape, 'white', (-3.6, 13, -3.6), (3.6, 16, 3.6), **GLASS)
    flat(shape, 'white', (-4, 16, -4), (4, 16.5, 4))
    flat(shape, 'red', (-3.05, 10.9, -3.05), (3.05, 11.5, 3.05))
    for side in (0, 90, 180, 270):
        face = Shape().face(SIGNS, ((2.8, 8.8, 3.05), (2.8, 10.2, 3.05), (-2.8, 10.2, 3.05),
                                    (-2.8, 8.8, 3.05)), banner(0))
        shape.place(face, turn=side)
    shape.tube(STEEL, ((0, 16, 0), (0, 22, 0)), (.1, .03), 4, (.7,) * 3, caps=False)
    return {'900': shape, 'shadow': shape}


def start_lamp():
    """One of five that hang from the gantry; it shines to -z, where the cars wait."""
    shape, lamp = Shape(), FOLDER + 'StartLamp'
    rim = [(.30 * math.sin(2 * math.pi * k / 12), .30 * math.cos(2 * math.pi * k / 12), 0)
           for k in range(12)]
    for k in range(12):
        shape.face(lamp, ((0, 0, -.03), rim[k], rim[(k + 1) % 12]), ((0, 0),) * 3, (1,) * 3)
    return {'lamp': shape}


def lamp_box():
    shape = Shape()
    for x in range(-2, 3):
        flat(shape, 'black', (x * .85 - .38, -.38, .02), (x * .85 + .38, .38, .3))
        flat(shape, 'grey', (x * .85 - .03, .38, .1), (x * .85 + .03, .7, .16))
    return {'box': shape}


def rail_post():
    shape = Shape().box(STEEL, (-.05, -.6, -.09), (.05, .95, .02), (.55,) * 3, without='b')
    return {'90': shape}


def main():
    folder = pathlib.Path(sys.argv[1])
    signs(folder / 'Signs.jpg')
    crowd(folder / 'Crowd.png')
    (folder / 'Signs.yaml').write_text('baseColorMap: %s\nsmoothness: 0.25\n' % SIGNS)
    (folder / 'Crowd.yaml').write_text(
        'baseColorMap: %s\nsmoothness: 0.05\ncutout: 0.4\ntiled: true\n' % CROWD)
    made = {'Boards1': boards(0), 'Boards2': boards(1), 'Boards3': boards(2), 'Boards4': boards(3),
            'TurnLeft': turn_board(0), 'TurnRight': turn_board(1),
            'Brake150': brake_board(0), 'Brake100': brake_board(1), 'Brake50': brake_board(2),
            'RailPost': rail_post(), 'StartLamp': start_lamp(), 'LampBox': lamp_box(),
            'Gantry': gantry(24.), 'NarrowGantry': gantry(17.),
            'Stand': stand(), 'OpenStand': stand(24., 6, False), 'Footbridge': footbridge(),
            'Billboard1': billboard(0), 'Billboard2': billboard(3), 'Billboard3': billboard(6),
            **{'Fans%d' % (i + 1): fans(*group) for i, group in enumerate(GROUPS)},
            'Pits': pits(), 'Marshals': marshals(), 'Flags': flags(), 'Lights': lights(),
            'Tower': tower()}
    for name, forms in made.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
