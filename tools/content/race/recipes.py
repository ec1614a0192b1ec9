"""Race overlay textures: arrows, marks, and the flags and logos of drivers."""


def recipes(Recipe):
    script, folder = 'tools/content/race/signs.py', 'content/Sprites/Race'
    files = ('/Chevron.png', '/Flags/Italy.png', '/Teams/Quillon.png')
    return [Recipe('race/signs', ['{python}', script, folder], [script],
                   [folder + file for file in files])]
