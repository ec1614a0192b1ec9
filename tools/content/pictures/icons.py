#!/usr/bin/python3
"""Draws the icons of items, boxes, parts, achievements, race modes and notices into
content/Sprites.

They are SVG files of the plain kind that the game reads: no groups, no gradients. Screens show them
at their own size.
"""
import math
import pathlib
import re

CONTENT = pathlib.Path(__file__).resolve().parents[3] / 'content'
LINES = ('fill="none" stroke="currentColor" stroke-width="%g" stroke-linecap="round" '
         'stroke-linejoin="round"')
INK, PAINT, RED = '14171B', 'F5F3EE', 'EC2E2B'
MEDALS = ('F2C230', 'C9D1D8', 'C98250')


def write(path, size, grid, shapes, style=''):
    """size: the width in which it is shown; grid: width and height in the units of the shapes."""
    file = CONTENT / 'Sprites' / (path + '.svg')
    file.parent.mkdir(parents=True, exist_ok=True)
    head = ('<svg xmlns="http://www.w3.org/2000/svg" width="%g" height="%g" viewBox="0 0 %d %d"%s>'
            % (size, round(size * grid[1] / grid[0]), *grid, style and ' ' + style))
    file.write_text('\n'.join([head, *shapes, '</svg>', '']))


def glyph(name):
    """The shapes of one of the interface's icons."""
    return re.findall(r'<(?:path|circle|rect) [^>]*>',
                      (CONTENT / 'ui/icons' / (name + '.svg')).read_text())


# ---- shapes
def area(path, colour):
    return '<path d="%s" fill="#%s"/>' % (path, colour)


def line(path, colour=None, width=None):
    own = ' fill="none" stroke="#%s" stroke-width="%g"' % (colour, width) if colour else ''
    return '<path d="%s"%s/>' % (path, own)


def disc(x, y, r, colour=None):
    fill = ' fill="#%s"' % colour if colour else ''
    return '<circle cx="%g" cy="%g" r="%g"%s/>' % (x, y, r, fill)


def plate(x, y, width, height, colour, corner=0):
    return ('<rect x="%g" y="%g" width="%g" height="%g" rx="%g" fill="#%s"/>'
            % (x, y, width, height, corner, colour))


def around(x, y, r, degrees):
    """Clockwise from the top."""
    return '%.2f %.2f' % (x + r * math.sin(math.radians(degrees)),
                          y - r * math.cos(math.radians(degrees)))


def star(x, y, r):
    return 'M%sz' % 'L'.join(around(x, y, r * (.48 if k % 2 else 1), 36 * k) for k in range(10))


# ---- items, on a grid of 40
# Each stands on a darker edge of itself, so that it shows on light and dark plates.

def prize_wheel(rim, edge, fields):
    shapes = [disc(20, 21.5, 17.5, edge), disc(20, 20.3, 17.5, rim)]
    for k in range(8):
        ends = [around(20, 20.3, 14.4, 45 * k + side) for side in (-22.5, 22.5)]
        shapes.append(area('M20 20.3L%sA14.4 14.4 0 0 1 %sz' % tuple(ends),
                           fields[k % len(fields)]))
    return shapes + [disc(20, 20.3, 4.6, edge), disc(20, 20.3, 3, rim),
                     area('M14.4 .4h11.2L20 11.4z', INK), area('M16.4 1.6h7.2L20 8.7z', PAINT)]


def experience():
    badge = 'M20 %gl16 8v19l-16 8-16-8v-19z'
    return [area(badge % 3.5, '4A2394'), area(badge % 1.5, '9B5CFF'),
            area('M20 1.5l16 8v19l-16 8z', '8748EE'),
            line('M11.5 19l8.5-7 8.5 7', PAINT, 4), line('M11.5 27l8.5-7 8.5 7', 'D9C2FF', 4)]


def heat():
    flame = ('M21 %gc1 7 12 11 12 22c0 8-6 13-13 13s-13-5-13-13c0-5 2.5-8.5 5.5-11'
             'c.3 3 1.2 4.5 2.7 5.3c-.7-7 1.3-12.3 5.8-16.3z')
    return [area(flame % 3.5, 'A82A0C'), area(flame % 1.5, 'FF6A1E'),
            area('M20.5 18c.5 4.5 6.5 6 6.5 11.5c0 4-3 7-7 7s-7-3-7-7c0-5 5-6.5 7.5-11.5z',
                 'FFC43A')]


