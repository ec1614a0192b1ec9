#!/usr/bin/python3
"""Houses, chapel and mills of the green hills: village.py FOLDER"""
import math
import pathlib
import sys

import numpy as np

from facade import Sheet, rgb, tone
from shape import Shape, unit, write

FOLDER = 'Surroundings/GreenLands/'
WALLS, ROOF, COMMON = FOLDER + 'Village', 'Surroundings/Common/Tiles', 'Surroundings/Common/'
PX = 26  # pixels a metre
TILES = ((.34, .135, .075), (.27, .11, .07), (.16, .15, .15))
STYLES = [  # wall, shutters, timber
    ('F0E9DA', '3E6B58', '8A5A34'), ('E8D8B4', '7A3B2E', '6B4A2F'),
    ('D9DDD6', '2F4F73', '5A4632'), ('F2E2D2', '5B6B3A', '7B4E30')]


def cottage_front(front, i):
    wall, shutter, wood = (rgb(colour) for colour in STYLES[i])
    front.wall(wall, tone(wall, .62))
    if i % 2:  # timber above
        front.box(0, front.tall * .52, front.wide, front.tall, wood)
        for k in range(int(front.wide / 5)):
            front.box(k * 5, front.tall * .52, k * 5 + 1, front.tall, tone(wood, .7))
        front.box(0, front.tall * .50, front.wide, front.tall * .535, tone(wood, .6))
    for k, x in enumerate((22, 78, 178, 226)):
        front.window(x, 30, 20, 27, shutters=shutter)
        front.window(x, 30 + front.tall * .5, 20, 26, shutters=shutter)
    front.window(128, 30 + front.tall * .5, 20, 26, shutters=shutter)
    front.door(126, 24, 54, tone(shutter, .9))


def cottage_gable(front, i):
    wall, shutter, wood = (rgb(colour) for colour in STYLES[i])
    front.wall(wall, tone(wall, .62))
    if i % 2:
        front.box(0, front.tall * .52, front.wide, front.tall, wood)
        for k in range(int(front.wide / 5)):
            front.box(k * 5, front.tall * .52, k * 5 + 1, front.tall, tone(wood, .7))
    for x in (36, 140):
        front.window(x, 30, 20, 27, shutters=shutter)
        front.window(x, 30 + front.tall * .5, 20, 26, shutters=shutter)


def chapel_side(front):
    front.wall(rgb('F4F0E6'), rgb('B8B0A0'))
    for x in (40, 110, 180):
        front.window(x, 46, 16, 60, rgb('D8D0C0'), glass=(46, 58, 88), curtain=0)
        front.polygon([(x, 105), (x + 8, 118), (x + 16, 105)], (46, 58, 88))


def chapel_tower(front):
    front.wall(rgb('F4F0E6'), rgb('B8B0A0'))
    front.door(40, 26, 62, rgb('5A3A22'))
    front.window(45, 150, 16, 30, rgb('D8D0C0'), glass=(30, 28, 30), curtain=0)
    front.window(45, 250, 16, 34, rgb('D8D0C0'), glass=(30, 28, 30), curtain=0)
    front.polygon([(53 + 15 * math.cos(a), 215 + 15 * math.sin(a))
                   for a in np.linspace(0, 2 * math.pi, 24)], rgb('F8F6F0'))
    front.box(52, 214, 54, 226, (30, 30, 34))
    front.box(52, 214, 62, 216, (30, 30, 34))


def barn_side(front):
    wood = rgb('7A3B28')
    front.wall(wood, rgb('8A8478'))
    for k in range(int(front.wide / 6)):
        front.box(k * 6, 8, k * 6 + 1, front.tall, tone(wood, .72))
    front.box(100, 0, 166, 84, rgb('E8E0D0'))
    front.box(104, 0, 162, 80, tone(wood, .85))
    front.polygon([(104, 0), (110, 0), (162, 80), (156, 80)], rgb('E8E0D0'))
    front.polygon([(162, 0), (156, 0), (104, 80), (110, 80)], rgb('E8E0D0'))


def rubble(front):
    front.wall(rgb('9C9486'))
    for y in range(0, front.tall, 9):
        x = -front.random.uniform(0, 14)
        while x < front.wide:
            wide = front.random.uniform(10, 22)
            front.box(max(0, x) + .6, y + .6, min(front.wide, x + wide) - .6,
                      min(front.tall, y + 9) - .6,
                      tone(rgb('B0A898'), front.random.uniform(.72, 1.12)))
            x += wide


