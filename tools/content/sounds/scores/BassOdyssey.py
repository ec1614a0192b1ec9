"""For the streets at night: half-time drums, and a bass that has the say. F minor."""
from studio import Part, Song
from voices import cloud, deep, growl, lead, pluck, rush, wide, wobble

HOOK = ('C5:.75 F5:.75 G5:.5 Ab5:1 G5:.5 F5:.5 | Eb5:1.5 C5:.5 F5:2 | '
        'Db5:.75 F5:.75 Ab5:.5 C6:1 Bb5:.5 Ab5:.5 | Bb5:1.5 G5:.5 Eb5:1 G5:1 |'
        'C5:.75 F5:.75 G5:.5 Ab5:1 Bb5:.5 C6:.5 | Eb6:1.5 C6:.5 Ab5:2 | '
        'Bb5:.75 Ab5:.75 F5:.5 Db5:1 F5:1 | E5:1.5 G5:.5 C6:2')
A = 'Fm Fm Db Eb Fm Fm Db C'

SONG = Song(
    bpm=140, room=1.3, balance=(-9, -4, -6, -8, -11.5, -15, -19),
    chords={'Fm': ('F1', 'F3 Ab3 C4 Eb4'), 'Db': ('Db1', 'F3 Ab3 C4 Db4'),
            'Eb': ('Eb1', 'G3 Bb3 Db4 Eb4'), 'C': ('C1', 'E3 G3 Bb3 C4'),
            'Bbm': ('Bb1', 'F3 Ab3 Bb3 Db4')},
    parts={
        'drums': Part('drums', {
            'beat': 'kick X.........x..... snare ........X....... hat x.o.x.oox.o.x.o, | '
                    'kick X..x......X..x.. snare ........X......o hat x.o.x.ooxxo.x.oo '
                    'open ......o.........',
            'hats': 'hat o.,.o.,.o.,.o.,. kick X...............',
            'roll': 'snare x...x...x...x... kick X...X...X...X... | '
                    'snare x...x...x...x... kick X...X...X...X... | '
                    'snare x.x.x.x.x.x.x.x. kick X...X...X...X... | '
                    'snare xxxxxxxxXXXXXX.. kick X...X...X.......',
            'toms': '. . | . . | . . | tom ........x..x.... low ..........x..x.x | . . | . . | '
                    '. . | tom ........x.xx.... low ...........xx.xX',
            'start': 'crash X............... | . .| . .| . .| . .| . .| . .| . .'},
            -19, 30, 0, ((350, .8, -2),), room=.06),
        'bass': Part(wobble, {'talk': 'bass:0/.75/12/1 .75/.25/12/.7 1/.5/24/.9 1.5/.5/22/.9 '
                                      '2/.5/19/1 2.5/.25/12/.7 2.75/.25/15/.8 3/1/12/1 | '
                                      '0/.5/12/1 .5/.5/12/.8 1/1/15/1 2/.25/17/.9 2.25/.25/17/.8 '
                                      '2.5/.5/19/.9 3/.5/22/1 3.5/.5/24/.9'},
                     -20, 40, 6000, room=.03, duck=.3),
        'second': Part(growl, {'answer': 'bass:| 2/.25/24/.8 2.25/.25/22/.8 2.5/.25/19/.8 '
                                         '2.75/.25/24/.8 3/.25/22/.8 3.25/.25/19/.8 3.5/.4/15/.9'},
                       -26, 150, 6000, pan=-.25, room=.1),
        'sub': Part(deep, {'long': 'bass:0/3.7/12/.9'}, -23, 28, 400, room=0, duck=.4),
        'pad': Part(cloud, {'hold': 'chord:0/4/.6'}, -27, 200, 3500, room=.35, duck=.4),
        'stabs': Part(wide, {'off': 'chord:.5/.3/.8 1.5/.3/.7 3.25/.3/.8'}, -27, 300, 8000,
                      room=.25, echo=.2, duck=.2, octave=1),
        'run': Part(pluck, {'steps': 'figure:0 - 2 0 - 4 3 - 0 - 2 5 - 4 2 1'}, -28, 350, 8000,
                    pan=.25, room=.2, echo=.4, octave=1),
        'lead': Part(lead, {'hook': 'tune:' + HOOK}, -21, 250, 8000, ((2500, 1, 1.5),), room=.2,
                     echo=.3),
        'rise': Part(rush, {'four': 'bass:0/16/0/1 | | | '}, -30, 200, room=.1)},
    form=[
        ('Fm Fm Db Eb', 'pad=hold run=steps drums=hats sub=long'),
        ('Fm Fm Db C', 'pad=hold run=steps drums=hats sub=long rise=four'),
        (A, 'drums=beat+start+toms bass=talk second=answer stabs=off'),
        (A, 'drums=beat+start+toms bass=talk lead=hook pad=hold sub=long'),
        ('Bbm Db Fm Eb Bbm Db C C', 'pad=hold run=steps drums=hats sub=long'),
        ('Bbm Db Eb C', 'pad=hold run=steps drums=roll rise=four sub=long'),
        (A, 'drums=beat+start+toms bass=talk lead=hook stabs=off second=answer'),
        (A, 'drums=beat+start+toms bass=talk lead=hook pad=hold run=steps sub=long'),
        ('Fm Fm Db Eb', 'pad=hold run=steps drums=hats+start sub=long'),
        ('Fm', 'pad=hold sub=long drums=start')])
