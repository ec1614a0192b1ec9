"""The fonts of the interface, one recipe a file."""

FILES = ['Title.ttf', 'Button.ttf', 'Text.ttf', 'Value.ttf', 'World-Regular.ttf', 'World-Bold.ttf',
         'Arabic-Regular.ttf', 'Devanagari-Regular.ttf', 'Hebrew-Regular.ttf', 'Thai-Regular.ttf',
         'Eastern-Regular.otf', 'Eastern-Bold.otf']


def recipes(Recipe):
    return [Recipe('fonts/' + name.partition('.')[0],
                   ['{python}', 'tools/content/fonts/cut.py', name],
                   ['tools/content/fonts/cut.py', 'tools/content/fonts/archivo/*'],
                   ['content/ui/fonts/' + name])
            for name in FILES]
