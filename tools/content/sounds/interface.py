"""Sounds of the screens: buttons, panels, rewards, the prize wheel, the start lights.

One family: soft hits on glass and wood, tuned to the E minor of the menu's music, with a breath of
air where something moves. What comes often is short and quiet.
"""
import numpy as np

import kit
from shapes import TAU, air, at_loudness, band, chance, ends, mix, room, span, struck

E4 = 329.6
G4 = 392.
A4 = 440.
B4 = 493.9
D5 = 587.3
E5 = 659.3
FS5 = 740.
G5 = 784.
A5 = 880.
B5 = 987.8
D6 = 1174.7
E6 = 1318.5
G6 = 1568.
B6 = 1975.5
E7 = 2637.


def tap(frequency, sharpness=1.):
    """A fingertip on glass."""
    t = span(.05)
    touch = band(chance('tap'), len(t), 2600, 1.) * np.exp(-t / .0018)
    return mix(.12, (0, struck('bar', frequency, .022, .12, sharpness), 1),
               (0, touch, .16 * sharpness))


def notes(body, tones, gap, ringing, hardness=1., length=None):
    """Hits one after another; the last one rings out."""
    length = length or gap * (len(tones) - 1) + ringing * 5
    return mix(length, *[(i * gap, struck(body, f, ringing, ringing * 5, hardness),
                          .8 + .2 * (i == len(tones) - 1))
                         for i, f in enumerate(tones)])


def coin(pitch=1., count=2, gap=.055):
    hits = [(i * gap, struck('coin', 3100 * pitch * (1 + .13 * (i % 2)), .075, .5,
                             .95), 1 - .25 * i / count) for i in range(count)]
    return mix(.5 + gap * count, *hits)


def bills():
    """Paper counted by a thumb."""
    random = chance('bills')
    flicks = []
    for i in range(7):
        t = span(.045)
        flick = band(random, len(t), 3400 + 250 * i, .8) * np.exp(-((t - .012) / .009) ** 2)
        flicks.append((.034 * i, flick, .12 + .02 * i))
    return mix(.8, *flicks, (.25, coin(.9, 2), .8))


def power():
    """A charge that builds up and snaps in."""
    t = span(.42)
    rise = t / t[-1]
    pitch = np.cumsum(110 * 4 ** rise) / kit.RATE
    hum = sum(np.sin(TAU * k * pitch) / k for k in (1, 2, 3, 5, 7)) * rise ** 1.5
    hum = np.tanh(hum * 1.5) * np.minimum((t[-1] - t) / .01, 1)
    return mix(.9, (0, hum, .22), (0, air('power', .42, (900, 6000)), .08),
               (.40, struck('glass', E5, .12, .5, 1.2), .9))


def shimmer(tones, gap, ringing):
    return mix(gap * len(tones) + ringing * 4, (0, notes('glass', tones, gap, ringing), 1),
               (0, air('shimmer', gap * len(tones) + .3, (2500, 9000), octaves=.25), .05))


def buzz(tones, length):
    t = span(length)
    made = np.zeros(len(t))
    for f in tones:
        made += sum(np.sin(TAU * f * k * t) / k ** 1.5 for k in (1, 2, 3, 4, 5))
    return ends(np.tanh(made) * np.exp(-t / length), .003, .03)


def panel(up):
    tones = (E5, B5) if up else (B5, E5)
    rush = air('panel', .3, (600, 5000), peak=.4) if up else air('panel', .3, (4000, 500), peak=.35)
    return mix(.55, (0, rush, .13), (.03, notes('glass', tones, .06, .07), .8))


def spin_step():
    """One row of the prize reel moves on: heard seven times a step."""
    return mix(.11, (0, struck('bar', 1180, .010, .1, 1.2), 1),
               (0, air('reel', .09, (1400, 3200), peak=.3), .10))


def reel():
    """A whole turn of the reel: ticks that come slower and slower."""
    ticks, at, gap = [], .02, .034
    while at < 3.6:
        ticks.append((at, spin_step(), .6 + .4 * min(1, gap / .2)))
        at, gap = at + gap, gap * 1.065
    return mix(4., *ticks)


def chord(tones, strum, ringing, body='glass'):
    return notes(body, tones, strum, ringing, 1., strum * len(tones) + ringing * 4)


def light(go):
    """The start lights: heard over eight engines."""
    length, tone = (.95, A5) if go else (.34, A4)
    t = span(length)
    hold = .55 if go else .2
    made = sum(np.sin(TAU * tone * k * t) / k ** 1.5 for k in (1, 2, 3, 5))
    fade = np.where(t < hold, 1, np.exp(-(t - hold) / (.12 if go else .03)))
    return ends(made * np.minimum(t / .005, 1) * fade, .003, .04)


