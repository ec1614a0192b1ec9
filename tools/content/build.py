#!/usr/bin/python3
"""Rebuilds the committed assets from their generator scripts.

tools/content/build.py               what is out of date
tools/content/build.py sounds/ui ..  what is out of date and has one of these name prefixes
tools/content/build.py --all ..      also what is up to date
tools/content/build.py --check       only names what is out of date; runs with the tests

Each folder beside this file that has a recipes.py adds recipes: a name, a command, the files that
it reads and those that it writes. A hash of its inputs is stored in digests.txt beside recipes.py
when the command succeeds.
"""
import argparse
import concurrent.futures
import hashlib
import importlib.util
import os
import pathlib
import subprocess
import sys
from dataclasses import dataclass, field

ROOT = pathlib.Path(__file__).resolve().parents[2]
HERE = ROOT / 'tools/content'


@dataclass
class Recipe:
    name: str  # kind/what: 'sounds/ui'
    command: list  # runs in the root folder; '{python}' is this interpreter
    sources: list  # files and patterns, from the root folder
    outputs: list = field(default_factory=list)  # files, from the root folder
    blocked: str = ''  # why it can't be built yet, and what to do

    def digest(self):
        total = hashlib.sha256(repr((self.command, self.outputs)).encode())
        for pattern in self.sources:
            for path in sorted(p for p in ROOT.glob(pattern) if p.is_file()):
                total.update(path.relative_to(ROOT).as_posix().encode() + b'\0')
                total.update(hashlib.sha256(path.read_bytes()).digest())
        return total.hexdigest()[:16]

    def obstacle(self):
        """What stands in the way of a build; empty when nothing does."""
        absent = [p for p in self.sources if not any(p.is_file() for p in ROOT.glob(p))]
        return self.blocked or ''.join('needs %s, which does not exist\n' % p for p in absent)

    def problem(self, known):
        missing = [p for p in self.outputs if not (ROOT / p).is_file()]
        if missing:
            return 'is missing ' + ', '.join(missing)
        return '' if known.get(self.name) == self.digest() else 'is older than its sources'

    def build(self):
        if self.obstacle():
            return '', self.obstacle()
        command = [sys.executable if word == '{python}' else word for word in self.command]
        # Taken before the command runs: a file that changes meanwhile needs another build.
        digest = self.digest()
        done = subprocess.run(command, cwd=ROOT, stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                              text=True)
        missing = [p for p in self.outputs if not (ROOT / p).is_file()]
        if done.returncode or missing:
            return '', done.stdout + ''.join('%s was not written\n' % p for p in missing)
        return digest, done.stdout


def read_digests(folder):
    path = folder / 'digests.txt'
    return dict(line.split() for line in path.read_text().splitlines()) if path.exists() else {}


def write_digests(folder, digests):
    (folder / 'digests.txt').write_text(''.join('%s %s\n' % item
                                                for item in sorted(digests.items())))


def load(folder):
    """The recipes of one kind. Their files use only the standard library:
    the check runs where nothing can be built."""
    spec = importlib.util.spec_from_file_location(folder.name + '_recipes', folder / 'recipes.py')
    module = importlib.util.module_from_spec(spec)
    spec.loader.exec_module(module)
    return module.recipes(Recipe)


def build_order(folder):
    """Sort key: fonts first (models use them), pictures last (they render the rest),
    the others alphabetically."""
    return folder.name != 'fonts', folder.name == 'pictures', folder.name


def install():
    lines = (ROOT / 'tools/packages-content.txt').read_text().splitlines()
    packages = [line for line in lines if not line.startswith('#')]
    if subprocess.run([ROOT / 'tools/install.sh', *packages]).returncode:
        sys.exit(1)


def build(due, folder, digests, jobs):
    """Returns how many failed."""
    install()
    failed = 0
    with concurrent.futures.ThreadPoolExecutor(jobs) as pool:
        running = {pool.submit(r.build): r for r in due}
        for future in concurrent.futures.as_completed(running):
            recipe, (digest, output) = running[future], future.result()
            print('== %s %s\n%s' % (recipe.name, 'built' if digest else 'FAILED', output), end='',
                  flush=True)
            failed += not digest
            if digest:
                digests[recipe.name] = digest
                write_digests(folder, digests)
    return failed


def main():
    parser = argparse.ArgumentParser(description=__doc__,
                                     formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument('names', nargs='*', help='beginnings of names; none means everything')
    parser.add_argument('--all', action='store_true', help='build even what is up to date')
    parser.add_argument('--check', action='store_true',
                        help='build nothing, fail when something is out of date')
    parser.add_argument('--jobs', type=int, default=max(1, (os.cpu_count() or 2) // 2))
    options = parser.parse_args()

    bad, unknown = 0, set(options.names)
    for folder in sorted((p.parent for p in HERE.glob('*/recipes.py')), key=build_order):
        recipes, known = load(folder), read_digests(folder)
        wanted = [r for r in recipes
                  if not options.names or any(r.name.startswith(n) for n in options.names)]
        unknown -= {n for n in unknown for r in wanted if r.name.startswith(n)}
        problems = {r.name: r.problem(known) for r in wanted}
        due = [r for r in wanted if problems[r.name] or options.all and not options.check]
        if options.check:
            for recipe in due:
                print('%s %s: run tools/content/build.py %s'
                      % (recipe.name, problems[recipe.name], recipe.name))
            bad += len(due)
        elif due:
            bad += build(due, folder, {r.name: known[r.name] for r in recipes if r.name in known},
                         options.jobs)
    for name in sorted(unknown):
        print('No recipe begins with', name)
    return 1 if bad or unknown else 0


if __name__ == '__main__':
    sys.exit(main())
