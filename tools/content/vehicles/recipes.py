"""The templates of cars that drive: one recipe for each folder in content/cars."""
import pathlib

HERE = 'tools/content/vehicles/'
TABLE = 'content/tables/VehicleConfig.csv'
CARS = pathlib.Path(__file__).resolve().parents[3] / 'content/cars'


def recipes(Recipe):
    made = []
    for points in sorted(CARS.glob('*/points.yaml')):
        folder = 'content/cars/%s/' % points.parent.name
        made.append(Recipe('vehicles/' + points.parent.name, ['{python}', HERE + 'build.py', points.parent.name],
                           [HERE + 'build.py', folder + 'points.yaml', folder + 'settings.yaml', TABLE],
                           [folder + 'car.yaml', folder + 'race_car.yaml']))
    return made
