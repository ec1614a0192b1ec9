#!/usr/bin/python3
"""The outer quarters of the town by the sea: the white village on the cape, the container port, the
market, and what stands around the viaduct: quarters.py FOLDER"""
import math
import sys

import numpy as np

from facade import rgb, tone
from kit import Kit, lods, rectangle
from shape import Shape

WHITE, BLUE = 'F6F3EC', '1C56B0'
CARGO = (('B8382A', 'NORVIK'), ('1D5C9E', 'TORVANE'), ('D9902A', 'LIRENTO'), ('2E7A5C', 'BRENNIC'),
         ('C9CCCB', 'MIZURO'), ('D4571E', 'ELLMARK'))
MARKET_WALLS = ('C8503A', 'E0A030', '3E8E8A', 'D98A78', '9AA84A', '7C6AA8')
CREAM = rgb('F6ECD8')
SHIRTS = ('E8E6DF', 'B8202E', '28508E', 'E0B030', '3E6B50', '8A8F95')
SKINS = ('D8A888', 'A87250', '7A4E34')


# ---- the white village on the cape ----

def white_front(f, door):
    f.wall(rgb(WHITE))
    f.window(20, 26, 20, 28, rgb(BLUE), rgb(BLUE))
    if door:
        Kit.arched(f, 78, 0, 30, 60, rgb('D8D4CA'))
        Kit.arched(f, 81, 0, 24, 57, rgb(BLUE))
    else:
        f.window(84, 26, 20, 28, rgb(BLUE), rgb(BLUE))


def room(kit, shape, bounds, low, cells):
    x0, z0, x1, z1 = bounds
    kit.walls(shape, cells, rectangle(*bounds), low, low + 3.4, (5.5, 3.4), .9)
    kit.block(shape, WHITE, (x0 - .12, low + 3.4, z0 - .12), (x1 + .12, low + 3.8, z1 + .12))


def white_house(kit, kind, near):
    shape = Shape()
    kit.foundation(shape, WHITE, rectangle(-5.5, -8, 5.5, 0))
    room(kit, shape, (-5.5, -8, 5.5, 0), 0, ('door', 'windows'))
    if kind == 0:
        room(kit, shape, (-5.5, -8, 0, -2), 3.6, 'windows')
        for x in np.linspace(.8, 5, 5) if near else ():  # a pergola
            kit.block(shape, BLUE, (x - .08, 6.1, -6), (x + .08, 6.25, -.3))
        for x in (.8, 5) if near else ():
            kit.block(shape, BLUE, (x - .08, 3.8, -.6), (x + .08, 6.1, -.45))
    elif kind == 1:
        room(kit, shape, (-5.5, -8, 5.5, -2.6), 3.6, 'windows')
        room(kit, shape, (0, -8, 5.5, -3), 7.2, 'windows')
    else:
        kit.lathe(shape, WHITE, ((2.9, 3.6), (2.9, 5.4), (2.6, 5.4)), 10 if near else 5,
                  (-1.5, 0, -4))
        kit.dome(shape, BLUE, 2.7, (-1.5, 5.4, -4), 10 if near else 5)
    return shape


def white_house_lods(kit, kind):
    near = white_house(kit, kind, True)
    return {'220': near, '900': white_house(kit, kind, False), 'shadow': near}


def chapel(kit):
    shape = Shape()
    kit.foundation(shape, WHITE, rectangle(-6, -12, 6, 0))
    kit.walls(shape, 'door', rectangle(-6, -12, 6, 0), 0, 7, (12, 7))
    kit.block(shape, WHITE, (-6.3, 7, -12.3), (6.3, 7.5, .3))
    kit.lathe(shape, 'bells', ((4.6, 7.5), (4.6, 11)), 10, (0, 0, -6))
    kit.dome(shape, BLUE, 4.9, (0, 11, -6), 14)
    kit.block(shape, WHITE, (-.12, 15.8, -6.1), (.12, 18.2, -5.9))
    kit.block(shape, WHITE, (-.7, 17.2, -6.1), (.7, 17.45, -5.9))
    kit.walls(shape, 'bells', rectangle(6, -3.4, 9.4, 0), -4, 14, (3.4, 4.5))
    kit.dome(shape, BLUE, 2.3, (7.7, 14, -1.7), 8)
    return lods(shape, 1200)