def video():
    return [plate(2, 8, 36, 26, '14171B', 5), plate(2, 6, 36, 26, '2E353D', 5),
            area('M16 12l12 7-12 7z', PAINT)]


BOXES = {  # light, middle, dark; the sign on the lock
    'BronzeBox': ('E3A272', 'C98250', '8A5230', 'M17.8 20.3h4.4v4.4h-4.4z'),
    'SilverBox': ('EEF2F5', 'BCC6CF', '76828E', 'M20 19.4l3.1 3.1-3.1 3.1-3.1-3.1z'),
    'GoldBox': ('FFE070', 'F2B820', 'A87400', star(20, 22.8, 3.7)),
    'CrystalBox': ('D5B8FF', 'A974FF', '5B2BB0', 'M17.8 19.9h4.4l1.5 2.2-3.7 4-3.7-4z'),
}


def box_bottom(light, middle, dark, _):
    """A mechanic's case with a kerb along its foot. Its opening shows when the lid is gone."""
    shapes = [area('M7 16h26l4 5H3z', light), area('M8 17h24l2.4 3H5.6z', INK),
              plate(3, 20.6, 34, 15.4, dark, 1.5), plate(3, 20.6, 34, 13.6, middle, 1.5),
              plate(3, 20.6, 34, 2, dark)]
    shapes += [plate(7 + 26 / 7 * k, 30.4, 26 / 7, 2.2, RED if k % 2 else PAINT) for k in range(7)]
    return shapes + [plate(x, 27.5, 3.6, 8.9, '2B3136', 1.2) for x in (2.6, 33.8)]


def box_cover(light, middle, dark, sign):
    return [area('M7.5 9h25l5 6h-35z', light), line('M14.5 11V6.6h11V11', '5D6874', 2),
            plate(13, 10.2, 3, 1.8, dark, .6), plate(24, 10.2, 3, 1.8, dark, .6),
            plate(2.4, 14.6, 35.2, 6.8, middle, 1.2), plate(2.4, 14.4, 35.2, 1.2, light, .6),
            *(plate(x, 17.6, 3.2, 7, '2B3136', .8) for x in (7.5, 29.3)),
            *(plate(x, 18.5, 1.6, 3, PAINT, .4) for x in (8.3, 30.1)),
            plate(15, 17.6, 10, 9.8, '2B3136', 1.8), area(sign, light)]


def items():
    drawn = dict(Cash=glyph('cash'), Coin=glyph('coin'), TuningTicket=glyph('tuning-ticket'),
                 Experience=experience(), Heat=heat(), Video=video(),
                 Spin=prize_wheel('3FA4D2', '175A7C', ('1F6F9B', PAINT)),
                 SuperSpin=prize_wheel('FFDB10', 'A87400', ('5B2BB0', 'A974FF')),
                 WheelSpin=prize_wheel('C9D1D8', '5D6874', (RED, PAINT)))
    for name, look in BOXES.items():
        drawn[name] = box_bottom(*look) + box_cover(*look)
        # One frame, so they fit together.
        write('RandomBoxSplit/%sBottom' % name, 480, (40, 40), box_bottom(*look))
        write('RandomBoxSplit/%sCover' % name, 480, (40, 40), box_cover(*look))
    for name, shapes in drawn.items():
        write('ItemIconPlain/' + name, 42, (40, 40), shapes)
        on_medallion = glyph('race-ticket') if name == 'TuningTicket' else shapes
        write('ItemIcon/' + name, 150, (40, 40), on_medallion)


# ---- parts, on a grid of 24

def brake_disc(cuts):
    return [line('M%sA8.5 8.5 0 1 1 %s' % (around(12, 12, 8.5, 105), around(12, 12, 8.5, -5))),
            disc(12, 12, 2),
            line('M%sA10.2 10.2 0 0 1 %sL%sA5.6 5.6 0 0 0 %sz' % tuple(
                around(12, 12, r, a) for r, a in ((10.2, 10), (10.2, 90), (5.6, 90), (5.6, 10)))),
            line(cuts)]


