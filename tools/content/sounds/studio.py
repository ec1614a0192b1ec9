"""Renders a score: sequencing, reverb and delay, mixing, mastering.

A score is a module in the folder `scores` with a SONG. Its form is a list of sections: chords, one
a bar, and which pattern each part plays there. See scores/Season2OST.py for an example of
everything.
"""
import os
import struct
import subprocess
import tempfile
from dataclasses import dataclass

import numpy as np
import soundfile
from scipy.fft import next_fast_len
from scipy.ndimage import maximum_filter1d, uniform_filter1d
from scipy.signal import fftconvolve, resample_poly

import kit
import voices
from voices import RATE, key

FONT = os.environ.get('SOUNDFONT', '/usr/share/sounds/sf3/MuseScore_General.sf3')


# ---- scores ----

@dataclass
class Part:
    # An instrument of voices.py, a program of the sound font by its number, 'drums' or its 'kit'.
    play: object
    patterns: dict  # by name, see notes_of
    level: float  # LUFS in the mix
    low: float = 0  # Hz, cut off below
    high: float = 0  # Hz, cut off above
    bells: tuple = ()  # (Hz, octaves, dB)
    pan: float = 0
    room: float = .1
    echo: float = 0
    duck: float = 0  # how far it steps aside for the kick drum
    octave: int = 0


@dataclass
class Song:
    bpm: float
    chords: dict  # name: (bass note, notes from low to high)
    parts: dict
    form: list  # (chords of the bars, 'part=pattern part=pattern')
    swing: float = 0  # beats by which every second sixteenth comes late
    room: float = 1.4  # seconds
    loudness: float = -16.
    # dB of the whole mix in each of kit.bands; our own aim.
    balance: tuple = (-11, -4.5, -6, -7.5, -11.5, -15.5, -19)


def melody(text):
    """Bars divided by |, notes as name:length, - is a rest: 'E5:.5 G5:.5 -:1 A5:2 | ...'"""
    notes = []
    for bar, words in enumerate(text.split('|')):
        beat = 0.
        for word in words.split():
            name, length = word.split(':')
            if name != '-':
                notes.append((4 * bar + beat, float(length), key(name),
                              .88 if beat % 1 == 0 else .8))
            beat += float(length)
        assert abs(beat - 4) < 1e-6, 'bar %d of "%s" has %g beats' % (bar, text[:30], beat)
    return notes


def notes_of(pattern, song, chords, start, following):
    """The notes (beat, length, pitch, strength) of one part in one section.

    A pattern is a text with a kind before the colon:
      tune:   notes as melody() reads them
      chord:  beat/length/strength .. of all notes of the chord; bars divided by | take turns
      bass:   beat/length/steps/strength .., half tones above the chord's bass note;
              n leads to the next chord
      figure: 16 places in the chord, - for none, continuing upwards by octaves
    """
    kind, _, text = pattern.partition(':')
    if kind == 'tune':
        return [(4 * start + beat, length, pitch, strength)
                for beat, length, pitch, strength in melody(text)]
    bars, notes = [bar.split() for bar in text.split('|')], []
    for i, name in enumerate(chords):
        root, tones = song.chords[name]
        tones = [key(t) for t in tones.split()]
        following_root = key(song.chords[chords[i + 1] if i + 1 < len(chords) else following][0])
        words, first = bars[i % len(bars)], 4 * (start + i)
        if kind == 'figure':
            for step, word in enumerate(words):
                if word != '-':
                    octave, place = divmod(int(word), len(tones))
                    length, accent = 4 / len(words), (.95, .6, .75, .62)[step % 4]
                    pitch = tones[place] + 12 * octave
                    notes.append((first + step * length, length, pitch, accent))
        for word in words if kind != 'figure' else ():
            values = word.split('/')
            beat, length, strength = first + float(values[0]), float(values[1]), float(values[-1])
            if kind == 'chord':
                notes += [(beat + .012 * place, length, tone, strength)
                          for place, tone in enumerate(tones)]
            else:
                near = following_root + (1 if following_root < key(root) else -1)
                pitch = near if values[2] == 'n' else key(root) + int(values[2])
                notes.append((beat, length, pitch, strength))
    return notes


def beats_of(pattern, bars, start):
    """Drums: 'kick X...x... snare ....X...' in sixteenths; bars divided by | take turns.
    From strong to soft: X x o ,"""
    hits = []
    lines = [dict(zip(*[iter(bar.split())] * 2)) for bar in pattern.split('|')]
    for bar in range(bars):
        for drum, line in lines[bar % len(lines)].items():
            for step, mark in enumerate(line):
                strength = {'X': 1., 'x': .72, 'o': .42, ',': .22}.get(mark)
                if strength:
                    hits.append((4 * (start + bar) + step * 4 / len(line), drum, strength))
    return hits


