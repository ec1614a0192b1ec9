"""Synthesis primitives: filtered noise, resonators, reverb. Times in seconds, frequencies in Hz."""
import numpy as np
from scipy.signal import fftconvolve

import kit

RATE = kit.RATE
TAU = 2 * np.pi


def chance(name):
    """Random numbers that belong to a name: the same at each build."""
    return np.random.default_rng(sum(ord(letter) * (place + 7)
                                     for place, letter in enumerate(name)))


def span(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def hump(f, middle, octaves):
    return np.exp(-(np.log2(np.maximum(f, 1) / middle) / octaves) ** 2)


def noise(random, length, curve):
    """Noise whose spectrum follows curve(f). It joins its own start, so it can loop."""
    f = np.fft.rfftfreq(length, 1 / RATE)
    made = np.fft.irfft(np.fft.rfft(random.standard_normal(length)) * curve(np.maximum(f, 1)),
                        length)
    return made / made.std()


def band(random, length, middle, octaves):
    """Noise around one frequency."""
    return noise(random, length, lambda f: hump(f, middle, octaves))


def wander(random, length, fastest, slowest=1.5):
    """A slow random curve around 0, which also joins its own start."""
    return noise(random, length, lambda f: (f < fastest) * (f > min(slowest, 2.5 * RATE / length)))


def ring(t, frequencies, decays, gains, phase=0.):
    return sum(g * np.exp(-t / d) * np.sin(TAU * f * t + phase)
               for f, d, g in zip(frequencies, decays, gains))


# Overtones, how long each rings against the first, and how loud it is.
BODIES = {
    'glass': ((1, 2.32, 4.25, 6.63, 9.38), (1, .55, .3, .18, .1), (1, .42, .22, .12, .06)),
    'bar': ((1, 3.93, 9.24, 16.2), (1, .32, .1, .05), (1, .3, .12, .05)),
    'bell': ((.5, 1, 1.19, 1.5, 2, 2.51, 2.66, 3.01, 4.1), (1.4, 1, .9, .7, .6, .4, .35, .3, .2),
             (.25, 1, .5, .25, .45, .2, .15, .15, .1)),
    'coin': ((1, 1.52, 2.08, 2.71, 3.36), (1, .8, .62, .45, .3), (.8, 1, .65, .5, .3)),
}


def struck(body, frequency, ringing, length, hardness=1., attack=.0006):
    """One hit on a body. Hardness above 1 brings out the overtones."""
    t = span(length)
    ratios, decays, gains = BODIES[body]
    place = np.arange(len(ratios))
    audible = [i for i in place if ratios[i] * frequency < 17000]
    made = ring(t, [frequency * ratios[i] for i in audible], [ringing * decays[i] for i in audible],
                [gains[i] * hardness ** i for i in audible])
    return made * np.minimum(t / attack, 1)


def air(name, length, tones, peak=.5, width=.45, octaves=.35):
    """A rush of air whose middle frequency passes through the tones;
    loudest at `peak` of its length."""
    random, t = chance(name), span(length)
    x, steps, made = t / length, 24, np.zeros(len(t))
    for at in np.linspace(0, 1, steps):
        tone = np.exp(np.interp(at, np.linspace(0, 1, len(tones)), np.log(tones)))
        made += band(random, len(t), tone, octaves) * np.exp(-((x - at) * steps / 1.2) ** 2)
    return ends(made * np.exp(-((x - peak) / width) ** 2), .15 * length, .3 * length)


def ends(sound, attack=.001, release=.02):
    """Starts and ends a sound in silence."""
    first, last = max(2, int(attack * RATE)), int(release * RATE)
    sound = sound.copy()
    up, down = np.linspace(0, 1, first), .5 + .5 * np.cos(np.linspace(0, np.pi, last))
    sound[:first] *= up if sound.ndim == 1 else up[:, None]
    sound[-last:] *= down if sound.ndim == 1 else down[:, None]
    return sound


def mix(length, *parts):
    """Sounds at their times: (seconds, sound, gain)."""
    made = np.zeros(int(length * RATE))
    for start, sound, gain in parts:
        first = int(start * RATE)
        sound = sound[:max(0, len(made) - first)]
        made[first:first + len(sound)] += gain * sound
    return made


def scatter(random, length, count, grain):
    """Many small events, wrapped round the end."""
    made = np.zeros(length)
    for _ in range(count):
        event = grain()
        np.add.at(made, (random.integers(length) + np.arange(len(event))) % length, event)
    return made


def room(sound, seconds=.35, wet=.15, brightness=5000., seed='room'):
    """Puts a mono sound into a small stereo room; the sound grows by the room's echo."""
    random, t = chance(seed), span(seconds * 1.3)

    def colour(f):
        return 1 / (1 + (f / brightness) ** 2) * f / (f + 250)

    tail = np.stack([noise(random, len(t), colour) for _ in range(2)], 1)
    tail *= (np.exp(-6.9 * t / seconds) * np.minimum(t / .004, 1))[:, None]
    tail /= np.sqrt((tail ** 2).sum(0))
    dry = np.pad(sound, (0, len(t) - 1))
    return np.stack([dry + wet * fftconvolve(sound, tail[:, side]) for side in range(2)], 1)


def at_loudness(sound, goal, loop=False):
    """Brings a sound to a loudness in LUFS; peaks that don't fit are rounded."""
    for _ in range(3):
        now = kit.lufs(np.concatenate([sound, sound])) if loop else kit.hit_lufs(sound)
        sound = sound * 10 ** ((goal - now) / 20)
        if np.abs(sound).max() < .93:
            break
        sound = np.tanh(sound / .93) * .93
    return sound
