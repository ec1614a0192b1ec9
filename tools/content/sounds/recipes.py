"""What the sounds are made from. See build.py."""

SHARED = ['tools/content/sounds/kit.py', 'tools/content/sounds/shapes.py']
SCRIPT = 'tools/content/sounds/%s.py'


def recipes(Recipe):
    return [
        Recipe('sounds/interface', ['{python}', SCRIPT % 'interface'], SHARED + [SCRIPT % 'interface']),
    ]
