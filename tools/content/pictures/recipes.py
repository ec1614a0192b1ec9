"""Pictures that the game draws of its own content. The workshop is built for them."""
import pathlib

DESIGNS = pathlib.Path(__file__).parents[1] / 'cars/designs'
TRACKS = {  # where the first car stands, m along the lap
    'LevelMap_GreenLands': 2105,
    'LevelMap_Iceland': 2000,
    'LevelMap_OceanCityExpressWay': 920,
    'LevelMap_OceanCityInnerStreet': 1950,
}


def recipes(Recipe):
    return [
        Recipe('pictures/cars', ['tools/content/pictures/cars.sh'],
               ['tools/content/pictures/cars.sh', 'workshop/Cars.cpp', 'content/cars/*/*.glb'],
               ['content/cars/%s/preview.png' % car for car in sorted(p.stem for p in DESIGNS.glob('*.py'))]),
    ] + [
        # One at a time, as all share a build folder.
        Recipe('pictures/' + track,
               ['flock', 'CMakeLists.txt', '{python}', 'tools/content/pictures/track.py', track, str(metres),
                'content/Sprites/LevelMapPreview/%s.jpg' % track],
               ['tools/content/pictures/track.py', 'content/tracks/%s/*.glb' % track,
                'content/Prefabs/GameSystem/LevelMap/%s.yaml' % track],
               ['content/Sprites/LevelMapPreview/%s.jpg' % track])
        for track, metres in TRACKS.items()
    ]
