"""Materials and models of the surroundings, one recipe for each folder. Build the tracks after them."""
HERE = 'tools/content/surroundings/'
SHARED = [HERE + name for name in ('picture.py', 'shape.py', 'facade.py', 'foliage.py')] + ['tools/content/cars/glb.py']
FOLDERS = {  # scripts in their order, and some of the files that they make
    'Common': (['common', 'trackside'], ['Road.jpg', 'Signs.jpg', 'Gantry.glb']),
    'GreenLands': (['foliage', 'trees', 'village'], ['Leaves.png', 'FarTrees.png', 'Beech1.glb', 'Village.jpg', 'Chapel.glb']),
    'OceanCity': (['city'], ['City.jpg', 'House1.glb']),
}


def recipes(Recipe):
    made = []
    for folder, (scripts, files) in FOLDERS.items():
        target, paths = 'content/surroundings/' + folder, [HERE + script + '.py' for script in scripts]
        run = 'set -e; for script in %s; do "$0" $script %s; done' % (' '.join(paths), target)
        made.append(Recipe('surroundings/' + folder, ['sh', '-c', run, '{python}'], SHARED + paths + [HERE + 'impostor.py'],
                           ['%s/%s' % (target, file) for file in files]))
    return made
