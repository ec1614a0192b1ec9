"""Synthesised instruments. Each renders one note from MIDI pitch,
length in seconds and velocity up to 1."""
import numpy as np

import kit

RATE = kit.RATE
TAU = 2 * np.pi
STEPS = dict(C=0, D=2, E=4, F=5, G=7, A=9, B=11)


def key(name):
    """'F#4' is 66."""
    return STEPS[name[0]] + name.count('#') - name[1:].count('b') + 12 * int(name[-1]) + 12


def frequency(pitch):
    return 440 * 2 ** ((pitch - 69) / 12)


def time(hold, rest):
    return np.arange(int((hold + rest) * RATE)) / RATE


def swell(t, hold, attack=.005, decay=.2, sustain=.6, release=.1):
    def level(at):
        return np.where(at < attack, at / attack,
                        sustain + (1 - sustain) * np.exp(-np.maximum(at - attack, 0) / decay))
    return np.where(t < hold, level(t),
                    level(np.array(hold)) * np.exp(-np.maximum(t - hold, 0) / (release / 3)))


def saw(f, count, phase=0., top=14000.):
    """A sawtooth without overtones above `top`, from a table."""
    overtones = min(max(1, int(min(top, RATE * .45) / f)), 2047)
    k = np.arange(1, overtones + 1)
    spectrum = np.zeros(2049, complex)
    spectrum[1:overtones + 1] = -.5j / k * np.cos(np.pi / 2 * k / (overtones + 1)) ** .5
    table = np.fft.irfft(spectrum, 4096) * 4096 * 2 / np.pi
    place = (phase + np.arange(count) * f / RATE) % 1 * 4096
    first = place.astype(int)
    return table[first] + (place - first) * (table[(first + 1) % 4096] - table[first])


def swept(f, t, cut, bright=9000, odd=False):
    """A sawtooth, or a square, behind a low-pass that moves: cut(t) in Hz."""
    limit, made = cut(t), np.zeros(len(t))
    for k in range(1, int(min(bright, 12000) / f) + 1, 2 if odd else 1):
        made += np.sin(TAU * k * f * t) / k / np.sqrt(1 + (k * f / limit) ** 4)
    return made


# ---- basses ----

def round_bass(pitch, hold, strength):
    t, f = time(hold, .08), frequency(pitch)
    made = (swept(f, t, lambda x: 220 + 1500 * strength * np.exp(-x / .09), 5000)
            + .7 * np.sin(TAU * f * t))
    return np.tanh(1.3 * made * swell(t, hold, .003, .25, .7, .06)) * strength


def growl(pitch, hold, strength):
    """Two saws out of tune, driven hard."""
    t, f = time(hold, .05), frequency(pitch)
    made = swept(f * 1.003, t, lambda x: 500 + 3000 * strength * np.exp(-x / .07), 7000)
    made += swept(f * .997, t, lambda x: 400 + 2500 * strength * np.exp(-x / .07), 7000)
    return ((np.tanh(2.2 * made) + .8 * np.sin(TAU * f * t)) * swell(t, hold, .002, .2, .65, .04)
            * strength)


def wobble(pitch, hold, strength):
    """A bass that speaks: its filter opens and closes, faster in short notes."""
    t, f = time(hold, .05), frequency(pitch)
    turns = max(1, round(hold / .2))

    def mouth(x):
        return 160 + 2600 * strength * np.sin(np.pi * np.clip(x / hold, 0, 1) * turns) ** 2

    made = swept(f * 1.004, t, mouth, 6500) + swept(f * .996, t, mouth, 6500, odd=True)
    return ((np.tanh(2.6 * made) + 1.1 * np.sin(TAU * f * t)) * swell(t, hold, .003, .3, .85, .04)
            * strength)