def cape(folder):
    kit = Kit(folder, 'Cape', 2, 512)
    kit.add('door', 128, 80, lambda f: white_front(f, True))
    kit.add('windows', 128, 80, lambda f: white_front(f, False))
    kit.add('bells', 64, 80,
            lambda f: (f.wall(rgb(WHITE)), kit.arched(f, 18, 18, 28, 48, rgb('38445A'))))
    kit.finish({'WhiteHouse%d' % (k + 1): white_house_lods(kit, k) for k in range(3)}
               | {'BlueChapel': chapel(kit)})


# ---- the container port ----

def container_side(kit, f, i):
    """The long side, with the carrier's name."""
    code, name = CARGO[i]
    colour = rgb(code)
    kit.ribs(f, colour)
    kit.text(f, 165, 34, 26, name, rgb('22303C' if i == 4 else 'F2F0EA'))
    for y in (0, f.tall - 3):
        f.box(0, y, f.wide, y + 3, tone(colour, .55))


def container_doors(f, colour):
    f.wall(tone(colour, .55))
    f.box(3, 3, 61, 61, colour)
    for x in (12, 24, 31, 39, 51):
        f.box(x, 3, x + 1.5, 61, tone(colour, .5 if x == 31 else 1.25))


def warehouse_front(f):
    Kit.ribs(f, rgb('8FA3AC'), 6)
    f.box(0, 100, f.wide, 118, rgb('2E4452'))
    for x in range(0, f.wide, 16):
        f.box(x, 100, x + 1.5, 118, rgb('C8D0D0'))
    f.box(58, 0, 142, 76, rgb('E8B020'))
    for y in range(0, 72, 6):
        f.box(62, y, 138, y + 5, rgb('3A5568'))


def paint_port(kit):
    for i, (colour, _) in enumerate(CARGO):
        kit.add('side%d' % i, 270, 64, lambda f, i=i: container_side(kit, f, i))
        kit.add('doors%d' % i, 64, 64, lambda f, colour=rgb(colour): container_doors(f, colour))
    kit.add('shed', 200, 140, warehouse_front)
    kit.add('roof', 128, 128, lambda f: kit.ribs(f, rgb('A8503A'), 8))
    kit.add('cabins', 128, 40,
            lambda f: (f.wall(rgb('F0EEE8')),
                       [f.box(x, 16, x + 10, 28, rgb('22303C')) for x in range(4, 124, 16)]))


def pile(kit, shape, random, rows, levels, at=(0, 0, 0)):
    for row in range(rows):
        for level in range(random.randint(*levels)):
            i = random.randint(len(CARGO))
            x, y, z = np.add(at, (random.uniform(-.1, .1), level * 2.6, -row * 2.6))
            kit.walls(shape, ('side%d' % i, 'doors%d' % i),
                      rectangle(x - 6.1, z - 2.45, x + 6.1, z), y, y + 2.6,
                      foot=1 if level else .7)
            kit.block(shape, CARGO[i][0], (x - 6.1, y, z - 2.45), (x + 6.1, y + 2.6, z),
                      without='lrbfk')


def stack(kit, seed):
    shape = Shape()
    kit.block(shape, '55585A', (-6.6, -2.5, -7.8), (6.6, 0, .1), without='b')
    pile(kit, shape, np.random.RandomState(seed), 3, (2, 6))
    return lods(shape, 600)


