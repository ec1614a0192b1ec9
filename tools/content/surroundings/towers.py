#!/usr/bin/python3
"""The business district at night: towers with lit windows, shops with neon signs, street lamps:
towers.py FOLDER"""
import sys

import numpy as np

from facade import rgb, tone
from kit import Kit, polygon, rectangle
from shape import Shape

DARK, STEEL = '23272F', '596270'
CYAN, MAGENTA, AMBER, LAMP = '20C8FF!', 'FF2890!', 'FF9A20!', 'FFF0D0!'
OFFICES = (  # frame, glass, colour of the lights, windows per floor, fraction that is lit
    ('2C3442', '18263C', 'FFD590', 12, .42), ('1C2C3C', '14304A', 'A8DCFF', 8, .5),
    ('4A4650', '161C2A', 'FFC070', 14, .36), ('20262E', '102A34', 'D8F4E8', 6, .46))
SHOPS = (('NOODLE BAR', 'FF4A30'), ('CINEMA', 'FFC030'), ('HOTEL LUNA', '30D0FF'),
         ('ARCADE', 'FF38A8'))
ADVERTS = (('AVERRO', 'E01848', '401070'), ('MIZURO', '10B0E8', '182880'),
           ('LIRENTO', 'FFA010', 'C02060'))


def paint_offices(kit, wide=256, tall=384):
    for i, (frame, glass, light, columns, lit) in enumerate(OFFICES):
        def offices(f, frame=rgb(frame), glass=rgb(glass), light=rgb(light), columns=columns,
                    lit=lit):
            f.wall(frame)
            window, floor = f.wide / columns, f.tall / 12
            for level in range(12):
                busy = lit * f.random.choice((.2, 1, 1, 1.9))
                for k in range(columns):
                    box = (k * window + 2, level * floor + 9, (k + 1) * window - 2,
                           (level + 1) * floor - 3)
                    f.box(*box, tone(glass, f.random.uniform(.8, 1.3)))
                    if f.random.uniform() < busy:
                        brightness = f.random.uniform(.4, .9)
                        kit.glow(f, *box, tone(light, brightness * .8))
                        kit.glow(f, box[0], box[3] - 6, box[2], box[3], tone(light, brightness))
        kit.add('offices%d' % i, wide, tall, offices)


def paint(kit):
    paint_offices(kit)
    for i, (name, colour) in enumerate(SHOPS):
        def shop(f, name=name, neon=rgb(colour)):
            f.wall(rgb('30343E'))
            for x in range(8, 490, 62):
                warm = rgb('FFD8A0') if f.random.uniform() < .65 else neon
                for step in range(8):
                    kit.glow(f, x, 4 + step * 9, x + 56, 13 + step * 9,
                             tone(warm, .34 + .06 * step))
                for _ in range(3):  # customers
                    left, tall = x + f.random.uniform(2, 42), f.random.uniform(34, 42)
                    kit.glowing(lambda: kit.person(f, left, 4, tall, (26, 22, 26), (26, 22, 26)))
            kit.glow(f, 0, 80, f.wide, 83, neon)
            kit.glow(f, 100, 92, 412, 146, tone(neon, .2))
            kit.glowing(lambda: kit.text(f, 256, 119, 44, name, neon))
        kit.add('shop%d' % i, 512, 156, shop)
    for i, (name, top, bottom) in enumerate(ADVERTS):
        def advert(f, name=name, top=np.array(rgb(top)), bottom=np.array(rgb(bottom))):
            for y in range(0, f.tall, 2):
                kit.glow(f, 0, y, f.wide, y + 2, tone(bottom + (top - bottom) * y / f.tall, .85))
            for k in range(3):
                kit.glowing(lambda: f.polygon([(20 + k * 26, 14), (34 + k * 26, 14),
                                               (54 + k * 26, 44), (40 + k * 26, 44)],
                                              (240, 240, 240)))
            kit.glowing(lambda: kit.text(f, f.wide / 2, 96, 56, name, (255, 255, 255)))
        kit.add('advert%d' % i, 300, 160, advert)

    def lobby(f):
        f.wall(rgb('30343E'))
        for x in range(6, 250, 31):
            for step in range(10):
                kit.glow(f, x, 4 + step * 9, x + 27, 13 + step * 9,
                         tone(rgb('C0DCF0'), .2 + .035 * step))
            kit.glow(f, x + 6, 88, x + 21, 91, rgb('FFF0D0'))
    kit.add('lobby', 256, 110, lobby)

    def chevrons(f, mirror):
        f.wall(rgb('101014'))
        for x in (14, 64):
            points = (x, 8), (x + 20, 8), (x + 44, 32), (x + 20, 56), (x, 56), (x + 24, 32)
            kit.glowing(lambda: f.polygon([(128 - px if mirror else px, py) for px, py in points],
                                          rgb('FFF0D0')))

    def distance(f, metres):
        kit.glow(f, 0, 0, 64, 64, rgb('FF3020'))
        kit.glow(f, 4, 4, 60, 60, rgb('101014'))
        kit.glowing(lambda: kit.text(f, 32, 32, 22, metres, rgb('FFF0D0')))
    kit.add('TurnLeft', 128, 64, lambda f: chevrons(f, True))
    kit.add('TurnRight', 128, 64, lambda f: chevrons(f, False))
    for metres in ('150', '100', '50'):
        kit.add('Brake' + metres, 64, 64, lambda f, metres=metres: distance(f, metres))


