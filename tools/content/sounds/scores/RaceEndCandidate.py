"""Behind the results: the race is run, the flag still waves. D major, broad and bright."""
from studio import Part, Song
from voices import deep, glass, lead, pluck, wide

THEME = ('D5:1 B4:.5 D5:.5 F#5:1.5 E5:.5 | E5:1.5 C#5:.5 A4:1 -:1 | D5:1 B4:.5 D5:.5 F#5:1 A5:1 | '
         'F#5:2 E5:1 D5:1 |'
         'B5:1.5 A5:.5 F#5:1 D5:1 | E5:1 F#5:.5 E5:.5 C#5:1 E5:1 | D5:3 -:1 | -:2 A4:.5 B4:.5 D5:1')
BRIDGE = ('G5:1.5 F#5:.5 E5:1 B4:1 | A5:1.5 F#5:.5 E5:1 C#5:1 | B5:1.5 A5:.5 G5:1 D5:1 | '
          'C#5:1 E5:1 A5:2 |'
          'G5:1 B5:1 E6:1.5 D6:.5 | C#6:1.5 A5:.5 F#5:2 | B5:1 D6:1 F#6:1.5 E6:.5 | E6:3 -:1')
A = 'G A Bm D G A D D'
B = 'Em F#m G A Em F#m G A'

SONG = Song(
    bpm=114, room=1.9,
    chords={'G': ('G1', 'G3 B3 D4 F#4'), 'A': ('A1', 'A3 C#4 E4 A4'), 'Bm': ('B1', 'A3 B3 D4 F#4'),
            'D': ('D2', 'A3 D4 E4 F#4'), 'Em': ('E2', 'G3 B3 D4 E4'),
            'F#m': ('F#1', 'A3 C#4 E4 F#4')},
    parts={
        'drums': Part('drums', {
            'half': 'kick X.....x.X....... gated ........X....... hat o.o.o.o.o.o.o.o. | '
                    'kick X.....x.X..x.... gated ........X......o hat o.o.o.o.o.o.o.oo',
            'full': 'kick X...X...X...X... clap ....x.......x... snare ....x.......x... '
                    'hat ,.x.,.x.,.x.,.x. | '
                    'kick X...X...X...X.x. clap ....x.......x... snare ....x.......x..o '
                    'hat ,.x.,.x.,.x.,.xx',
            'start': 'crash X............... | . .| . .| . .| . .| . .| . .| . .'},
            -20, 32, room=.07),
        'bass': Part(deep, {'drive': 'bass:0/.45/12/1 .5/.45/12/.8 1/.45/12/.9 1.5/.45/12/.8 '
                                     '2/.45/12/1 2.5/.45/12/.8 3/.45/19/.9 3.5/.45/n/.8',
                            'long': 'bass:0/3.8/12/.9'}, -21, 34, 2500, room=0, duck=.45),
        'strings': Part(48, {'hold': 'chord:0/4/.7'}, -27, 180, 8000, room=.35, duck=.2),
        'wall': Part(wide, {'hold': 'chord:0/4/.7', 'push': 'chord:0/1.4/.8 1.5/1.4/.7 3/.9/.8'},
                     -26, 200, 8000, room=.2, duck=.5),
        'run': Part(pluck, {'up': 'figure:0 2 4 1 3 5 2 4 3 5 4 2 5 3 1 2'}, -28, 350, 9000, pan=.2,
                    room=.2, echo=.35, duck=.3, octave=1),
        'bells': Part(glass, {'theme': 'tune:' + THEME}, -25, 300, pan=-.15, room=.3, echo=.3),
        'lead': Part(lead, {'theme': 'tune:' + THEME, 'bridge': 'tune:' + BRIDGE}, -19.5, 250, 8000,
                     ((2500, 1, 1.5),), room=.22, echo=.3)},
    form=[
        ('G A Bm D', 'strings=hold run=up drums=start bass=long'),
        (A, 'strings=hold run=up drums=half+start bass=long bells=theme wall=hold'),
        (A, 'strings=hold run=up drums=full+start bass=drive lead=theme wall=push'),
        (B, 'strings=hold run=up drums=full+start bass=drive lead=bridge wall=push'),
        (A, 'strings=hold run=up drums=full+start bass=drive lead=theme bells=theme wall=push'),
        ('G A Bm D G A', 'strings=hold run=up drums=half+start bass=long wall=hold'),
        ('D', 'strings=hold wall=hold bass=long drums=start')])
