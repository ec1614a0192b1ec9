"""Vehicle sound effects other than the engine: tyres, wind, gears, backfires, crashes, pass-bys."""
import numpy as np

import kit
from shapes import (TAU, air, at_loudness, band, chance, ends, hump, mix, noise, ring, scatter,
                    span, wander)

RATE = kit.RATE


# ---- tyres: loops whose loudness and pitch the car moves ----

def squeal(name, tones, roughness, hiss, seconds=3.2):
    """Rubber that slips and sticks: a few tyres, each on its own note that never stands still."""
    random, length = chance(name), int(seconds * RATE)
    made = np.zeros(length)
    for place, tone in enumerate(tones):
        turns = np.cumsum(tone * (1 + .014 * wander(random, length, 7)
                                  + .005 * wander(random, length, 60, 20))) / RATE
        turns *= round(turns[-1]) / turns[-1]  # whole turns, so that the loop closes
        grip = np.clip(1 + roughness * wander(random, length, 55, 12)
                       + .3 * wander(random, length, 5), .05, 2.2)
        voice = sum(np.sin(TAU * k * turns + k * k) / k ** 1.1 for k in range(1, 9))
        made += voice * grip * .85 ** place
    made = np.tanh(made / made.std() * .8)
    return made + hiss * band(random, length, 1900, 1.1) * (1 + .2 * wander(random, length, 12))


def rolling(name, hum, grain, seconds=3.6):
    """Even noise of a tyre on a hard road; hum: its tread."""
    random, length = chance(name), int(seconds * RATE)
    made = noise(random, length,
                 lambda f: hump(f, 820, 1.1) + .6 * hump(f, 110, .8) + grain * hump(f, 2600, .7))
    return made * (1 + .1 * wander(random, length, 7)) + hum * band(random, length, 310, .12)


def stones(name, count, low, high, rumble, dust, seconds=3.6):
    """Loose ground: many small stones against the floor of the car."""
    random, length = chance(name), int(seconds * RATE)

    def stone():
        tone, decay = np.exp(random.uniform(np.log(low), np.log(high))), random.uniform(.0006, .003)
        t = span(decay * 7)
        return min(random.pareto(2.2), 12) * np.sin(TAU * tone * t) * np.exp(-t / decay)
    made = scatter(random, length, count, stone)
    made = np.tanh(made / made.std() * .5)
    return (made / made.std() + rumble * band(random, length, 95, .8)
            + dust * band(random, length, 2600, 1.2))


def grass(name, wet, seconds=3.6):
    random, length = chance(name), int(seconds * RATE)
    blades = band(random, length, 2300, 1.) * np.exp(.35 * wander(random, length, 40, 8))
    return (blades + .9 * band(random, length, 120, .9) * (1 + .3 * wander(random, length, 9))
            + wet * band(random, length, 600, .8))


def kerb(seconds=2.):
    """Ribs under the tyre, evenly spaced."""
    random, length, ribs = chance('kerb'), int(seconds * RATE), 72
    made = np.zeros(length)
    t = span(.05)
    for rib in range(ribs):
        hit = ring(t, (92, 184, 410), (.016, .010, .005), (1, .6, .3)) * random.uniform(.75, 1.1)
        np.add.at(made, (int(rib * length / ribs) + np.arange(len(t))) % length, hit)
    return made / made.std() + .25 * band(random, length, 900, 1.)


def scrape(name, tones, body, seconds=2.6):
    """The body along a wall: sheet metal that screams, chatter, sparks."""
    random, length = chance(name), int(seconds * RATE)
    made = np.zeros(length)
    for tone in tones:
        scream = band(random, length, tone, .07)
        made += scream * np.exp(.6 * wander(random, length, 22, 4)) * (700 / tone) ** .3
    chatter = band(random, length, 1500, 1.3) * np.clip(1 + wander(random, length, 90, 30), 0, 3)
    return np.tanh(made / made.std() * .7) + .6 * chatter + body * band(random, length, 170, .7)


# ---- air and machines ----

