"""Small places outside the tracks."""

PLACES = {'StartBox': 'start_box.py', 'Showroom': 'showroom.py'}


def recipes(Recipe):
    made = []
    for name, script in PLACES.items():
        script = 'tools/content/places/' + script
        model = 'content/Models/%s.glb' % name
        made.append(Recipe('places/' + name, ['{python}', script, model],
                           [script, 'tools/content/cars/glb.py'], [model]))
    return made