def boards(front, colour):
    front.wall(rgb(colour), rgb('8A8A88'))
    for k in range(int(front.tall / 5)):
        front.box(0, 6 + k * 5, front.wide, 6.9 + k * 5, tone(rgb(colour), .78))
    for x in (0, front.wide - 4):
        front.box(x, 0, x + 4, front.tall, rgb('F2EFE8'))
    for x in (26, 150):
        front.window(x, 34, 26, 28, rgb('F6F4EE'))
    front.door(90, 24, 60, rgb('F2EFE8'))


def sheet():
    """Each style has a long front of 10 m and a gable of 7.5 m, both 5.6 m high."""
    made = Sheet(1024, 3)
    for i in range(len(STYLES)):
        made.add('long%d' % i, int(10 * PX), int(5.6 * PX), lambda f, i=i: cottage_front(f, i))
        made.add('gable%d' % i, int(7.5 * PX), int(5.6 * PX), lambda f, i=i: cottage_gable(f, i))
    for name, colour in (('red', '9E2A22'), ('yellow', 'D9A441'), ('blue', '3B6A8F')):
        made.add('boards' + name, 210, 88, lambda f, colour=colour: boards(f, colour))
    made.add('chapel', 230, 150, chapel_side)
    made.add('barn', 266, 150, barn_side)
    made.add('tower', 106, 330, chapel_tower)
    made.add('stone', 256, 200, rubble)
    made.add('wood', 128, 128, lambda f: [f.wall(rgb('6E4B30'))]
             + [f.box(k * 8, 0, k * 8 + 1.2, 128, rgb('4A3220')) for k in range(16)])
    made.add('white', 64, 64, lambda f: f.wall(rgb('F2EEE4')))
    made.add('dark', 64, 64, lambda f: f.wall(rgb('2A2622')))
    return made


def walls(shape, cells, low, high, foot=2.5):
    """Four walls; cells: of front, right, back and left.
    Their lowest row goes on into the ground."""
    (x0, y0, z0), (x1, y1, z1) = low, high
    corners = ((x1, z1), (x0, z1), (x0, z0), (x1, z0))
    for i, cell in enumerate(cells):
        a, b = corners[i], corners[(i + 1) % 4]
        shape.face(WALLS, ((a[0], y0, a[1]), (a[0], y1, a[1]), (b[0], y1, b[1]), (b[0], y0, b[1])),
                   cell, ((.62,) * 3, (1,) * 3, (1,) * 3, (.62,) * 3))
        dark = [cell[0]] * 4
        shape.face(WALLS, ((a[0], y0 - foot, a[1]), (a[0], y0, a[1]), (b[0], y0, b[1]),
                           (b[0], y0 - foot, b[1])), dark, (.45,) * 3)


def gabled(shape, made, low, high, rise, colour, gable, over=.5):
    """A roof whose ridge runs from left to right, with the walls below its ends."""
    (x0, _, z0), (x1, y, z1) = low, high
    middle = (z0 + z1) / 2
    slope = math.hypot(rise, (z1 - z0) / 2)
    drop = rise * over / ((z1 - z0) / 2)
    for side, z in ((1, z1 + over), (-1, z0 - over)):
        places = ((x1 + over, y - drop, z), (x1 + over, y + rise, middle),
                  (x0 - over, y + rise, middle), (x0 - over, y - drop, z))
        uvs = ((0, 0), (0, slope / 2), ((x1 - x0 + 2 * over) / 2, slope / 2),
               ((x1 - x0 + 2 * over) / 2, 0))
        order = slice(None) if side > 0 else slice(None, None, -1)
        shape.face(ROOF, places[order], uvs[order], colour)
        shape.face(ROOF, [(p[0], p[1] - .12, p[2]) for p in places[order]][::-1], uvs[order][::-1],
                   tuple(c * .35 for c in colour))
    for x, order in ((x0, 1), (x1, -1)):
        shape.face(WALLS, ((x, y, z1), (x, y + rise, middle), (x, y, z0))[::order],
                   (gable[0], gable[1], gable[2])[::order], (.95,) * 3)