def ship(kit):
    """Lies along x, its waterline at 0."""
    shape, random = Shape(), np.random.RandomState(3)
    plan = ((70, 13), (-88, 13), (-96, 8), (-96, -8), (-88, -13), (70, -13), (92, -7), (104, 0),
            (92, 7))
    kit.walls(shape, '9A2A22', plan, -2, 2.5)
    kit.walls(shape, '1B3350', plan, 2.5, 11)
    kit.walls(shape, WHITE, plan, 11, 11.8)
    kit.spire(shape, '6A6E70', plan, 11, 11.2)
    for x in range(-56, 70, 13):
        for z in (12, -4.4):
            pile(kit, shape, random, 3, (3, 6), (x, 11, z))
    kit.walls(shape, 'cabins', rectangle(-82, -11, -68, 11), 11, 32, (11, 3))
    kit.block(shape, WHITE, (-80, 32, -15), (-67, 35, 15))
    kit.block(shape, 'E8B020', (-91, 11, -3), (-84, 36, 3), taper=.8)
    return lods(shape, 1500)


def gantry_crane(kit):
    """Straddles the road, which runs along z; its boom reaches out to -x."""
    shape, paint = Shape(), 'E2531C'
    for x in (-12, 12):
        for z in (-8, 8):
            kit.block(shape, paint, (x - .8, -1, z - .8), (x + .8, 36, z + .8))
            kit.block(shape, '2A2A2E', (x - 1.1, -1, z - 2.4), (x + 1.1, 1.6, z + 2.4))
        kit.block(shape, paint, (x - .6, 4, -8), (x + .6, 5.6, 8))
        kit.block(shape, paint, (x - .6, 34, -8), (x + .6, 36, 8))
    for z in (-8, 8):
        kit.block(shape, paint, (-12, 13, z - .7), (12, 15, z + .7))
        kit.block(shape, paint, (-12, 34, z - .7), (12, 36, z + .7))
        kit.beam(shape, paint, ((-12, 34, z), (0, 15, z)), .45)
        kit.beam(shape, paint, ((12, 34, z), (0, 15, z)), .45)
        kit.beam(shape, paint, ((-12, 36, z), (-10, 58, 0)), .6)
    kit.block(shape, WHITE, (-62, 36, -2), (30, 38.4, 2))
    kit.block(shape, WHITE, (10, 38.4, -3.5), (24, 43, 3.5))
    for x in (-58, -36, 28):
        kit.beam(shape, WHITE, ((-10, 58, 0), (x, 38, 0)), .25)
    kit.walls(shape, ('side1', 'doors1'), rectangle(-6.1, -1.2, 6.1, 1.2), 19, 21.6)
    kit.block(shape, 'E8B020', (-6.1, 18.9, -1.15), (6.1, 22.1, 1.15), without='lrfk')
    for x in (-2, 2):
        kit.beam(shape, '2A2A2E', ((x, 22, 0), (x, 36, 0)), .08)
    return lods(shape, 1500)


def warehouse(kit):
    shape = Shape()
    kit.foundation(shape, '8A8884', rectangle(-15, -30, 15, 0))
    kit.walls(shape, 'shed', rectangle(-15, -30, 15, 0), 0, 10, (15, 10))
    for x in (-15, 0):
        kit.roof(shape, 'roof', '8FA3AC', (x, -30, x + 15, 0), 10, 3.4)
    return lods(shape, 1000)


def tank(kit):
    shape = Shape()
    for surface, profile in ((WHITE, ((11, -3), (11, 10))), ('1D5C9E', ((11, 10), (11, 12))),
                             (WHITE, ((11, 12), (11, 15), (0, 17)))):
        kit.lathe(shape, surface, profile, 18)
    kit.beam(shape, 'E8B020', [(11.4 * math.cos(a), a * 7, 11.4 * math.sin(a))
                               for a in np.linspace(0, 2.2, 9)], .35)
    return lods(shape, 1200)


def port(folder):
    kit = Kit(folder, 'Port', 3)
    paint_port(kit)
    kit.finish({'Stack%d' % k: stack(kit, k) for k in (1, 2, 3)}
               | {'Ship': ship(kit), 'GantryCrane': gantry_crane(kit),
                  'Warehouse': warehouse(kit), 'Tank': tank(kit)})