class Player:
    """Lays the notes of one song into tracks."""

    def __init__(self, song):
        self.song = song
        self.bars = sum(len(chords.split()) for chords, _ in song.form)
        self.count = next_fast_len(int((self.bars * 240 / song.bpm + 4) * RATE))
        self.kicks = []
        self.random = np.random.default_rng(11)

    def at(self, beat):
        late = round(beat * 4) % 2 * self.song.swing if abs(beat * 4 - round(beat * 4)) < .05 else 0
        return (beat + late) * 60 / self.song.bpm

    def collect(self, name, part):
        notes, start = [], 0
        for i, (text, playing) in enumerate(self.song.form):
            chords = text.split()
            chosen = dict(word.split('=') for word in playing.split()).get(name)
            following = self.song.form[(i + 1) % len(self.song.form)][0].split()[0]
            for pattern in chosen.split('+') if chosen else ():
                if part.play in ('drums', 'kit'):
                    notes += beats_of(part.patterns[pattern], len(chords), start)
                else:
                    notes += notes_of(part.patterns[pattern], self.song, chords, start, following)
            start += len(chords)
        return notes

    def track(self, name, part):
        notes = self.collect(name, part)
        if part.play == 'drums':
            self.kicks += [self.at(beat) for beat, drum, _ in notes if drum == 'kick']
            return self.lay([(beat, voices.DRUMS[drum](strength))
                             for beat, drum, strength in notes], part.pan)
        if part.play == 'kit':
            self.kicks += [self.at(beat) for beat, drum, _ in notes if drum == 'kick']
            return self.sampled([(beat, .2, KIT[drum], strength) for beat, drum, strength in notes],
                                0, drums=True)
        notes = [(beat, length, pitch + 12 * part.octave,
                  strength * (1 + .04 * self.random.standard_normal()))
                 for beat, length, pitch, strength in notes]
        if isinstance(part.play, int):
            return self.sampled(notes, part.play)
        made, sounds = {}, []
        for beat, length, pitch, strength in notes:
            note = (pitch, round(length, 3), round(strength, 1))
            if note not in made:
                made[note] = part.play(pitch, length * 60 / self.song.bpm * .96, note[2])
            sounds.append((beat, made[note]))
        return self.lay(sounds, part.pan)

    def lay(self, sounds, pan):
        track = np.zeros((self.count, 2))
        for beat, sound in sounds:
            if sound.ndim == 1:
                sound = sound[:, None] * np.sqrt([.5 - .5 * pan, .5 + .5 * pan]) * 1.414
            first = int(self.at(beat) * RATE)
            sound = sound[:max(0, self.count - first)]
            track[first:first + len(sound)] += sound
        return track

    def sampled(self, notes, program, drums=False):
        """Through fluidsynth and the sound font, without its own room."""
        channel, events = 9 if drums else 0, []
        for beat, length, pitch, strength in notes:
            first = self.at(beat)
            last = max(first + .02, first + length * 60 / self.song.bpm * .97)
            events += [(first, 1, pitch, int(np.clip(strength * 120, 1, 127))), (last, 0, pitch, 0)]
        data, now = bytes([0, 0xC0 | channel, program]), 0
        for at, on, pitch, strength in sorted(events):
            tick = int(round(at * 1000))
            status = 0x90 if on else 0x80
            data += variable(tick - now) + bytes([status | channel, pitch, strength])
            now = tick
        data += b'\0\xff\x2f\0'
        tempo = b'\0\xff\x51\x03' + (500000).to_bytes(3, 'big')  # a tick is a millisecond
        head = (b'MThd' + struct.pack('>IHHH', 6, 0, 1, 500) + b'MTrk'
                + struct.pack('>I', len(tempo + data)))
        with tempfile.TemporaryDirectory() as folder:
            with open(folder + '/a.mid', 'wb') as file:
                file.write(head + tempo + data)
            dry = ['-R', '0', '-C', '0']
            subprocess.run(['fluidsynth', '-niq', *dry, '-g', '.6', '-r', str(RATE),
                            '-F', folder + '/a.wav', FONT, folder + '/a.mid'],
                           check=True, capture_output=True)
            made = soundfile.read(folder + '/a.wav')[0]
        return np.pad(made, ((0, max(0, self.count - len(made))), (0, 0)))[:self.count]


