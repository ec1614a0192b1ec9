"""One piece of music: music.py SCORE, the name of a file in the folder scores."""
import importlib
import sys

import numpy as np

import kit
import studio


def main():
    name = sys.argv[1]
    song = importlib.import_module('scores.' + name).SONG
    sound = studio.master(studio.mix(song), song)
    last = np.flatnonzero(np.abs(sound).max(1) > 1e-3)[-1]
    sound = sound[:last]
    sound[:100] *= np.linspace(0, 1, 100)[:, None]  # a drum on the very first sample would click
    sound[-2000:] *= np.linspace(1, 0, 2000)[:, None]
    kit.write('Audios/Music/' + name, sound)
    heard = kit.read('Audios/Music/' + name)
    loud = kit.momentary(heard, 3, 1)
    one = kit.lufs(heard.mean(1) * 2 ** .5) - kit.lufs(heard)
    print('%.0f s, %.1f LUFS, three seconds %.1f to %.1f, true peak %.1f dB, in mono %.1f dB, '
          'bands %s' % (len(heard) / kit.RATE, kit.lufs(heard), np.percentile(loud, 5), loud.max(),
                        kit.true_peak(heard), one, kit.bands(heard)))


if __name__ == '__main__':
    main()
