"""Audio file output and analysis: loudness, peaks, clicks, spectra."""
import pathlib
import struct

import numpy as np
import soundfile
from scipy.signal import lfilter, resample_poly

RATE = 44100
MARGIN = 1024  # samples of itself that a stored loop carries on each side, see write_loop
FOLDER = pathlib.Path(__file__).resolve().parents[3] / 'content/sounds'


# ---- files ----

def write(name, sound, comment=''):
    """Writes content/sounds/NAME.ogg, the same bytes each time."""
    path = FOLDER / (name + '.ogg')
    path.parent.mkdir(parents=True, exist_ok=True)
    sound = np.asarray(sound, np.float32)
    channels = 1 if sound.ndim == 1 else sound.shape[1]
    with soundfile.SoundFile(path, 'w', RATE, channels, format='OGG', subtype='VORBIS') as file:
        if comment:
            file.comment = comment
        for start in range(0, len(sound), 8192):  # libsndfile can crash on one large block
            file.write(sound[start:start + 8192])
    path.write_bytes(without_chance(path.read_bytes()))


def write_loop(name, sound):
    """Vorbis doesn't keep a seam. So a loop is stored with some of itself before and after, which
    the game blends and cuts off again."""
    write(name, np.concatenate([sound[-MARGIN:], sound, sound[:MARGIN]]), 'loop margin %d' % MARGIN)


def read(name):
    return soundfile.read(FOLDER / (name + '.ogg'))[0]


def is_loop(name):
    with soundfile.SoundFile(FOLDER / (name + '.ogg')) as file:
        return file.comment.startswith('loop margin')


def read_loop(name):
    """What the game makes of a stored loop: its end fades into what came before its start."""
    stored = read(name)
    loop = stored[MARGIN:-MARGIN].copy()
    weight = np.arange(1, MARGIN + 1) / MARGIN
    weight = weight if stored.ndim == 1 else weight[:, None]
    loop[-MARGIN:] = loop[-MARGIN:] * (1 - weight) + stored[:MARGIN] * weight
    return loop


def crc_table():
    table = []
    for i in range(256):
        r = i << 24
        for _ in range(8):
            r = (r << 1 ^ 0x04c11db7 if r & 0x80000000 else r << 1) & 0xffffffff
        table.append(r)
    return table


def without_chance(ogg):
    """Ogg streams carry a random number on each page: ours is always 1."""
    table, pages, at = crc_table(), [], 0
    while at < len(ogg):
        lengths = ogg[at + 27:at + 27 + ogg[at + 26]]
        end = at + 27 + len(lengths) + sum(lengths)
        page = bytearray(ogg[at:end])
        page[14:18], page[22:26] = struct.pack('<I', 1), bytes(4)
        crc = 0
        for byte in page:
            crc = (crc << 8 & 0xffffffff) ^ table[crc >> 24 ^ byte]
        page[22:26] = struct.pack('<I', crc)
        pages.append(bytes(page))
        at = end
    return b''.join(pages)


# ---- measures ----

def k_weighted(sound, rate=RATE):
    """The two filters of ITU-R BS.1770, designed for any sample rate."""
    w, q, g = np.tan(np.pi * 1681.974 / rate), .7071752, 10 ** (3.99984 / 20)
    vb, a0 = g ** .49966677, 1 + w / q + w * w
    shelf = lfilter(np.array([g + vb * w / q + w * w, 2 * (w * w - g), g - vb * w / q + w * w])
                    / a0, [1, 2 * (w * w - 1) / a0, (1 - w / q + w * w) / a0], sound, axis=0)
    w, q = np.tan(np.pi * 38.13547 / rate), .5003270
    a0 = 1 + w / q + w * w
    return lfilter([1, -2, 1], [1, 2 * (w * w - 1) / a0, (1 - w / q + w * w) / a0], shelf, axis=0)


def momentary(sound, window=.4, hop=.1, rate=RATE):
    """Loudness of each window in LUFS. A mono sound counts as one channel."""
    sound = sound[:, None] if sound.ndim == 1 else sound
    power = np.concatenate([[0], np.cumsum((k_weighted(sound, rate) ** 2).sum(1))])
    length = min(int(window * rate), len(sound))
    start = np.arange(0, len(sound) - length + 1, int(hop * rate))
    return -.691 + 10 * np.log10((power[start + length] - power[start]) / length + 1e-12)


def lufs(sound, rate=RATE):
    """Loudness of a long sound, quiet stretches left out."""
    power = 10 ** ((momentary(sound, rate=rate) + .691) / 10)
    power = power[power > 10 ** ((-70 + .691) / 10)]
    if not len(power):
        return -99.
    power = power[power > power.mean() * .1]
    return -.691 + 10 * np.log10(power.mean())


def hit_lufs(sound, rate=RATE):
    """Loudness of a short sound: its loudest 100 ms, silence around it included."""
    pad = np.zeros((rate // 10,) + sound.shape[1:])
    return momentary(np.concatenate([pad, sound, pad]), .1, .01, rate).max()


def true_peak(sound):
    """Highest level between the samples too, in dB."""
    top = max(np.abs(resample_poly(sound[i:i + 5 * RATE], 4, 1, axis=0)).max()
              for i in range(0, len(sound), 5 * RATE))
    return 20 * np.log10(top + 1e-9)


def mono(sound):
    return sound if sound.ndim == 1 else sound.mean(1)


def clicks(sound, factor=8., rate=RATE):
    """Times at which the third difference stands out from its surroundings of 10 ms on each
    side."""
    bend = np.abs(np.diff(mono(sound), 3))
    near = int(.01 * rate)
    power = np.concatenate([[0], np.cumsum(np.pad(bend, near, mode='reflect') ** 2)])
    usual = np.sqrt((power[2 * near:] - power[:-2 * near])[:len(bend)] / (2 * near)) + 2e-5
    found = np.flatnonzero(bend > factor * usual)
    return ([t / rate for t in found[np.concatenate([[True], np.diff(found) > near])]] if len(found)
            else [])


def seam(loop):
    """Bend where a loop's end meets its start, against the largest bend inside it:
    1 or less can't be heard."""
    loop = mono(loop)
    return (np.abs(np.diff(np.concatenate([loop[-3:], loop[:3]]), 2)).max()
            / np.abs(np.diff(loop, 2)).max())


def centre(sound, rate=RATE):
    """Mean frequency of the power."""
    power = np.abs(np.fft.rfft(mono(sound))) ** 2
    return float((power * np.fft.rfftfreq(len(sound), 1 / rate)).sum() / power.sum())


def bands(sound, edges=(20, 60, 150, 400, 1000, 2500, 6000, 16000)):
    """Share of the power in each band, in dB of the whole."""
    power = np.abs(np.fft.rfft(mono(sound))) ** 2
    f = np.fft.rfftfreq(len(sound), 1 / RATE)
    return [round(float(10 * np.log10(power[(f >= a) & (f < b)].sum() / power.sum() + 1e-9)), 1)
            for a, b in zip(edges, edges[1:])]
