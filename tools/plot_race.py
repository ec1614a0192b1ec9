#!/usr/bin/python3
"""Plots the records that `./lab race --plot` writes, one per line with its type first:
plot_race.py RECORDS.csv PICTURE.png"""
import collections
import csv
import sys

import matplotlib
import numpy

matplotlib.use('Agg')
import matplotlib.pyplot as plt

SPACING = 5  # m between the points of the road
MARKS = {'overtake': ('^', 'tab:green'), 'contact': ('x', 'tab:red'), 'touch': ('s', 'black'),
         'off road': ('o', 'tab:orange'), 'reset': ('*', 'tab:purple')}

rows = collections.defaultdict(list)
with open(sys.argv[1], encoding='utf-8') as file:
    for kind, *numbers in csv.reader(file):
        rows[kind].append([float(number) for number in numbers])
road_x, road_z, right_x, right_z, half = numpy.array(rows['road'] + rows['road'][:1]).T
time, car, x, z, metres, aside, speed = numpy.array(rows['car']).T
lap = SPACING * len(rows['road'])

figure, axes = plt.subplot_mosaic('PG;AA;SS', figsize=(22, 16), constrained_layout=True,
                                  height_ratios=(5, 2, 2))
plan, gaps, across, speeds = (axes[name] for name in 'PGAS')
for side in (-1, 1):
    plan.plot(road_x + side * right_x * half, road_z + side * right_z * half, color='.6',
              linewidth=.8)
    across.plot(numpy.arange(len(half)) * SPACING, side * half, color='.6')
for point in range(0, len(half) - 1, 50):
    plan.annotate(point * SPACING, (road_x[point], road_z[point]), (6, 6),
                  textcoords='offset points', color='.4')

moments = numpy.unique(time)
lead = numpy.maximum.accumulate(metres.reshape(len(moments), -1).max(axis=1))
for number in numpy.unique(car).astype(int):
    own, style = car == number, {'color': plt.get_cmap('tab10')((number - 1) % 10), 'linewidth': .7}
    plan.plot(x[own], z[own], **style)
    gaps.plot(moments, moments - numpy.interp(metres[own], lead, moments), label=number,
              **style | {'linewidth': 1.5})
    along = metres[own] % lap
    along[numpy.diff(along, prepend=0) < 0] = numpy.nan  # no line back to the start of the next lap
    across.plot(along, aside[own], **style)
    speeds.plot(along, speed[own], **style)
for kind, (marker, colour) in MARKS.items():
    plan.scatter(*numpy.array(rows[kind]).reshape(-1, 2).T, marker=marker, color=colour, label=kind,
                 zorder=3)

plan.set_aspect('equal')
plan.legend()
gaps.legend(loc='lower left', ncols=4)
gaps.set_xlabel('s')
for drawn, title in ((plan, 'Ways of all cars'),
                     (gaps, 'Seconds behind the first car, by grid place'),
                     (across, 'Metres right of the middle, along the lap'),
                     (speeds, 'km/h along the lap')):
    drawn.set_title(title, loc='left')
    drawn.grid(alpha=.3)
gaps.invert_yaxis()
across.invert_yaxis()
figure.savefig(sys.argv[2], dpi=90)
