#!/usr/bin/python3
"""Lays the screens side by side: plays the flows in gallery/ in three screen shapes and makes
contact sheets. With --check-focus it tests instead whether the keyboard focus can be seen on every
control of these screens.

The flows have two more steps than usual. `picture Mail-empty [SECONDS]` waits for MailPanel, lets
it settle and captures it under that name. `player Ada` begins the turn of a player of that name:
players share a server, and take turns on it."""
import argparse
import contextlib
import pathlib
import re
import subprocess
import sys
import tempfile

HERE = pathlib.Path(__file__).resolve().parent
ROOT = HERE.parents[1]
FLOWS = HERE / 'gallery'
SHAPES = {'16x9': (1280, 720), '20x9': (1600, 720), '4x3': (1024, 768)}
SETTLE_SECONDS = 0.8
COLUMNS = 3
ROWS = 4
CELL_WIDTH = 640
CAPTION_HEIGHT = 16


@contextlib.contextmanager
def shared_server(program, data):
    """Gives the address of a game server that runs meanwhile."""
    command = [program.with_name('tessavin-server'), '--port', '0', '--data', data]
    with subprocess.Popen(command, stdout=subprocess.PIPE, text=True) as server:
        yield server.stdout.readline().split()[-1]
        server.terminate()


def run_game(program, steps, size, folder, *options):
    """Returns whether the steps ran to their end."""
    folder.mkdir(exist_ok=True)
    script = folder / 'flow.txt'
    script.write_text(steps)
    command = [program, '--headless', '--size', '%dx%d' % size, '--data', folder / 'data',
               '--script', script, *options]
    return subprocess.run(command, check=False, cwd=ROOT).returncode == 0


def play(program, flow, size, folder):
    """Takes pictures, or checks the focus if there is no folder for them.
    Returns whether the flow ran to its end."""
    def expand(step):
        action = f'capture "{folder}/{step[1]}.png"' if folder else 'check focus'
        return f'wait panel {step[2]}Panel within 30\nwait {step[3] or SETTLE_SECONDS}\n{action}'

    steps = re.sub(r'^picture ((\w+)\S*) ?(.*)', expand, flow.read_text(), flags=re.M)
    steps = re.sub(r'^include (\S+)', rf'include "{ROOT}/\1"', steps, flags=re.M)
    alone, *turns = re.split(r'^player (\w+)$', steps, flags=re.M)
    with tempfile.TemporaryDirectory() as name:
        scratch = pathlib.Path(name)
        if not turns:
            return run_game(program, alone, size, scratch)
        with shared_server(program, scratch / 'server') as address:
            return all(run_game(program, turn, size, scratch / player, '--server', address)
                       for player, turn in zip(turns[::2], turns[1::2]))


def make_sheets(folder, size):
    # Not at the top: the focus check does without it.
    from PIL import Image, ImageDraw

    pictures = sorted(folder.glob('*.png'), key=lambda picture: picture.stat().st_mtime)
    height = CELL_WIDTH * size[1] // size[0]
    for first in range(0, len(pictures), COLUMNS * ROWS):
        sheet = Image.new('RGB', (COLUMNS * CELL_WIDTH, ROWS * (height + CAPTION_HEIGHT)), 'white')
        for index, picture in enumerate(pictures[first:first + COLUMNS * ROWS]):
            x = index % COLUMNS * CELL_WIDTH
            y = index // COLUMNS * (height + CAPTION_HEIGHT)
            ImageDraw.Draw(sheet).text((x + 4, y + 3), picture.stem, 'black')
            sheet.paste(Image.open(picture).resize((CELL_WIDTH - 2, height), Image.LANCZOS),
                        (x, y + CAPTION_HEIGHT))
        sheet.save(f'{folder}-{first // (COLUMNS * ROWS) + 1}.jpg', quality=88)


def main():
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument('out', type=pathlib.Path, nargs='?',
                        help='folder for the pictures and sheets')
    parser.add_argument('--check-focus', action='store_true')
    parser.add_argument('--program', type=pathlib.Path, help='default: builds it')
    parser.add_argument('--flows', nargs='+',
                        default=[flow.stem for flow in sorted(FLOWS.glob('*.txt'))])
    parser.add_argument('--shapes', nargs='+', default=SHAPES, choices=SHAPES)
    options = parser.parse_args()
    if not options.out and not options.check_focus:
        parser.error('name a folder for the pictures')
    if not options.check_focus and subprocess.run([ROOT / 'tools/install.sh',
                                                   'python3-pil']).returncode:
        return 1
    program = (options.program or ROOT / 'build/release/tessavin').resolve()
    if not options.program:
        subprocess.run([ROOT / 'tools/build.sh', 'release', 'tessavin', 'tessavin-server',
                        'packaged'], check=True)
    passed = True
    for shape in options.shapes:
        if options.check_focus:
            passed &= all([play(program, FLOWS / f'{name}.txt', SHAPES[shape], None)
                           for name in options.flows])
            continue
        folder = options.out.resolve() / shape
        folder.mkdir(parents=True, exist_ok=True)
        for name in options.flows:
            passed &= play(program, FLOWS / f'{name}.txt', SHAPES[shape], folder)
        make_sheets(folder, SHAPES[shape])
    return not passed


if __name__ == '__main__':
    sys.exit(main())
