#!/usr/bin/python3
"""Draws what `./lab drive --plot` recorded: plot_drive.py SAMPLES.csv PICTURE.png,
with the sound in PICTURE.png.wav"""
import csv
import sys

import matplotlib

matplotlib.use('Agg')
import matplotlib.pyplot as plt
from scipy.io import wavfile

ROWS = [('speed', 'km/h', ['speed']), ('revs', '1/min', ['revs']), ('gear', '', ['gear']),
        ('slip of the rear right wheel', 'm/s', ['spin', 'slide']),
        ('ride height', 'm', ['height'])]

with open(sys.argv[1], encoding='utf-8') as file:
    samples = list(csv.DictReader(file))
time = [float(sample['time']) for sample in samples]
figure, axes = plt.subplots(len(ROWS) + 1, sharex=True, figsize=(12, 14), constrained_layout=True,
                            height_ratios=[1] * len(ROWS) + [3])
for axis, (title, unit, columns) in zip(axes, ROWS):
    for column in columns:
        axis.plot(time, [float(sample[column]) for sample in samples], linewidth=1, label=column)
    if len(columns) > 1:
        axis.legend(loc='upper right')
    axis.set_title(title, fontsize=10, loc='left')
    axis.set_ylabel(unit)
    axis.grid(alpha=.3)
rate, sound = wavfile.read(sys.argv[2] + '.wav')
axes[-1].specgram(sound[:, 0] + 1e-9, NFFT=4096, Fs=rate, noverlap=3072, vmin=-130, vmax=-50)
axes[-1].set_title('sound', fontsize=10, loc='left')
axes[-1].set_ylabel('Hz')
axes[-1].set_ylim(0, 3000)
axes[-1].set_xlabel('s')
figure.savefig(sys.argv[2], dpi=80)