def cottage(made, style, wide=10., deep=7.5, tall=5.6, rise=3.2, roof=0):
    shape, low, high = Shape(), (-wide / 2, 0, -deep / 2), (wide / 2, tall, deep / 2)
    long, gable = made.cell('long%d' % style), made.cell('gable%d' % style)
    walls(shape, (long, gable, long, gable), low, high)
    plain = made.cell('gable%d' % style, .02, .14, .6, .95)
    gabled(shape, made, low, high, rise, TILES[roof], plain)
    x = wide * .28
    shape.box(WALLS, (x - .4, tall + rise * .4, -1.2), (x + .4, tall + rise + .9, -.5), (.8,) * 3,
              without='b')
    for corners in (shape.parts[WALLS][-30:],):  # the chimney is of stone
        for i, (place, normal, _, shade) in enumerate(corners):
            shape.parts[WALLS][len(shape.parts[WALLS]) - 30 + i] = (
                place, normal, made.cell('stone', .1, .3, .1, .3)[i % 4], shade)
    return {'900': shape, 'shadow': shape}


def barn(made):
    shape, low, high = Shape(), (-8, 0, -5), (8, 5.4, 5)
    front = made.cell('barn')
    walls(shape, (front, made.cell('barn', 0, .35), front, made.cell('barn', 0, .35)), low, high)
    gabled(shape, made, low, high, 4.2, TILES[2], made.cell('barn', .02, .2, .1, .9), .7)
    return {'900': shape, 'shadow': shape}


def chapel(made):
    """White, with a pointed tower that one sees from far away."""
    shape, low, high = Shape(), (-6, 0, -4), (7, 6.5, 4)
    side, plain = made.cell('chapel'), made.cell('white')
    walls(shape, (side, plain, side, plain), low, high)
    gabled(shape, made, low, high, 4.4, TILES[1], plain)
    front = made.cell('tower')
    walls(shape, (front,) * 4, (-10, 0, -2.1), (-5.8, 14.5, 2.1))
    for a in range(4):
        b = [(-10.3, 14.4, -2.4), (-10.3, 14.4, 2.4), (-5.5, 14.4, 2.4), (-5.5, 14.4, -2.4)]
        p, q = b[a], b[(a + 1) % 4]
        shape.face(ROOF, (q, (-7.9, 24, 0), p), ((0, 0), (1.2, 5), (2.4, 0)), TILES[2])
    shape.box(WALLS, (-7.96, 24, -.05), (-7.84, 25.6, .05), (.2,) * 3)
    shape.box(WALLS, (-8.3, 24.9, -.05), (-7.5, 25.02, .05), (.2,) * 3)
    return {'1200': shape, 'shadow': shape}


def cabin(made, colour, roof):
    """Boards in bright colours under tin, as they stand in the north."""
    shape, low, high = Shape(), (-4.2, 0, -3.4), (4.2, 3.4, 3.4)
    front, side = made.cell('boards' + colour), made.cell('boards' + colour, .3, .7)
    walls(shape, (front, side, front, side), low, high, 2)
    gabled(shape, made, low, high, 3.2, (.30, .05, .04) if roof else (.10, .11, .12),
           made.cell('boards' + colour, .02, .1, .1, .9), .35)
    return {'900': shape, 'shadow': shape}


def red_church(made):
    """Small and white under a red roof, alone before the mountains."""
    shape, low, high = Shape(), (-6, 0, -3.2), (5, 4.6, 3.2)
    side, plain = made.cell('chapel'), made.cell('white')
    walls(shape, (side, plain, side, plain), low, high)
    gabled(shape, made, low, high, 4.4, (.42, .03, .025), plain, .3)
    walls(shape, (made.cell('tower', low=0, high=.6),) * 4, (-8.6, 0, -1.5), (-5.6, 9, 1.5))
    b = [(-8.9, 8.9, -1.8), (-8.9, 8.9, 1.8), (-5.3, 8.9, 1.8), (-5.3, 8.9, -1.8)]
    for a in range(4):
        shape.face(ROOF, (b[(a + 1) % 4], (-7.1, 14.5, 0), b[a]), ((0, 0), (1, 3), (2, 0)),
                   (.42, .03, .025))
    shape.box(WALLS, (-7.15, 14.4, -.05), (-7.05, 15.8, .05), (.9,) * 3)
    return {'1200': shape, 'shadow': shape}


