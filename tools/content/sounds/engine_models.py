"""The engines of the cars, by the name of their folder. Angles in degrees of a cycle (two turns), lengths in metres."""
from dataclasses import dataclass


def even(cylinders):
    return [i * 720 / cylinders for i in range(cylinders)]


@dataclass
class Engine:
    firing: list  # when each cylinder fires
    bank: list  # the exhaust that each one blows into, 0 or 1
    header: float  # pipe of one cylinder
    uneven: float  # how much these pipes differ: burble
    tail: tuple  # pipes behind them, one a bank; different ones growl
    revs: tuple  # rpm of the clips: idle, low, med, high
    redline: int  # rpm
    bright: tuple  # mean frequency of the sound: Hz at rest, more per 1,000 rpm
    rough: float = .05  # how much one cycle differs from the next
    intake: float = .4  # roar of the air that goes in
    box: float = .5  # how much the silencer swallows
    whine: tuple = ()  # gears: teeth per turn and loudness
    cycle: int = 2400  # samples of one cycle in every clip


# Lowen Finch, Mizuro Arrow: small and eager. Norvik GX: the warble of five. Brennic Coupe, Drennok ZX: silk with an edge.
# Farrow Bronzo: a workhorse. Pellaro: metal behind the seats. Ellmark, Torvane: thunder. Averro: a howl.
# Lirento: a scream. Calvessa, Mercourt: a choir. Apex One: too fast for its own gears.
ENGINES = {
    'I4': Engine(even(4), [0] * 4, .55, .06, (2.3, 2.3), (900, 2000, 3900, 6700), 7200, (310, 62), .05, .45, .6),
    'I5': Engine(even(5), [0] * 5, .60, .16, (2.4, 2.4), (850, 1900, 3700, 6400), 7000, (290, 62), .05, .55, .5),
    'I6': Engine(even(6), [0, 1] * 3, .70, .05, (2.6, 2.75), (800, 1900, 3800, 6700), 7200, (290, 66), .035, .5, .5),
    'V6': Engine(even(6), [0, 1] * 3, .45, .22, (2.2, 2.8), (750, 1700, 3300, 5800), 6300, (260, 58), .06, .35, .7),
    'Flat6': Engine(even(6), [0, 1] * 3, .42, .12, (1.1, 1.25), (900, 2200, 4500, 7900), 8400, (360, 66), .05, .8, .3),
    'V8Cross': Engine(even(8), [0, 1, 1, 0, 1, 0, 0, 1], .75, .14, (2.5, 2.9), (700, 1600, 3200, 6200), 6800, (230, 62), .07, .4, .35),
    'V8Flat': Engine(even(8), [0, 1] * 4, .50, .05, (1.0, 1.12), (1000, 2400, 4700, 8200), 8800, (360, 72), .04, .6, .25),
    'V10': Engine([0, 90, 144, 234, 288, 378, 432, 522, 576, 666], [0, 1] * 5, .48, .07, (1.0, 1.15), (1000, 2400, 4700, 8200), 8700, (360, 76), .04, .6, .25),
    'V12': Engine(even(12), [0, 1] * 6, .55, .05, (1.3, 1.42), (950, 2300, 4600, 8200), 8800, (350, 80), .03, .5, .3),
    'Formula': Engine(even(10), [0, 1] * 5, .38, .04, (.42, .47), (4000, 6500, 10000, 14500), 15000, (420, 95), .02, .3, .05, (19.5, .05), 900),
}
