"""Icons, maps, and the previews that the game renders of its cars and tracks; those need ./lab."""
import pathlib

DESIGNS = pathlib.Path(__file__).parents[1] / 'cars/designs'
ALONE = ['flock', 'CMakeLists.txt']  # one at a time, as all build the workshop in one folder
CHAPTERS = 'content/Sprites/ChapterMap'
TRACKS = {  # where the first car stands, m along the lap
    'LevelMap_GreenLands': 2075,
    'LevelMap_Iceland': 2000,
    'LevelMap_OceanCityExpressWay': 920,
    'LevelMap_OceanCityInnerStreet': 1950,
    'LevelMap_OceanCitySTrack': 985,
    'LevelMap_OceanCityLTrack': 290,
    'LevelMap_OceanCityTTrack': 1600,
    'LevelMap_OceanCityViaduct': 1010,
    'LevelMap_CountrySide': 1870,
    'LevelMap_ModernCity': 1340,
    'LevelMap_ClassicalCity': 356,
    'LevelMap_BridgeCity': 960,
}


def recipes(Recipe):
    return [
        Recipe('pictures/icons', ['{python}', 'tools/content/pictures/icons.py'],
               ['tools/content/pictures/icons.py', 'content/ui/icons/*.svg']),
        Recipe('pictures/chapters',
               ['{python}', 'tools/content/pictures/chapter_maps.py', CHAPTERS],
               ['tools/content/pictures/chapter_maps.py'],
               ['%s/ChapterMap%d%s' % (CHAPTERS, n, ending)
                for n in range(1, 7) for ending in ('.png', '_Card.jpg')]),
    ] + [
        Recipe('pictures/cars/' + car, [*ALONE, 'tools/content/pictures/cars.sh', car],
               ['tools/content/pictures/cars.sh', 'workshop/CarStudio.cpp',
                'content/cars/%s/*.glb' % car],
               ['content/cars/%s/preview.png' % car])
        for car in sorted(p.stem for p in DESIGNS.glob('*.py'))
    ] + [
        Recipe('pictures/' + track,
               [*ALONE, '{python}', 'tools/content/pictures/track.py', track, str(metres),
                'content/Sprites/LevelMapPreview/%s.jpg' % track],
               ['tools/content/pictures/track.py', 'content/tracks/%s/*.glb' % track,
                'content/Prefabs/GameSystem/LevelMap/%s.yaml' % track],
               ['content/Sprites/LevelMapPreview/%s.jpg' % track])
        for track, metres in TRACKS.items()
    ]
