"""For fast tracks: straight drums, a bass between the beats, and a tune that climbs.
F sharp minor."""
from studio import Part, Song
from voices import cloud, growl, lead, pluck, rush, soft, wide

HOOK = ('C#5:.75 F#5:.75 A5:.5 G#5:1 F#5:1 | F#5:.75 A5:.75 B5:.5 A5:1 F#5:1 | '
        'E5:.75 A5:.75 C#6:.5 B5:1 A5:1 | B5:1.5 G#5:.5 E5:1 G#5:1 |'
        'C#5:.75 F#5:.75 A5:.5 C#6:1 B5:1 | D6:1.5 C#6:.5 A5:1 F#5:1 | '
        'E5:.75 A5:.75 C#6:.5 E6:1 C#6:1 | B5:2 G#5:1 E5:1')
CALM = 'F#5:3 E5:1 | C#5:4 | B4:2 D5:1 F#5:1 | E5:4 | F#5:3 A5:1 | G#5:2 E5:2 | F#5:2 D5:2 | G#5:4'
A = 'F#m D A E F#m D A E'

SONG = Song(
    bpm=128, room=1.6,
    chords={'F#m': ('F#1', 'A3 C#4 F#4 G#4'), 'D': ('D1', 'A3 D4 F#4 A4'),
            'A': ('A1', 'A3 C#4 E4 B4'), 'E': ('E1', 'G#3 B3 E4 G#4'), 'Bm': ('B1', 'B3 D4 F#4 A4'),
            'C#': ('C#1', 'G#3 C#4 F4 G#4')},
    parts={
        'drums': Part('drums', {
            'four': 'kick X...X...X...X... clap ....x.......x... open ..o...o...o...o. '
                    'hat x.,.x.,.x.,.x.,. | '
                    'kick X...X...X...X... clap ....x.......x..o open ..o...o...o...o. '
                    'hat x.,.x.,.x.,.x.,o',
            'kick': 'kick X...X...X...X... hat ..o...o...o...o.',
            'tick': 'hat ,.o.,.o.,.o.,.o. shaker o,o,o,o,o,o,o,o,',
            'roll': 'snare o...o...o...o... kick X...X...X...X... | '
                    'snare x...x...x...x... kick X...X...X...X... | '
                    'snare x.x.x.x.x.x.x.x. kick X...X...X...X... | '
                    'snare xxxxxxxxXXXXXX.. kick X...X...X.......',
            'start': 'crash X............... | . .| . .| . .| . .| . .| . .| . .'},
            -19.5, 32, 0, ((350, .8, -2),), room=.05),
        'bass': Part(growl, {'between': 'bass:.5/.4/12/1 .75/.2/12/.6 1.5/.4/12/.95 1.75/.2/12/.6 '
                                        '2.5/.4/12/1 2.75/.2/24/.6 3.5/.4/12/.95 3.75/.2/19/.6',
                             'long': 'bass:0/3.8/12/.7'},
                     -21, 36, 5000, ((250, .8, -2),), room=0, duck=.35),
        'pad': Part(wide, {'pump': 'chord:0/4/.7'}, -25.5, 200, 7000, room=.2, duck=.75),
        'cloud': Part(cloud, {'hold': 'chord:0/4/.6'}, -26, 200, 4000, room=.4),
        'run': Part(pluck, {'orbit': 'figure:0 3 1 4 2 5 3 1 4 2 0 3 5 1 4 2',
                            'slow': 'figure:0 - 3 - 2 - 4 -'},
                    -26.5, 350, 9000, pan=.2, room=.2, echo=.4, duck=.3, octave=1),
        'lead': Part(lead, {'hook': 'tune:' + HOOK}, -19.5, 250, 8000, ((2500, 1, 1.5),), room=.22,
                     echo=.3),
        'high': Part(lead, {'hook': 'tune:' + HOOK}, -28, 500, 9000, pan=-.35, room=.3, echo=.4,
                     octave=1),
        'song': Part(soft, {'calm': 'tune:' + CALM}, -22.5, room=.4, echo=.4),
        'rise': Part(rush, {'four': 'bass:0/16/0/1 | | | '}, -30, 200, room=.1)},
    form=[
        ('F#m D A E', 'drums=kick run=slow'),
        ('F#m D A E', 'drums=kick run=orbit cloud=hold rise=four'),
        (A, 'drums=four+start run=orbit bass=between pad=pump'),
        (A, 'drums=four+start run=orbit bass=between pad=pump lead=hook'),
        ('Bm F#m D A Bm E D E', 'drums=tick cloud=hold run=slow song=calm bass=long'),
        ('Bm D E C#', 'drums=roll cloud=hold run=orbit rise=four'),
        (A, 'drums=four+start run=orbit bass=between pad=pump lead=hook high=hook'),
        (A, 'drums=four+start run=orbit bass=between pad=pump lead=hook high=hook'),
        ('F#m D A E', 'drums=kick+start run=orbit bass=between'),
        ('F#m D A E', 'drums=tick run=slow cloud=hold bass=long'),
        ('F#m', 'cloud=hold bass=long')])
