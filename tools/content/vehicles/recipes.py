"""The templates of cars that drive: one recipe for each folder in content/cars."""
import csv
import pathlib

HERE = 'tools/content/vehicles/'
CARS = pathlib.Path(__file__).resolve().parents[3] / 'content/cars'
NO_ROW = ('content/tables/VehicleConfig.csv has no row with the PrefabName %s. '
          'content/cars/README.md, "A new car", lists all that a car needs.\n')


def recipes(Recipe):
    with (CARS.parent / 'tables/VehicleConfig.csv').open() as rows:
        engines = {row['PrefabName']: row['EngineSounds'] for row in csv.DictReader(rows)}
    made = []
    for points in sorted(CARS.glob('*/points.yaml')):
        name = points.parent.name
        folder = 'content/cars/%s/' % name
        made.append(Recipe('vehicles/' + name,
                           ['{python}', HERE + 'build.py', name, engines.get(name, '')],
                           [HERE + '*.py', folder + 'points.yaml', folder + 'settings.yaml'],
                           [folder + 'car.yaml', folder + 'race_car.yaml'],
                           '' if name in engines else NO_ROW % name))
    return made
