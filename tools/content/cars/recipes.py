"""The cars: one recipe for each file in designs."""
import pathlib

HERE = pathlib.Path(__file__).parent
BLENDER = ['env', 'PATH=/usr/bin:/bin',  # with Debian's Python
           'blender', '-t', '1', '-b', '--python-exit-code', '1', '-P']
SHARED = 'tools/content/cars/*.py'
DESIGN = 'tools/content/cars/designs/%s.py'


def recipes(Recipe):
    made = []
    for car in sorted(path.stem for path in (HERE / 'designs').glob('*.py')):
        folder = 'content/cars/' + car
        made.append(Recipe(
            'cars/' + car,
            BLENDER + ['tools/content/cars/build.py', '--', car, folder],
            [SHARED, DESIGN % car, 'content/ui/fonts/Title.ttf'],
            ['%s/%s' % (folder, name)
             for name in (car + '.glb', car + '_light.glb', 'points.yaml', 'dials.png')]))
    return made
