#!/usr/bin/python3
"""Draws what `./lab drive --plot` recorded: plot_drive.py SAMPLES.csv PICTURE.png"""
import csv
import sys

import matplotlib

matplotlib.use('Agg')
import matplotlib.pyplot as plt  # noqa: E402

ROWS = [('speed', 'km/h', ['speed']), ('revs', '1/min', ['revs']), ('gear', '', ['gear']),
        ('slip of the rear right wheel', 'm/s', ['spin', 'slide']), ('ride height', 'm', ['height'])]

with open(sys.argv[1], encoding='utf-8') as file:
    samples = list(csv.DictReader(file))
time = [float(sample['time']) for sample in samples]
figure, axes = plt.subplots(len(ROWS), sharex=True, figsize=(12, 10), constrained_layout=True)
for axis, (title, unit, columns) in zip(axes, ROWS):
    for column in columns:
        axis.plot(time, [float(sample[column]) for sample in samples], linewidth=1, label=column)
    if len(columns) > 1:
        axis.legend(loc='upper right')
    axis.set_title(title, fontsize=10, loc='left')
    axis.set_ylabel(unit)
    axis.grid(alpha=.3)
axes[-1].set_xlabel('s')
figure.savefig(sys.argv[2], dpi=80)
