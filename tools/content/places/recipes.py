"""Small places outside the tracks."""


def recipes(Recipe):
    return [Recipe('places/StartBox', ['{python}', 'tools/content/places/start_box.py', 'content/Models/StartBox.glb'],
                   ['tools/content/places/start_box.py', 'tools/content/cars/glb.py'], ['content/Models/StartBox.glb'])]
