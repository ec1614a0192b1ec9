"""Engines: eight clips each, and the table that tells the game how to blend them.

engines.py NAME

Every clip of an engine holds the same number of samples for each engine cycle, whatever its revs.
So the game plays all of them at one pitch, they stay phase-locked, and cross-fades neither beat nor
cancel. All steps are circular (over the whole loop), so there is no seam.
"""
import sys

import numpy as np

import kit
from engine_models import ENGINES
from shapes import TAU, band, chance, ends, hump, ring, span

GAS = 520.  # m/s, speed of sound in the hot pipes
CLIPS = ('idle', 'low_on', 'low_off', 'med_on', 'med_off', 'high_on', 'high_off')
CYCLES = {'idle': 26, 'low': 44, 'med': 64, 'high': 96}


def pulses(engine, rpm, load, cycles, random, shape, spread):
    """The spectrum of one event a cycle for each cylinder: shape(degrees since it began)."""
    length = cycles * engine.cycle
    step = 720 / engine.cycle  # degrees a sample
    # The same cylinders in every clip.
    trims = 1 + 1.6 * engine.rough * chance('cylinders').standard_normal(len(engine.firing))
    made = []
    for angle, trim in zip(engine.firing, trims):
        signal = np.zeros(length)
        for cycle in range(cycles):
            start = cycle * 720 + angle + spread * random.standard_normal()
            first = int(np.ceil(start / step))
            at = first + np.arange(int(300 / step))
            strength = trim * (1 + engine.rough * (2.2 - 1.2 * load) * random.standard_normal())
            np.add.at(signal, at % length, strength * shape(at * step - start))
        made.append(np.fft.rfft(signal - signal.mean()))
    return made


def pipe(f, length, back):
    """A pipe whose open end throws part of the wave back, turned over."""
    delay = TAU * f * length / GAS
    return np.exp(-1j * delay) / (1 + back * np.exp(-f / 2800) * np.exp(-2j * delay))


def stroke(share):
    """How fast a piston moves gas, over the share of its stroke that is done."""
    return np.sin(np.pi * np.clip(share, 0, 1)) ** 2


def exhaust(engine, rpm, load, cycles, random, f, rate):
    """The burst when a valve opens, then what the piston pushes out. Also gives the flow of gas."""
    length = cycles * engine.cycle
    sharp = 9 + 9 * (1 - load) + rpm / 1500

    def blow(a):
        burst = np.where(a > 0, a / sharp * np.exp(1 - np.maximum(a, 0) / sharp), 0)
        push = np.where((a > 40) & (a < 230), stroke((a - 40) / 190), 0)
        return (.35 + .65 * load) * burst + .22 * push

    cylinders = pulses(engine, rpm, load, cycles, random, blow, 1.2)
    banks = [np.zeros(len(f), complex), np.zeros(len(f), complex)]
    for i, spectrum in enumerate(cylinders):
        place = i / max(1, len(cylinders) - 1) - .5
        header = engine.header * (1 + 2 * engine.uneven * place)
        banks[engine.bank[i]] += spectrum * pipe(f, header, .45)
    made = sum(bank * pipe(f, tail, .5 - .25 * engine.box)
               for bank, tail in zip(banks, engine.tail))
    made *= f / (f + 60) / np.sqrt(1 + (f / (2600 - 1700 * engine.box + rpm * .12)) ** 2)
    made = np.fft.irfft(made, length)
    flow = np.maximum(made / made.std(), 0)

    # Strong waves steepen on their way, because their crests run faster: an open exhaust's rasp.
    lead = (.05 + .15 * load) * (1.2 - engine.box) * 1e-3 * rate
    places = np.arange(length) + lead * np.tanh(made / made.std() / 2.5)
    made = np.interp(places % length, np.arange(length + 1), np.append(made, made[0]))
    return made / made.std(), flow


def intake(engine, rpm, load, cycles, random, f):
    """A deep breath a cylinder, coloured by its runner."""
    def breath(a):
        return np.where((a > 0) & (a < 220), stroke(a / 220), 0)

    made = sum(pulses(engine, rpm, load, cycles, random, breath, 2.5)) * (f / 200)
    made *= np.exp(-f / 900) * (1 + 2.2 * hump(f, 240, .35) + 1.3 * hump(f, 620, .3))
    return np.fft.irfft(made * np.exp(1j * TAU * f * 120 / rpm * .47), cycles * engine.cycle)