def counter():
    return mix(.25, (0, struck('bar', B5, .03, .2), 1), (.04, struck('bar', E6, .03, .2), 1))


def empty_purse():
    return mix(.5, (0, struck('bar', E4, .06, .4, .7), 1),
               (.11, struck('bar', E4 * .89, .07, .4, .7), 1))


def bonus():
    tones = chord((E5, G5, B5, E6, G6), .055, .3)
    return mix(1.9, (0, tones, 1), (.24, air('bonus', .7, (3000, 9000), octaves=.25), .06))


def fanfare():
    steps = ((E4, B4, E5), (G4, D5, G5), (A4, E5, A5))
    rise = [(.16 * i, chord(tones, 0, .3, 'bell'), .7 + .05 * i) for i, tones in enumerate(steps)]
    return mix(2.4, *rise, (.5, chord((B4, E5, B5, E6), .012, .5, 'bell'), 1))


def prize():
    return mix(1.6, (0, struck('bar', 300, .04, .2, 1.5), .8),
               (.02, chord((E5, G5, B5, D6, E6), .06, .28), 1))


# name: (how it is made, loudness in LUFS, share of room)
SOUNDS = {
    'Audios/ButtonClick': (lambda: tap(E6 * .94), -27, 0),
    'Audios/ButtonConfirm': (lambda: mix(.3, (0, tap(B5), 1), (.055, tap(E6, 1.2), 1)), -26, .06),
    'Audios/ButtonCancel': (lambda: mix(.3, (0, tap(B5, .8), 1), (.055, tap(E5, .8), 1)), -27, .06),
    'Audios/ToggleClick': (lambda: mix(.16, (0, tap(G5, 1.3), .8), (.028, tap(D6, 1.3), 1)),
                           -28, 0),
    'Audios/ShowPanel': (lambda: panel(True), -28, .10),
    'Audios/ClosePanel': (lambda: panel(False), -29, .10),
    'Audios/PanelSlideIn': (lambda: mix(.4, (0, air('slide', .34, (350, 2600), peak=.55), 1)),
                            -31, .05),
    'Audios/ShowDialog': (lambda: notes('glass', (G5, B5, E6), .05, .10), -26, .14),
    'Audios/AddCoin': (coin, -25, .08),
    'Audios/AddGold': (lambda: mix(.9, (0, coin(.72, 3, .07), 1),
                                   (0, struck('bell', E5, .12, .6), .35)), -24, .10),
    'Audios/AddCash': (bills, -25, .08),
    'Audios/AddDiamond': (lambda: shimmer((E6, B6, G6, E7), .045, .13), -25, .18),
    'Audios/AddExp': (lambda: shimmer((E5, G5, B5, D6, E6), .05, .10), -26, .15),
    'Audios/AddPower': (power, -24, .10),
    'Audios/AddScore': (counter, -27, .05),
    'Audios/CoinNotEnough': (empty_purse, -24, .06),
    'Audios/Error': (lambda: mix(.42, (0, buzz((155.6, 164.8), .14), 1),
                                 (.17, buzz((155.6, 164.8), .2), 1)), -24, .04),
    'Audios/GetBonus': (bonus, -22, .2),
    'Audios/LevelUp': (fanfare, -20, .2),
    'Audios/NewMail': (lambda: notes('glass', (B5, FS5, B5 * 1.001), .09, .13), -25, .16),
    'Audios/NewMessage': (lambda: mix(.3, (0, tap(D5, .8), 1),
                                      (.05, struck('glass', A5, .06, .25), .9)), -27, .08),
    'Audios/Spin': (reel, -26, .05),
    'Audios/SpinFinish': (lambda: chord((E5, B5, E6), .05, .22), -22, .18),
    'Audios/Audio/SpinStart': (spin_step, -29, 0),
    'Audios/Audio/SpinEnd': (prize, -21, .2),
    'Audios/silence': (lambda: np.zeros(kit.RATE // 2), None, 0),
    'Audios/Race/StartLight': (lambda: light(False), -21, 0),
    'Audios/Race/StartGo': (lambda: light(True), -18, 0),
}


def main():
    for name, (make, loudness, wet) in SOUNDS.items():
        sound = ends(make())
        if loudness is not None:
            sound = ends(room(sound, .5, wet, seed=name), .0005, .05) if wet else sound
            sound = at_loudness(sound, loudness)
        kit.write(name, sound)


if __name__ == '__main__':
    main()
