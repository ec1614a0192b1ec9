#!/usr/bin/env python3
"""Packages the game data: tools/pack.py FOLDER fills it with links to the content, and to the
templates and pictures that lie beside the code, under the paths by which the game loads them. Files
that others compile into it stay.

Fails when two files would have one path, or when no rule knows a file."""
import os
import pathlib
import re
import sys

SOURCES = ('content', 'framework', 'platform', 'vehicle_sim', 'vehicle_view', 'gameplay')

# Where a file lies -> where it goes. The first rule that fits counts; None leaves the file out.
RULES = [
    (r'content/tables/.*|.*README\.md|.*\.(cpp|hpp|proto|py|steps|flow\.txt)', None),
    (r'content/ui/(Theme\.yaml)', r'\1'),
    (r'content/ui/parts/(.+\.yaml)', r'Parts/\1'),
    (r'content/ui/fonts/(.+)', r'UI/Fonts/\1'),
    (r'content/ui/icons/(.+)', r'UI/Icons/\1'),
    (r'content/ui/samples/(.+)', r'UI/Samples/\1'),
    (r'content/cars/(\w+)/car\.yaml', r'Prefabs/GameSystem/QVCVehicle/\1.yaml'),
    (r'content/cars/(\w+)/race_car\.yaml', r'Prefabs/GameSystem/QVAIVehicle/QVAI_\1.yaml'),
    # A car's templates hold what the game needs of these.
    (r'content/cars/\w+/(points|settings)\.yaml', None),
    (r'content/cars/[^/_]+_(\w+)/preview\.png', r'Sprites/VehiclePreview/\1.png'),
    (r'content/cars/(.+)', r'Cars/\1'),
    (r'content/(tracks|surroundings)/[^/]+\.yaml', None),  # the drawings that tracks are built from
    (r'content/tracks/(.+)', r'Tracks/\1'),
    (r'content/surroundings/(.+)', r'Surroundings/\1'),
    (r'content/sounds/(.+)', r'\1'),
    (r'content/pages/(.+)', r'Pages/\1'),
    # Folders of these names keep their content together wherever they lie:
    # gameplay/daily/spin/Sprites/ItemIcon/Coin.png.
    (r'.+?/((Assets|Audios|Materials|Models|Prefabs|Scenes|Sprites)/.+)', r'\1'),
    # What is left in a feature's folder are screens and their parts. PrefabPathConst::OfView knows
    # the same rule.
    (r'.+/((\w+?)(Panel|Item)?)\.yaml', r'Prefabs/UIModule/\2/\1.yaml'),
]

# Files of these endings are loaded by the same path.
SAME_KIND = {'.jpg': '.png', '.jpeg': '.png', '.wav': '.ogg'}


def target_of(path):
    """Where the file goes, None when it stays out; raises LookupError when no rule fits."""
    for pattern, target in RULES:
        found = re.fullmatch(pattern, path)
        if found:
            return target and found.expand(target)
    raise LookupError(path)


def plan(files):
    """Packaged path -> file, and what is wrong."""
    targets, faults, seen = {}, [], {}
    for path in files:
        try:
            target = target_of(path)
        except LookupError:
            faults.append(f'{path}: no rule in tools/pack.py says where this belongs')
            continue
        if not target:
            continue
        stem, ending = os.path.splitext(target)
        other = seen.setdefault((stem, SAME_KIND.get(ending, ending)), path)
        if other != path:
            faults.append(f'{path}: {other} has the same packaged path, {stem}')
        targets[target] = path
    return targets, faults


def lay_out(root, folder, targets):
    """Makes the links that are missing and removes those that are no longer wanted."""
    faults = []
    for at, _, names in os.walk(folder, topdown=False):
        for name in names:
            path = os.path.join(at, name)
            if os.path.islink(path) and os.path.relpath(path, folder) not in targets:
                os.unlink(path)
        if at != str(folder) and not os.listdir(at):
            os.rmdir(at)
    for target, source in targets.items():
        link, wanted = folder / target, str(root / source)
        if link.is_symlink() and os.readlink(link) == wanted:
            continue
        if link.exists() and not link.is_symlink():
            faults.append(f'{source}: {link} was compiled from something else')
            continue
        link.parent.mkdir(parents=True, exist_ok=True)
        link.unlink(missing_ok=True)
        link.symlink_to(wanted)
    return faults


def unopenable_screens(root, files):
    """Says which screens no module opens. A module is provided by the Register.cpp beside the
    screen's template."""
    for path in files:
        screen = re.fullmatch(r'(gameplay/\w+/\w+)/(\w+)Panel\.yaml', path)
        if not screen:
            continue
        register, module = screen[1] + '/Register.cpp', screen[2] + 'Module'
        if register not in files or not re.search(rf'\b{module}\b', (root / register).read_text()):
            yield (f'{path}: this screen never opens: no {register} provides {module} '
                   '(gameplay/README.md shows one)')


def main():
    root = pathlib.Path(__file__).resolve().parent.parent
    folder = pathlib.Path(sys.argv[1]).resolve()
    files = [os.path.relpath(os.path.join(at, name), root)
             for source in SOURCES for at, _, names in os.walk(root / source) for name in names]
    folder.mkdir(parents=True, exist_ok=True)
    targets, faults = plan(sorted(files))
    faults = faults or lay_out(root, folder, targets)
    print('\n'.join(faults), end='\n' if faults else '')
    # No fault, since `./lab screens` draws templates that have no code yet.
    for hint in unopenable_screens(root, files):
        print(hint, end='\n\n')  # ./play clears the last line of the build's output
    return bool(faults)


if __name__ == '__main__':
    sys.exit(main())
