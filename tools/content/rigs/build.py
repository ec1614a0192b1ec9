"""Writes the models that all cars share: build.py FOLDER"""
import math
import pathlib
import sys

import numpy as np

from driver import driver
from shapes import Model, loft, moved, surface

SHIFT_LIGHTS = 10


def single(name, vertices, roughness, metal=0, **more):
    model = Model()
    model.bone(name,
               mesh=model.solid(name, model.material(name, roughness, metal, **more), vertices))
    return model


def pedal():
    """The origin is the ankle of the foot that rests on it."""
    plate = loft([(.08, 0, 0), (.08, .028, .005), (.17, .028, .005), (.17, 0, 0)], '9A9CA0', 8, .4)
    stem = loft([(.16, .006, .006), (.36, .006, .006, -.04)], '24262B', 6)
    return single('Pedal', moved(plate + stem, (0, -.076, 0)), .4, .6)


def needle():
    """Points up and turns about z, on a dial of 47 mm radius."""
    blade = loft([(-.009, 0, 0), (-.009, .002, .0005), (.039, .0009, .0005), (.04, 0, 0)], 'FF4614',
                 4, upright=True)
    model = single('Needle', blade, .9, emissiveFactor=[.8, .1, .02])
    hub = loft([(-.003, 0, 0), (-.003, .005, .005), (0, .0062, .0062)], '464950', 12)
    model.bone('Hub', mesh=model.solid('Hub', model.material('Hub', .9), hub))
    return model


def shift_lights():
    """A row from left to right; the car swaps their materials."""
    model = Model()
    lens = loft([(-.002, 0, 0), (-.002, .0036, .0022), (0, .004, .0026)], 'FFFFFF', 8, .5)
    meshes = [model.solid('Led', model.material('Materials/ShiftLight%sOff' % half, .9), lens)
              for half in ('Low', 'High')]
    for i in range(SHIFT_LIGHTS):
        model.bone('Led %d' % i, mesh=meshes[2 * i // SHIFT_LIGHTS],
                   at=((i - (SHIFT_LIGHTS - 1) / 2) * .0098, 0, 0))
    return model


def suspension_arm():
    """1 m long, centred on the origin."""
    return single('Arm', loft([(-.5, .019, .009), (.5, .019, .009)], '26272B', 6), .6)


def suspension_spring():
    """A coil-over, 1 m long and centred on the origin; the coil is at the +z end."""
    turns, steps = 8, 10
    rings = []
    for i in range(turns * steps + 1):
        angle = 2 * math.pi * i / steps
        outwards, axis = np.array([math.cos(angle), math.sin(angle), 0]), np.array([0, 0, 1.])
        centre = outwards * .028 + axis * (-.04 + .40 * i / (turns * steps))
        rings.append([centre + outwards * .006 * math.cos(a) - axis * .009 * math.sin(a)
                      for a in np.arange(5) * 2 * math.pi / 5])
    damper = loft([(-.5, .009, .009), (-.07, .009, .009), (-.06, .034, .034), (-.045, .034, .034),
                   (-.04, .016, .016), (.36, .016, .016), (.365, .034, .034), (.38, .034, .034),
                   (.39, .012, .012), (.5, .012, .012)], '55585E', 8)
    return single('Spring', damper + surface(rings, 'F2C230'), .6)


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for name, build in dict(Driver=driver, Pedal=pedal, Needle=needle, ShiftLights=shift_lights,
                            SuspensionArm=suspension_arm,
                            SuspensionSpring=suspension_spring).items():
        build().write(folder / (name + '.glb'))


main()
