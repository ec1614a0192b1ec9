"""Over the map and the menus: electric piano, easy groove, A dorian.
A minute's walk through the pit lane."""
from studio import Part, Song
from voices import round_bass, soft, wide

THEME = ('-:.5 E5:.5 G5:.5 A5:1.5 G5:.5 E5:.5 | F#5:1.5 E5:.5 D5:.5 B4:1.5 | '
         '-:.5 C5:.5 D5:.5 E5:1.5 G5:.5 B5:.5 | A5:1.5 F#5:.5 E5:2 |'
         '-:.5 A5:.5 G5:.5 E5:1 C5:.5 D5:.5 E5:.5 | D5:1.5 B4:.5 D5:.5 G5:1.5 | '
         'F#5:.75 G5:.75 B5:1.5 A5:.5 G5:.5 | G#5:1.5 -:.5 E5:.5 D5:.5 B4:1')
BRIDGE = ('A5:2 G5:1 E5:1 | G5:2.5 E5:.5 D5:1 | F5:2 E5:1 C5:1 | E5:1.5 D5:.5 B4:2 |'
          'E5:1 G5:1 B5:2 | B5:1 F5:1 G#5:1 B5:1 | C6:1.5 B5:.5 A5:1 G5:1 | E5:3 -:1')
SOLO = ('A5:.5 C6:.5 B5:.5 G5:.5 E5:1 G5:1 | F#5:.75 A5:.75 B5:.5 A5:1 F#5:.5 E5:.5 | '
        'G5:.5 A5:.5 C6:1 B5:.5 A5:.5 G5:.5 E5:.5 |'
        'D5:.5 F#5:.5 A5:.5 B5:.5 C6:.5 B5:.5 A5:1 | C6:1.5 A5:.5 G5:.5 E5:.5 F5:.5 G5:.5 | '
        'B5:1.5 G5:.5 F5:.5 D5:.5 E5:.5 F5:.5 |'
        'G5:.75 B5:.75 D6:.5 B5:1 F#5:1 | G#5:1 B5:.5 D6:.5 E6:1.5 -:.5')

A = 'Am9 D13 Am9 D13 Fmaj9 G13 Em9 E7'
B = 'Fmaj9 Em7 Dm7 G13 Cmaj9 E7b9 Am7 Am9'

SONG = Song(
    bpm=98, swing=.08, room=1.5,
    chords={
        'Am9': ('A1', 'G3 B3 C4 E4'), 'D13': ('D2', 'F#3 B3 C4 E4'), 'Fmaj9': ('F1', 'G3 A3 C4 E4'),
        'G13': ('G1', 'F3 A3 B3 E4'), 'Em9': ('E1', 'G3 B3 D4 F#4'), 'E7': ('E1', 'G#3 B3 D4 E4'),
        'E7b9': ('E1', 'G#3 B3 D4 F4'), 'Am7': ('A1', 'G3 A3 C4 E4'), 'Dm7': ('D2', 'F3 A3 C4 D4'),
        'Cmaj9': ('C2', 'E3 G3 B3 D4'), 'Em7': ('E1', 'G3 B3 D4 E4')},
    parts={
        'drums': Part('kit', {
            'light': 'hat x,o,x,o,x,o,x,o, shaker ..o...o...o...o.',
            'groove': 'kick X.........x..... snare ....x..,.,..x... hat x,o,x,o,x,o,x,.. | '
                      'kick X......o..x..... snare ....x..,.,..x..o hat x,o,x,o,x,o,x,.. '
                      'open ..............o.',
            'fill': 'kick X.........x..... snare ....x..,.,..xoox hat x,o,x,o,x,o..... '
                    'tom .............x.. low ...............x',
            'start': 'crash x............... | . .| . .| . .| . .| . .| . .| . .'},
            -20.5, 35, 0, ((60, .5, 2), (400, .8, -3), (7000, 1, 2)), room=.05),
        'bass': Part(round_bass, {
            'walk': 'bass:0/1.1/12/.95 1.5/.2/24/.7 1.75/.2/12/.6 2.5/.7/19/.8 3.5/.4/n/.7',
            'long': 'bass:0/3.4/12/.8 3.5/.4/n/.6'},
            -21.5, 38, 2500, ((900, 1, 3),), room=0, duck=.25),
        'piano': Part(4, {'stabs': 'chord:0/1.4/.62 1.75/.22/.5 2.5/.9/.6 | '
                                   '0/.7/.6 1.5/.22/.48 2.25/.5/.55 3.5/.4/.5',
                          'rest': 'chord:0/3.8/.6'},
                      -22, 130, 7000, ((350, .8, -2), (1800, 1, 2)), room=.16),
        'guitar': Part(28, {'scratch': 'chord:.5/.1/.5 1.25/.1/.35 1.5/.1/.55 2.75/.1/.4 '
                                       '3.5/.1/.5'}, -30, 300, 6000, pan=.4, room=.1),
        'pad': Part(wide, {'hold': 'chord:0/4/.5'}, -30, 250, 2200, room=.3, duck=.35),
        'melody': Part(soft, {'theme': 'tune:' + THEME, 'bridge': 'tune:' + BRIDGE,
                              'solo': 'tune:' + SOLO}, -21, 0, 0, pan=.08, room=.22, echo=.2),
        'vibes': Part(11, {'theme': 'tune:' + THEME, 'bridge': 'tune:' + BRIDGE}, -28, pan=-.3,
                      room=.3, echo=.15, octave=-1)},
    form=[
        ('Am9 D13 Am9 D13', 'piano=stabs drums=light pad=hold'),
        (A, 'drums=groove+start bass=walk piano=stabs pad=hold melody=theme'),
        (A, 'drums=groove+start bass=walk piano=stabs pad=hold melody=theme vibes=theme '
            'guitar=scratch'),
        (B, 'drums=groove+start bass=walk piano=stabs pad=hold melody=bridge guitar=scratch'),
        ('Fmaj9 G13 Am9 E7', 'drums=light bass=long piano=rest pad=hold'),
        (A, 'drums=groove+start bass=walk piano=stabs pad=hold melody=solo guitar=scratch'),
        (B, 'drums=groove+start bass=walk piano=stabs pad=hold melody=bridge vibes=bridge '
            'guitar=scratch'),
        (A, 'drums=groove+start bass=walk piano=stabs pad=hold melody=theme vibes=theme '
            'guitar=scratch'),
        ('Fmaj9 G13 Fmaj9 G13', 'drums=groove bass=walk piano=stabs pad=hold'),
        ('Am9', 'bass=long piano=rest pad=hold drums=start')])