def wind(name, inside, seconds=6.):
    random, length = chance(name), int(seconds * RATE)
    made = band(random, length, 150, 1.6)
    for tone in (230, 400, 690, 1150, 1900):
        gust = np.exp(.5 * wander(random, length, 3))
        level = .8 * (400 / tone) ** (1.1 if inside else .4)
        made += level * band(random, length, tone, .22) * gust
    return made


def boost(seconds=2.4):
    """Gas that burns under pressure."""
    random, length = chance('boost'), int(seconds * RATE)
    t = np.arange(length) / RATE
    roar = band(random, length, 460, 1.5) * (1 + .25 * np.sin(TAU * 37.5 * t)
                                             + .2 * wander(random, length, 20))
    jet = band(random, length, 3600, .6)
    return np.tanh(.7 * roar) + .25 * jet + .22 * np.sin(TAU * 75 * t)


def turbo(seconds=2.):
    random, length = chance('turbo'), int(seconds * RATE)
    made = np.zeros(length)
    for tone, gain in ((4100, 1.), (4140, .5), (8210, .25)):
        turns = np.cumsum(tone * (1 + .0015 * wander(random, length, 6))) / RATE
        turns *= round(turns[-1]) / turns[-1]
        made += gain * np.sin(TAU * turns)
    return made + 1.1 * band(random, length, 3900, .4) + .5 * band(random, length, 900, .8)


def brakes(seconds=2.4):
    random, length = chance('brakes'), int(seconds * RATE)
    pads = band(random, length, 2900, .7) * (1 + .25 * wander(random, length, 14))
    return pads + .5 * band(random, length, 2230, .02) + .5 * band(random, length, 500, .9)


def gear_whine(seconds=2.):
    """Straight teeth, as in reverse."""
    t = np.arange(int(seconds * RATE)) / RATE
    wobble = 1 + .25 * np.sin(TAU * 20 * t) + .15 * np.sin(TAU * 10 * t + 1)
    return (sum(np.sin(TAU * 640 * k * t + k) / k ** 1.4 for k in (1, 2, 3, 4, 5)) * wobble
            + .25 * band(chance('whine'), len(t), 1300, .8))


def reverse_beep():
    t = span(1.)
    tone = sum(np.sin(TAU * 1120 * k * t) / k ** 2 for k in (1, 3))
    return tone * np.clip(np.minimum(t, .5 - t) / .006, 0, 1)


def shift(name, up, inside):
    """Dogs that engage, and outside the moment without spark,
    or the valve that lets the pressure go."""
    random, t = chance(name), span(.4)

    def knock(at, gain, top):
        after = np.maximum(t - at, 0)
        metal = ring(after, (88, 205, 520, 1230, top), (.035, .028, .014, .007, .004),
                     (.5, .7, .9, .7, .45))
        click = .45 * random.standard_normal(len(t)) * np.exp(-after / .003)
        return gain * (t >= at) * (metal + click)
    made = knock(.002, .55, 2900) + knock(.05 if up else .075, 1., 2300)
    if inside:
        return ends(np.tanh(made) + .10 * band(random, len(t), 250, .8) * np.exp(-t / .06))
    crack = (band(random, len(t), 420 if up else 300, 1.3) * np.exp(-np.maximum(t - .03, 0) / .035)
             * (t > .03))
    puff = (band(random, len(t), 3300, .8) * np.clip((t - .07) / .02, 0, 1)
            * np.exp(-np.maximum(t - .08, 0) / .06))
    return ends(np.tanh(.7 * made + (1.1 if up else .8) * crack) + .12 * puff)


def backfire(kind):
    """Fuel that burns in the pipe: one to four bangs."""
    random, length = chance('bang%d' % kind), .55
    made, at = np.zeros(int(length * RATE)), .003
    for i in range((1, 2, 3, 4)[kind]):
        t = span(.3)
        size = random.uniform(.55, 1.) * (1 if i == 0 else .8)
        boom = np.sin(TAU * (62 * t + 2.4 * (1 - np.exp(-t / .012)))) * np.exp(-t / .045)
        crack = band(random, len(t), 900, 1.6) * np.exp(-t / .011)
        tail = band(random, len(t), 330, 1.) * np.exp(-t / .05)
        bang = np.tanh(1.6 * (boom + .9 * crack + .35 * tail)) * np.minimum(t / .0004, 1)
        made += mix(length, (at, bang, size))
        at += random.uniform(.045, .095)
    return ends(made, .0005, .06)


