#!/usr/bin/python3
"""Renders a track's preview for the event selection: track.py NAME METRES FILE.jpg"""
import pathlib
import subprocess
import sys
import tempfile

from PIL import Image

name, metres, target = sys.argv[1:]
with tempfile.TemporaryDirectory() as folder:
    drawn = folder + '/drawn.png'
    subprocess.run(['./lab', 'lap', name, '--view', 'front', '--at', metres, '--columns', '1',
                    '--size', '1280x720', '--frames', '30', '--out', drawn], check=True)
    pathlib.Path(target).parent.mkdir(parents=True, exist_ok=True)
    Image.open(drawn).convert('RGB').save(target, quality=84, optimize=True, progressive=False)
