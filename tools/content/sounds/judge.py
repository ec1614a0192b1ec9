"""Measures finished sounds and draws their spectrograms.

judge.py [BEGINNING OF A NAME..]             measures
judge.py --picture FILE.png NAME..           spectrograms
judge.py --sweep FILE.png ENGINE..           engines up and down their revs, as the game blends them
"""
import sys

import matplotlib
import numpy as np
from scipy.signal import stft

import kit

matplotlib.use('Agg')
import matplotlib.pyplot as plt


def names():
    return sorted(p.relative_to(kit.FOLDER).with_suffix('').as_posix()
                  for p in kit.FOLDER.rglob('*.ogg'))


def load(name):
    return kit.read_loop(name) if kit.is_loop(name) else kit.read(name)


def measure(name):
    sound, loop = load(name), kit.is_loop(name)
    if not np.abs(sound).max() > 1e-4:
        return '%-36s silent' % name
    loud = (kit.lufs(np.concatenate([sound, sound])) if loop or len(sound) > 5 * kit.RATE
            else kit.hit_lufs(sound))
    notes = []
    peak = kit.true_peak(sound)
    if peak > -.1:
        notes.append('TOO LOUD')
    if loop and kit.seam(sound) > 1:
        notes.append('SEAM %.2f' % kit.seam(sound))
    if not loop and max(np.abs(kit.mono(sound))[[0, -1]]) > .03:
        notes.append('CUT OFF')
    return '%-36s %s %6.2f s %6.1f LUFS peak %5.1f dB, middle %5.0f Hz, bands %s %s' % (
        name, 'loop' if loop else '    ', len(sound) / kit.RATE, loud, peak, kit.centre(sound),
        ' '.join('%4.0f' % b for b in kit.bands(sound)), ' '.join(notes))


def picture(path, rows, top=8000, height=2.2, columns=1):
    """Spectrograms of (title, sound)."""
    lines = -(-len(rows) // columns)
    figure, axes = plt.subplots(lines, columns, figsize=(14, height * lines), squeeze=False)
    for axis, (title, sound) in zip(axes.flat, rows):
        sound = kit.mono(sound)
        window = 4096 if len(sound) > 2 * kit.RATE else 1024 if len(sound) > kit.RATE // 4 else 256
        f, t, power = stft(sound, kit.RATE, nperseg=window, noverlap=window * 3 // 4)
        power = 20 * np.log10(np.abs(power) + 1e-7)
        axis.pcolormesh(t, f, power, vmin=power.max() - 75, vmax=power.max(), cmap='magma',
                        rasterized=True)
        axis.set_ylim(0, top)
        axis.set_title(title, fontsize=8, pad=2)
        axis.tick_params(labelsize=6)
    figure.tight_layout()
    figure.savefig(path, dpi=80)


def sweep(name):
    import engines
    engine = engines.ENGINES[name]
    clips = {clip: kit.read_loop('EngineSounds/%s/%s' % (name, clip)) for clip in engines.CLIPS}
    gains = engines.levels(engine, clips)
    t = np.arange(14 * kit.RATE) / kit.RATE
    up = np.clip(t / 6, 0, 1) - np.clip((t - 6.5) / 6, 0, 1)
    revs = engine.revs[0] + (engine.redline - engine.revs[0]) * up
    load = np.clip((6.25 - t) / .06, 0, 1)
    sound = engines.drive(engine, clips, revs, load, gains)
    loud = kit.momentary(sound, .2, .1)
    print('%-8s gains %.2f to %.2f; largest step of loudness in 0.1 s: %.1f dB open, %.1f dB closed'
          % (name, min(gains[1].min(), gains[2].min()), max(gains[1]),
             np.abs(np.diff(loud[2:58])).max(), np.abs(np.diff(loud[68:122])).max()))
    return name, sound


def main():
    words = sys.argv[1:]
    if words and words[0] == '--sweep':
        picture(words[1], [sweep(name) for name in words[2:]], 3500, 2.6)
    elif words and words[0] == '--picture':
        picture(words[1], [(n, load(n)) for n in names()
                           if any(n.startswith(w) for w in words[2:])], 12000, 1.8, 3)
    else:
        for name in names():
            if not words or any(name.startswith(w) for w in words):
                print(measure(name))


if __name__ == '__main__':
    main()