def relay():
    """The turn indicators: a small relay behind the dashboard."""
    t = span(.08)
    touch = ring(t, (1450, 2650, 4200, 380), (.005, .003, .002, .010), (.8, 1, .5, .5))
    return ends(mix(.12, (0, touch, 1), (.011, touch, .35)), .0003)


def tappet(kind):
    t = span(.05)
    tone = (2900, 3300, 3700)[kind]
    return ends(ring(t, (tone, tone * 1.47, tone * 2.2, 900), (.004, .003, .002, .005),
                     (1, .6, .3, .4)), .0003)


# ---- hits ----

def impact(strength):
    """0 a touch, 5 a heavy crash."""
    random, x = chance('impact%d' % strength), strength / 5
    t = span(.24 + .26 * strength + .1 * (strength > 3))
    body = ring(t, (150 - 85 * x, 255 - 120 * x), (.03 + .10 * x, .03 + .06 * x),
                (.35 + .65 * x, .35 + .35 * x))
    count = 10 + 7 * strength  # sheet metal: many tones without harmony, the high ones die first
    tones = np.exp(random.uniform(np.log(240), np.log(3800 + 900 * x), count))
    decays = (.02 + .11 * x) * (600 / tones) ** .55 * random.uniform(.6, 1.5, count)
    gains = random.uniform(.3, 1, count) * (600 / tones) ** .35 / np.sqrt(count)
    sheet = ring(t, tones, decays, gains) * (2.4 + 1.4 * x)
    crack = band(random, len(t), 1500 - 500 * x, 1.7) * np.exp(-t / (.006 + .05 * x ** 1.5)) * 1.1
    made = np.tanh((body + sheet + crack) * (.7 + .9 * x))
    for _ in range(max(0, strength - 2) * 22):  # parts that fall, and glass from strength 4
        at = int((.05 + random.exponential(.22)) * RATE)
        if at < len(made) - 600:
            after = t[:len(made) - at]
            tone = (random.uniform(2500, 7500) if strength > 3 and random.random() < .7
                    else random.uniform(500, 2200))
            shard = ring(after, (tone, tone * 1.53, tone * 2.31), (.03, .018, .01), (1, .6, .4))
            made[at:] += random.uniform(.02, .11) * shard * np.exp(-at / RATE / .5)
    return ends(made, .0005, .05)


def bump(kind):
    """A tyre over an edge: rubber first, then the suspension."""
    random, t = chance('bump%d' % kind), span(.35)
    low = 64 + 9 * kind
    thud = ring(t, (low, low * 1.9, low * 4.2), (.05, .03, .012), (1, .6, .35))
    slap = band(random, len(t), 520 + 120 * kind, .9) * np.exp(-t / .014)
    clank = ring(t, (310, 830 + 90 * kind, 1900), (.02, .012, .005), (.5, .4, .2))
    arm = mix(.35, (.022, clank, .4))
    return ends(np.tanh(1.3 * (thud + .8 * slap + arm)), .0006, .06)


# ---- what rushes past ----

def woosh(name, length, start, top, end, rumble=0., hum=0.):
    """Brighter and louder while it comes; then it falls behind, and its pitch with it."""
    t = span(length)
    x, near = t / length, .46
    made = air('woosh' + name, length, (start, start * 1.25, top, end * 1.3, end), near, .26, .75)
    made /= made.std()
    if rumble:
        low = band(chance(name + '-'), len(t), 85, .9) * np.exp(-((x - near - .04) / .2) ** 2)
        made += rumble * low / low.std()
    if hum:
        pitch = hum * (1 - .16 * np.tanh((x - near) / .07))
        turns = np.cumsum(pitch) / RATE
        tone = (sum(np.sin(TAU * k * turns) / k ** 1.2 for k in (1, 2, 3, 5, 8))
                * np.exp(-((x - near) / .2) ** 2))
        made += .8 * tone / tone.std()
    return ends(made, .02, .08)


