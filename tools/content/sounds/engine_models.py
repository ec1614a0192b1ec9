"""The engines of the cars, by the name of their folder. Angles in degrees of a cycle (two turns),
lengths in metres."""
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


# Lowen Finch, Mizuro Arrow: small and eager. Norvik GX: the warble of five. Brennic Coupe, Drennok
# ZX: silk with an edge. Farrow Bronzo: a workhorse. Pellaro: metal behind the seats. Ellmark,
# Torvane: thunder. Averro: a howl. Lirento: a scream. Calvessa, Mercourt: a choir. Apex One: too
# fast for its own gears.
ENGINES = {
    'I4': Engine(
        firing=even(4), bank=[0] * 4,
        header=.55, uneven=.06, tail=(2.3, 2.3), box=.6,
        revs=(900, 2000, 3900, 6700), redline=7200, bright=(310, 62), rough=.05, intake=.45),
    'I5': Engine(
        firing=even(5), bank=[0] * 5,
        header=.6, uneven=.16, tail=(2.4, 2.4), box=.5,
        revs=(850, 1900, 3700, 6400), redline=7000, bright=(290, 62), rough=.05, intake=.55),
    'I6': Engine(
        firing=even(6), bank=[0, 1] * 3,
        header=.7, uneven=.05, tail=(2.6, 2.75), box=.5,
        revs=(800, 1900, 3800, 6700), redline=7200, bright=(290, 66), rough=.035, intake=.5),
    'V6': Engine(
        firing=even(6), bank=[0, 1] * 3,
        header=.45, uneven=.22, tail=(2.2, 2.8), box=.7,
        revs=(750, 1700, 3300, 5800), redline=6300, bright=(260, 58), rough=.06, intake=.35),
    'Flat6': Engine(
        firing=even(6), bank=[0, 1] * 3,
        header=.42, uneven=.12, tail=(1.1, 1.25), box=.3,
        revs=(900, 2200, 4500, 7900), redline=8400, bright=(360, 66), rough=.05, intake=.8),
    'V8Cross': Engine(
        firing=even(8), bank=[0, 1, 1, 0, 1, 0, 0, 1],
        header=.75, uneven=.14, tail=(2.5, 2.9), box=.35,
        revs=(700, 1600, 3200, 6200), redline=6800, bright=(230, 62), rough=.07, intake=.4),
    'V8Flat': Engine(
        firing=even(8), bank=[0, 1] * 4,
        header=.5, uneven=.05, tail=(1.0, 1.12), box=.25,
        revs=(1000, 2400, 4700, 8200), redline=8800, bright=(360, 72), rough=.04, intake=.6),
    'V10': Engine(
        firing=[0, 90, 144, 234, 288, 378, 432, 522, 576, 666], bank=[0, 1] * 5,
        header=.48, uneven=.07, tail=(1.0, 1.15), box=.25,
        revs=(1000, 2400, 4700, 8200), redline=8700, bright=(360, 76), rough=.04, intake=.6),
    'V12': Engine(
        firing=even(12), bank=[0, 1] * 6,
        header=.55, uneven=.05, tail=(1.3, 1.42), box=.3,
        revs=(950, 2300, 4600, 8200), redline=8800, bright=(350, 80), rough=.03, intake=.5),
    'Formula': Engine(
        firing=even(10), bank=[0, 1] * 5,
        header=.38, uneven=.04, tail=(.42, .47), box=.05,
        revs=(4000, 6500, 10000, 14500), redline=15000, bright=(420, 95), rough=.02, intake=.3,
        whine=(19.5, .05), cycle=900),
}