def loop(engine, rpm, load, cycles, name):
    """The sound at steady revs, and the rate at which its samples would have to be played."""
    random = chance(name)
    length = cycles * engine.cycle
    rate = engine.cycle * rpm / 120
    f = np.fft.rfftfreq(length, 1 / rate)
    t = np.arange(length) / rate

    made, flow = exhaust(engine, rpm, load, cycles, random, f, rate)
    breath = intake(engine, rpm, load, cycles, random, f)
    made += engine.intake * (.15 + .85 * load) * breath / breath.std()  # open with the throttle

    # Air and metal: noise that follows the flow, ticks of the valves.
    hiss = noise_at(random, f, hump(f, 1500, 1.2) + .3 * hump(f, 5000, .8))
    made += (.05 + .13 * load) * flow * hiss
    ticks = sum(pulses(engine, rpm, load, cycles, random,
                       lambda a: np.exp(-np.maximum(a, 0) / 3) * (a > 0), 1.))
    ticks = np.fft.irfft(ticks * hump(f, 3600, .5), length)
    made += .06 * (1.5 - load) * ticks / (ticks.std() + 1e-9)
    if engine.whine:
        teeth, level = engine.whine
        turns = t * rpm / 60
        whine = sum(np.sin(TAU * teeth * k * turns + k) / k for k in (1, 2, 3))
        made += level * whine * (1 + .3 * np.sin(TAU * turns / 2))

    made = np.tanh(made * .33)
    spectrum = np.fft.rfft(made)
    spectrum *= tilt(spectrum, f,
                     (engine.bright[0] + engine.bright[1] * rpm / 1000) * (.78 + .22 * load))
    top = min(16500., rate * .46)  # nothing above what the ear and the file can hold
    spectrum *= (f > 18) * (.5 - .5 * np.tanh((f - top) / (top * .04)))
    made = np.fft.irfft(spectrum, length)
    return made, rate


def noise_at(random, f, spectrum):
    """Noise of these frequencies, at whatever rate they stand for."""
    length = 2 * (len(f) - 1)
    made = np.fft.irfft(np.fft.rfft(random.standard_normal(length)) * spectrum, length)
    return made / made.std()


def tilt(spectrum, f, middle):
    """A straight slope in dB an octave that brings the mean frequency to `middle`: one line for all
    clips of an engine, or the sound would jump from clip to clip."""
    power, low, high = np.abs(spectrum) ** 2, -1., 2.
    slope = np.clip(f, 40, 6000) / 500
    for _ in range(30):
        half = (low + high) / 2
        tilted = power * slope ** (2 * half)
        low, high = (half, high) if (tilted * f).sum() / tilted.sum() < middle else (low, half)
    return slope ** half


def drive(engine, clips, revs, load, gains=None):
    """What the game makes of the clips: revs (rpm) and load (0 to 1) for each sample at
    kit.RATE."""
    phase = np.cumsum(revs / 120) / kit.RATE  # cycles
    weights = blend(engine, revs, load)
    made = np.zeros(len(revs))
    for name, weight in weights.items():
        clip = clips[name]
        at = phase * engine.cycle % len(clip)
        made += weight * np.interp(at, np.arange(len(clip) + 1), np.append(clip, clip[0]))
    if gains is not None:
        on, off = (np.interp(revs, gains[0], gains[i]) for i in (1, 2))
        made *= off + (on - off) * load
    return made


def blend(engine, revs, load):
    """Share of each clip: straight lines between neighbours on a scale of octaves."""
    marks = np.log2(engine.revs)
    at = np.log2(np.maximum(revs, 1))
    level = [np.interp(at, marks, np.eye(4)[i]) for i in range(4)]
    weights = {'idle': level[0]}
    for i, name in enumerate(('low', 'med', 'high')):
        weights[name + '_on'] = level[i + 1] * load
        weights[name + '_off'] = level[i + 1] * (1 - load)
    return weights


def steady(engine, clips, rpm, load, seconds=2.):
    count = int(seconds * kit.RATE)
    return drive(engine, clips, np.full(count, float(rpm)), np.full(count, float(load)))


def levels(engine, clips):
    """Gains by revs: loudness rises evenly by 9 dB to -20 LUFS at the redline;
    off the throttle it is 4 to 7 dB less."""
    revs = np.geomspace(engine.revs[0], engine.redline * 1.04, 14)
    climb = np.log(revs / revs[0]) / np.log(revs[-1] / revs[0])

    def gain(rpm, load, goal):
        return 10 ** ((goal - kit.lufs(steady(engine, clips, rpm, load))) / 20)
    on = [gain(r, 1, -20 - 9 * (1 - c)) for r, c in zip(revs, climb)]
    off = [gain(r, 0, -24 - 9 * (1 - c) - 3 * c) for r, c in zip(revs, climb)]
    return revs, np.array(on), np.array(off)


