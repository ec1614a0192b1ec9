#!/usr/bin/python3
"""Renews the README's screenshots: plays each flow beside this file,
and stores its captures as small JPEGs here."""
import pathlib
import subprocess
import sys
import tempfile

HERE = pathlib.Path(__file__).resolve().parent
ROOT = HERE.parents[1]
CAPTURE_SIZE = '1920x1080'
STORED_SIZE = (1280, 720)


def main():
    if subprocess.run([ROOT / 'tools/install.sh', 'python3-pil']).returncode:
        sys.exit(1)
    from PIL import Image

    subprocess.run([ROOT / 'tools/build.sh', 'release', 'tessavin', 'packaged'], check=True)
    for flow in sorted(HERE.glob('*.txt')):
        with tempfile.TemporaryDirectory() as folder:
            subprocess.run([ROOT / 'build/release/tessavin', '--headless', '--size', CAPTURE_SIZE,
                            '--script', flow], cwd=folder, check=True)
            for capture in pathlib.Path(folder).glob('*.png'):
                picture = Image.open(capture).convert('RGB').resize(STORED_SIZE, Image.LANCZOS)
                picture.save(HERE / f'{capture.stem}.jpg', quality=80, optimize=True)


if __name__ == '__main__':
    main()