def storey(kit, shape, style, plan, low, high, trim=None):
    kit.walls(shape, 'offices%d' % style, plan, low, high, (24, 42), 1)
    kit.spire(shape, DARK, plan, high, high + .5)
    if trim:
        kit.walls(shape, trim, np.array(plan) + (np.array(plan) - np.mean(plan, 0)) * .012,
                  high - .9, high + .2, foot=1)


def tower(kit, style, half, heights, trim, sides=4):
    """With a setback at each height."""
    shape, low = Shape(), -4
    for i, high in enumerate(heights):
        r = half * (1 - .2 * i)
        storey(kit, shape, style,
               rectangle(-r, -r, r, r) if sides == 4 else polygon(r * 1.1, sides), low, high, trim)
        low = high
    kit.beam(shape, STEEL, ((0, low, 0), (0, low + 16, 0)), (.6, .2))
    kit.block(shape, 'FF2010!', (-.6, low + 16, -.6), (.6, low + 17.2, .6))
    return {'2200': shape}


def towers(kit):
    sizes = ((0, 14, (84, 126), AMBER), (1, 15, (126, 160), CYAN, 8), (2, 17, (80,), None),
             (3, 13, (84, 120, 150), MAGENTA))
    return {'Tower%d' % (i + 1): tower(kit, *size) for i, size in enumerate(sizes)}


def shop_block(kit, i):
    """Shops at the pavement, offices above."""
    shape, plan, top = Shape(), rectangle(-12, -22, 12, 0), (28, 49, 35, 56)[i]
    neon = SHOPS[i][1] + '!'
    kit.foundation(shape, DARK, plan)
    kit.walls(shape, 'shop%d' % i, plan, 0, 7.4, foot=1)
    kit.block(shape, DARK, (-12.2, 7.4, -22.2), (12.2, 8, .8))
    storey(kit, shape, i, rectangle(-11.5, -21.5, 11.5, -1), 8, top, neon if i % 2 else None)
    kit.block(shape, neon, (-11.2, 9, -1), (-10.9, 22, .6))
    if i != 3:
        kit.walls(shape, ('advert%d' % i, DARK), rectangle(-6, -1, 8, -.4), 11, 18.5, foot=1)
    return {'900': shape}


def office_block(kit, style, top):
    shape, plan = Shape(), rectangle(-14, -26, 14, 0)
    kit.foundation(shape, DARK, plan)
    kit.walls(shape, 'lobby', plan, 0, 7, (14, 7), 1)
    storey(kit, shape, style, plan, 7, top, CYAN if style == 1 else None)
    return {'1200': shape}