def startup(engine, clips, gains):
    """The starter turns the engine over, it catches, flares up and settles.
    The last 1.25 s lie under the idle clip."""
    idle = engine.revs[0]
    t = span(2.9)
    catch = .85
    crank = idle * .3 * (1 + .12 * np.sin(TAU * 4.4 * t))
    flare = idle * (1 + .9 * np.exp(-((t - catch - .33) / .24) ** 2))
    revs = np.where(t < catch, crank,
                    idle * .3 + (flare - idle * .3) * np.clip((t - catch) / .16, 0, 1))
    load = np.clip((t - catch) / .05, 0, 1) * np.exp(-np.maximum(t - catch - .25, 0) / .12)
    running = drive(engine, clips, np.maximum(revs, idle * .3), load, gains)
    running *= np.where(t < catch, .18, .18 + .82 * np.clip((t - catch) / .08, 0, 1))
    running *= 1 + .8 * load
    turns = (np.cumsum(520 * (1 + .10 * np.sin(TAU * 4.4 * t)) * np.minimum(t / .07, 1) ** .5)
             / kit.RATE)
    motor = sum(np.sin(TAU * k * turns) / k ** 1.3 for k in (1, 2, 3, 4))
    motor += .5 * band(chance('starter'), len(t), 1900, .8)
    click = ring(t, (180, 640, 2100), (.012, .006, .003), (1, .7, .5))
    idling = np.std(running[-kit.RATE // 2:])
    made = running + idling * (.33 * motor * np.clip((catch + .05 - t) / .05, 0, 1) + .9 * click)
    return ends(made * np.clip((2.9 - t) / 1.1, 0, 1) ** .5, .0005, .05)


def limiter(engine, clips):
    """The redline: the spark is cut again and again, twelve times a second or so."""
    on, off = clips['high_on'], clips['high_off']
    cycles = len(on) // engine.cycle
    # The number of cycles between two cuts.
    group = next(n for n in (16, 12, 8, 6, 4) if n * 120 / engine.redline < .1)
    at = np.arange(len(on)) / engine.cycle % group / group
    spark = np.clip(np.minimum(at, .62 - at) / .05, 0, 1)
    assert cycles % group == 0
    return on * spark + .55 * off * (1 - spark)


def describe(name, engine, gains):
    """Tells the game how to blend the clips, in revs,
    so that it fits every car with this engine."""
    with open(kit.FOLDER / 'EngineSounds' / name / 'layers.yaml', 'w') as file:
        file.write('# Revs (rpm) at which the clips play at pitch 1; '
                   'all of them always play at one pitch.\n')
        file.write('base: %g\n' % (120 * kit.RATE / engine.cycle))
        file.write('# Revs of idle, low, med and high. Each sounds alone there; '
                   'between two, shares go by octaves.\n')
        file.write('clips: [%s]\n' % ', '.join('%g' % r for r in engine.revs))
        file.write('# Loudness at these revs with the throttle open, and closed.\n')
        file.write('levels:\n' + ''.join('  - [%.0f, %.3f, %.3f]\n' % row for row in zip(*gains)))


def main():
    name = sys.argv[1]
    engine = ENGINES[name]
    clips = {}
    for clip in CLIPS:
        stage, _, throttle = clip.partition('_')
        rpm = engine.revs[('idle', 'low', 'med', 'high').index(stage)]
        load = {'on': 1., 'off': .12, '': .3}[throttle]
        made, _ = loop(engine, rpm, load, CYCLES[stage], name + clip)
        clips[clip] = made * .1 / made.std()
    for clip, made in clips.items():  # equal loudness at their own revs; the table adds the rest
        rpm = engine.revs[('idle', 'low', 'med', 'high').index(clip.partition('_')[0])]
        load = 0. if clip.endswith('off') else 1.
        made *= 10 ** ((-20 - kit.lufs(steady(engine, clips, rpm, load))) / 20)
        peak = np.abs(made).max()
        if peak > .97:
            made[:] = np.tanh(made / .97 * 1.05) * .97
    gains = levels(engine, clips)
    describe(name, engine, gains)
    for clip, made in clips.items():
        kit.write_loop('EngineSounds/%s/%s' % (name, clip), made)
    kit.write_loop('EngineSounds/%s/limiter' % name, limiter(engine, clips))
    kit.write('EngineSounds/%s/startup' % name, startup(engine, clips, gains))


if __name__ == '__main__':
    main()
