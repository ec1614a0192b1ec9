"""Pictures that the game draws of its own content. The workshop is built for them."""
import pathlib

DESIGNS = pathlib.Path(__file__).parents[1] / 'cars/designs'


def recipes(Recipe):
    return [
        Recipe('pictures/cars', ['tools/content/pictures/cars.sh'],
               ['tools/content/pictures/cars.sh', 'workshop/Cars.cpp', 'content/cars/*/*.glb'],
               ['content/cars/%s/preview.png' % car for car in sorted(p.stem for p in DESIGNS.glob('*.py'))]),
    ]