# name: (how it is made, loudness in LUFS)
LOOPS = {
    'Vehicle/Tyre/AsphaltRoll': (lambda: rolling('asphalt', .12, .15), -26),
    'Vehicle/Tyre/ConcreteRoll': (lambda: rolling('concrete', .5, .3), -25),
    'Vehicle/Tyre/GravelRoll': (lambda: stones('gravel', 2600, 700, 5200, .75, .35), -22),
    'Vehicle/Tyre/SandRoll': (lambda: stones('sand', 5200, 1800, 7000, .6, .9), -24),
    'Vehicle/Tyre/GrassRoll': (lambda: grass('grass', .2), -25),
    'Vehicle/Tyre/KerbRoll': (kerb, -19),
    'Vehicle/Tyre/Squeal1': (lambda: squeal('squeal1', (880, 1060), .25, .12), -23),
    'Vehicle/Tyre/Squeal2': (lambda: squeal('squeal2', (640, 765, 930), .33, .2), -21),
    'Vehicle/Tyre/Spin': (lambda: squeal('spin', (505, 590), .4, .4), -21),
    'Vehicle/Tyre/GravelSlide': (lambda: stones('slide', 4200, 500, 4200, 1., .8), -20),
    'Vehicle/Tyre/GrassSlide': (lambda: grass('slip', .7), -23),
    'Vehicle/ScrapeMetal': (lambda: scrape('scrape', (640, 1130, 1870, 2960), .3), -20),
    'Vehicle/ScrapeStone': (lambda: scrape('stone', (420, 900, 1500), .8), -20),
    'Vehicle/WindOutside': (lambda: wind('wind', False), -24),
    'Vehicle/WindInside': (lambda: wind('draught', True), -26),
    'Vehicle/Boost': (boost, -19),
    'Vehicle/Turbo': (turbo, -28),
    'Vehicle/Brakes': (brakes, -27),
    'Vehicle/ReverseWhine': (gear_whine, -26),
    'Vehicle/ReverseBeep': (reverse_beep, -26),
}
HITS = {
    'Vehicle/ShiftUpOutside': (lambda: shift('up', True, False), -19),
    'Vehicle/ShiftUpInside': (lambda: shift('up in', True, True), -21),
    'Vehicle/ShiftDownOutside': (lambda: shift('down', False, False), -20),
    'Vehicle/ShiftDownInside': (lambda: shift('down in', False, True), -21),
    'Vehicle/TurnIndicator': (relay, -29),
    'Audios/Woosh/PassBy1': (lambda: woosh('1', .75, 500, 2600, 450), -20),
    'Audios/Woosh/PassBy2': (lambda: woosh('2', .9, 380, 2000, 320, .3), -20),
    'Audios/Woosh/PassByEV': (lambda: woosh('ev', 1.2, 600, 3000, 500, 0, 610), -20),
    'Audios/Woosh/PassByFastSpeed': (lambda: woosh('fast', .6, 700, 4200, 500, .25), -17),
    'Audios/Woosh/PassByFastSpeedLong': (lambda: woosh('long', 1.5, 450, 3600, 300, .4), -17),
    'Audios/Woosh/PassByHeavyFast': (lambda: woosh('heavy', 1.3, 250, 1700, 180, .9, 96), -15),
    **{'Vehicle/Backfire%d' % (i + 1): (lambda i=i: backfire(i), -14) for i in range(4)},
    **{'Vehicle/Impact%d' % (i + 1): (lambda i=i: impact(i), -27 + 3.2 * i) for i in range(6)},
    **{'Vehicle/Tyre/Bump%d' % (i + 1): (lambda i=i: bump(i), -20) for i in range(3)},
    **{'Vehicle/Valve%d' % (i + 1): (lambda i=i: tappet(i), -34) for i in range(3)},
}


def main():
    for name, (make, loudness) in LOOPS.items():
        made = make()
        kit.write_loop(name, at_loudness(made - made.mean(), loudness, loop=True))
    for name, (make, loudness) in HITS.items():
        kit.write(name, ends(at_loudness(make(), loudness), .0003, .01))


if __name__ == '__main__':
    main()