def windmill(made):
    """Stone below, a wooden cap; its sails are a model of their own."""
    shape = Shape()
    cell = made.cell('white', .1, .9, .1, .9)
    sides, rings = 10, ((4.2, 0), (3.5, 6), (2.9, 12), (2.7, 14))
    for (r0, y0), (r1, y1) in zip(((4.2, -3),) + rings, rings):
        for k in range(sides):
            a, b = 2 * math.pi * k / sides, 2 * math.pi * (k + 1) / sides
            p = [(r * math.cos(t), y, r * math.sin(t))
                 for r, y, t in ((r0, y0, b), (r1, y1, b), (r1, y1, a), (r0, y0, a))]
            out = [unit((math.cos(t), .1, math.sin(t))) for t in (b, b, a, a)]
            shape.face(WALLS, p, cell, (.75 if y0 < 1 else 1.,) * 3, out)
    for k in range(sides):
        a, b = 2 * math.pi * k / sides, 2 * math.pi * (k + 1) / sides
        p = [(r * math.cos(t), y, r * math.sin(t))
             for r, y, t in ((3.1, 13.8, a), (1.9, 16.4, a), (1.9, 16.4, b), (3.1, 13.8, b))]
        shape.face(ROOF, p, ((0, 0), (0, 1.4), (1, 1.4), (1, 0)), TILES[1])
        shape.face(ROOF, (p[1], (0, 17.6, 0), p[2]), ((0, 0), (.5, 1), (1, 0)), TILES[1])
    door = made.cell('tower', .3, .7, 0, .2)
    shape.face(WALLS, ((1, 0, 4.1), (1, 2.6, 3.85), (-1, 2.6, 3.85), (-1, 0, 4.1)), door)
    shape.tube(WALLS, ((0, 15, 1), (0, 15, 4.2)), .3, 5, (.5,) * 3)
    return {'1500': shape, 'shadow': shape}


def sails(made):
    """They turn about their middle, and face +z."""
    shape, wood = Shape(), made.cell('wood')
    for k in range(4):
        a = math.pi / 2 * k + .45
        along = np.array((math.cos(a), math.sin(a), 0))
        across = np.array((-math.sin(a), math.cos(a), 0))
        shape.face(WALLS, (-across * .13, along * 10.2 - across * .13, along * 10.2 + across * .13,
                           across * .13), wood, (.7,) * 3, both=True)
        shape.face(WALLS, (along * 2, along * 10, along * 10 + across * 2, along * 2 + across * 2),
                   made.cell('white'), (.92,) * 3, both=True)
        for j in range(7):
            p = along * (2 + j * 1.33) + (0, 0, .04)
            shape.face(WALLS, (p, p + along * .12, p + along * .12 + across * 2, p + across * 2),
                       wood, (.6,) * 3, both=True)
    return {'sails': shape}


def arches(count=5, span=27., rise=22.):
    """A railway over the valley, with a train on it. The middle arch stands over the road,
    which runs along z."""
    shape, stones = Shape(), COMMON + 'Stones'
    half, opening, spring = count * span / 2, span / 2 - 2.2, rise - span / 2 - .8

    def wall(places, shade=(1,) * 3):
        for z, order in ((2.6, 1), (-2.6, -1)):
            p = [(x, y, z) for x, y in places][::order]
            shape.face(stones, p, [(y / 3, x / 3) for x, y in places][::order], shade)
    for k in range(count):
        middle = -half + (k + .5) * span
        previous = None
        for i in range(11):
            a = math.pi * i / 10
            here = (middle + opening * math.cos(a), spring + opening * math.sin(a))
            if previous:
                wall((previous, (previous[0], rise + 1.6), (here[0], rise + 1.6), here))
                shape.face(stones, ((*here, -2.6), (*previous, -2.6), (*previous, 2.6),
                                    (*here, 2.6)), ((0, 0), (0, 1), (1.7, 1), (1.7, 0)), (.55,) * 3)
            previous = here
    for k in range(count + 1):
        x0, x1 = -half + k * span - 2.2, -half + k * span + 2.2
        wall(((x1, -12), (x1, rise + 1.6), (x0, rise + 1.6), (x0, -12)) if k in (0, count)
             else ((x1, -12), (x1, spring), (x0, spring), (x0, -12)))
        for x, order in ((x1, 1), (x0, -1)):
            p = ((x, -12, -2.6), (x, spring + 1, -2.6), (x, spring + 1, 2.6), (x, -12, 2.6))
            shape.face(stones, p[::order], ((0, 0), (6, 0), (6, 1.7), (0, 1.7)), (.75,) * 3)
        if k not in (0, count):
            wall(((x1, spring), (x1, rise + 1.6), (x0, rise + 1.6), (x0, spring)))
    shape.face(stones, ((half, rise + .6, 2.6), (-half, rise + .6, 2.6), (-half, rise + .6, -2.6),
                        (half, rise + .6, -2.6))[::-1], ((0, 0), (0, 40), (1.7, 40), (1.7, 0)),
               (.6,) * 3)
    colours = (.42, .03, .025), (.62, .58, .45)
    for i in range(4):  # the train
        x = -30 + i * 15.2
        low, high = (x, rise + 1.5, -1.4), (x + 14.4, rise + 5., 1.4)
        shape.box(COMMON + 'Paint', low, high, colours[0])
        shape.box(COMMON + 'Paint', (x + .4, rise + 3.2, -1.43), (x + 14, rise + 4.4, 1.43),
                  (.03, .04, .05) if i < 3 else colours[1], without='lrbt')
        shape.box(COMMON + 'Paint', (x - .1, rise + 5., -1.45), (x + 14.5, rise + 5.25, 1.45),
                  colours[1])
    return {'1500': shape, 'shadow': shape}