def deep(pitch, hold, strength):
    t, f = time(hold, .12), frequency(pitch)
    drop = 1 + .5 * np.exp(-t / .02)
    return (np.tanh(1.6 * np.sin(TAU * np.cumsum(f * drop) / RATE))
            * swell(t, hold, .003, .6, .75, .1) * strength)


# ---- chords and figures ----

def wide(pitch, hold, strength, detune=.11, attack=.02, release=.25, count=7):
    """Many saws, slightly out of tune, from left to right."""
    t = time(hold, release)
    random, made = np.random.default_rng(pitch), np.zeros((len(t), 2))
    for i in range(count):
        side = 2 * i / (count - 1) - 1
        one = saw(frequency(pitch + detune * side), len(t), random.random())
        made += one[:, None] * np.sqrt([.5 - .42 * side, .5 + .42 * side])
    return made * swell(t, hold, attack, .5, .75, release)[:, None] * strength / count


def cloud(pitch, hold, strength):
    """The same, slow and soft."""
    return wide(pitch, hold, strength, .16, .6, 1.2)


def pluck(pitch, hold, strength):
    t = time(hold, .25)
    made = swept(frequency(pitch), t, lambda x: 500 + 5000 * strength * np.exp(-x / .06), 10000)
    return made * swell(t, hold, .002, .12, .15, .22) * strength


def glass(pitch, hold, strength):
    """Struck glass with a soft echo of itself."""
    t, f = time(hold, .9), frequency(pitch)
    made = np.sin(TAU * f * t + 1.6 * strength * np.exp(-t / .09) * np.sin(TAU * 3.51 * f * t))
    made += .4 * np.sin(TAU * 2 * f * t + .8 * np.exp(-t / .2) * np.sin(TAU * f * t))
    return made * np.exp(-t / (.16 + .25 * hold)) * np.minimum(t / .002, 1) * strength


# ---- voices that sing ----

def lead(pitch, hold, strength):
    """Two saws and a square an octave below; vibrato comes late."""
    t, f0 = time(hold, .14), frequency(pitch)
    f = f0 * 2 ** (.16 / 12 * np.clip((t - .22) / .2, 0, 1) * np.sin(TAU * 5.6 * t)
                   - .5 / 12 * np.exp(-t / .018))
    made = np.zeros(len(t))
    for detune in (1.004, .996):
        phase = TAU * np.cumsum(f * detune) / RATE
        made += sum(np.sin(k * phase) / k for k in range(1, int(9000 / f0) + 1))
    phase = TAU * np.cumsum(f / 2) / RATE
    made += .5 * sum(np.sin(k * phase) / k for k in range(1, 12, 2))
    return np.tanh(.8 * made) * swell(t, hold, .006, .3, .75, .12) * strength


def soft(pitch, hold, strength):
    """Round, like a whistle."""
    t = time(hold, .2)
    vibrato = .14 / 12 * np.clip((t - .25) / .3, 0, 1) * np.sin(TAU * 5 * t)
    phase = TAU * np.cumsum(frequency(pitch) * 2 ** vibrato) / RATE
    made = np.sin(phase) + .32 * np.sin(2 * phase)
    made += .16 * np.sin(3 * phase) * np.exp(-t / .2) + .1 * np.sin(5 * phase) * np.exp(-t / .06)
    return made * swell(t, hold, .018, .4, .7, .18) * strength


def far(pitch, hold, strength):
    """A square through a dark filter that opens slowly."""
    t = time(hold, .4)
    f = frequency(pitch)
    made = swept(f * 1.003, t, lambda x: 700 + 1700 * strength * np.clip(x / .35, 0, 1), 7000,
                 odd=True)
    made += swept(f * .997, t, lambda x: 600 + 1500 * strength * np.clip(x / .35, 0, 1), 7000)
    return made * swell(t, hold, .03, .5, .8, .35) * strength * .6


