"""The pictures of the vehicle kit's developer screens."""


def recipes(Recipe):
    script, font = 'tools/content/kit/sprites.py', 'content/ui/fonts/Text.ttf'
    folder = 'gameplay/developer/vehicle_kit/Sprites/VehicleKit'
    names = ('Glyphs', 'TyreSoft', 'TyreMedium', 'TyreHard')
    return [Recipe('kit/sprites', ['{python}', script, font, folder], [script, font],
                   [f'{folder}/{name}.png' for name in names])]
