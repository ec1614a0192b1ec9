"""What the sounds are made from. See build.py."""
import pathlib

HERE = 'tools/content/sounds/'
SHARED = [HERE + 'kit.py', HERE + 'shapes.py']
ENGINES = ('I4', 'I5', 'I6', 'V6', 'Flat6', 'V8Cross', 'V8Flat', 'V10', 'V12', 'Formula')
ENGINE_FILES = ('idle', 'startup', 'low_on', 'low_off', 'med_on', 'med_off', 'high_on', 'high_off',
                'limiter')


def recipes(Recipe):
    made = [Recipe('sounds/' + name, ['{python}', HERE + name + '.py'],
                   SHARED + [HERE + name + '.py'])
            for name in ('interface', 'vehicle')]
    made += [Recipe('sounds/engines/' + name, ['{python}', HERE + 'engines.py', name],
                    SHARED + [HERE + 'engines.py', HERE + 'engine_models.py'],
                    ['content/sounds/EngineSounds/%s/%s.ogg' % (name, clip)
                     for clip in ENGINE_FILES]
                    + ['content/sounds/EngineSounds/%s/layers.yaml' % name])
             for name in ENGINES]
    for score in sorted((pathlib.Path(__file__).parent / 'scores').glob('*.py')):
        modules = ('kit', 'music', 'studio', 'voices', 'scores/' + score.stem)
        made.append(Recipe('sounds/music/' + score.stem,
                           ['{python}', HERE + 'music.py', score.stem],
                           [HERE + name + '.py' for name in modules],
                           ['content/sounds/Audios/Music/%s.ogg' % score.stem]))
    return made