# ---- the market ----

def customers(f, x):
    """A table of goods in an arch of the arcade, and who buys them."""
    f.box(x + 4, 0, x + 56, 11, tone(rgb('7A5634'), .7))
    for k in range(9):
        high = f.random.uniform(13, 18)
        goods = rgb(MARKET_WALLS[f.random.randint(6)])
        f.box(x + 5 + k * 5.6, 11, x + 10 + k * 5.6, high, tone(goods, .8))
    for k in range(f.random.randint(1, 4)):
        left, tall = x + 4 + 16 * k + f.random.uniform(0, 4), f.random.uniform(25, 30)
        shirt = rgb(SHIRTS[f.random.randint(6)])
        skin = rgb(SKINS[f.random.randint(3)])
        Kit.person(f, left, 0, tall, tone(shirt, .6), tone(skin, .7))


def arcade_front(f, wall):
    f.wall(wall)
    f.box(0, 0, f.wide, 92, CREAM)
    for x in (10, 90, 170):
        Kit.arched(f, x, 0, 60, 80, tone(wall, .3))
        customers(f, x)
    for y in (92, 166, f.tall - 8):
        f.box(0, y, f.wide, y + 6, CREAM)
        f.box(0, y - 2, f.wide, y, tone(wall, .5))
    for x in (29, 109, 189):
        Kit.arched(f, x - 4, 104, 30, 56, CREAM)
        f.window(x, 106, 22, 40, CREAM, sill=False)
        f.balcony(x - 9, 104, 40)
        f.window(x, 184, 22, 30, CREAM, tone(wall, .55))


def clock_face(f):
    f.wall(CREAM)
    for radius, colour in ((56, rgb('23405A')), (48, rgb('FFFDF4'))):
        f.polygon([(64 + radius * math.cos(a), 64 + radius * math.sin(a))
                   for a in np.linspace(0, 2 * math.pi, 32)], colour)
    for a in np.linspace(0, 2 * math.pi, 13):
        x, y = 64 + 41 * math.cos(a), 64 + 41 * math.sin(a)
        f.box(x - 2, y - 2, x + 2, y + 2, rgb('23405A'))
    f.box(62, 60, 66, 102, rgb('1A1A1E'))
    f.box(60, 61.5, 92, 66.5, rgb('1A1A1E'))


def produce(f):
    f.wall(rgb('6A4A2C'))
    for k, colour in enumerate(('E8801C', 'C8281E', '6AA030', 'F0C828', '7A2C68', 'E8801C')):
        for _ in range(60):
            x, y = k * 21 + f.random.uniform(2, 16), f.random.uniform(2, 34)
            f.box(x, y, x + 4, y + 4, tone(rgb(colour), f.random.uniform(.7, 1.15)))


def awning(f, colour):
    f.wall(CREAM)
    for x in range(0, 96, 16):
        f.box(x, 0, x + 8, 40, colour)


def paint_market(kit):
    for i, colour in enumerate(MARKET_WALLS):
        kit.add('front%d' % i, 240, 240, lambda f, wall=rgb(colour): arcade_front(f, wall))
    kit.add('tiles', 128, 128, lambda f: kit.masonry(f, rgb('A85434'), (6, 8)))
    kit.add('brick', 128, 128, lambda f: kit.masonry(f, rgb('B4603E'), (10, 4), .8))
    kit.add('clock', 128, 128, clock_face)
    kit.add('belfry', 96, 128,
            lambda f: (f.wall(CREAM),
                       [kit.arched(f, x, 14, 24, 96, rgb('2A2622')) for x in (16, 56)]))
    kit.add('produce', 128, 40, produce)
    for name, colour in (('red', 'C8281E'), ('green', '2A7A52'), ('yellow', 'F0B020')):
        kit.add(name, 96, 40, lambda f, colour=rgb(colour): awning(f, colour))