def lit_sign(kit, name, half, tall):
    shape = Shape()
    kit.walls(shape, (name, DARK, DARK, DARK), rectangle(-half, -.1, half, .05), 1.4, 1.4 + tall,
              foot=1)
    kit.block(shape, STEEL, (-.08, -1, -.1), (.08, 1.4, 0))
    return {'400': shape}


def spire(kit):
    """The district's landmark: a twisted tower outlined in light."""
    shape, floors = Shape(), 11
    for k in range(floors):
        r = 19 - k * 1.15
        part = Shape()
        storey(kit, part, 1, rectangle(-r, -r, r, r), k * 19 - 4, k * 19 + 15,
               CYAN if k % 2 else MAGENTA)
        shape.place(part, turn=k * 9)
    kit.beam(shape, LAMP, ((0, 205, 0), (0, 260, 0)), (1.2, .2))
    return {'3000': shape}


def skybridge(kit):
    shape = Shape()
    kit.walls(shape, ('advert1', DARK, 'advert0', DARK), rectangle(-6, -2.3, 6, 2.3), 7.4, 13.4,
              foot=1)
    kit.block(shape, DARK, (-17, 7, -2), (17, 12, 2))
    kit.block(shape, 'B89868!', (-17, 8.6, -2.1), (17, 10.6, 2.1), without='bt')
    kit.block(shape, CYAN, (-17, 6.85, -2.15), (17, 7.05, -1.9))
    kit.block(shape, CYAN, (-17, 6.85, 1.9), (17, 7.05, 2.15))
    for x in np.arange(-16, 17, 2.):
        kit.block(shape, DARK, (x - .12, 8.6, -2.2), (x + .12, 10.6, 2.2), without='bt')
    for x in (-15, 15):
        kit.block(shape, STEEL, (x - 1, -2, -1.5), (x + 1, 7, 1.5))
    return {'700': shape}


def light_gate(kit, colour):
    """A frame of light over the road, which runs along z."""
    shape = Shape()
    corners = (9.6, -1), (10.6, 4.5), (7, 9), (-7, 9), (-10.6, 4.5), (-9.6, -1)
    for (x0, y0), (x1, y1) in zip(corners, corners[1:]):
        kit.beam(shape, colour, ((x0, y0, 0), (x1, y1, 0)), .17)
        kit.beam(shape, DARK, ((x0 * 1.05, y0 * 1.05, 0), (x1 * 1.05, y1 * 1.05, 0)), .34)
    return {'600': shape}


def street_lamp(kit):
    shape = Shape()
    kit.beam(shape, STEEL, ((0, -.5, 0), (0, 8, 0), (0, 9, 1), (0, 9.2, 3.6)), (.13, .09, .07, .06))
    kit.block(shape, LAMP, (-.32, 8.92, 2), (.32, 9.16, 3.8))
    kit.block(shape, CYAN, (-.06, 3.4, .08), (.06, 6.4, .2))
    return {'450': shape}


def main():
    kit = Kit(sys.argv[1], 'Towers', 7)
    paint(kit)
    models = towers(kit)
    models.update({'Shops%d' % (i + 1): shop_block(kit, i) for i in range(4)})
    models.update({'Offices%d' % (i + 1): office_block(kit, i, top)
                   for i, top in enumerate((49, 91, 42, 77))})
    models.update({name: lit_sign(kit, name, 2.6, 2.6) for name in ('TurnLeft', 'TurnRight')})
    models.update({name: lit_sign(kit, name, .8, 1.6)
                   for name in ('Brake150', 'Brake100', 'Brake50')})
    models.update(Spire=spire(kit), Skybridge=skybridge(kit), CyanGate=light_gate(kit, CYAN),
                  MagentaGate=light_gate(kit, MAGENTA), StreetLamp=street_lamp(kit))
    kit.finish(models, glows=True)
    (kit.folder / 'Neon.yaml').write_text('color: 103040\nemissionColor: 0470FF\n')
    (kit.folder / 'WarningNeon.yaml').write_text('color: 401010\nemissionColor: FF1006\n')


if __name__ == '__main__':
    main()