def balloon(colours):
    """Floats over the valley; its basket hangs at 0."""
    shape, around = Shape(), 12
    rings = [(.9, 4.5), (3.2, 7.5), (6.4, 12), (8.1, 17), (7.6, 21.5), (5.2, 25), (1.8, 26.8),
             (0, 27)]
    for i, ((r0, y0), (r1, y1)) in enumerate(zip(rings, rings[1:])):
        for k in range(around):
            a, b = 2 * math.pi * k / around, 2 * math.pi * (k + 1) / around
            p = [(r * math.cos(t), y, r * math.sin(t))
                 for r, y, t in ((r0, y0, b), (r1, y1, b), (r1, y1, a), (r0, y0, a))]
            out = [unit((c[0], (c[1] - 17) * .9, c[2])) for c in p]
            shape.face(COMMON + 'Paint', p, None, colours[2] if i == 3 else colours[k % 2], out)
    shape.box(COMMON + 'Paint', (-.8, 0, -.8), (.8, 1.2, .8), (.24, .15, .08))
    for x in (-.75, .75):
        for z in (-.75, .75):
            shape.tube(COMMON + 'Paint', ((x, 1.2, z), (x * 1.1, 4.6, z * 1.1)), .03, 3, (.1,) * 3,
                       caps=False)
    return {'2000': shape}


def bale():
    """Hay, rolled up."""
    shape = Shape().tube(COMMON + 'Paint', ((-.65, .72, 0), (.65, .72, 0)), .75, 12,
                         (.42, .32, .12))
    return {'160': shape, 'shadow': shape}


def sheep():
    shape, wool, dark = Shape(), (.62, .59, .52), (.05, .045, .04)
    for (x0, r0), (x1, r1) in zip(((-.5, .08), (-.38, .30), (0, .36), (.36, .28)),
                                  ((-.38, .30), (0, .36), (.36, .28), (.48, .05))):
        shape.tube(COMMON + 'Paint', ((0, .72, x0), (0, .72, x1)), (r0, r1), 7, wool, caps=False)
    shape.box(COMMON + 'Paint', (-.1, .72, .42), (.1, 1.0, .78), dark)
    for x in (-.16, .16):
        for z in (-.28, .26):
            shape.box(COMMON + 'Paint', (x - .04, 0, z - .04), (x + .04, .5, z + .04), dark,
                      without='bt')
    return {'110': shape, 'shadow': shape}


