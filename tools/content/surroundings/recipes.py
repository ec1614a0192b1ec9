"""Materials and models of the surroundings, one recipe for each folder.
Build the tracks after them."""
HERE = 'tools/content/surroundings/'
LIBRARIES = 'picture', 'shape', 'facade', 'foliage', 'impostor', 'kit', 'trees'
SHARED = [HERE + name + '.py' for name in LIBRARIES] + ['tools/content/cars/glb.py']
FOLDERS = {  # scripts in their order, and some of the files that they make
    'Common': (['common', 'trackside'], ['Road.jpg', 'Signs.jpg', 'Gantry.glb']),
    'GreenLands': (['foliage', 'trees', 'village', 'volcanic'],
                   ['Leaves.png', 'Beech1.glb', 'Chapel.glb', 'Columns1.glb']),
    'Garden': (['garden'], ['FarTrees.png', 'AppleTree.glb']),
    'OceanCity': (['city', 'quarters'], ['City.jpg', 'House1.glb', 'Ship.glb']),
    'CountrySide': (['farm'], ['Farm.jpg', 'GreatBarn.glb']),
    'ModernCity': (['towers'], ['Towers.jpg', 'Spire.glb']),
    'ClassicalCity': (['oldtown'], ['Cobbles.jpg', 'Gate.glb']),
    'BridgeCity': (['river'], ['River.jpg', 'SuspensionBridge.glb']),
}
BORROWED = {'BridgeCity': ['oldtown', 'towers']}  # scripts whose shapes a folder's own scripts use


def recipes(Recipe):
    made = []
    for folder, (scripts, files) in FOLDERS.items():
        target = 'content/surroundings/' + folder
        paths = [HERE + script + '.py' for script in scripts]
        sources = paths + [HERE + script + '.py' for script in BORROWED.get(folder, [])]
        run = 'set -e; for script in %s; do "$0" $script %s; done' % (' '.join(paths), target)
        made.append(Recipe('surroundings/' + folder, ['sh', '-c', run, '{python}'],
                           SHARED + sources, ['%s/%s' % (target, file) for file in files]))
    return made
