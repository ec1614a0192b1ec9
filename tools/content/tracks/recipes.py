"""The tracks: one recipe for each drawing in content/tracks."""
import pathlib

ROOT = pathlib.Path(__file__).resolve().parents[3]
# One at a time, as all share a build folder.
BUILD = 'flock CMakeLists.txt tools/build.sh release lab && build/release/lab track '
TOOL = ['tracks/*.?pp', 'vehicle_sim/paths/PathTools.cpp',
        'vehicle_sim/paths/CurveStraightness.cpp']


def recipes(Recipe):
    made = []
    for drawing in sorted((ROOT / 'content/tracks').glob('*.yaml')):
        track = drawing.stem
        surroundings = drawing.read_text().split('surroundings:')[1].split()[0]
        made.append(Recipe(
            'tracks/' + track, ['sh', '-c', BUILD + track],
            TOOL + ['content/tracks/%s.yaml' % track, 'content/surroundings/%s.yaml' % surroundings,
                    'content/surroundings/*/*.glb'],
            ['content/tracks/%s/%s.glb' % (track, part) for part in ('Ground', 'Fixtures', 'Solid')]
            + ['content/Prefabs/GameSystem/LevelMap/%s.yaml' % track,
               'content/Sprites/TrackMap/%s.png' % track]))
    return made