def arcade(kit, i):
    shape, turned, tall = Shape(), Shape(), 11.4 + i % 3 * .9
    plan = rectangle(-6, -11, 6, 0)
    kit.foundation(shape, 'C8BCA4', plan)
    kit.walls(shape, 'front%d' % i, plan, 0, tall)
    kit.roof(turned, 'tiles', MARKET_WALLS[i], (-5.5, -5.7, 5.5, 5.7), tall, 2.6, .5)
    return lods(shape.place(turned, (0, 0, -5.5), 90), 900)


def stalls(kit):
    shape = Shape()
    for x, cloth in ((-4, 'red'), (0, 'green'), (4, 'yellow')):
        left, right = x - 1.8, x + 1.8
        kit.quad(shape, cloth, ((right, 2.5, 1.2), (right, 3.4, -.8), (left, 3.4, -.8),
                                (left, 2.5, 1.2)), both=True)
        kit.quad(shape, cloth, ((right, 2.15, 1.2), (right, 2.5, 1.2), (left, 2.5, 1.2),
                                (left, 2.15, 1.2)), both=True)
        kit.quad(shape, 'produce', ((x + 1.7, .9, .9), (x + 1.7, 1.7, -.4), (x - 1.7, 1.7, -.4),
                                    (x - 1.7, .9, .9)))
        kit.block(shape, '6A4A2C', (x - 1.7, -.5, -.5), (x + 1.7, .9, .9), without='bt')
        for side in (-1.7, 1.7):
            kit.beam(shape, '6A4A2C', ((x + side, 0, -.6), (x + side, 3.3, -.6)), .05, 3)
    return lods(shape, 220)


def clock_tower(kit):
    shape, plan = Shape(), rectangle(-4, -4, 4, 4)
    kit.block(shape, 'E4D8C0', (-6, -3, -6), (6, 2, 6), taper=.6)
    kit.walls(shape, 'brick', plan, 2, 22, (4, 4))
    kit.walls(shape, 'clock', plan, 22, 30, foot=1)
    kit.walls(shape, 'belfry', rectangle(-3.4, -3.4, 3.4, 3.4), 30, 37, foot=1)
    for y in (11, 21.4, 30, 37):
        kit.block(shape, 'F6ECD8', (-4.5, y, -4.5), (4.5, y + .7, 4.5))
    kit.spire(shape, '4E9A84', plan, 37.7, 49)
    return lods(shape, 1500)


def hall_bay(kit, portal):
    """Eight metres of an iron market hall, whose roof is open between its glazing bars.
    The road runs along z."""
    shape, iron = Shape(), '1F5A48'
    angles = np.linspace(0, math.pi, 11)
    ribs = [[(half * math.cos(a), 5 + rise * math.sin(a), 0) for a in angles]
            for half, rise in ((11, 7.5), (12.2, 8.8))]
    for rib in ribs:
        kit.beam(shape, iron, rib, .2)
    for k, (inner, outer) in enumerate(zip(*ribs)):
        kit.beam(shape, iron, (inner, ribs[1][min(k + 1, 10)] if k < 10 else outer), .09, 3)
        kit.beam(shape, iron, (np.add(outer, (0, 0, -4)), np.add(outer, (0, 0, 4))), .1, 3)
        if k in (0, 1, 4, 5, 8, 9):
            after = ribs[1][k + 1]
            kit.quad(shape, 'DCE8DC',
                     [np.add(p, (0, .1, z))
                      for p, z in ((outer, -4), (after, -4), (after, 4), (outer, 4))],
                     normals=(0, 1, 0), both=True)
    for x in (-11.6, 11.6):
        kit.walls(shape, 'brick', rectangle(x - .8, -.8, x + .8, .8), -1, 5.2, (3, 3))
        if portal:
            kit.walls(shape, 'brick', rectangle(x - 2, -2, x + 2, 2), -1, 15, (4, 4))
            kit.block(shape, 'F6ECD8', (x - 2.4, 15, -2.4), (x + 2.4, 15.6, 2.4))
            kit.dome(shape, '4E9A84', 2.2, (x, 15.6, 0), 8, 1.4)
    if portal:
        kit.archway(shape, 'brick', 9.6, 5, 5, 12.5, 2.4)
        kit.block(shape, 'F6ECD8', (-10, 12.5, -1.5), (10, 13.2, 1.5))
        kit.walls(shape, ('clock', 'F6ECD8'), rectangle(-2, -1.4, 2, 1.4), 10.6, 14.6, foot=1)
        kit.roof(shape, '4E9A84', 'F6ECD8', (-2, -1.4, 2, 1.4), 14.6, 1.6)
    return lods(shape, 600)


