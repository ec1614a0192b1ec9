#!/usr/bin/python3
"""Draws what `./lab race --plot` recorded: plot_race.py TRACK.csv SAMPLES.csv PICTURE.png"""
import csv
import sys

import matplotlib
import numpy

matplotlib.use('Agg')
import matplotlib.pyplot as plt  # noqa: E402


def read(path):
    with open(path, encoding='utf-8') as file:
        return [{name: float(value) for name, value in row.items()} for row in csv.DictReader(file)]


road, samples = read(sys.argv[1]), read(sys.argv[2])
cars = sorted({sample['car'] for sample in samples})
colours = plt.get_cmap('tab20', len(cars))
figure, (plan, gaps) = plt.subplots(1, 2, figsize=(22, 11), constrained_layout=True, width_ratios=(3, 2))

for side in ('left', 'right'):
    plan.plot([p[side + '_x'] for p in road + road[:1]], [p[side + '_z'] for p in road + road[:1]], color='.6', linewidth=.8)
# When the first car got to each place.
first = {}
for sample in samples:
    first[sample['time']] = max(first.get(sample['time'], -1e9), sample['metres'])
times, metres = zip(*sorted(first.items()))
for i, car in enumerate(cars):
    own = [sample for sample in samples if sample['car'] == car]
    plan.plot([s['x'] for s in own], [s['z'] for s in own], color=colours(i), linewidth=.5)
    gaps.plot([s['time'] for s in own], [s['time'] - numpy.interp(s['metres'], metres, times) for s in own], color=colours(i),
              label='%d' % car)
plan.set_aspect('equal')
plan.set_title('Ways of all cars, and the road', loc='left')
gaps.set_title('Seconds behind the first car, by grid place', loc='left')
gaps.invert_yaxis()
gaps.set_xlabel('s')
gaps.legend(loc='lower left', ncols=4)
gaps.grid(alpha=.3)
figure.savefig(sys.argv[3], dpi=90)
