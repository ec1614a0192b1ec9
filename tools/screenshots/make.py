#!/usr/bin/python3
"""Renews the README's screenshots: plays each flow beside this file,
and stores its captures as small JPEGs here."""
import pathlib
import subprocess
import sys
import tempfile

from PIL import Image

HERE = pathlib.Path(__file__).resolve().parent
CAPTURE_SIZE = '1920x1080'
STORED_SIZE = (1280, 720)


def main(program=HERE.parents[1] / 'play'):
    for flow in sorted(HERE.glob('*.txt')):
        with tempfile.TemporaryDirectory() as folder:
            steps = flow.read_text().replace('capture ', f'capture {folder}/').replace(
                'include ', f'include {HERE}/')
            script = pathlib.Path(folder, flow.name)
            script.write_text(steps)
            subprocess.run([program, '--headless', '--size', CAPTURE_SIZE, '--data',
                            f'{folder}/data', '--script', script], check=True)
            for capture in pathlib.Path(folder).glob('*.png'):
                picture = Image.open(capture).convert('RGB').resize(STORED_SIZE, Image.LANCZOS)
                picture.save(HERE / f'{capture.stem}.jpg', quality=80, optimize=True)


if __name__ == '__main__':
    main(*sys.argv[1:])
