"""For the coast road: slow drums with a big snare, glass, and long lines. E major."""
from studio import Part, Song
from voices import cloud, far, glass, pluck, round_bass, wide

VERSE = ('-:1 G#5:.5 E5:.5 D#5:2 | -:1 C#5:.5 E5:.5 B4:2 | -:1 B5:.5 G#5:.5 F#5:2 | '
         'D#5:1.5 F#5:.5 B5:2 |'
         '-:1 G#5:.5 B5:.5 D#6:2 | C#6:1.5 B5:.5 A5:1 E5:1 | G#5:2 F#5:1 E5:1 | F#5:3 -:1')
CHORUS = ('E5:2 C#5:1 E5:1 | F#5:2.5 D#5:.5 B4:1 | G#5:2 E5:1 F#5:1 | G#5:3 B5:1 |'
          'A5:1.5 G#5:.5 E5:2 | F#5:1.5 E5:.5 D#5:1 F#5:1 | E5:4 | -:2 B4:1 D#5:1')
A = 'C#m A E B C#m A E B'
B = 'A B C#m E A B E E'

SONG = Song(
    bpm=92, room=2.4, balance=(-12, -5, -5.5, -7, -11.5, -16, -20),
    chords={'C#m': ('C#2', 'B3 C#4 E4 G#4'), 'A': ('A1', 'A3 C#4 E4 G#4'),
            'E': ('E1', 'G#3 B3 E4 F#4'), 'B': ('B1', 'F#3 B3 D#4 E4')},
    parts={
        'drums': Part('drums', {
            'slow': 'kick X.....x...x..... gated ....x.......x... hat o.o.o.o.o.o.o.o. | '
                    'kick X.....x...x....x gated ....x.......x... hat o.o.o.o.o.o.o.oo',
            'tick': 'hat ,...o...,...o... shaker ..,...,...,...,.',
            'toms': '. . | . . | . . | . . | . . | . . | . . | '
                    'tom ........x.x..... low ............x.x.',
            'start': 'crash o............... | . .| . .| . .| . .| . .| . .| . .'},
            -22, 32, room=.12),
        'bass': Part(round_bass, {'pulse': 'bass:0/.4/12/.95 .5/.4/12/.6 1/.4/12/.7 1.5/.4/12/.6 '
                                           '2/.4/12/.85 2.5/.4/12/.6 3/.4/12/.7 3.5/.4/24/.6',
                                  'long': 'bass:0/3.8/12/.8'}, -21.5, 36, 2200, room=0, duck=.3),
        'pad': Part(cloud, {'hold': 'chord:0/4/.6'}, -25, 180, 4000, room=.4, duck=.25),
        'shine': Part(wide, {'hold': 'chord:0/4/.5'}, -29, 400, 9000, room=.3, duck=.3, octave=1),
        'run': Part(pluck, {'wave': 'figure:0 1 2 3 4 3 2 1 2 3 4 5 6 5 4 3'}, -28, 300, 7000,
                    pan=.2, room=.25, echo=.4, duck=.2),
        'glass': Part(glass, {'verse': 'tune:' + VERSE, 'chorus': 'tune:' + CHORUS}, -21, 250,
                      pan=-.1, room=.35, echo=.4),
        'lead': Part(far, {'chorus': 'tune:' + CHORUS}, -20, 200, 7000, room=.3, echo=.35)},
    form=[
        ('C#m A E B', 'pad=hold run=wave'),
        ('C#m A E B', 'pad=hold run=wave bass=long drums=tick'),
        (A, 'pad=hold run=wave bass=pulse drums=slow+start+toms glass=verse'),
        (B, 'pad=hold run=wave bass=pulse drums=slow+start+toms lead=chorus shine=hold'),
        ('C#m A E B', 'pad=hold run=wave bass=long drums=tick+start'),
        (A, 'pad=hold run=wave bass=pulse drums=slow+start+toms glass=verse shine=hold'),
        (B,
         'pad=hold run=wave bass=pulse drums=slow+start+toms lead=chorus glass=chorus shine=hold'),
        ('A B C#m B', 'pad=hold run=wave bass=long drums=tick+start'),
        ('E', 'pad=hold bass=long')])
