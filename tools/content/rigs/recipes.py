"""The small models that all cars share: driver, pedals, needles, shift lights, suspension parts."""
MODELS = ('Driver', 'Pedal', 'Needle', 'ShiftLights', 'SuspensionArm', 'SuspensionSpring')
FOLDER = 'content/Models/CarParts'


def recipes(Recipe):
    return [Recipe('rigs/parts', ['{python}', 'tools/content/rigs/build.py', FOLDER],
                   ['tools/content/rigs/*.py', 'tools/content/cars/glb.py'],
                   ['%s/%s.glb' % (FOLDER, name) for name in MODELS])]
