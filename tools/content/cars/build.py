"""Builds one car inside Blender: blender -t 1 -b -P build.py -- CAR FOLDER"""
import importlib
import os
import sys

import bpy

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), 'designs'))
from model import Model
from places import Places
from skin import Body


def main():
    name, folder = sys.argv[sys.argv.index('--') + 1:]
    os.makedirs(folder, exist_ok=True)
    bpy.ops.wm.read_factory_settings(use_empty=True)
    body = Body(importlib.import_module(name).CAR)
    model = Model(body, name)
    full = model.write(os.path.join(folder, name + '.glb'))
    Places(model).write(os.path.join(folder, 'points.yaml'), name)
    model.pictures.write_dials(os.path.join(folder, 'dials.png'))
    light = Model(body, name, light=True).write(os.path.join(folder, name + '_light.glb'))
    print(f'{name}: {full} triangles, {light} in the light model')


main()