# Notes of the sound font's drums.
KIT = dict(kick=36, snare=38, hat=42, open=46, crash=49, tom=47, low=41, shaker=70)


def variable(number):
    made = bytes([number & 127])
    while number > 127:
        number >>= 7
        made = bytes([number & 127 | 128]) + made
    return made


# ---- mixing ----

def equalise(x, low=0, high=0, bells=()):
    """High-pass, low-pass and bells, without shift of phase."""
    f = np.maximum(np.fft.rfftfreq(len(x), 1 / RATE), 1)
    gain = np.ones(len(f))
    if low:
        gain /= np.sqrt(1 + (low / f) ** 4)
    if high:
        gain /= np.sqrt(1 + (f / high) ** 4)
    for middle, octaves, db in bells:
        gain *= 10 ** (db / 20 * np.exp(-(np.log2(f / middle) / octaves) ** 2))
    return np.fft.irfft(np.fft.rfft(x, axis=0) * gain[:, None], len(x), axis=0)


def room(x, seconds):
    t = np.arange(int(seconds * 1.2 * RATE)) / RATE
    random = np.random.default_rng(2)
    fade = np.exp(-6.9 * t / seconds) * np.minimum(t / .015, 1)
    tail = np.stack([random.standard_normal(len(t)) * fade for _ in range(2)], 1)
    tail = equalise(tail, 220, 5000)
    tail /= np.sqrt((tail ** 2).sum(0))
    return np.stack([fftconvolve(x[:, side], tail[:, side])[:len(x)] for side in range(2)], 1)


def echo(x, gap, again=.42, times=6):
    """From side to side, darker than the first."""
    made, step = np.zeros_like(x), int(gap * RATE)
    for k in range(1, times + 1):
        made[k * step:] += again ** k * (x[:-k * step][:, ::-1] if k % 2 else x[:-k * step])
    return equalise(made, 300, 4500)


def ducking(count, times, depth, back=.12):
    gain, t = np.ones(count), np.arange(int(back * 4 * RATE)) / RATE
    dip = 1 - depth * np.minimum(t / .004, 1) * np.exp(-t / back)
    for at in times:
        first = int(at * RATE)
        length = min(len(dip), count - first)
        gain[first:first + length] = np.minimum(gain[first:first + length], dip[:length])
    return gain[:, None]


def mix(song):
    player = Player(song)
    # Drums first: others step aside.
    tracks = {name: player.track(name, part) for name, part in song.parts.items()}
    total, wet, late = (np.zeros((player.count, 2)) for _ in range(3))
    for name, part in song.parts.items():
        track = equalise(tracks[name], part.low, part.high, part.bells)
        if part.duck:
            track *= ducking(len(track), player.kicks, part.duck)
        track *= 10 ** ((part.level - kit.lufs(track)) / 20)
        total += track
        wet += part.room * track
        late += part.echo * track
    total += room(wet + .4 * late, song.room) + echo(late, .75 * 60 / song.bpm)
    end = player.bars * 240 / song.bpm
    # The last chord rings out.
    fade = np.clip((end + 3.5 - np.arange(player.count) / RATE) / 3, 0, 1)
    return total * fade[:, None] ** 2


def master(x, song, ceiling=.84):
    """Spectrum, gentle levelling, soft clipping, then a limiter that looks 4 ms ahead."""
    x = equalise(x, 28)
    for _ in range(2):
        wrong = np.clip((np.array(song.balance) - kit.bands(x)) * .7, -5, 5)
        x = equalise(x, 0, 0, [(f, 1.1, db * .8)
                               for f, db in zip((35, 95, 245, 630, 1600, 3900, 10000), wrong)])
    window = np.hanning(int(.25 * RATE))
    power = np.sqrt(fftconvolve((x ** 2).mean(1), window / window.sum(), 'same').clip(1e-9))
    x = x * ((np.median(power) / power.clip(np.median(power) * .7, None)) ** .35)[:, None]
    x *= 10 ** ((song.loudness - kit.lufs(x)) / 20)
    for _ in range(2):
        y = np.tanh(x / .95) * .95
        top = np.abs(resample_poly(y, 4, 1, axis=0)).max(1).reshape(-1, 4).max(1)[:len(y)]
        ahead = int(.004 * RATE)
        gain = np.minimum(1, ceiling / maximum_filter1d(top, 2 * ahead + 1))
        y = y * uniform_filter1d(gain, ahead)[:, None]
        x = x * 10 ** ((song.loudness - kit.lufs(y)) / 20)
    return y