def ruin(made):
    """What is left of a castle: a broken tower and walls on the hill."""
    shape, random = Shape(), np.random.RandomState(4)
    cell = made.cell('stone')
    sides = 12
    heights = [11, 13, 15, 16, 16, 15.5, 13, 9, 7, 6.5, 8, 10]
    for k in range(sides):
        a, b = 2 * math.pi * k / sides, 2 * math.pi * (k + 1) / sides
        ha, hb = heights[k], heights[(k + 1) % sides]
        for r, order in ((4.6, -1), (3.7, 1)):
            p = [(r * math.cos(b), -3, r * math.sin(b)), (r * math.cos(b), hb, r * math.sin(b)),
                 (r * math.cos(a), ha, r * math.sin(a)), (r * math.cos(a), -3, r * math.sin(a))]
            shape.face(WALLS, p[::order], cell[::order],
                       ((.55,) * 3, (1,) * 3, (1,) * 3, (.55,) * 3)[::order])
        top = [(r * math.cos(t), h, r * math.sin(t))
               for r, t, h in ((4.6, b, hb), (3.7, b, hb), (3.7, a, ha), (4.6, a, ha))]
        shape.face(WALLS, top, cell, (.9,) * 3, (0, 1, 0))
    for x0, x1, tall in ((4, 12, 6), (12, 19, 4), (19, 25, 2.2), (-13, -4, 5), (-20, -13, 2.6)):
        part = Shape().box(WALLS, (x0, -3, -.6), (x1, tall * random.uniform(.85, 1.1), .6),
                           (1,) * 3, foot=.6)
        for corners in part.parts.values():
            for i, (place, normal, uv, shade) in enumerate(corners):
                u0, v0 = cell[0]
                u1, v1 = cell[2]
                uv = (u0 + (u1 - u0) * uv[0], v0 + (v1 - v0) * uv[1])
                corners[i] = (place, normal, uv, shade)
        shape.place(part)
    return {'1200': shape, 'shadow': shape}


def fence():
    """Three rails between posts, 6 m."""
    shape, colour = Shape(), (.30, .24, .18)
    for x in (-3, 0, 3):
        shape.box(COMMON + 'Paint', (x - .07, -.5, -.07), (x + .07, 1.15, .07), colour)
    for y in (.35, .68, 1.0):
        shape.box(COMMON + 'Paint', (-3, y, -.11), (3, y + .10, -.06), colour, without='lr')
    return {'90': shape}


def boathouse(made):
    shape, low, high = Shape(), (-4, .6, -6), (4, 4, 6)
    wood = made.cell('wood')
    walls(shape, (wood,) * 4, low, high, 3)
    turned = Shape()
    gabled(turned, made, (-6, .6, -4), (6, 4, 4), 2.6, TILES[1], wood, .6)
    shape.place(turned, turn=90)
    shape.face(WALLS, ((2.6, .6, 6.05), (2.6, 3.4, 6.05), (-2.6, 3.4, 6.05), (-2.6, .6, 6.05)),
               made.cell('dark'))
    for z in np.arange(6, 20, 2.):  # a jetty
        for x in (-1.1, 1.1):
            shape.box(WALLS, (x - .1, -3, z), (x + .1, .75, z + .2), (.5,) * 3, without='b')
    shape.box(COMMON + 'Paint', (-1.4, .55, 6), (1.4, .7, 20), (.42, .34, .26))
    return {'700': shape, 'shadow': shape}


def main():
    folder = pathlib.Path(sys.argv[1])
    made = sheet()
    made.save(folder / 'Village.jpg')
    (folder / 'Village.yaml').write_text('baseColorMap: %s\nsmoothness: 0.1\n' % WALLS)
    all_ = {'Cottage1': cottage(made, 0), 'Cottage2': cottage(made, 1, 9.5, 8, roof=1),
            'Cottage3': cottage(made, 2, 11, 7.5, roof=0),
            'Cottage4': cottage(made, 3, 10, 8, rise=3.8, roof=1), 'Barn': barn(made),
            'Chapel': chapel(made),
            'Cabin1': cabin(made, 'red', 0), 'Cabin2': cabin(made, 'yellow', 1),
            'Cabin3': cabin(made, 'blue', 0), 'RedChurch': red_church(made),
            'WindmillBody': windmill(made), 'WindmillSails': sails(made), 'Arches': arches(),
            'Balloon1': balloon(((.50, .03, .02), (.62, .58, .50), (.03, .10, .30))),
            'Balloon2': balloon(((.02, .12, .38), (.70, .46, .05), (.62, .58, .50))),
            'Balloon3': balloon(((.62, .25, .02), (.55, .03, .08), (.62, .58, .50))),
            'Bale': bale(), 'Sheep': sheep(),
            'Ruin': ruin(made), 'Fence': fence(), 'Boathouse': boathouse(made)}
    for name, forms in all_.items():
        write(folder / (name + '.glb'), forms)


if __name__ == '__main__':
    main()