def market(folder):
    kit = Kit(folder, 'Market', 4)
    paint_market(kit)
    kit.finish({'Arcade%d' % (i + 1): arcade(kit, i) for i in range(6)}
               | {'Stalls': stalls(kit), 'ClockTower': clock_tower(kit),
                  'HallBay': hall_bay(kit, False), 'HallPortal': hall_bay(kit, True)})


# ---- around the viaduct ----

def arch(kit):
    """One span below a deck whose surface is at 0; the road runs along z."""
    span = Shape()
    kit.archway(span, 'brick', 8.4, -10.6, 8, -1.2, 15)
    for x in (-10, 10):
        kit.walls(span, 'brick', rectangle(x - 1.7, -7.8, x + 1.7, 7.8), -44, -1.2, (8, 8))
    return lods(Shape().place(span, turn=90), 1200)


def hoop(kit):
    """A steel hoop over the deck, with a lamp."""
    shape = Shape()
    kit.beam(shape, 'D8322A', [(9.6 * math.cos(a), 2 + 9 * math.sin(a), 0)
                               for a in np.linspace(-.35, math.pi + .35, 17)], .32, 5)
    kit.block(shape, WHITE, (-1.2, 10.4, -.25), (1.2, 10.7, .25))
    return lods(shape, 500)


def needle(kit):
    shape = Shape()
    kit.lathe(shape, WHITE, ((11, -3), (6, 14), (4.2, 50), (3.4, 88), (13, 96), (15, 99)), 14)
    kit.lathe(shape, '24486A', ((15, 99), (15.6, 104)), 14)
    kit.lathe(shape, WHITE, ((16.4, 104), (9, 108), (2.4, 110), (1.6, 122)), 14)
    for k in range(5):
        kit.lathe(shape, WHITE if k % 2 else 'D8322A',
                  ((1.2 - k * .2, 122 + k * 6), (1 - k * .2, 128 + k * 6)), 6)
    return lods(shape, 2500)


def airship(kit):
    shape = Shape()
    along = np.linspace(-1, 1, 13)
    kit.beam(shape, 'E8E6E0', [(t * 32, 0, 0) for t in along],
             [8.5 * math.sqrt(1.001 - t * t) for t in along], 12)
    kit.beam(shape, 'D8322A', ((-4, 0, 0), (4, 0, 0)), 8.6, 12)
    kit.block(shape, 'D8322A', (-31, -9, -.2), (-23, 9, .2))
    kit.block(shape, 'D8322A', (-31, -.2, -9), (-23, .2, 9))
    kit.block(shape, '24486A', (-2, -10.6, -1.4), (9, -8, 1.4))
    return {'2500': shape}


def viaduct(folder):
    kit = Kit(folder, 'Viaduct', 5, 256)
    kit.add('brick', 128, 128, lambda f: kit.masonry(f, rgb('B06A48'), (10, 4), .8))
    kit.finish({'ViaductArch': arch(kit), 'Hoop': hoop(kit), 'Needle': needle(kit),
                'Airship': airship(kit)})


if __name__ == '__main__':
    for quarter in (cape, port, market, viaduct):
        quarter(sys.argv[1])