def bottle(x):
    return line('M%g 21V11a3.5 3.5 0 0 1 7 0v10zM%g 7.5V4M%g 4h4M%g 13h7M%g 17h7'
                % (x - 3.5, x, x - 2, x - 3.5, x - 3.5))


def parts():
    slots = ''.join('M%sL%s' % (around(12, 12, 4.6, a), around(12, 12, 6.2, a + 14))
                    for a in (140, 215, 290))
    holes = ''.join('M%sh.01' % around(12, 12, 5.3, a) for a in range(125, 350, 36))
    return dict(
        Engine=[
            glyph('engine'),
            [line('M12 2v2.5M10 10.5V4.5h4v6M8 10.5h8V14H8zM10 14v5h4v-5M10 16.5h4M13.5 19v3H11.5'
                  'M7 19.5l-2-1M7 22H4.5M17 19.5l2-1M17 22h2.5')],
            [line('M6.5 11.5V3h11v8.5H15a3 3 0 0 0-6 0zM6.5 6h11M10.7 12l-.7 4.5M13.3 12l.7 4.5'),
             disc(12, 18.8, 3)],
            glyph('car-turbine')],
        Transmission=[[line('M6 7v10M12 7v10M18 7v5H6'), *(disc(x, 5, 2) for x in (6, 12, 18)),
                       *(disc(x, 19, 2) for x in (6, 12))],
                      [disc(14, 6, 3.5), line('M13.3 9.5L12 15M6.5 20l3-5h5l3 5M4 20.5h16')],
                      glyph('settings'),
                      [line('M9.5 5Q3 3 3 8v8q0 5 6.5 3zM14.5 5Q21 3 21 8v8q0 5-6.5 3zM9.5 12h5'
                            'M5.2 12h2.2M16.5 12h2.4M17.7 10.8v2.4')]],
        BrakeSystem=[[disc(12, 12, 6.5), disc(12, 12, 2),
                      line('M5 5a10 10 0 0 0 0 14M19 5a10 10 0 0 1 0 14')],
                     [line('M3 10q9-8 18 0l-2.5 7q-6.5-4-13 0zM12 6.2v8.6M3.7 12H2M20.3 12H22')],
                     brake_disc(slots), brake_disc(holes)],
        NOS=[[line('M8.5 12.5V21h7v-1.5M10 8.1a3.5 3.5 0 0 1 5.5 2.9v4M12 7.5V4M10 4h4M4 5l16 16')],
             [bottle(12)], [bottle(6.8), bottle(17.2)],
             [bottle(7), line('M19 6l-5 8h3.5l-1 6 5-8H18z')]])


def part_icons():
    """Under each, a stroke for every step above the factory's part."""
    for kind, steps in parts().items():
        for step, (name, shapes) in enumerate(zip(('Stock', 'Street', 'Sport', 'Race'), steps)):
            strokes = [line('M%g 26.5h3' % (13.25 - 2.75 * step + 5.5 * k)) for k in range(step)]
            write('UpgradeDetail/' + kind + name, 92, (24, 28), shapes + strokes, LINES % 1.5)


GLYPHS = {  # folder: size, and the interface's icon for each name
    'AchievementIcon': (92, dict(enumerate(
        ('medal', 'calendar-event', 'rotate-360', 'flag-2', 'road', 'chart-bar', 'car-garage',
         'spray', 'tool', 'shield'), 1))),
    'RaceModeIcon': (56, dict(TimeTrial='stopwatch', ChampionShip='trophy', AverageSpeed='gauge',
                              SpeedCamera='device-cctv')),
    'FloatNotificationIcon': (44, dict(AddFriendRequest='user-plus',
                                       NewChatMesssage='message-circle', NewMail='mail')),
}


def main():
    items()
    part_icons()
    for folder, (size, names) in GLYPHS.items():
        for name, icon in names.items():
            write('%s/%s' % (folder, name), size, (24, 24), glyph(icon),
                  LINES % (1.5 if size > 60 else 2))
    for rank, colour in enumerate(MEDALS, 1):
        write('TrophyIcon/%d' % rank, 72, (24, 24), glyph('trophy-filled'), 'fill="#%s"' % colour)


if __name__ == '__main__':
    main()
