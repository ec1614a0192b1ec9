"""Materials and models of the surroundings, one recipe for each script. Build the tracks after them."""
HERE = 'tools/content/surroundings/'
SHARED = [HERE + 'picture.py', HERE + 'shape.py', 'tools/content/cars/glb.py']
SCRIPTS = {  # script: folder, and one of the files that it makes there
    'common': ('Common', 'Road.jpg'),
    'foliage': ('GreenLands', 'Leaves.png'),
    'trees': ('GreenLands', 'Beech1.glb'),
}


def recipes(Recipe):
    return [Recipe('surroundings/' + script, ['{python}', HERE + script + '.py', 'content/surroundings/' + folder],
                   SHARED + [HERE + script + '.py'], ['content/surroundings/%s/%s' % (folder, file)])
            for script, (folder, file) in SCRIPTS.items()]