def rush(pitch, hold, strength):
    """Air that rises over the whole note, before something big."""
    t = time(hold, 0)
    x, random, made = t / hold, np.random.default_rng(8), np.zeros((len(t), 2))
    f = np.fft.rfftfreq(len(t), 1 / RATE)
    for k in range(10):
        band = np.exp(-(np.log2(np.maximum(f, 1) / (350 * 1.42 ** k)) / .45) ** 2)
        hiss = np.stack([np.fft.irfft(np.fft.rfft(random.standard_normal(len(t))) * band, len(t))
                         for _ in range(2)], 1)
        made += hiss * (np.exp(-((x - k / 9) / .14) ** 2) * x ** 1.5
                        * np.minimum((1 - x) / .01, 1))[:, None]
    return made * strength


# ---- drums: strength only ----

def kick(strength):
    t = time(.32, 0)
    made = np.sin(TAU * (47 * t + 3.6 * (1 - np.exp(-t / .022)))) * np.exp(-t / .13)
    return np.tanh(1.8 * made + .5 * np.exp(-t / .0015) * np.sin(TAU * 2300 * t)) * strength


def snare(strength):
    t = time(.3, 0)
    rattle = np.random.default_rng(3).standard_normal(len(t))
    rattle -= np.convolve(rattle, np.ones(24) / 24, 'same')
    skin = np.sin(TAU * (182 * t + .5 * (1 - np.exp(-t / .01)))) * np.exp(-t / .055)
    return np.tanh(1.1 * (skin + .65 * rattle * np.exp(-t / .075)
                          + .3 * rattle * np.exp(-t / .008))) * strength


def gated(strength):
    """The big snare of the eighties: a room that is shut at once."""
    t = time(.42, 0)
    room = np.random.default_rng(4).standard_normal(len(t))
    room -= np.convolve(room, np.ones(30) / 30, 'same')
    made = (np.pad(snare(1), (0, len(t) - len(snare(1))))
            + .34 * room * np.clip((.3 - t) / .03, 0, 1) * np.exp(-t / .5))
    return np.tanh(made) * strength


def clap(strength):
    t = time(.3, 0)
    hiss = np.random.default_rng(6).standard_normal(len(t))
    hiss = np.diff(hiss, prepend=0)
    bursts = sum((t >= at) * np.exp(-np.maximum(t - at, 0) / .006) for at in (0, .011, .021))
    return hiss * (bursts + .6 * (t > .03) * np.exp(-np.maximum(t - .03, 0) / .06)) * strength * .45


def hat(strength, ring=.018):
    t = time(ring * 4, 0)
    hiss = np.diff(np.random.default_rng(5).standard_normal(len(t)), 2, prepend=[0, 0]) * .5
    metal = sum(np.sign(np.sin(TAU * f * t)) for f in (5230, 6370, 7440, 8900))
    return (hiss + .25 * np.diff(metal, prepend=0)) * np.exp(-t / ring) * strength * .5


def open_hat(strength):
    return hat(strength, .1)


def shaker(strength):
    t = time(.09, 0)
    hiss = np.diff(np.random.default_rng(7).standard_normal(len(t)), prepend=0)
    return hiss * np.exp(-((t - .025) / .018) ** 2) * strength * .4


def tom(strength, f=105.):
    t = time(.4, 0)
    return (np.tanh(1.5 * np.sin(TAU * (f * t + .9 * (1 - np.exp(-t / .03)))) * np.exp(-t / .12))
            * strength)


def low_tom(strength):
    return tom(strength, 74.)


def crash(strength):
    t = time(2.2, 0)
    random = np.random.default_rng(9)
    hiss = np.stack([np.diff(random.standard_normal(len(t)), prepend=0) for _ in range(2)], 1)
    return hiss * (np.exp(-t / .5) + .6 * np.exp(-t / .05))[:, None] * strength * .4


DRUMS = dict(kick=kick, snare=snare, gated=gated, clap=clap, hat=hat, open=open_hat, shaker=shaker,
             tom=tom, low=low_tom, crash=crash)
