"""Race overlay textures: arrows, marks, and the flags and logos of drivers."""


def recipes(Recipe):
    script, folder = 'tools/content/race/signs.py', 'content/Sprites/Race'
    return [Recipe('race/signs', ['{python}', script, folder], [script], [
        folder + name for name in ('/Chevron.png', '/Flags/Italy.png', '/Teams/Quillon.png')])]
