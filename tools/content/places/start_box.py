#!/usr/bin/python3
"""A piece of road with a painted start box, kerbs and grass: start_box.py FILE.glb"""
import pathlib
import sys

sys.path.append(str(pathlib.Path(__file__).parent.parent / 'cars'))
from glb import Glb

ASPHALT, PAINT, RED, GRASS = (.045, .047, .052), (.8, .78, .73), (.55, .015, .02), (.05, .11, .025)


def quad(x0, z0, x1, z1, y, colour):
    """A level rectangle, seen from above; corners of two triangles."""
    corner = [((x, y, z), (0, 1, 0), (x / 4, z / 4), (*colour, 1))
              for x, z in ((x0, z0), (x0, z1), (x1, z1), (x1, z0))]
    return [corner[i] for i in (0, 1, 2, 0, 2, 3)]


def field(x0, z0, x1, z1, y, colour):
    """A large rectangle in pieces that are the smaller the nearer they lie:
    light is reckoned at their corners."""
    near = max(abs(x0 + x1) / 2 - (x1 - x0) / 2, abs(z0 + z1) / 2 - (z1 - z0) / 2, 0)
    if max(x1 - x0, z1 - z0) <= 5 + near / 2:
        return quad(x0, z0, x1, z1, y, colour)
    if x1 - x0 > z1 - z0:
        middle = (x0 + x1) / 2
        return field(x0, z0, middle, z1, y, colour) + field(middle, z0, x1, z1, y, colour)
    middle = (z0 + z1) / 2
    return field(x0, z0, x1, middle, y, colour) + field(x0, middle, x1, z1, y, colour)


def ground():
    half, far = 7, 300
    # Shows where pieces of unlike size don't quite meet.
    corners = quad(-far, -far, far, far, -.3, GRASS)
    corners += field(-half, -far, half, far, 0, ASPHALT)
    for side in (-1, 1):
        inner = sorted((half * side, (half + .9) * side))
        kerb = (half + .9) * side
        outer = far * side
        corners += field(min(kerb, outer), -far, max(kerb, outer), far, -.02, GRASS)
        for i in range(-30, 30):
            corners += quad(inner[0], i * 1.5, inner[1], i * 1.5 + 1.5, .01,
                            RED if i % 2 else PAINT)
        line = sorted((1.6 * side, 1.75 * side))
        # A leg of the box, beside the front wheel.
        corners += quad(line[0], 1.1, line[1], 2.9, .005, PAINT)
    corners += quad(-1.75, 2.9, 1.75, 3.05, .005, PAINT)
    return corners


def main():
    glb = Glb()
    rough = dict(roughnessFactor=.85, metallicFactor=0)
    road = glb.add('materials', dict(name='ground', pbrMetallicRoughness=rough))
    glb.node('ground', glb.mesh('ground', [(road, ground())]))
    glb.write(sys.argv[1])


if __name__ == '__main__':
    main()
